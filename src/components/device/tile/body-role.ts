import type { Endpoint } from '@/model/records/endpoint'

/** What a screen reader calls the body of a tile, which opens the door's sheet. In a browser: body-role.web.ts. */
export const bodyRole = (_endpoint: Endpoint) => 'button' as const

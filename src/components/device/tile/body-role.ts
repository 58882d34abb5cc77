import type { Endpoint } from '@/model/records/endpoint'

/** Of a tile, whose body opens the door's sheet. In a browser: body-role.web.ts. */
export const bodyRole = (_endpoint: Endpoint) => 'button' as const

import type { Endpoint } from '@/model/records/endpoint'

/**
 * HTML allows no button within another one, such as that which keeps a gate open: a screen reader may pass it over. The
 * tile's more button does the same as its body.
 */
export const bodyRole = ({ autoClose }: Endpoint) => (autoClose?.enabled ? 'group' : 'button')

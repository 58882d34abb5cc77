import type { TextKey } from '@/i18n/i18n'

/**
 * What is still to be built: pages by their route, each with the title of its placeholder, and other things by a name.
 * Whoever builds one deletes its line; the controls that lead to it then appear by themselves.
 */
export const LATER = {} satisfies Record<string, TextKey>

export type Later = keyof typeof LATER

/** Whether a control that leads there may be drawn. The path may carry a query. */
export const isBuilt = (target: string) => !(target.split('?', 1)[0]! in LATER)

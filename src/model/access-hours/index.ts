/** Weekly access hours: who may open a door when. Hub and server judge the moment; the app edits and words it. */
export * from './links'
export * from './ranges'
export * from './texts'
export * from './types'
export * from './validation'

/** Keeps the app current: what the server says of its versions, and newer bundles over the air. */
export * from './bundle'
export * from './policy'
export * from './store-link'

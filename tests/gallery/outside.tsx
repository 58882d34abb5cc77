/** The dialogs on a page without a sheet host, as the sign-in pages are. */
export { default } from './(shell)/(tabs)/people'

import { Redirect } from 'expo-router'

/** The previews of set-up pages live in the developer tools only; here their addresses lead into the app. */
export const PreviewRedirect = () => <Redirect href="/(auth)/otp" />

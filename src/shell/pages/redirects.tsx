import { Redirect } from 'expo-router'
import { firstPage } from './route-guard'
import { useStanding } from './standing'

/** The route "/". The guard corrects the page once the server was asked for the houses. */
export const Index = () => <Redirect href={firstPage(useStanding())} />

/** The previews of set-up pages live in the developer tools only; here their addresses lead into the app. */
export const PreviewRedirect = () => <Redirect href="/(auth)/otp" />

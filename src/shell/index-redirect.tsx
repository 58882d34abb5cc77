import { Redirect } from 'expo-router'

export const Index = () => <Redirect href="/(auth)/otp" />

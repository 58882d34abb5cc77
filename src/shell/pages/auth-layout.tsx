import { useEffect } from 'react'
import { holdOtaReload } from '@/core/update-policy'
import { PlainStack } from './plain-stack'

/** The sign-in pages: a reload would take a half-typed number or code away. */
export function AuthLayout() {
  useEffect(() => holdOtaReload('sign-in'), [])
  return <PlainStack />
}

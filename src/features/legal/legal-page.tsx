import { useRouter } from 'expo-router'
import type { ReactNode } from 'react'
import { DetailHeader } from '@/ui/glass'
import { Screen } from '@/ui/ui'

/** Anybody may open these pages, also by their address alone: then there is no page to go back to. */
export function LegalPage({ title, children }: { title: string; children: ReactNode }) {
  const router = useRouter()
  return (
    <Screen>
      <DetailHeader title={title} onBack={() => (router.canGoBack() ? router.back() : router.replace('/'))} />
      {children}
    </Screen>
  )
}

import type { ReactNode } from 'react'
import { DetailHeader } from '@/ui/glass'
import { useGoBack } from '@/ui/go-back'
import { Screen } from '@/ui/ui'

export function LegalPage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Screen>
      <DetailHeader title={title} onBack={useGoBack()} />
      {children}
    </Screen>
  )
}

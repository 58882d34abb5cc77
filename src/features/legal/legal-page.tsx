import type { ReactNode } from 'react'
import { useGoBack } from '@/navigation/go-back'
import { DetailHeader } from '@/ui/glass'
import { Screen } from '@/ui/ui'

export function LegalPage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Screen>
      <DetailHeader title={title} onBack={useGoBack()} />
      {children}
    </Screen>
  )
}

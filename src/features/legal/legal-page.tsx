import type { ReactNode } from 'react'
import { useGoBack } from '@/navigation/go-back'
import { DetailHeader } from '@/ui/detail-header'
import { Screen } from '@/ui/screen'

export function LegalPage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Screen>
      <DetailHeader title={title} onBack={useGoBack()} />
      {children}
    </Screen>
  )
}

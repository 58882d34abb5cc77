import { type TextKey, useT } from '@/i18n/i18n'
import { useGoBack } from '@/navigation/go-back'
import { LATER, type Later } from '@/navigation/later'
import { isTabRoute } from '@/navigation/open-route'
import { DetailHeader } from '@/ui/glass'
import { Screen } from '@/ui/ui'

/** Stands in for a page that is still to be built. */
export function later(route: Later) {
  const title = LATER[route]
  return isTabRoute(route) ? () => <LaterScreen title={title} /> : () => <LaterPage title={title} />
}

function LaterPage({ title }: { title: TextKey }) {
  return <LaterScreen title={title} onBack={useGoBack()} />
}

function LaterScreen({ title, onBack }: { title: TextKey; onBack?(): void }) {
  const { t } = useT()
  return (
    <Screen>
      <DetailHeader title={t(title)} onBack={onBack} />
    </Screen>
  )
}

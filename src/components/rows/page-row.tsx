import { openRoute } from '@/navigation/open-route'
import { SettingsRow, type SettingsRowProps } from './settings-row'

interface PageRowProps extends Omit<SettingsRowProps, 'onPress'> {
  page: Parameters<typeof openRoute>[0] & string
}

/** Leads to a page. */
export const PageRow = ({ page, ...row }: PageRowProps) => (
  <SettingsRow {...row} onPress={() => openRoute(page)} />
)

import { isBuilt } from '@/navigation/later'
import { openRoute } from '@/navigation/open-route'
import { SettingsRow, type SettingsRowProps } from './settings-row'

interface PageRowProps extends Omit<SettingsRowProps, 'onPress'> {
  page: Parameters<typeof openRoute>[0] & string
}

/** Leads to a page, as soon as there is one. */
export const PageRow = ({ page, ...row }: PageRowProps) =>
  isBuilt(page) ? <SettingsRow {...row} onPress={() => openRoute(page)} /> : null

import type { AppLang } from '@/i18n/language'
import type { tr } from '@/i18n/lookup'
import type { ActivityActor, ActivityRow } from '@/model/activity/activity'
import { activityActorOf, activityEndpoint } from '@/model/activity/activity-feed'
import { deedText } from '@/model/activity/activity-log'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'

interface Reader {
  t: typeof tr
  lang: AppLang
  users: Person[]
  actors: ActivityActor[]
  meId: string | undefined
}

/** Says in one sentence who did what to a door. */
export function recentText(
  row: ActivityRow,
  module: Module,
  { t, lang, users, actors, meId }: Reader,
): string {
  const endpoint = activityEndpoint(row, module)
  const door = endpoint?.label || module.name || t('activity.aDoor')
  const opened = row.action === 'unlocked'
  const byKeypad = opened && row.method === 'keypad'

  if (row.auto) {
    if (byKeypad && row.codeLabel) return t('activity.keypadOpenedBy', { name: row.codeLabel, door })
    if (byKeypad) return t('home.act.keypad', { name: door })
    return t(opened ? 'home.act.opened' : 'home.act.closed', { name: door })
  }

  const { name, isSelf } = activityActorOf(row, users, actors, meId)
  const actor = isSelf ? t('common.you') : name || t('activity.someone')
  if (byKeypad)
    return t(isSelf ? 'activity.keypadOpenedBySelf' : 'activity.keypadOpenedBy', { name: actor, door })
  return actor + deedText(row, door, endpoint, isSelf, { t, lang })
}

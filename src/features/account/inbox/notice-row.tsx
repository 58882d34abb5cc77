import type { Href } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Ruled } from '@/components/rows/section'
import { useChevrons } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { fmtAgoL, fmtExactTime } from '@/i18n/time-texts'
import type { InboxItem, InboxKind } from '@/model/activity/inbox'
import { minsAgoFromIso } from '@/model/records/heartbeat'
import { openRoute } from '@/navigation/open-route'
import { useStore } from '@/store/device-store'
import { useHouseStore } from '@/store/house-store'
import { AppText } from '@/ui/app-text'
import { Dot } from '@/ui/badges'
import { DoorGlyph } from '@/ui/glyphs'
import { Icon, type IconName } from '@/ui/icon'
import { Row } from '@/ui/list'
import { MirroredRow } from '@/ui/mirrored-row'
import { glassWell, radius, space, useTheme } from '@/ui/theme'

const ICONS: Record<Exclude<InboxKind, 'door'>, IconName> = {
  admin: 'person-outline',
  access: 'person-outline',
  invite: 'mail-outline',
  expiring: 'time-outline',
  expired: 'alert-circle-outline',
  firmware: 'cloud-download-outline',
}

interface NoticeRowProps {
  notice: InboxItem
  /** Given for a notice that tells its age rather than its date. */
  now?: number
}

/** Home shows one house at a time, and a door of the same name there may be another one. */
function open({ href, otherModuleId }: InboxItem) {
  const other = useStore.getState().modules.find(({ id }) => id === otherModuleId)
  if (other?.houseId !== undefined) useHouseStore.getState().select(other.houseId)
  openRoute(href as Href)
}

export function NoticeRow({ notice, now }: NoticeRowProps) {
  const { kind, title, body, at, unread } = notice
  const theme = useTheme()
  const { c } = theme
  const { t, lang } = useT()
  const { forward } = useChevrons()
  return (
    <Ruled>
      <Row
        onPress={() => open(notice)}
        leading={
          <View style={[glassWell(theme, radius.cardInner), styles.tile]}>
            {kind === 'door' ? (
              <DoorGlyph size={20} color={c.accent} />
            ) : (
              <Icon name={ICONS[kind]} size={19} color={c.accent} />
            )}
          </View>
        }
        trailing={<Icon name={forward} size={18} color={c.textFaint} />}
      >
        <MirroredRow style={styles.title}>
          {unread && <Dot size={7} color={c.accent} label={t('notif.unread')} />}
          <AppText variant="label" weight="bold" style={styles.text}>
            {title}
          </AppText>
        </MirroredRow>
        <AppText variant="caption" color={c.textDim}>
          {body}
        </AppText>
        <AppText variant="caption" color={c.textDim}>
          {now === undefined ? fmtExactTime(at, lang, false) : fmtAgoL(minsAgoFromIso(at, now), lang)}
        </AppText>
      </Row>
    </Ruled>
  )
}

const styles = StyleSheet.create({
  tile: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
  // The dot stands beside the first line.
  title: { alignItems: 'baseline', gap: space.sm },
  text: { flexShrink: 1 },
})

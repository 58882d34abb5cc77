/*
 * Lays out the same places twice, as a wrapping grid of cards and as a vertical list, both fed by
 * one set of props and one order. A lift in either turns arranging on, which brings up the bar and
 * swaps the dial on each card for a drag handle; the bar's done handler turns it off. A reorder
 * comes back as keys and becomes the order of both layouts. The caption prints the counters and
 * the order, so the callbacks leave a visible trace.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { artFor } from '@/components/device/DeviceGlass'
import { ArrangeBar, ArrangeGroupCard, DragHandle, Sortable } from '@/components/device/grid/ArrangeGrid'
import { ArtWell } from '@/components/device/well/art-well'
import { useRowDir, useT } from '@/i18n/i18n'
import { PLACE_LABEL } from '@/model/doors/places'
import { Dial, GlassCard, GlassScreen } from '@/ui/glass'
import { space, useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'

/**
 * A place is a key of the label table, so it can index that table directly.
 */
type Place = keyof typeof PLACE_LABEL
const PLACES: Place[] = ['building', 'home', 'parking', 'shop']

/** Tiles that can be dragged, as the first page shows them. */
export default function Arrange() {
  const { dark, c } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  // The remove button changes this too: 1500 ms after a press it drops the first place. It uses
  // the updater form, so it cuts the order as it is then, not as it was at the press; on an empty
  // list it changes nothing.
  const [places, setPlaces] = useState(PLACES)
  const [arranging, setArranging] = useState(false)
  // Counts calls of `onReorder`, not rounds of arranging.
  const [orders, setOrders] = useState(0)
  const [opened, setOpened] = useState(0)

  const sortable = {
    items: places,
    // The place is its own key, which is what lets `onReorder` cast the returned strings back to
    // places. Places must therefore stay unique.
    keyOf: (place: Place) => place,
    nameOf: (place: Place) => t(PLACE_LABEL[place]),
    arranging,
    onLift: () => setArranging(true),
    // With the keys home, building, parking, shop, the count goes from 0 to 1 and both layouts
    // take that order.
    onReorder: (keys: string[]) => {
      setOrders(count => count + 1)
      setPlaces(keys as Place[])
    },
  }
  return (
    <GlassScreen contentStyle={{ gap: space.md }}>
      <AppText variant="caption" center color={c.textDim}>
        {`${t('common.done')}: ${orders} · ${t('home.hold')}: ${opened} · ${places.join(' ')}`}
      </AppText>
      {arranging && <ArrangeBar onDone={() => setArranging(false)} />}
      <Sortable
        {...sortable}
        style={{ flexDirection, flexWrap: 'wrap', gap: 12 }}
        itemStyle={{ width: '48%', flexGrow: 1, maxWidth: '48%' }}
        renderItem={place => (
          <GlassCard radius={22} style={{ padding: 8, alignItems: 'center', gap: 6, flexGrow: 1 }}>
            <ArtWell source={artFor({ kind: 'entrance', place }, dark)} height={104} radius={14} pad={10} />
            <AppText weight="bold" center>
              {t(PLACE_LABEL[place])}
            </AppText>
            {arranging ? (
              <DragHandle size={26} style={{ position: 'absolute', top: 8, right: 6 }} />
            ) : (
              <Dial size={60} tint={c.accent} label={place} onComplete={() => setOpened(n => n + 1)} />
            )}
          </GlassCard>
        )}
      />
      <ArrangeGroupCard title={t('endpoint.kind.parking')} count={places.length}>
        <Sortable
          {...sortable}
          vertical
          renderItem={place => (
            <View style={{ flexDirection, alignItems: 'center', gap: 12, paddingVertical: 6 }}>
              <DragHandle />
              <ArtWell
                source={artFor({ kind: 'entrance', place }, dark)}
                width={44}
                height={44}
                radius={12}
                pad={5}
              />
              <AppText weight="bold">{t(PLACE_LABEL[place])}</AppText>
            </View>
          )}
        />
      </ArrangeGroupCard>
      <Button
        title={t('common.remove')}
        variant="secondary"
        onPress={() => setTimeout(() => setPlaces(all => all.slice(1)), 1500)}
      />
    </GlassScreen>
  )
}

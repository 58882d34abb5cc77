import { useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { config, systemPages, WebPage } from '@/platform'
import { useTheme } from '@/ui/theme'
import { type MapPlace, mapPage, moveMap, readMapMessage } from './map-page'

interface GeofenceMapProps extends MapPlace {
  /** Somebody may pick another point. */
  interactive?: boolean
  onChange?(lat: number, lng: number): void
  style?: StyleProp<ViewStyle>
}

/** A region around a point. Without the hosts that a build names there is only its frame. */
export function GeofenceMap({ lat, lng, radius, interactive = false, onChange, style }: GeofenceMapProps) {
  const { c, g } = useTheme()
  const { mapLibraryUrl: libraryUrl, mapTilesUrl: tilesUrl, mapCredit: credit } = config
  const place = { lat, lng, radius }
  const [html] = useState(() =>
    mapPage({ ...place, interactive, accent: c.accent, background: c.bg2, libraryUrl, tilesUrl, credit }),
  )

  function hear(text: string) {
    const message = readMapMessage(text)
    if (!message) return
    if ('open' in message) void systemPages.openUrl(message.open).catch(() => {})
    else onChange?.(message.lat, message.lng)
  }
  return (
    <View
      aria-hidden
      style={[
        styles.frame,
        { backgroundColor: c.bg2, borderColor: g.border },
        // The whole preview is a button.
        !interactive && styles.preview,
        style,
      ]}
    >
      {libraryUrl !== '' && (
        <WebPage html={html} address={libraryUrl} script={moveMap(place)} onMessage={hear} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { borderRadius: 24, borderWidth: 1, overflow: 'hidden' },
  preview: { pointerEvents: 'none' },
})

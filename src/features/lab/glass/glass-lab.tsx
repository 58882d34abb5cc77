import { useState } from 'react'
import { FlatList, Pressable, StyleSheet, View } from 'react-native'
import { useGoBack } from '@/navigation/go-back'
import { useInsets } from '@/platform'
import { ScreenFrame } from '@/ui/screen-frame'
import { LabText } from './lab-text'
import { MARK, Tile } from './tile'
import { GLASS_VARIANTS } from './variants'

/** Compares settings of the app's glass, for its developers. Speaks English whatever the app's language. */
export function GlassLab() {
  const { bottom } = useInsets()
  const [marked, setMarked] = useState<number[]>([])
  const toggle = (n: number) =>
    setMarked(marked.includes(n) ? marked.filter(other => other !== n) : [...marked, n])
  return (
    <ScreenFrame>
      <FlatList
        data={GLASS_VARIANTS}
        keyExtractor={({ n }) => String(n)}
        extraData={marked}
        renderItem={({ item }) => (
          <Tile v={item} picked={marked.includes(item.n)} onPick={() => toggle(item.n)} />
        )}
        ListHeaderComponent={<Header marked={marked} />}
        // Each tile blurs three times.
        initialNumToRender={3}
        windowSize={5}
        contentContainerStyle={[styles.list, { paddingBottom: bottom + 24 }]}
      />
    </ScreenFrame>
  )
}

function Header({ marked }: { marked: number[] }) {
  const goBack = useGoBack()
  const numbers = [...marked].sort((a, b) => a - b).map(n => `#${n}`)
  return (
    <View style={styles.header}>
      <Pressable role="button" hitSlop={12} onPress={goBack} style={styles.back}>
        <LabText size={16} color={MARK}>
          ‹ Back
        </LabText>
      </Pressable>
      <LabText size={24} weight="800" role="heading">
        Glass lab
      </LabText>
      <LabText size={14}>
        28 settings on the tab-bar pill, toast and sheet top. Tap a tile to mark it. L2 = blur, L3 = blur +
        refraction.
      </LabText>
      <LabText size={14} weight="700" role="status">{`Marked: ${numbers.join(', ') || 'none'}`}</LabText>
    </View>
  )
}

const styles = StyleSheet.create({
  list: { gap: 22, paddingHorizontal: 16, paddingTop: 12 },
  header: { gap: 8 },
  back: { alignSelf: 'flex-start' },
})

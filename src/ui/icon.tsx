import createIconSet from '@expo/vector-icons/createIconSet'
import type { ComponentProps } from 'react'
import glyphs from './ionicons-glyphs.json'

/** An icon that is missing here comes in through `scripts/icons.mjs`. */
export type IconName = keyof typeof glyphs

const Glyph = createIconSet(glyphs, 'Ionicons-subset', require('../../assets/fonts/Ionicons-subset.ttf'))

export const iconFont = Glyph.font

/** Stands beside what it means. A screen reader passes it over: it would stop at a letter that nobody can say. */
export const Icon = (props: ComponentProps<typeof Glyph>) => <Glyph aria-hidden {...props} />

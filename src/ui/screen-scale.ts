import { Dimensions, useWindowDimensions } from 'react-native'
import { clamp } from '@/lib/clamp'
import { isTextLarge } from './large-text'

const windowWidth = () => Dimensions.get('window').width

export const scaleFactor = (width = windowWidth()) => clamp(width / 390, 0.85, 1.3)

/** Fits the size of an illustration to the width of the phone. */
export const scale = (size: number, width = windowWidth()) => Math.round(size * scaleFactor(width))

/** Whether a page has little room, on a low phone or with large letters: what only adorns it makes way then. */
export const useIsCramped = () => useWindowDimensions().height < 740 || isTextLarge()

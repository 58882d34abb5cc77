import { Dimensions } from 'react-native'
import { clamp } from '@/lib/clamp'

const windowWidth = () => Dimensions.get('window').width

export const scaleFactor = (width = windowWidth()) => clamp(width / 390, 0.85, 1.3)

/** Fits the size of an illustration to the width of the phone. */
export const scale = (size: number, width = windowWidth()) => Math.round(size * scaleFactor(width))

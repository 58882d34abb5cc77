import { Dimensions } from 'react-native'

const windowWidth = () => Dimensions.get('window').width

export const scaleFactor = (width = windowWidth()) => Math.min(1.3, Math.max(0.85, width / 390))

/** Fits the size of an illustration to the width of the phone. */
export const scale = (size: number, width = windowWidth()) => Math.round(size * scaleFactor(width))

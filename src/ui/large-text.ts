import { PixelRatio } from 'react-native'

/** The person has set the phone to clearly larger texts. Changing that starts the screen anew. */
export const isTextLarge = () => PixelRatio.getFontScale() > 1.3

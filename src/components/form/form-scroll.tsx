import { Keyboard, ScrollView, type ScrollViewProps } from 'react-native'

/** The scrolling part of a page whose main thing is a form. */
export function FormScroll(scrollView: ScrollViewProps) {
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      // Not by `keyboardDismissMode`: in browsers it takes the focus also from a field that scrolls into view.
      onScrollBeginDrag={Keyboard.dismiss}
      bounces={false}
      showsVerticalScrollIndicator={false}
      {...scrollView}
    />
  )
}

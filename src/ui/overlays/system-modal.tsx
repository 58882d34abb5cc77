import { Modal, type ModalProps } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { NoBlurTarget } from '../backdrop/blur-target'

/** Draws above everything where no sheet host stands around the page. */
export function SystemModal({ children, ...modal }: ModalProps) {
  return (
    <Modal transparent statusBarTranslucent navigationBarTranslucent {...modal}>
      {/* A system modal is a window of its own: without this its gestures reach nobody. */}
      <GestureHandlerRootView>
        <NoBlurTarget>{children}</NoBlurTarget>
      </GestureHandlerRootView>
    </Modal>
  )
}

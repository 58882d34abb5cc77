import { useState } from 'react'
import { useBusy } from '@/lib/use-busy'
import { Button, type ButtonProps } from '@/ui/button'
import { ConfirmModal } from '@/ui/overlays/confirm-modal'

interface AskingButtonProps extends ButtonProps {
  /** The name of whom or what it is about. */
  about: string
  question: string
  /** What the person presses to go on; else the title once more. */
  answer?: string
  destructive?: boolean
  ackLabel?: string
  onConfirm(): Promise<unknown>
}

/** A button for a grave step: the person is asked first. */
export function AskingButton({
  about,
  question,
  answer,
  destructive = true,
  ackLabel,
  onConfirm,
  ...button
}: AskingButtonProps) {
  const [asking, setAsking] = useState(false)
  const { busy, run } = useBusy()
  return (
    <>
      <Button {...button} loading={busy} onPress={() => setAsking(true)} />
      <ConfirmModal
        visible={asking}
        title={about}
        message={question}
        confirmLabel={answer ?? button.title}
        destructive={destructive}
        ackLabel={ackLabel}
        onClose={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false)
          void run(async () => {
            await onConfirm()
          })
        }}
      />
    </>
  )
}

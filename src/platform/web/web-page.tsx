import { useEffect, useRef } from 'react'
import type { WebPageProps } from '../contract'

/** What a phone offers the page. */
const CHANNEL =
  '<script>window.ReactNativeWebView = { postMessage: text => parent.postMessage({ page: text }, "*") }</script>'

const runIn = (frame: HTMLIFrameElement | null, script: string) =>
  (frame?.contentWindow as { eval?(code: string): void } | null | undefined)?.eval?.(script)

export function WebPage({ html, script, onMessage }: WebPageProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const isLoaded = useRef(false)
  useEffect(() => {
    if (isLoaded.current) runIn(frame.current, script)
  }, [script])
  useEffect(() => {
    const hear = ({ source, data }: MessageEvent) => {
      if (source === frame.current?.contentWindow && typeof data?.page === 'string') onMessage?.(data.page)
    }
    window.addEventListener('message', hear)
    return () => window.removeEventListener('message', hear)
  }, [onMessage])
  return (
    <iframe
      ref={frame}
      title="page"
      srcDoc={CHANNEL + html}
      onLoad={() => {
        isLoaded.current = true
        runIn(frame.current, script)
      }}
      style={{ border: 0, width: '100%', height: '100%' }}
    />
  )
}

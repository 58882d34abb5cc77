import { useEffect, useRef } from 'react'
import { WebView } from 'react-native-webview'
import type { WebPageProps } from '../contract'

const runIn = (view: WebView<object> | null, script: string) => view?.injectJavaScript(`${script};true`)

export function WebPage({ html, address, script, onMessage }: WebPageProps) {
  const view = useRef<WebView<object>>(null)
  const isLoaded = useRef(false)
  useEffect(() => {
    if (isLoaded.current) runIn(view.current, script)
  }, [script])
  return (
    <WebView<object>
      ref={view}
      source={{ html, baseUrl: address }}
      originWhitelist={['*']}
      setSupportMultipleWindows={false}
      allowFileAccess={false}
      scrollEnabled={false}
      overScrollMode="never"
      style={{ backgroundColor: 'transparent' }}
      onLoadEnd={() => {
        isLoaded.current = true
        runIn(view.current, script)
      }}
      onMessage={({ nativeEvent }) => onMessage?.(nativeEvent.data)}
    />
  )
}

import { useEffect, useRef } from 'react'
import { WebView } from 'react-native-webview'
import type { WebPageProps } from '../contract'

export function WebPage({ html, address, script, onMessage }: WebPageProps) {
  const view = useRef<WebView<object>>(null)
  const run = () => view.current?.injectJavaScript(`${script};true`)
  const isLoaded = useRef(false)
  useEffect(() => {
    if (isLoaded.current) view.current?.injectJavaScript(`${script};true`)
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
        run()
      }}
      onMessage={({ nativeEvent }) => onMessage?.(nativeEvent.data)}
    />
  )
}

/** A browser offers to install the web build only when it has one. */
export function registerServiceWorker() {
  if (!('serviceWorker' in navigator)) return
  const register = () =>
    navigator.serviceWorker.register('/app/service-worker.js', { scope: '/app/' }).catch(() => {})
  // The app's modules mostly run after the page has loaded: then the event doesn't come any more.
  if (document.readyState === 'complete') register()
  else window.addEventListener('load', register)
}

/** A browser offers to install the web build only when it has one. */
export function registerServiceWorker() {
  if (!('serviceWorker' in navigator)) return
  window.addEventListener('load', () => {
    navigator.serviceWorker.register('/app/service-worker.js', { scope: '/app/' }).catch(() => {})
  })
}

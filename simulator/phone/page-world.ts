/**
 * The address of the world that this browser page lives in, as `http://host/w/name`. `?world=name` names it once;
 * the tab remembers it. EXPO_PUBLIC_WORLD_ORIGIN says where worlds are when another process serves the page.
 */
export function pageWorld() {
  const name = new URLSearchParams(location.search).get('world') ?? sessionStorage.getItem('world') ?? 'home'
  sessionStorage.setItem('world', name)
  const origin = process.env.EXPO_PUBLIC_WORLD_ORIGIN ?? location.origin
  return `${origin}/w/${encodeURIComponent(name)}`
}

/** The world and the phone that this page shows: `?world=name&phone=2` names them once, the tab remembers them. */
function named(what: 'world' | 'phone', otherwise: string) {
  const name = new URLSearchParams(location.search).get(what) ?? sessionStorage.getItem(what) ?? otherwise
  sessionStorage.setItem(what, name)
  return name
}

/**
 * The address of the page's world, as `http://host/w/name`. EXPO_PUBLIC_WORLD_ORIGIN says where worlds are when
 * another process serves the page.
 */
export const pageWorld = () =>
  `${process.env.EXPO_PUBLIC_WORLD_ORIGIN ?? location.origin}/w/${encodeURIComponent(named('world', 'home'))}`

/** Phones of one browser share its storage: all but the first keep their things under their own name. */
export function pageShelf(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'clear'> {
  const phone = named('phone', '1')
  if (phone === '1') return localStorage
  const prefix = `phone ${phone}: `
  return {
    getItem: key => localStorage.getItem(prefix + key),
    setItem: (key, value) => localStorage.setItem(prefix + key, value),
    removeItem: key => localStorage.removeItem(prefix + key),
    clear: () => {
      for (const key of Object.keys(localStorage)) if (key.startsWith(prefix)) localStorage.removeItem(key)
    },
  }
}

import { noteUnlockLink } from '@/services/unlock-links'

/** The pages that open a door at once. */
const UNLOCK_PAGE = /(^|\/)(near-)?unlock\/?$/

/** Has the first word on links from outside. */
export function redirectSystemPath({ path }: { path: string; initial: boolean }): string {
  const [page = '', query] = path.split(/[?#]/)
  if (!UNLOCK_PAGE.test(page)) return path
  const id = new URLSearchParams(query).get('id')
  const link = noteUnlockLink(id)
  return `${page}?${new URLSearchParams(id === null ? { link } : { id, link })}`
}

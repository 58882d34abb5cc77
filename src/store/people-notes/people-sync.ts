import { usersAPI } from '@/core/api/users'
import { currentSession, useAuthStore } from '@/core/session/auth-store'
import { whenRestored } from '@/lib/saved-store'
import { createSerializer } from '@/lib/serializer'
import { mergeEdits, type PeopleMetaDoc, readPeopleDoc } from '@/model/people-rules/people-lists'
import { network } from '@/platform'
import { usePeopleLists } from './people-lists'
import { usePeopleMeta } from './people-meta'
import { noteEdits, usePeopleUnsent } from './people-unsent'

const UPLOAD_AFTER_MS = 1000

/** The server's copy has been read since the sign-in, or since the last return to the app. */
let hydrated = false
let upload: ReturnType<typeof setTimeout> | undefined
let inTurn = createSerializer()

/**
 * Brings the user's lists and notes to the same state here and on the server, where they differ. Never rejects: what
 * couldn't be sent stays noted and goes with the next edit, connection or start.
 */
export const hydratePeopleMeta = (): Promise<void> => inTurn(exchange).catch(() => {})

/** For the return to the app: its owner may have changed them on another phone. */
export function readPeopleAgain(): void {
  hydrated = false
  void hydratePeopleMeta()
}

async function exchange() {
  await Promise.all([usePeopleLists, usePeopleMeta, usePeopleUnsent].map(whenRestored))
  const session = currentSession()
  const { user } = useAuthStore.getState()
  if (!user || (hydrated && !hasEdits())) return
  forgetOthers(user.id)

  const { data } = await usersAPI.getPeopleMeta()
  if (session !== currentSession()) return
  const server = readPeopleDoc(data)
  // An app that noted no edits yet has left its lists here.
  if (usePeopleUnsent.getState().account === null && isEmpty(server)) noteEdits(idsOf(held()))
  const merged = mergeEdits(server, held(), usePeopleUnsent.getState())
  hold(merged)
  usePeopleUnsent.setState({ account: user.id })
  hydrated = true
  if (!hasEdits()) return

  await usersAPI.putPeopleMeta(merged)
  if (session === currentSession()) forgetSent(merged)
}

const held = (): PeopleMetaDoc => ({
  lists: usePeopleLists.getState().lists,
  meta: usePeopleMeta.getState().meta,
})

function hold({ lists, meta }: PeopleMetaDoc) {
  usePeopleLists.setState({ lists })
  usePeopleMeta.setState({ meta })
}

const idsOf = ({ lists, meta }: PeopleMetaDoc) => ({
  lists: lists.map(({ id }) => id),
  people: Object.keys(meta),
})

const isEmpty = ({ lists, meta }: PeopleMetaDoc) => lists.length === 0 && Object.keys(meta).length === 0

const hasEdits = ({ lists, people } = usePeopleUnsent.getState()) => lists.length > 0 || people.length > 0

/** What was edited again since it went out still has to go. */
function forgetSent(sent: PeopleMetaDoc) {
  const now = held()
  const listIn = (doc: PeopleMetaDoc, id: string) => doc.lists.find(list => list.id === id)
  usePeopleUnsent.setState(({ lists, people }) => ({
    lists: lists.filter(id => listIn(now, id) !== listIn(sent, id)),
    people: people.filter(id => now.meta[id] !== sent.meta[id]),
  }))
}

/** The edits first: alone they would read as "everything was deleted". */
function forget() {
  usePeopleUnsent.setState({ lists: [], people: [] })
  hold({ lists: [], meta: {} })
}

/** The app may have ended in the middle of a sign-out. */
function forgetOthers(userId: number) {
  const { account } = usePeopleUnsent.getState()
  if (account === null || account === userId) return
  forget()
  usePeopleUnsent.setState({ account: userId })
}

usePeopleUnsent.subscribe((now, before) => {
  if ((now.lists === before.lists && now.people === before.people) || !hasEdits(now)) return
  clearTimeout(upload)
  upload = setTimeout(hydratePeopleMeta, UPLOAD_AFTER_MS)
})

/** For a sign-out. What couldn't be sent is lost. */
export function forgetPeople(): void {
  hydrated = false
  clearTimeout(upload)
  // Nobody waits for an answer to the last account.
  inTurn = createSerializer()
  forget()
}

network?.subscribe(({ connected }) => {
  if (connected) void hydratePeopleMeta()
})

import { tr } from '@/i18n/lookup'
import { defaultTagName, type NfcDoor, type NfcTag, useNfcTags } from '@/services/handover/nfc-tag-store'

export const MAX_TAG_NAME = 40

/** Watches show themselves as tags whose numbers begin with it. */
const WATCH = 'W'

/** From now on the tag opens this door. One that was bound before keeps its name. */
export function bindTag(uid: string, { module, endpoint }: NfcDoor): NfcTag {
  const { tags, upsert } = useNfcTags.getState()
  const known = tags.find(tag => tag.uid === uid)
  const tag: NfcTag = {
    uid,
    name: known?.name ?? (uid.startsWith(WATCH) ? tr('nfc.watchName') : defaultTagName(tags)),
    moduleId: module.id,
    endpointKey: endpoint.id,
    createdAt: known?.createdAt ?? Date.now(),
  }
  upsert(tag)
  return tag
}

/** An empty name changes nothing. */
export function renameTag({ uid, name }: NfcTag, typed: string): void {
  const wanted = typed.trim().slice(0, MAX_TAG_NAME)
  if (wanted && wanted !== name) useNfcTags.getState().rename(uid, wanted)
}

import { worldTimeIso } from '../clock.ts'
import { readPublicKey } from '../public-key.ts'
import { keyIdOf } from '../tables.ts'
import { fieldError, notFound, Refusal, readBody, readText } from './answers.ts'
import type { Server } from './index.ts'
import type { Session } from './sessions.ts'
import type { App } from './subject.ts'

/** A phone's unlock key. Version 1 is what old apps registered: a key that is not bound to its account. */
export interface PhoneKey {
  account: number
  key_hash: string
  public_key: string
  label: string
  created_at: string
  credential_version: 1 | 2
  /** Of the phone that has the key. */
  session?: Session
}

export const records = () => ({ keys: [] as PhoneKey[] })

export function requests(app: App, { records, sessions }: Server) {
  app.post('/devices/register_key/', async c => {
    const { account } = c.var
    const body = await readBody(c)
    const publicKey = readText(body, 'public_key')
    if (!/^[0-9a-f]+$/.test(publicKey) || !readPublicKey(Buffer.from(publicKey, 'hex')))
      throw fieldError('public_key', 'Not an uncompressed P-256 public key.')
    const label = 'label' in body ? readText(body, 'label', 120) : ''

    let key = records.keys.find(({ public_key }) => public_key === publicKey)
    if (key && key.account !== account.id) throw new Refusal(409, { error: 'key_registered_by_other' })
    if (!key) {
      key = {
        account: account.id,
        key_hash: keyIdOf(Buffer.from(publicKey, 'hex')),
        public_key: publicKey,
        label,
        created_at: worldTimeIso(),
        credential_version: body.credential_version === 2 ? 2 : 1,
      } satisfies PhoneKey
      records.keys.push(key)
    }
    key.session = sessions.of(c.req.header('Authorization'))
    return c.json({ credential_version: key.credential_version, key_hash: key.key_hash })
  })

  app.get('/devices/keys/', c =>
    c.json(
      records.keys
        .filter(({ account }) => account === c.var.account.id)
        .map(({ key_hash, public_key, label, created_at }) => ({ key_hash, public_key, label, created_at })),
    ),
  )

  app.delete('/devices/keys/:hash/', c => {
    const at = records.keys.findIndex(
      ({ account, key_hash }) => account === c.var.account.id && key_hash === c.req.param('hash'),
    )
    if (at < 0) throw notFound()
    const [{ session } = {}] = records.keys.splice(at, 1)
    // Still signed in, a lost phone would register its key anew.
    if (session) sessions.close(session)
    return c.body(null, 204)
  })
}

import { p256 } from '@noble/curves/nist.js'
import { fromBase64, toBase64 } from '../../bytes'
import { VERDICT } from '../../hub/commands'
import { GATT } from '../../hub/gatt'
import type { Phone } from '../device'
import { secretKey } from '../keys'

/** How an attempt of the native part ended. "unknown" means that the door may have moved. */
export type Opening = 'opened' | 'failed' | 'busy' | 'unknown' | 'btOff' | 'notNear' | 'timeout'

/** A door as the app hands it over: a hub, where the phone knows it, and a command; none for the main door. */
export interface HandedDoor {
  lockId: string
  deviceId: string | null
  cmd: string | null
}

const NO_SUCH_CHARACTERISTIC = 404

/** Opens a hub with nothing but what it is given: the app may be closed. */
export async function openHub(
  phone: Phone,
  keyName: string,
  { lockId, deviceId, cmd }: HandedDoor,
  timeoutMs = 12_000,
): Promise<Opening> {
  const { port } = phone
  if (phone.now.bluetooth !== 'PoweredOn' || !port) return 'btOff'
  const secret = secretKey(phone.shelf, keyName)
  if (!secret) return 'failed'

  const over = new AbortController()
  let link: number | undefined
  let isWritten = false

  async function open(): Promise<Opening> {
    const address = deviceId ?? (await findHub(phone, lockId, over.signal))
    ;({ link } = await port!.connect(address, 517))
    if (over.signal.aborted) return 'timeout'
    await port!.discover(link)
    const nonce = fromBase64(await port!.read(link, GATT.service, GATT.nonce))
    const command = cmd ? fromBase64(cmd) : new Uint8Array()
    const signature = p256.sign(Uint8Array.from([...nonce, ...command]), secret!, { lowS: false })
    const payload = Uint8Array.from([...p256.getPublicKey(secret!, false), ...signature, ...command])
    if (over.signal.aborted) return 'timeout'
    isWritten = true
    await port!.write(link, GATT.service, GATT.unlock, toBase64(payload), true)
    return verdict(await port!.read(link, GATT.service, GATT.result).catch(withoutVerdicts))
  }

  const attempt = open()
    .catch((): Opening => (isWritten ? 'unknown' : 'failed'))
    .finally(() => link !== undefined && port.disconnect(link).catch(() => {}))
  const late = new Promise<Opening>(resolve => {
    const timer = setTimeout(
      () => resolve(isWritten ? 'unknown' : link === undefined ? 'notNear' : 'timeout'),
      timeoutMs,
    )
    over.signal.onabort = () => clearTimeout(timer)
  })
  const opening = await Promise.race([attempt, late])
  over.abort()
  return opening
}

/** The oldest hubs open without a word. */
function withoutVerdicts(error: { errorCode?: number }) {
  if (error.errorCode === NO_SUCH_CHARACTERISTIC) return toBase64(Uint8Array.of(VERDICT.accepted))
  throw error
}

function verdict(answer: string): Opening {
  const [code] = fromBase64(answer)
  if (code === VERDICT.accepted) return 'opened'
  return code === VERDICT.busy ? 'busy' : 'failed'
}

/** For a hub whose address the app didn't know. */
function findHub(phone: Phone, lockId: string, signal: AbortSignal): Promise<string> {
  return new Promise(resolve => {
    const stop = phone.scan(({ id, localName }) => {
      if (!localName?.toLowerCase().endsWith(`-${lockId.toLowerCase()}`)) return
      stop()
      resolve(id)
    })
    signal.addEventListener('abort', stop)
  })
}

import { worldTime } from '../clock.ts'
import { grantOf, mayInvite, mayManage, openDevice, owns, rangesOf, scopeFor, scopeOf } from './access.ts'
import { type Account, nameOf } from './accounts.ts'
import { type Body, fieldError, forbidden, notFound, Refusal, readBody } from './answers.ts'
import { type Device, type Endpoint, type Grant, newGrant, ownerGrant } from './devices.ts'
import { logEvent } from './events.ts'
import { hoursRefusal, isInside, readHours } from './hours.ts'
import type { Server } from './index.ts'
import { joinHouse, leaveHouseWithoutDoors } from './memberships.ts'
import { notify } from './push.ts'
import type { App } from './subject.ts'

export const records = () => ({ toldEnds: new Set<string>() })

/** Who may use a hub: access is given, changed, taken and handed over. */
export function requests(app: App, server: Server) {
  const personIn = (body: Body) => {
    const person = server.records.accounts.find(({ id }) => id === body.user_id)
    if (!person) throw fieldError('user_id', 'No such person.')
    return person
  }

  app.post('/devices/:device/access/', async c => {
    const { account } = c.var
    const { device } = openDevice(server, account, c.req.param('device'))
    const body = await readBody(c)
    const person = personIn(body)
    const held = grantOf(device, person)
    if (held ? !mayManage(device, account, held) : !mayInvite(server, device, account)) throw forbidden()
    // Whoever changes a guest's hours or end would let them in again whom another owner has just removed.
    if (!held && !('role' in body)) throw fieldError('role', 'This field is required.')
    give(server, account, device, person, readRights(device, account, held, body))
    return c.json({}, held ? 200 : 201)
  })

  app.post('/devices/:device/access/transfer/', async c => {
    const { account } = c.var
    const { device, grant } = openDevice(server, account, c.req.param('device'))
    const person = personIn(await readBody(c))
    const held = grantOf(device, person)
    if (grant.role !== 'owner') throw forbidden()
    if (!held) throw fieldError('user_id', 'This person has no access.')
    Object.assign(held, ownerGrant(person.id, { created_at: held.created_at }))
    Object.assign(grant, newGrant(account.id, { created_at: grant.created_at }))
    // From now on only the new owner manages people, also those whom the old one has let in.
    for (const other of device.grants) if (other.granted_by === account.id) other.isInherited = true
    // Whoever has set up a house for others may leave it before all of them have signed up.
    for (const target of server.records.invites.flatMap(({ targets }) => targets))
      if (target.device === device.id && target.giver === account.id) target.giver = person.id
    const event_data = { ...targetOf(person), transfer: true, changed: { role: ['user', 'owner'] } }
    logEvent(server, account, { event_type: 'access_changed', event_data, device: device.id })
    handHouseOver(server, account, person, device.house)
    notify(server, [person.id], 'access', {
      title: device.name,
      body: `${nameOf(account)} made you the owner.`,
      data: { kind: 'access', event: 'changed', house_id: device.house },
    })
    return c.json({})
  })

  app.delete('/devices/:device/access/:user/', c => {
    const { account } = c.var
    const device = server.records.devices.find(({ id }) => String(id) === c.req.param('device'))
    const held = device?.grants.find(grant => String(grant.account) === c.req.param('user'))
    if (!device || !held || !grantOf(device, account)) throw notFound()
    if (held.account !== account.id && !mayManage(device, account, held)) throw forbidden()
    take(server, account, device, personIn({ user_id: held.account }))
    return c.body(null, 204)
  })
}

const EXPIRING_MS = 86_400_000

/** Tells once that access ends within a day, and once that it has ended. */
export function catchUp(server: Server) {
  for (const device of server.records.devices)
    for (const { account, valid_until } of device.grants) {
      const leftMs = endOf(valid_until) - worldTime()
      if (leftMs > EXPIRING_MS) continue
      const event_type = leftMs > 0 ? 'access_expiring' : 'access_expired'
      const told = `${event_type} ${device.id} ${account} ${valid_until}`
      const person = server.records.accounts.find(({ id }) => id === account)
      if (!person || server.records.toldEnds.has(told)) continue
      server.records.toldEnds.add(told)
      const event_data = { ...targetOf(person), valid_until }
      logEvent(server, null, { event_type, event_data, device: device.id })
      notify(server, [account], 'access', {
        title: device.name,
        body: leftMs > 0 ? 'Your access ends soon.' : 'Your access has ended.',
        data: { kind: 'access', event: leftMs > 0 ? 'expiring' : 'revoked', house_id: device.house },
      })
    }
}

/** What somebody gives of a hub; each right only as far as they have it themselves. */
export function readRights(
  device: Device,
  giver: Account,
  held: Grant | undefined,
  body: Body,
): Partial<Grant> {
  const own = grantOf(device, giver)
  const rights: Partial<Grant> = {}

  if ('role' in body && body.role !== held?.role) {
    if (body.role !== 'user' && body.role !== 'viewer') throw fieldError('role', 'Not a valid choice.')
    if (held?.role === 'owner' && !owns(device, giver)) throw forbidden()
    Object.assign(rights, { role: body.role, can_manage_settings: false, can_invite: false })
  }
  for (const right of ['can_control_door', 'can_control_garage'] as const) {
    // What isn't said is given, but nobody gives what they don't have.
    const asked = right in body ? body[right] : held ? undefined : (own?.[right] ?? true)
    if (asked === undefined) continue
    if (typeof asked !== 'boolean') throw fieldError(right, 'Must be a valid boolean.')
    if (asked && own?.[right] === false) throw forbidden()
    rights[right] = asked
  }
  if ('valid_until' in body || !held) {
    rights.valid_until = readEnd(body.valid_until ?? null)
    const ownEnd = own?.role === 'owner' ? null : (own?.valid_until ?? null)
    if (ownEnd && (!rights.valid_until || Date.parse(rights.valid_until) > Date.parse(ownEnd)))
      throw new Refusal(400, { error: 'You can only share until your own access ends.' })
  }
  if ('hours' in body) {
    if (held?.role === 'owner') throw hoursRefusal('owner_has_no_hours')
    rights.hours = readHours(body.hours, device, held?.hours)
  }
  if ('alarm_outside_hours' in body) {
    const watched = device.endpoints.find(({ id }) => id === device.sensor_endpoint)
    if (body.alarm_outside_hours && watched?.action !== 0) throw hoursRefusal('alarm_needs_entrance_sensor')
    rights.alarm_outside_hours = body.alarm_outside_hours === true
  }
  if (own && opensAtOtherTimes(device, own, held, rights)) throw hoursRefusal('hours_outside_yours')
  return rights
}

/** Whether somebody would get into a door when their giver can't. What gives them no more than they had is no matter. */
function opensAtOtherTimes(device: Device, own: Grant, held: Grant | undefined, rights: Partial<Grant>) {
  const given = { ...newGrant(0), ...held, ...rights }
  const opensMore =
    !held ||
    rights.hours !== undefined ||
    endOf(given.valid_until) > endOf(held.valid_until) ||
    (scopeOf(given) & ~scopeOf(held)) !== 0
  const isOutside = ({ id, action }: Endpoint) =>
    (scopeOf(given) & scopeFor(action)) !== 0 && !isInside(rangesOf(given.hours, id), rangesOf(own.hours, id))
  return opensMore && device.endpoints.some(isOutside)
}

const endOf = (validUntil: string | null) =>
  validUntil === null ? Number.POSITIVE_INFINITY : Date.parse(validUntil)

function readEnd(value: unknown) {
  if (value !== null && (typeof value !== 'string' || Number.isNaN(Date.parse(value))))
    throw fieldError('valid_until', 'Datetime has wrong format.')
  return value
}

const targetOf = (person: Account) => ({ target_user_id: person.id, target_name: nameOf(person) })

export function give(
  server: Server,
  giver: Account,
  device: Device,
  person: Account,
  rights: Partial<Grant>,
) {
  const held = grantOf(device, person)
  const grant = held ?? newGrant(person.id, { granted_by: giver.id })
  const changed: Record<string, [before: unknown, after: unknown]> = {}
  for (const [right, value] of Object.entries(rights)) {
    const before = grant[right as keyof Grant]
    if (JSON.stringify(before) !== JSON.stringify(value)) changed[right] = [before, value]
  }
  Object.assign(grant, rights)
  if (!held) device.grants.push(grant)

  const { can_control_door, can_control_garage } = grant
  const event_data = {
    ...targetOf(person),
    device_name: device.name,
    ...(held
      ? { changed, ...(person === giver && { self_acted: true }) }
      : { can_control_door, can_control_garage }),
  }
  const event_type = held ? 'access_changed' : 'access_granted'
  logEvent(server, giver, { event_type, event_data, device: device.id })
  joinHouse(server, giver, device.house, person, { role: grant.valid_until === null ? 'member' : 'guest' })
  notify(server, [person.id], 'access', {
    title: device.name,
    body: `${nameOf(giver)} ${held ? 'changed your' : 'gave you'} access.`,
    data: { kind: 'access', event: held ? 'changed' : 'granted', house_id: device.house },
  })
}

/** `via` names what else ended the access. */
export function take(server: Server, taker: Account, device: Device, person: Account, via?: string) {
  device.grants = device.grants.filter(grant => grant.account !== person.id)
  const left = taker === person
  const event_data = { ...targetOf(person), device_name: device.name, via, ...(left && { left }) }
  logEvent(server, taker, { event_type: 'access_revoked', event_data, device: device.id })
  leaveHouseWithoutDoors(server, taker, device.house, person)
  if (left) return
  notify(server, [person.id], 'access', {
    title: device.name,
    body: `${nameOf(taker)} ended your access.`,
    data: { kind: 'access', event: 'revoked' },
  })
}

/** Whoever gives the last own hub of a house away gives the house with it. */
function handHouseOver({ records }: Server, giver: Account, taker: Account, houseId: number) {
  const ownsMore = records.devices.some(
    device => device.house === houseId && grantOf(device, giver)?.role === 'owner',
  )
  const members = records.houses.find(({ id }) => id === houseId)?.members ?? []
  const from = members.find(({ account }) => account === giver.id)
  const to = members.find(({ account }) => account === taker.id)
  if (ownsMore || from?.role !== 'owner' || !to) return
  Object.assign(to, { role: 'owner', can_invite_members: true })
  Object.assign(from, { role: 'member', can_invite_members: true })
}

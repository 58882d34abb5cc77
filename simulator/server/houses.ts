import { grantOf, owns } from './access.ts'
import { type Account, personOf } from './accounts.ts'
import { type Body, fieldError, forbidden, notFound, Refusal, readBody, readText } from './answers.ts'
import { eventPage } from './events.ts'
import { take } from './grants.ts'
import type { Server } from './index.ts'
import { leaveHouseWithoutDoors, logMember } from './memberships.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

export interface House {
  id: number
  name: string
  address: string
  members: { account: number; role: 'owner' | 'member' | 'guest'; can_invite_members: boolean }[]
}

export const records = () => ({ houses: [] as House[] })

const memberOf = (house: House, account: Account) =>
  house.members.find(member => member.account === account.id)

export function requests(app: App, server: Server) {
  const { records } = server
  const housesOf = (account: Account) => records.houses.filter(house => memberOf(house, account))
  const openHouse = (account: Account, id: string) => {
    const house = housesOf(account).find(house => String(house.id) === id)
    if (!house) throw notFound()
    return house
  }
  const ownHouse = (account: Account, id: string) => {
    const house = openHouse(account, id)
    if (memberOf(house, account)?.role !== 'owner') throw forbidden()
    return house
  }

  const readName = (account: Account, body: Body, house?: House) => {
    const name = typeof body.name === 'string' ? readText(body, 'name', 120).trim() : ''
    if (!name) throw new Refusal(400, { error: 'name_required' })
    if (housesOf(account).some(other => other !== house && other.name === name))
      throw new Refusal(400, { error: 'duplicate_house_name' })
    return name
  }
  const readAddress = (body: Body) => readText(body, 'address').trim()

  app.get('/houses/', c =>
    c.json({ results: housesOf(c.var.account).map(house => houseRecord(server, c.var.account, house)) }),
  )

  app.post('/houses/', async c => {
    const { account } = c.var
    const body = await readBody(c)
    const house: House = {
      id: nextId(records.houses),
      name: readName(account, body),
      address: 'address' in body ? readAddress(body) : '',
      members: [{ account: account.id, role: 'owner', can_invite_members: true }],
    }
    records.houses.push(house)
    return c.json(houseRecord(server, account, house), 201)
  })

  app.patch('/houses/:house/', async c => {
    const { account } = c.var
    const house = ownHouse(account, c.req.param('house'))
    const body = await readBody(c)
    if ('name' in body) house.name = readName(account, body, house)
    if ('address' in body) house.address = readAddress(body)
    return c.json(houseRecord(server, account, house))
  })

  app.delete('/houses/:house/', c => {
    const house = ownHouse(c.var.account, c.req.param('house'))
    if (records.devices.some(device => device.house === house.id))
      throw new Refusal(409, { error: 'Remove the devices of this house first.' })
    records.houses.splice(records.houses.indexOf(house), 1)
    return c.body(null, 204)
  })

  app.post('/houses/:house/members/', async c => {
    const { account } = c.var
    const house = ownHouse(account, c.req.param('house'))
    const { user_id, role, can_invite_members } = await readBody(c)
    const person = records.accounts.find(({ id }) => id === user_id)
    const member = person && memberOf(house, person)
    if (!person || !member) throw fieldError('user_id', 'Not a member of this house.')
    if (role === 'member' || role === 'guest') member.role = role
    if (typeof can_invite_members === 'boolean') member.can_invite_members = can_invite_members
    logMember(server, account, house, person, 'house_member_changed')
    return c.json({})
  })

  app.delete('/houses/:house/members/me/', c => {
    const { account } = c.var
    const house = openHouse(account, c.req.param('house'))
    const devices = records.devices.filter(device => device.house === house.id && grantOf(device, account))
    if (memberOf(house, account)?.role === 'owner' || devices.some(device => owns(device, account)))
      throw new Refusal(409, { error: 'An owner can’t leave the house.' })
    for (const device of devices) take(server, account, device, account)
    leaveHouseWithoutDoors(server, account, house.id, account)
    return c.body(null, 204)
  })

  app.get('/houses/:house/events/', c => {
    const house = openHouse(c.var.account, c.req.param('house'))
    return c.json(eventPage(c, server, event => event.house === house.id))
  })
}

function houseRecord({ records }: Server, account: Account, house: House) {
  const mine = memberOf(house, account)!
  const ownedBy = (id: number) =>
    records.devices.filter(
      ({ house: at, grants }) =>
        at === house.id && grants.some(grant => grant.account === id && grant.role === 'owner'),
    )
  return {
    id: house.id,
    name: house.name,
    address: house.address,
    my_role: mine.role,
    my_capabilities: { can_invite_members: mine.can_invite_members },
    members: house.members.map(({ account: id, role, can_invite_members }) => ({
      user: personOf(records.accounts.find(person => person.id === id)!),
      role,
      can_invite_members,
      owned_devices: ownedBy(id).map(({ name }) => ({ name })),
    })),
  }
}

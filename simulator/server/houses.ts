import { type Account, personOf } from './accounts.ts'
import { notFound, Refusal, readBody, readText } from './answers.ts'
import { eventPage } from './events.ts'
import type { Server } from './index.ts'
import { nextId } from './records.ts'
import type { App } from './subject.ts'

export interface House {
  id: number
  name: string
  address: string
  members: { account: number; role: 'owner' | 'member' | 'guest'; can_invite_members: boolean }[]
}

export const records = () => ({ houses: [] as House[] })

export function requests(app: App, server: Server) {
  const { records } = server
  const housesOf = (account: Account) =>
    records.houses.filter(house => house.members.some(member => member.account === account.id))

  const houseFor = (account: Account, house: House) => {
    const mine = house.members.find(member => member.account === account.id)!
    return {
      id: house.id,
      name: house.name,
      address: house.address,
      my_role: mine.role,
      my_capabilities: { can_invite_members: mine.can_invite_members },
      members: house.members.map(member => {
        const person = records.accounts.find(({ id }) => id === member.account)!
        return {
          user: personOf(person),
          role: member.role,
          can_invite_members: member.can_invite_members,
          owned_devices: records.devices
            .filter(device => device.house === house.id)
            .filter(device =>
              device.grants.some(({ account, role }) => account === person.id && role === 'owner'),
            )
            .map(({ name }) => ({ name })),
        }
      }),
    }
  }

  app.get('/houses/', c =>
    c.json({ results: housesOf(c.var.account).map(house => houseFor(c.var.account, house)) }),
  )

  app.post('/houses/', async c => {
    const { account } = c.var
    const body = await readBody(c)
    const name = typeof body.name === 'string' ? readText(body, 'name', 120).trim() : ''
    if (!name) throw new Refusal(400, { error: 'name_required' })
    if (housesOf(account).some(house => house.name === name))
      throw new Refusal(400, { error: 'duplicate_house_name' })
    const house: House = {
      id: nextId(records.houses),
      name,
      address: 'address' in body ? readText(body, 'address').trim() : '',
      members: [{ account: account.id, role: 'owner', can_invite_members: true }],
    }
    records.houses.push(house)
    return c.json(houseFor(account, house), 201)
  })

  app.get('/houses/:house/events/', c => {
    const house = housesOf(c.var.account).find(({ id }) => String(id) === c.req.param('house'))
    if (!house) throw notFound()
    return c.json(eventPage(c, server, event => event.house === house.id))
  })
}

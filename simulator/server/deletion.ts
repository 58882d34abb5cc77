import { grantOf } from './access.ts'
import { type Account, nameOf } from './accounts.ts'
import { Refusal, readBody } from './answers.ts'
import { take } from './grants.ts'
import type { Server } from './index.ts'
import type { App } from './subject.ts'

/** Deleted accounts: the history still names them. */
export const records = () => ({ formerPeople: [] as { id: number; name: string }[] })

export function requests(app: App, server: Server) {
  app.get('/auth/me/deletion/', c => {
    const { account } = c.var
    const blockers = blockersOf(server, account)
    return c.json({ has_password: account.password !== null, can_delete: blockers.length === 0, blockers })
  })

  app.post('/auth/me/delete/', async c => {
    const { account } = c.var
    const { password } = await readBody(c)
    const blockers = blockersOf(server, account)
    if (blockers.length > 0) {
      const code = 'account_deletion_blocked'
      throw new Refusal(409, { error: code, code, blockers })
    }
    if (account.password !== null && account.password !== password)
      throw new Refusal(400, { error: 'The current password is wrong.', code: 'invalid_current_password' })
    remove(server, account)
    return c.json({})
  })
}

/** What would be left without anybody to look after it. */
function blockersOf({ records }: Server, account: Account) {
  const isOnlyOwner = (people: { account: number; role: string }[]) => {
    const owners = people.filter(({ role }) => role === 'owner')
    return owners.length === 1 && owners[0]!.account === account.id
  }
  const isInUse = (house: { id: number; members: unknown[] }) =>
    house.members.length > 1 || records.devices.some(device => device.house === house.id)
  return [
    ...(account.is_platform_admin ? [{ type: 'support', id: account.id, name: '' }] : []),
    ...records.devices
      .filter(({ grants }) => isOnlyOwner(grants))
      .map(({ id, name }) => ({ type: 'device', id, name })),
    ...records.houses
      .filter(house => isOnlyOwner(house.members) && isInUse(house))
      .map(({ id, name }) => ({ type: 'house', id, name })),
  ]
}

function remove(server: Server, account: Account) {
  const { records, sessions } = server
  const isOthers = (record: { account: number }) => record.account !== account.id
  for (const device of records.devices) if (grantOf(device, account)) take(server, account, device, account)
  for (const house of records.houses) house.members = house.members.filter(isOthers)
  records.houses = records.houses.filter(({ members }) => members.length > 0)
  records.keys = records.keys.filter(isOthers)
  records.invites = records.invites.filter(isOthers)
  records.pushAddresses = records.pushAddresses.filter(isOthers)
  records.peopleNotes.delete(account.id)
  records.formerPeople.push({ id: account.id, name: nameOf(account) })
  records.accounts.splice(records.accounts.indexOf(account), 1)
  sessions.end(account)
}

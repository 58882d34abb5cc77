import { vi } from 'vitest'
import { createHome, type Home } from './home'
import type { Hub } from './hub'
import { phone } from './phone/device'
import { createServer, type Server } from './server'
import { familyHome } from './server/household'
import { createWorld, type World } from './world'

export type { Home, Hub, Server, World }

/** When a test begins: on a Sunday, 13:30 in Tehran. Time stands still then, but for `seconds`. */
export const START = Date.parse('2026-03-01T10:00:00Z')

export const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

function begin() {
  vi.useFakeTimers({ now: START })
  phone.reset()
}

/** A new phone at a family with two hubs, or in another household, and the server that knows them. */
export function newHome(household = familyHome): Home {
  begin()
  const home = createHome(household())
  phone.join(home.world)
  return home
}

/** A new phone where there is nothing else yet, and no server. */
export function newWorld(): World {
  begin()
  const world = createWorld()
  phone.join(world)
  return world
}

/** A new phone, and a server that knows nobody yet. */
export function newServer(): Server {
  begin()
  const server = createServer()
  phone.join(createWorld(server))
  return server
}

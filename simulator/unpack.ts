import { CaptureTool } from './capture-tool.ts'
import type { Home } from './home.ts'
import { newHubId } from './hub/index.ts'
import { Keypad } from './keypad.ts'
import { GateRemotes } from './remotes.ts'
import type { Thing } from './thing.ts'

/** What a person can bring into a world. A new kind of thing is a file with its class, and its line here. */
export const UNPACK: Record<string, (home: Home) => Thing> = {
  'a new hub': ({ world }) => world.addHub({ id: newHubId(), claimed: false }),
  'the remotes of the first gate': ({ world }) => {
    const doors = [...world.hubs.values()].flatMap(hub => hub.doors)
    return world.add(new GateRemotes(world.air, doors.find(({ receiver }) => receiver)?.receiver))
  },
  'a tool that reads remotes': ({ world }) => world.add(new CaptureTool(world.air)),
  'a new keypad': ({ world }) => world.add(new Keypad(world.hubs)),
}

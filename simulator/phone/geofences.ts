import type * as c from '@/platform/contract'
import type { Phone } from './device'

type Region = c.Position & { name: string; radius: number }

/** The regions that the phone watches, by task. They stay when the app ends. */
export class Regions {
  readonly #phone: Phone
  /** What the running app has defined. */
  readonly tasks = new Map<string, Parameters<c.Geofences['define']>[1]>()

  constructor(phone: Phone) {
    this.#phone = phone
  }

  get started() {
    return this.#phone.kept<Record<string, Region>>('regions') ?? {}
  }

  set started(regions: Record<string, Region>) {
    this.#phone.keep('regions', regions)
  }

  /** The phone is carried over the border of each region that it watches. */
  async cross(way: 'in' | 'out') {
    for (const task of Object.keys(this.started)) await this.tasks.get(task)?.(way)
  }
}

export function createGeofences(phone: Phone): c.Geofences {
  const { regions } = phone
  function needPermission() {
    if (!phone.now.granted.includes('background-location'))
      throw new Error('Not authorized to use background location services')
  }
  return {
    define: (task, onCrossing) => {
      regions.tasks.set(task, onCrossing)
      phone.untilAppEnds(() => regions.tasks.delete(task))
    },
    isStarted: async task => {
      needPermission()
      return task in regions.started
    },
    stop: async task => {
      needPermission()
      const { [task]: _, ...others } = regions.started
      regions.started = others
    },
  }
}

import type { Module } from '../records/module'

/** Hubs that can be opened without a look at them first. */
export const usableHubs = (modules: Module[]) =>
  modules.filter(module => module.bleEnabled && !module.needsSetup)

/** The hub that is meant when nobody names one: the primary one, else the only one. */
export function defaultHub(modules: Module[], primaryId: string | null): Module | undefined {
  const usable = usableHubs(modules)
  return usable.find(({ id }) => id === primaryId) ?? (usable.length === 1 ? usable[0] : undefined)
}

/** The hub that a link names, if it can be opened at all; without a name the default one. */
export function linkedHub(modules: Module[], primaryId: string | null, id?: string): Module | undefined {
  return id === undefined ? defaultHub(modules, primaryId) : usableHubs(modules).find(hub => hub.id === id)
}

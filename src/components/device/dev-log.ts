import { facts } from '@/platform'

/** Whether this is a developer's build: its application id says so, perhaps with the development server's own word. */
export const DEV_LOGS = /\.dev(\.debug)?$/.test(facts.applicationId)

/** Prints one line, in a developer's build only. */
export function devLog(...values: unknown[]): void {
  // biome-ignore lint/suspicious/noConsole: the one place that may
  if (DEV_LOGS) console.log(...values)
}

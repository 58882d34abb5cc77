import { spawnSync } from 'node:child_process'

/** Runs a command in this terminal and answers its exit status. */
export const run = (command, args, options) =>
  spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32', ...options }).status ?? 1

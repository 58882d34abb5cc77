import { spawnSync } from 'node:child_process'

/** Runs a command in this terminal and answers its exit status. */
export const run = (command, args, options) =>
  spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32', ...options }).status ?? 1

/** Ends a child that may still run. On Windows `kill` would end only the shell around it. */
export function end(child, signal) {
  if (process.platform !== 'win32') child.kill(signal)
  else if (child.exitCode === null) spawnSync('taskkill', ['/pid', `${child.pid}`, '/t', '/f'])
}

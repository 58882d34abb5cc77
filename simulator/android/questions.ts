import type { Clock } from './clock.ts'
import type { Answers } from './engine.ts'

const OPENING_MS = 100
const ANSWER_MS = 1500

/** What a person does with a question of the system: the back key is neither a yes nor a no. */
export type Answer = 'allow' | 'refuse' | 'back'

interface Parts {
  clock: Clock
  /** A question lies above the app, which goes to the background meanwhile. */
  cover(isCovered: boolean): void
}

/** Android's permissions, as React Native's module and Expo's ones tell of them. */
export function createQuestions({ clock, cover }: Parts) {
  const granted = new Set<string>()
  /** Refused at least once: only then Android says that it would ask again. */
  const refused = new Set<string>()
  let isOpen = false
  let isLost = false
  let answer: Answer = 'allow'

  /** Android shows one question. Another one is cancelled at once, and React Native loses the answer to the first. */
  const ask = (names: string[]) =>
    new Promise<void>(resolve => {
      if (names.every(name => granted.has(name))) return resolve()
      if (isOpen) {
        isLost = true
        return resolve()
      }
      isOpen = true
      isLost = false
      clock.schedule(() => cover(true), OPENING_MS)
      clock.schedule(() => {
        isOpen = false
        for (const name of names) {
          if (answer === 'allow') granted.add(name)
          if (answer === 'refuse') refused.add(name)
        }
        cover(false)
        if (!isLost) resolve()
      }, ANSWER_MS)
    })

  const told = (name: string) => {
    if (granted.has(name)) return 'granted'
    return refused.has(name) ? 'denied' : 'never_ask_again'
  }
  const toldByExpo = (name: string, wasAsked: boolean) => ({
    status: granted.has(name) ? 'granted' : wasAsked ? 'denied' : 'undetermined',
    granted: granted.has(name),
    canAskAgain: granted.has(name) || refused.has(name) || !wasAsked,
    expires: 'never',
  })

  const forReactNative: Answers = {
    checkPermission: async (name: string) => granted.has(name),
    async requestPermission(name: string) {
      await ask([name])
      return told(name)
    },
    async requestMultiplePermissions(names: string[]) {
      await ask(names)
      return Object.fromEntries(names.map(name => [name, told(name)]))
    },
  }

  return {
    granted,
    forReactNative,
    forExpo: (name: string): Answers => ({
      getPermissionsAsync: () => toldByExpo(name, false),
      async requestPermissionsAsync() {
        await ask([name])
        return toldByExpo(name, true)
      },
    }),
    /** What the person will do with each question from now on. */
    willAnswer(next: Answer) {
      answer = next
    },
  }
}

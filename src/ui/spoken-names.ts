import { createContext } from 'react'

/** What the dialog around is called. A phone's screen reader has said it, and passes over a text that repeats it. */
export const SpokenNames = createContext<readonly unknown[]>([])

import { createContext } from 'react'

/**
 * Texts that the dialog around them has said as its name. A phone's screen reader passes them over there.
 */
export const Said = createContext<readonly unknown[]>([])

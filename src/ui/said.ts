import { createContext } from 'react'

/**
 * Texts that something around them says already: a dialog its title, a switch what stands beside it. A phone's screen
 * reader passes them over there.
 */
export const Said = createContext<readonly unknown[]>([])

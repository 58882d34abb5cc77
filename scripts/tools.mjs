import { delimiter, resolve } from 'node:path'

/** Lets a script find the installed tools and their Node, also when it isn't npm that has started it. */
process.env.PATH = resolve('node_modules/.bin') + delimiter + process.env.PATH

export { artFor } from './well/pictures'

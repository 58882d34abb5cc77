import { validate as complain } from 'react-native-web/dist/exports/StyleSheet/validate'

/**
 * While developing, react-native-web complains of styles that it doesn't know, and takes them out. It doesn't know the
 * direction of a row: in Persian a page would run from left to right.
 */
export const validate = ({ direction, ...others }) => complain(others)

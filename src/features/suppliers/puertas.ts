/** What other features may ask of the suppliers themselves; orders and the review of their papers have doors of their own. */

export { QueSeCuenta } from './QueSeCuenta'
export { SelectorProveedor } from './SelectorProveedor'

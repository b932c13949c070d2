import { uuidComun } from './ids'

/** The branch that every business begins with. What names no branch belongs to it. */
export const MATRIZ = uuidComun('tiendorapv:sucursal:matriz')

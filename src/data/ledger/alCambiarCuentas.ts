import { alCambiarTabla } from '../sync/Cambios'

/**
 * Tells that something has moved in accounts of this kind, or in that of `de` alone (UUID): what is sold changes the sums of
 * articles, which are no concern of who reads what customers owe. The answer ends it.
 */
export const alCambiarCuentas = (cuenta: string, oyente: () => unknown, de?: string): (() => void) =>
  alCambiarTabla('libro_sumas', ({ guardadas }) => {
    if (guardadas.some(fila => fila.cuenta === cuenta && (de === undefined || fila.de === de))) oyente()
  })

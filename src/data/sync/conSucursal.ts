import type { CambioFila } from './filasPendientes'
import { tablasMensuales } from './tablas'

/** Work is done for a branch, too. */
const CON_LUGAR = [...tablasMensuales, 'crm_servicios']
/** These are nobody's place: a creditor, a paper for the tax office. */
const SIN_LUGAR = ['acreedores', 'complementos_pago']

/** Only a whole row tells when it happened. */
const NACE = /^fecha_(movimiento|abono|devolucion)$/

const esNueva = ({ campos, antes, nueva }: CambioFila) =>
  nueva || (!antes && Object.keys(campos).some(campo => NACE.test(campo)))

/** What happens keeps the branch where it happened, wherever the till stands when the cloud learns of it. */
export function conSucursal(fila: CambioFila, idSucursal: string | undefined): CambioFila {
  const { tabla, campos } = fila
  const tieneLugar = CON_LUGAR.includes(tabla) && !SIN_LUGAR.includes(tabla)
  if (!idSucursal || !tieneLugar || campos.id_sucursal !== undefined || !esNueva(fila)) return fila
  return { ...fila, campos: { ...campos, id_sucursal: idSucursal } }
}

import { MATRIZ } from '#data/database/matriz'
import { redondear6 } from '#data/database/valores'
import type { DocumentoVenta } from './DocumentoVenta'
import type { LineaDocumento } from './LineaDocumento'

type DeDocumento = Pick<DocumentoVenta, 'idSucursal'>

/** UUID of the branch that the goods of a line left from. */
export const sucursalDeLinea = ({ sucursal }: LineaDocumento, { idSucursal }: DeDocumento): string =>
  sucursal ?? idSucursal ?? MATRIZ

const clave = ({ idArticulo, idVariante, idLote, idKit, nombreArticulo }: LineaDocumento) =>
  [idArticulo ?? nombreArticulo, idVariante, idLote, idKit].join(' ')

/**
 * Other lines for a note that was sold before, each with the branch that its goods leave from: what had left stays out of its own, what
 * is added leaves from `aqui`. More of the same is a line of its own then. What is in kits leaves together.
 */
export function lineasPorSucursal(
  lineas: readonly LineaDocumento[],
  antes: DeDocumento & Pick<DocumentoVenta, 'items'>,
  aqui: string = MATRIZ,
): readonly LineaDocumento[] {
  const salieron = antes.items.map(linea => ({
    clave: clave(linea),
    sucursal: sucursalDeLinea(linea, antes),
    quedan: linea.cantidad,
  }))
  // A shop with one branch has nothing to tell apart.
  if (salieron.every(({ sucursal }) => sucursal === aqui)) return lineas
  return lineas.flatMap(linea => {
    const partes: LineaDocumento[] = []
    let falta = linea.cantidad
    const poner = (cantidad: number, sucursal: string) => {
      const suya = sucursal === (antes.idSucursal ?? MATRIZ) ? undefined : sucursal
      const igual = partes.findIndex(parte => parte.sucursal === suya)
      if (igual < 0) partes.push({ ...linea, cantidad, sucursal: suya })
      else
        partes[igual] = { ...linea, sucursal: suya, cantidad: redondear6(partes[igual]!.cantidad + cantidad) }
    }
    for (const salida of salieron) {
      if (falta <= 0 || salida.clave !== clave(linea) || salida.quedan <= 0) continue
      const cantidad = linea.componentesKit ? falta : Math.min(falta, salida.quedan)
      salida.quedan = redondear6(salida.quedan - cantidad)
      falta = redondear6(falta - cantidad)
      poner(cantidad, salida.sucursal)
    }
    if (falta > 0) poner(falta, aqui)
    return partes
  })
}

import { MATRIZ } from '#data/database/matriz'
import { redondear6 } from '#data/database/valores'
import type { DocumentoVenta } from './DocumentoVenta'
import type { LineaDocumento } from './LineaDocumento'

type DeDocumento = Pick<DocumentoVenta, 'idSucursal'>

/** UUID of the branch that the goods of a line left from. */
export const sucursalDeLinea = ({ sucursal }: LineaDocumento, { idSucursal }: DeDocumento): string =>
  sucursal ?? idSucursal ?? MATRIZ

/** Sets of one name may have other sizes in them. */
const clave = ({
  idArticulo,
  idVariante,
  idLote,
  idKit,
  nombreArticulo,
  componentesKit = [],
}: LineaDocumento) =>
  [
    ...[idArticulo ?? nombreArticulo, idVariante, idLote, idKit],
    ...componentesKit.flatMap(parte => [parte.idArticulo, parte.idVariante]),
  ].join(' ')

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
  if ((antes.idSucursal ?? MATRIZ) === aqui && salieron.every(({ sucursal }) => sucursal === aqui))
    return lineas
  const repartidas = lineas.map(linea => ({ linea, falta: linea.cantidad, partes: [] as LineaDocumento[] }))
  const poner = ({ linea, partes }: (typeof repartidas)[number], cantidad: number, sucursal: string) => {
    const suya = sucursal === (antes.idSucursal ?? MATRIZ) ? undefined : sucursal
    const igual = partes.findIndex(parte => parte.sucursal === suya)
    if (igual < 0) partes.push({ ...linea, cantidad, sucursal: suya })
    else
      partes[igual] = { ...linea, sucursal: suya, cantidad: redondear6(partes[igual]!.cantidad + cantidad) }
  }
  // What stood there keeps its own branch, before more of the same takes what another line has left.
  for (const propias of [true, false])
    for (const repartida of repartidas) {
      const { linea } = repartida
      for (const salida of salieron) {
        if (repartida.falta <= 0 || salida.clave !== clave(linea) || salida.quedan <= 0) continue
        if (propias && salida.sucursal !== sucursalDeLinea(linea, antes)) continue
        const cantidad = linea.componentesKit ? repartida.falta : Math.min(repartida.falta, salida.quedan)
        salida.quedan = redondear6(salida.quedan - cantidad)
        repartida.falta = redondear6(repartida.falta - cantidad)
        poner(repartida, cantidad, salida.sucursal)
      }
    }
  return repartidas.flatMap(repartida => {
    if (repartida.falta > 0) poner(repartida, repartida.falta, aqui)
    return repartida.partes
  })
}

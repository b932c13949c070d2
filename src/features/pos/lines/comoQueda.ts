import { obtenerUniones } from '#business/article/ListaUniones'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { buscarLocalId } from '#data/database/ids'
import { buscar } from '#registry'

type Pieza = Pick<LineaDocumento, 'idArticulo' | 'idVariante'>

const seFue = (pieza: Pieza) => pieza.idArticulo !== undefined && !articuloDeLinea(pieza)

/** Ends when it is known which products were joined, where one of these is gone. */
export const cargarQueda = async (lineas: readonly LineaDocumento[]): Promise<void> => {
  if (lineas.flatMap<Pieza>(linea => linea.componentesKit ?? linea).some(seFue)) await obtenerUniones().carga
}

function piezaQueQueda<P extends Pieza>(pieza: P): P {
  const uuid = seFue(pieza) ? buscarLocalId('articulo', pieza.idArticulo!) : undefined
  const uniones = uuid ? obtenerUniones() : undefined
  const queda = uuid && buscar('ListaArticulos').porUuid(uniones!.quedaDe(uuid))
  if (!queda) return pieza
  const idVariante = pieza.idVariante && uniones!.quedaDe(pieza.idVariante)
  return { ...pieza, idArticulo: queda.idArticulo, idVariante }
}

/** A product that was joined to its double since the line was written is that one: it comes off its shelf. */
export const comoQueda = <L extends LineaDocumento>(linea: L): L =>
  linea.componentesKit
    ? { ...linea, componentesKit: linea.componentesKit.map(piezaQueQueda) }
    : piezaQueQueda(linea)

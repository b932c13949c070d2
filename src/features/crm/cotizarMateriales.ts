import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { cotizarLineas } from '#features/pos/puertas'
import { buscar } from '#registry'
import { documentosDe, fueraDe, sigueEnPie, traerDocumentos, vinculosDe } from './ListaDocumentosHoja'
import {
  type Hoja,
  type MaterialHoja,
  materialesComoLineas,
  materialesDe,
  nombreEnHoja,
  notaDeHoja,
  obtenerListaHojas,
} from './ListaHojas'
import { vincularDocumento } from './vincularDocumento'

/** What is on the sheet and in none of its quotes and sales yet. */
export async function materialesSinDocumento(hoja: Hoja): Promise<MaterialHoja[]> {
  await traerDocumentos(hoja)
  const enPie = new Set(
    documentosDe(hoja)
      .filter(sigueEnPie)
      .flatMap(({ vinculados }) => vinculados),
  )
  const suyos = vinculosDe(hoja.idUuid).filter(({ documento }) => enPie.has(documento))
  return fueraDe(suyos, materialesDe(hoja.idUuid))
}

const cuantosDe = (materiales: readonly MaterialHoja[]) =>
  JSON.stringify(Object.fromEntries(materiales.map(({ idUuid, cantidad }) => [idUuid, cantidad])))

/** A quote of them, which belongs to the sheet. Nothing where nothing is left to quote, or he went back. */
export async function cotizarMateriales(hoja: Hoja): Promise<DetalleVenta | undefined> {
  const materiales = await materialesSinDocumento(hoja)
  if (!materiales.length) return undefined
  const cotizacion = await cotizarLineas({
    cliente: hoja.cliente,
    nombreCliente: nombreEnHoja(hoja),
    nota: notaDeHoja(hoja),
    lineas: materialesComoLineas(materiales),
  })
  if (cotizacion) await vincularDocumento(hoja, cotizacion, cuantosDe(materiales))
  return cotizacion
}

/** One that was made at the till, of the materials that the sheet brought there and that were left on the ticket. */
export async function vincularCotizacion(id: string, cotizacion: DetalleVenta): Promise<void> {
  const hoja = obtenerListaHojas().porUuid(id)
  if (!hoja) return
  const esDe = ({ articulo, descripcion }: MaterialHoja) => {
    const numero = articulo && buscar('ListaArticulos').porUuid(articulo)?.idArticulo
    return cotizacion.items.some(({ idArticulo, nombreArticulo }) =>
      numero ? idArticulo === numero : nombreArticulo.toUpperCase() === descripcion.toUpperCase(),
    )
  }
  await vincularDocumento(hoja, cotizacion, cuantosDe(materialesDe(id).filter(esDe)))
}

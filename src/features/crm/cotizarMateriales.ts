import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { cotizarLineas } from '#features/pos/puertas'
import {
  documentosDe,
  fueraDe,
  obtenerDocumentosHoja,
  sigueEnPie,
  vincularDocumento,
} from './ListaDocumentosHoja'
import {
  type Hoja,
  type MaterialHoja,
  materialesComoLineas,
  materialesDe,
  obtenerMaterialesHoja,
} from './ListaHojas'

/** What is on the sheet and in none of its quotes and sales yet. */
export async function materialesSinDocumento(hoja: Hoja): Promise<MaterialHoja[]> {
  const vinculos = obtenerDocumentosHoja()
  await Promise.all([vinculos.carga, obtenerMaterialesHoja().carga])
  const enPie = new Set(
    documentosDe(hoja)
      .filter(sigueEnPie)
      .map(({ idUuid }) => idUuid),
  )
  const suyos = vinculos.por('hoja', hoja.idUuid).filter(({ documento }) => enPie.has(documento))
  return fueraDe(suyos, materialesDe(hoja.idUuid))
}

/** A quote of them, which belongs to the sheet. Nothing where nothing is left to quote, or he went back. */
export async function cotizarMateriales(hoja: Hoja): Promise<DetalleVenta | undefined> {
  const materiales = await materialesSinDocumento(hoja)
  if (!materiales.length) return undefined
  const cotizacion = await cotizarLineas({
    cliente: hoja.cliente,
    nota: hoja.titulo,
    lineas: materialesComoLineas(materiales),
  })
  const cuantos = Object.fromEntries(materiales.map(({ idUuid, cantidad }) => [idUuid, cantidad]))
  if (cotizacion) await vincularDocumento(hoja, cotizacion, JSON.stringify(cuantos))
  return cotizacion
}

import { baseLocalAbierta } from '#data/database/BaseLocal'
import { buscar } from '#registry'
import { ventasDeFolio } from './ventasEnBase'

/** As whoever has the ticket types it, whole or without its series. */
const FOLIO = /^(?=.{4})(?:[A-Z\d]{1,6}-)*\d+$/

/** Reads old sales with that folio into the list; those of the last weeks are there. `sigue`: whether somebody still asks for them. */
export async function traerPorFolio(texto: string, sigue: () => boolean): Promise<void> {
  const folio = texto.trim().toUpperCase()
  const ventas = buscar('ListaVentas')
  const base = baseLocalAbierta()
  if (!base || !FOLIO.test(folio) || ventas.porCodigo(folio)) return
  const halladas = await ventasDeFolio(base, folio)
  if (sigue()) await ventas.traer(halladas)
}

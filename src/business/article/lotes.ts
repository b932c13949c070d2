import { baseLocalAbierta } from '#data/database/BaseLocal'
import {
  leerFechaFlexible,
  leerIdOpcional,
  leerObjeto,
  leerRealFlexible,
  redondear6,
  textoONulo,
} from '#data/database/valores'
import { conSucursales } from '#data/ledger/existencias'
import { recordarTabla } from '#data/sync/recordarTabla'
import { buscarOpcional } from '#registry'

/** One receipt of an article, with its own cost and what is left of it. */
export interface LoteStock {
  readonly id: string
  readonly idArticulo: number
  readonly costoUnitario: number
  readonly cantidadEntrada: number
  /** Below zero: more was sold out of it than it held. */
  readonly existencia: number
  readonly fechaEntrada: Date
  readonly idSucursal?: string
  readonly caducaEn?: Date
  readonly calidad?: string
  readonly idConsignacion?: string
}

interface ConsumoLote {
  readonly idLote: string
  readonly cantidad: number
  readonly costoUnitario: number
}

export function loteDesdeMapa(valor: unknown): LoteStock | undefined {
  const json = leerObjeto(valor)
  const id = textoONulo(json.id)
  const idArticulo = leerIdOpcional(json.idArticulo ?? json.id_producto)
  if (!id || idArticulo === undefined) return undefined
  const cantidadEntrada = leerRealFlexible(json.cantidadEntrada ?? json.cantidad_entrada) ?? 0
  return {
    id,
    idArticulo,
    costoUnitario: leerRealFlexible(json.costoUnitario ?? json.costo_unitario) ?? 0,
    cantidadEntrada,
    existencia: leerRealFlexible(json.existencia) ?? cantidadEntrada,
    fechaEntrada: leerFechaFlexible(json.fechaEntrada ?? json.fecha_entrada) ?? new Date(),
    idSucursal: textoONulo(json.idSucursal ?? json.id_sucursal),
    caducaEn: leerFechaFlexible(json.caducaEn ?? json.caduca_en),
    calidad: textoONulo(json.calidad),
    idConsignacion: textoONulo(json.idConsignacion ?? json.id_consignacion),
  }
}

/** Batches with something left, oldest first. */
export const lotesDisponiblesFifo = (lotes: readonly LoteStock[]) =>
  lotes
    .filter(lote => lote.existencia > 0.0005)
    .sort((a, b) => a.fechaEntrada.getTime() - b.fechaEntrada.getTime() || (a.id < b.id ? -1 : 1))

/** Takes a quantity out of the oldest batches; it may be more than they hold. */
export function asignarConsumoFifo(lotes: readonly LoteStock[], cantidad: number): ConsumoLote[] {
  const consumos: ConsumoLote[] = []
  let falta = cantidad
  for (const { id, existencia, costoUnitario } of lotesDisponiblesFifo(lotes)) {
    if (falta <= 0) break
    const tomada = redondear6(Math.min(falta, existencia))
    consumos.push({ idLote: id, cantidad: tomada, costoUnitario })
    falta = redondear6(falta - tomada)
  }
  return consumos
}

/** The batches in use in this branch; `ademas` narrows them down in SQL. */
export async function lotesActivosLocales(ademas = ''): Promise<LoteStock[]> {
  await conSucursales()
  const sucursales = buscarOpcional('ListaSucursales')
  const filas = await baseLocalAbierta()?.consultar<{ json: string }>(
    `SELECT json FROM lotes_local
     WHERE idEmpresa = 0 AND estado = 'activo' AND borradoEn IS NULL AND json_valid(json) ${ademas}`,
  )
  return (filas ?? [])
    .flatMap(fila => loteDesdeMapa(JSON.parse(fila.json)) ?? [])
    .filter(({ idSucursal }) => !sucursales || sucursales.esDeAqui(idSucursal))
}

/**
 * Those with something left, by article, at hand for the till, which asks with every article. Years of used up batches
 * are no part of it: it is read again after each sale from a batch.
 */
export const lotesPorArticulo = recordarTabla('lotes_local', async () => {
  const porArticulo = new Map<number, LoteStock[]>()
  for (const lote of await lotesActivosLocales("AND coalesce(json ->> 'existencia', 1) <> 0"))
    porArticulo.set(lote.idArticulo, [...(porArticulo.get(lote.idArticulo) ?? []), lote])
  return porArticulo
})

import type { Articulo } from '#business/article/Articulo'
import { ajusteExistencia } from '#business/article/ajusteExistencia'
import {
  asignarConsumoFifo,
  type LoteStock,
  lotesDisponiblesFifo,
  lotesPorArticulo,
} from '#business/article/lotes'
import { consumirLotes, moverLote } from '#business/document/lotesDeLineas'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear3, redondear6 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { Cambios } from '#data/sync/Cambios'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { fechaCorta } from '#ui/text/formato'
import type { PermisoAjuste } from '../permisoAjuste'

export const CALIDADES = ['primera', 'segunda', 'tercera', 'remate'] as const
/** Scales differ by less than a gram. */
const TOLERANCIA = 0.0005

type LoteNuevo = Pick<LoteStock, 'idArticulo' | 'costoUnitario' | 'existencia' | 'caducaEn' | 'calidad'> & {
  /** UUID of the goods receipt that brought it. */
  idIngreso?: string
  /** All of it; some may be sold already. */
  cantidadEntrada?: number
  /** How much of it was sold without a batch, before it was received. */
  vendidoAntes?: number
}

/** What arrived, or what was sorted out, as a batch of its own. */
function crearLote(tx: Cambios, { caducaEn, ...lote }: LoteNuevo): void {
  const id = nuevoUuid()
  const ahora = isoUtc()
  tx.guardar('lotes_local', {
    id,
    idEmpresa: 0,
    estado: 'activo',
    json: JSON.stringify({
      cantidadEntrada: lote.existencia,
      ...lote,
      id,
      idSucursal: idSucursalActual(),
      fechaEntrada: ahora,
      caducaEn: caducaEn?.toISOString(),
    }),
    updatedAt: ahora,
  })
}

interface Llegada {
  readonly articulo: Pick<Articulo, 'idArticulo'>
  readonly cantidad: number
  /** Of one piece, without VAT. */
  readonly costo: number
  readonly caducaEn?: Date
}

const sumar = (lotes: readonly LoteStock[]) =>
  redondear6(lotes.reduce((suma, { existencia }) => suma + existencia, 0))

/**
 * More may have been sold than the batches tell: 12 pieces are there, in batches 15. Those 3 went out of the oldest batches or,
 * where these are empty, out of what comes now. First they make up for batches out of which more was sold than they held.
 */
export function saldarLotes(lotes: readonly LoteStock[], stock: number, llegan: readonly number[]) {
  const llenos = lotesDisponiblesFifo(lotes)
  const deben = lotes.filter(({ existencia }) => existencia < 0)
  let faltan = Math.max(0, redondear6(sumar(llenos) - stock))
  let porSaldar = -sumar(deben)
  const gastar = (existencia: number) => {
    const sale = Math.min(existencia, faltan)
    faltan = redondear6(faltan - sale)
    const vendidoAntes = Math.max(0, redondear6(sale - porSaldar))
    porSaldar = redondear6(porSaldar - sale + vendidoAntes)
    return { cambio: -sale, vendidoAntes }
  }
  const salen = llenos.map(({ id, existencia }) => ({ id, ...gastar(existencia) }))
  const nuevos = llegan.map(cantidad => {
    const { cambio, vendidoAntes } = gastar(cantidad)
    return { existencia: redondear6(cantidad + cambio), vendidoAntes }
  })
  let saldado = redondear6(-sumar(deben) - porSaldar)
  const vuelven = deben.map(({ id, existencia }) => {
    const cambio = Math.min(-existencia, saldado)
    saldado = redondear6(saldado - cambio)
    return { id, cambio, vendidoAntes: 0 }
  })
  return { cambios: [...salen, ...vuelven].filter(({ cambio }) => cambio !== 0), nuevos }
}

/** What a receipt brings, a batch for each line. */
export async function recibirLotes(
  llegadas: readonly Llegada[],
  idIngreso: string,
): Promise<(tx: Cambios) => void> {
  const lotes = await lotesPorArticulo()
  return tx => {
    for (const idArticulo of new Set(llegadas.map(({ articulo }) => articulo.idArticulo))) {
      const suyas = llegadas.filter(({ articulo }) => articulo.idArticulo === idArticulo)
      const cantidades = suyas.map(({ cantidad }) => cantidad)
      const { stock = 0 } = buscar('ListaArticulos').porNumero(idArticulo) ?? {}
      const { cambios, nuevos } = saldarLotes(lotes.get(idArticulo) ?? [], stock, cantidades)
      for (const { id, cambio, vendidoAntes } of cambios) moverLote(tx, id, cambio, vendidoAntes)
      for (const [i, nuevo] of nuevos.entries())
        crearLote(tx, {
          ...nuevo,
          idArticulo,
          idIngreso,
          costoUnitario: suyas[i]!.costo,
          caducaEn: suyas[i]!.caducaEn,
          cantidadEntrada: cantidades[i],
        })
    }
  }
}

/** What a receipt brought never came; what was sold out of it is missing now. */
export const vaciarLotesDe = (tx: Cambios, idIngreso: string) =>
  tx.actualizarCon(
    'lotes_local',
    `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.vendidoAntes', 0, '$.existencia',
       round(json ->> 'existencia' + coalesce(json ->> 'vendidoAntes', 0) - json ->> 'cantidadEntrada', 6))
     WHERE json_valid(json) AND json ->> '$.idIngreso' = ?`,
    [isoUtc(), idIngreso],
  )

const cambiarLote = (tx: Cambios, { id }: LoteStock, campo: string, valor: string | number) =>
  tx.actualizarCon(
    'lotes_local',
    `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.' || ?, ?) WHERE id = ?`,
    [isoUtc(), campo, valor, id],
  )

/**
 * Where nobody says of which batch they are, goods go out of the oldest, as the till sells them. Of another branch this till
 * knows none.
 */
export async function gastarLotes(
  salidas: readonly { articulo: Pick<Articulo, 'idArticulo'>; cantidad: number }[],
  sucursal = idSucursalActual(),
): Promise<(tx: Cambios) => void> {
  if (sucursal !== idSucursalActual()) return () => {}
  const lotes = await lotesPorArticulo()
  const consumos = salidas.flatMap(({ articulo, cantidad }) =>
    asignarConsumoFifo(lotes.get(articulo.idArticulo) ?? [], cantidad),
  )
  return tx => consumirLotes(tx, consumos)
}

const quedan = ({ existencia }: LoteStock, kilos: number) => Math.max(0, redondear3(existencia - kilos))

function exigirCalidad(calidad: string) {
  if (!(CALIDADES as readonly string[]).includes(calidad)) throw new Error('Calidad no válida')
}

/** Takes spoilt kilos out of the batch and out of the stock. */
export async function registrarMermaLote(
  lote: LoteStock,
  articulo: Articulo,
  kilos: number,
  _permiso: PermisoAjuste,
) {
  if (!(kilos > 0)) throw new Error('Escribe kilos mayores a cero')
  if (kilos > lote.existencia + TOLERANCIA) throw new Error('No hay tanta existencia en el lote')
  const suyo = { ...articulo, precioCompra: lote.costoUnitario || articulo.precioCompra }
  const ajuste = ajusteExistencia(suyo, -kilos, `Lote del ${fechaCorta(lote.fechaEntrada)}`, 'MERMA')
  await registrarOperacion({
    tipo: 'lote.sync',
    descripcion: `Merma ${articulo.nombre}`,
    enEquipo: tx => {
      ajuste.enEquipo(tx)
      cambiarLote(tx, lote, 'existencia', quedan(lote, kilos))
    },
    filas: ajuste.filas,
  })
}

export async function cambiarCalidadLote(lote: LoteStock, calidad: string) {
  exigirCalidad(calidad)
  await guardarEnEquipo(tx => cambiarLote(tx, lote, 'calidad', calidad))
}

/** The last day on which it may be sold, as its boxes say. */
export const cambiarCaducidadLote = (lote: LoteStock, caducaEn: Date) =>
  guardarEnEquipo(tx => cambiarLote(tx, lote, 'caducaEn', caducaEn.toISOString()))

/** A part of the batch is worth less from now on: it becomes a batch of its own, and the stock stays what it was. */
export async function reclasificarLote(lote: LoteStock, articulo: Articulo, calidad: string, kilos: number) {
  exigirCalidad(calidad)
  if (!(kilos > 0) || kilos > lote.existencia + TOLERANCIA)
    throw new Error('Kilos de reclasificación inválidos')
  const { enEquipo, filas } = unirPartes([
    ajusteExistencia(articulo, -kilos, `Sale a ${calidad}`, 'RECLASIFICACION'),
    ajusteExistencia(articulo, kilos, `Entra a ${calidad}`, 'RECLASIFICACION'),
  ])
  const { idArticulo, costoUnitario, caducaEn } = lote
  await registrarOperacion({
    tipo: 'lote.sync',
    descripcion: `Reclasificar ${articulo.nombre}`,
    enEquipo: tx => {
      enEquipo(tx)
      cambiarLote(tx, lote, 'existencia', quedan(lote, kilos))
      crearLote(tx, { idArticulo, costoUnitario, caducaEn, calidad, existencia: kilos })
    },
    filas,
  })
}

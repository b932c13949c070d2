import { dineroDe } from '#business/document/AbonoVenta'
import { cobradoEn, formaDeCobro } from '#business/document/cobros'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { pagadoSegunNube } from '#business/drawer/categoriasGasto'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import {
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  redondear2,
} from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { abonoDesdeFila } from '../filasAbono'
import { corteDeCierre, obtenerCierres } from './ListaCierres'
import { resumirCaja } from './resumirCaja'

/** Something that moved cash, by the UUID under which the drawer notes it. */
type Movido = readonly [uuid: string, efectivo: number]

/** Payments of notes and tapes, and money without a sale, that this till has told the cloud of. */
const DE_NUBE = `SELECT tabla, id, json FROM sync_hecho WHERE tabla IN ('abonos', 'movimientos_caja') AND borradoEn IS NULL
  AND json_valid(json) AND json ->> '$.origen_equipo_id' = ? AND coalesce(json ->> '$.fecha_abono', json ->> '$.fecha_movimiento') >= ?`

async function deNube(base: BaseAbierta, equipo: string, desde: Date): Promise<Movido[]> {
  const filas = await base.consultar<{ tabla: string; id: string; json: string }>(DE_NUBE, [
    equipo,
    isoUtc(desde),
  ])
  return filas.map(({ tabla, id, json }): Movido => {
    const fila = leerObjeto(leerJson(json))
    if (
      tabla === 'movimientos_caja' &&
      pagadoSegunNube(leerTexto(fila.categoria), leerTexto(fila.id_registro))
    )
      return [id, 0]
    if (tabla === 'movimientos_caja')
      return [id, (fila.tipo === 'salida' ? -1 : 1) * (leerRealFlexible(fila.monto) ?? 0)]
    const abono = abonoDesdeFila(fila)
    return [id, formaDeCobro(abono.metodoPago) === 'EFECTIVO' ? dineroDe(abono) : 0]
  })
}

/** A drawer that nobody has cut keeps the money of other days: what came after the last that the copy knows of them is missing, too. */
async function hastaLaCopia(base: BaseAbierta, periodo: Date): Promise<Date> {
  if (!buscar('ServicioCaja').sinLibros) return periodo
  const [fila] = await base.consultar(
    'SELECT max(createdAt) ultimo FROM caja_mov_local WHERE createdAt < ?',
    [isoLocal(periodo)],
  )
  return leerFechaFlexible(fila?.ultimo) ?? periodo
}

/**
 * By how much more cash lies in this drawer than it says, by what the cloud knows of this till: a copy has neither the last sales and
 * payments, nor what was handed over, nor perhaps the last cut.
 */
export async function efectivoSinAnotar(base: BaseAbierta): Promise<number> {
  const [ventas, servicio, cierres, ahora] = [
    buscar('ListaVentas'),
    buscar('ServicioCaja'),
    obtenerCierres(),
    new Date(),
  ]
  await cierres.carga
  const equipo = buscar('ServicioRedLocal').origenActual.origenEquipoId
  const suyos = cierres.todos.filter(cierre => cierre.equipo === equipo)
  const deCopia = await hastaLaCopia(base, servicio.desde(ahora))
  // A cut of which the copy knows nothing began the period.
  const corte = suyos
    .filter(({ tipo, fecha }) => tipo === 'corte' && fecha && fecha > deCopia)
    .map(corteDeCierre)
    .sort((uno, otro) => otro.cerradoEn.localeCompare(uno.cerradoEn))[0]
  const desde = leerFechaFlexible(corte?.cerradoEn) ?? deCopia
  await ventas.traerPeriodo(desde, ahora)
  const movidos: Movido[] = [
    ...ventas.todos
      .filter(
        venta =>
          venta.origenEquipoId === equipo && Number(venta.fechaDocumento) >= +desde && !estaCancelada(venta),
      )
      .map((venta): Movido => [venta.idUuid, cobradoEn(venta, 'EFECTIVO')]),
    ...(await deNube(base, equipo, desde)),
    ...suyos
      .filter(({ tipo, fecha }) => tipo === 'entrega' && fecha && fecha >= desde)
      .map(({ idUuid, monto }): Movido => [idUuid, -monto]),
  ]
  const anotados = await base.consultar<{ uuid: string }>(
    `SELECT value uuid FROM json_each(?) WHERE value IN (SELECT uuid FROM caja_mov_local)
     OR value IN (SELECT uuid FROM entrega_local)`,
    [JSON.stringify(movidos.map(([uuid]) => uuid))],
  )
  const uuids = new Set(anotados.map(({ uuid }) => uuid))
  const faltan = movidos.reduce((suma, [uuid, efectivo]) => suma + (uuids.has(uuid) ? 0 : efectivo), 0)
  if (!corte) return redondear2(faltan)
  // What that cut left takes the place of what the copy still counts from before it.
  const antes = servicio.delPeriodo(ahora).filter(({ fecha }) => !fecha || fecha < desde)
  const { pendiente, reserva } = resumirCaja(antes, servicio.inicial(ahora)).total
  return redondear2(faltan + corte.pendiente + corte.reserva - pendiente - reserva)
}

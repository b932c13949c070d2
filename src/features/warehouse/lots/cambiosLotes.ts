import type { Articulo } from '#business/article/Articulo'
import { ajusteExistencia } from '#business/article/ajusteExistencia'
import { asignarConsumoFifo, type LoteStock, lotesPorArticulo } from '#business/article/lotes'
import { consumirLotes } from '#business/document/lotesDeLineas'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear3 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { fechaCorta } from '#ui/text/formato'

export const CALIDADES = ['primera', 'segunda', 'tercera', 'remate'] as const
/** Scales differ by less than a gram. */
const TOLERANCIA = 0.0005

type LoteNuevo = Pick<LoteStock, 'idArticulo' | 'costoUnitario' | 'existencia' | 'caducaEn' | 'calidad'> & {
  /** UUID of the goods receipt that brought it. */
  idIngreso?: string
}

/** What arrived, or what was sorted out, as a batch of its own. */
export function crearLote(tx: Cambios, { existencia, caducaEn, ...lote }: LoteNuevo): void {
  const id = nuevoUuid()
  const ahora = isoUtc()
  tx.guardar('lotes_local', {
    id,
    idEmpresa: 0,
    estado: 'activo',
    json: JSON.stringify({
      ...lote,
      id,
      existencia,
      cantidadEntrada: existencia,
      fechaEntrada: ahora,
      caducaEn: caducaEn?.toISOString(),
    }),
    updatedAt: ahora,
  })
}

/** What a receipt brought never came. */
export const vaciarLotesDe = (tx: Cambios, idIngreso: string) =>
  tx.actualizarCon(
    'lotes_local',
    `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.existencia', 0)
     WHERE json_valid(json) AND json ->> '$.idIngreso' = ?`,
    [isoUtc(), idIngreso],
  )

const cambiarLote = (tx: Cambios, { id }: LoteStock, campo: string, valor: string | number) =>
  tx.actualizarCon(
    'lotes_local',
    `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.' || ?, ?) WHERE id = ?`,
    [isoUtc(), campo, valor, id],
  )

/** Where nobody says of which batch they are, goods go out of the oldest, as the till sells them. */
export async function gastarLotes(
  salidas: readonly { articulo: Pick<Articulo, 'idArticulo'>; cantidad: number }[],
): Promise<(tx: Cambios) => void> {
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
export async function registrarMermaLote(lote: LoteStock, articulo: Articulo, kilos: number) {
  if (!(kilos > 0)) throw new Error('Escribe kilos mayores a cero')
  if (kilos > lote.existencia + TOLERANCIA) throw new Error('No hay tanta existencia en el lote')
  const ajuste = ajusteExistencia(articulo, -kilos, `Lote del ${fechaCorta(lote.fechaEntrada)}`, 'MERMA')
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

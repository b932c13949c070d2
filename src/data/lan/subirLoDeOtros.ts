import { claveDeAjuste } from '#data/access/quienDecide'
import { enTurno } from '#data/database/enTurno'
import { leerJson, leerObjeto } from '#data/database/valores'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { EDICION, mismo } from '../sync/disputas'
import { unirACola } from '../sync/entradasCola'
import { type CambioFila, soloCambios } from '../sync/filasPendientes'
import type { Receptores } from '../sync/Receptor'
import { leerDeAqui } from '../sync/Receptor'
import { cargaDe, EN_COLA, leerEnNube, leerSinSaber, type OperacionLan } from './diario'
import { filasDe } from './recibirOperaciones'

const POR_LOTE = 200

interface Historia {
  /** The operation that changed the column last. */
  ultima: string
  /** What it held before the first change, and before each later one. */
  antes: unknown[]
}

const columnaDe = ({ tabla, id }: Pick<CambioFila, 'tabla' | 'id'>, campo: string) =>
  `${tabla} ${id} ${campo}`

/** What was changed in the shop since the cloud is known to have had everything, by column. */
async function leerHistoria(base: BaseAbierta): Promise<ReadonlyMap<string, Historia>> {
  const filas = await base.consultar<Record<'uuid' | 'tabla' | 'id' | 'campos' | 'antes', string>>(
    `SELECT uuid, f.value ->> 'tabla' tabla, f.value ->> 'id' id, f.value -> 'campos' campos, f.value -> 'antes' antes
     FROM lan_operaciones, json_each(iif(json_valid(payloadJson), payloadJson, '{}'), '$.filas') f
     WHERE seq > ? AND f.value -> 'antes' IS NOT NULL ORDER BY seq`,
    [await leerEnNube(base)],
  )
  const historia = new Map<string, Historia>()
  for (const { uuid, campos, antes, ...fila } of filas) {
    const previos = leerObjeto(leerJson(antes))
    for (const campo of Object.keys(leerObjeto(leerJson(campos)))) {
      if (!(campo in previos)) continue
      const columna = columnaDe(fila, campo)
      historia.set(columna, {
        ultima: uuid,
        antes: [...(historia.get(columna)?.antes ?? []), previos[campo]],
      })
    }
  }
  return historia
}

/**
 * The columns of a row that the cloud may lack. Those of a new row that it has told, it knows; of several changes only the
 * last one is told, and none where somebody else has changed the column since.
 */
function loQueFalta(
  fila: CambioFila,
  deAqui: CambioFila['campos'] = {},
  uuid: string,
  historia: ReadonlyMap<string, Historia>,
): CambioFila {
  const { campos } = fila
  const cambios = soloCambios(fila)
  const antes = { ...fila.antes }
  const falta = (campo: string) => {
    const igual = mismo(deAqui[campo], campos[campo])
    if (!(campo in deAqui)) return true
    if (!(campo in cambios)) return igual && !deAqui.actualizado_en
    // What was deleted had been there.
    const sinHistoria = { ultima: uuid, antes: campo === 'borrado_en' ? [null] : [] }
    const { ultima, antes: previos } = historia.get(columnaDe(fila, campo)) ?? sinHistoria
    if (ultima !== uuid) return false
    const previo = igual ? previos[0] : previos.find(uno => mismo(deAqui[campo], uno))
    if (previo !== undefined) antes[campo] = previo
    return igual || previo !== undefined
  }
  const faltan = Object.entries(campos).filter(([campo]) => falta(EDICION in cambios ? EDICION : campo))
  return { ...fila, campos: Object.fromEntries(faltan), ...(fila.antes && { antes }) }
}

/** Puts what another till did into the queue. To be worked out in the turn in which it is written. */
export async function encolarAjena(
  base: BaseAbierta,
  operacion: OperacionLan,
  filas = filasDe(operacion),
): Promise<Sentencia[]> {
  if (!filas.length) return []
  const { uuid: opUuid, tipo, createdAt } = operacion
  const {
    registro = filasDe(operacion)[0]?.id ?? opUuid,
    titulo,
    descripcion = '',
    usuario,
  } = cargaDe(operacion)
  const carga = { opUuid, tipo, titulo, descripcion, usuario, ajena: true as const, filas }
  return unirACola(base, registro, carga, undefined, createdAt)
}

/**
 * How the shop sells, where, and who may do what, is told where it was decided: whoever keeps the door lets nobody else say it.
 */
const loPuedeSubir = ({ tabla, id, campos }: CambioFila, deAqui: CambioFila['campos'] = {}): boolean =>
  claveDeAjuste(tabla, id, campos.clave ?? deAqui.clave) === ''

/**
 * Without internet other tills told this one what they did. Whoever did it will tell the cloud, unless that till never
 * comes back: so it is told from here as well. To be called before the cloud is asked anything: what it knows by then
 * needn't be sent.
 */
export async function subirLoDeOtros(
  base: BaseAbierta,
  receptores: Receptores,
  seguir: () => Promise<boolean>,
): Promise<void> {
  let operaciones = await leerSinSaber(base, POR_LOTE)
  if (!operaciones.length) return
  const historia = await leerHistoria(base)
  while (operaciones.length) {
    for (const operacion of operaciones) await ponerEnCola(base, operacion, receptores, historia)
    operaciones = (await seguir()) ? await leerSinSaber(base, POR_LOTE) : []
  }
  buscarOpcional('ColaOutbox')?.alEntrar()
}

async function ponerEnCola(
  base: BaseAbierta,
  operacion: OperacionLan,
  receptores: Receptores,
  historia: ReadonlyMap<string, Historia>,
) {
  const { uuid, seq } = operacion
  const dichas = filasDe(operacion)
  const deAqui = await leerDeAqui(base, dichas, receptores)
  const filas = dichas
    .map((fila, i) => loQueFalta(fila, deAqui[i], uuid, historia))
    .filter((fila, i) => Object.keys(fila.campos).length && loPuedeSubir(fila, deAqui[i]))
  await enTurno(async () => {
    const enCola = await encolarAjena(base, operacion, filas)
    const sql = 'UPDATE lan_operaciones SET estadoNube = ? WHERE seq = ?'
    await base.transaccion([...enCola, { sql, args: [EN_COLA, seq] }])
  })
}

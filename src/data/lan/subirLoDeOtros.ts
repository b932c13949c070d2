import { enTurno } from '#data/database/enTurno'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import type { Receptores } from '../sync/Bajada'
import { mismo } from '../sync/disputas'
import { unirACola } from '../sync/entradasCola'
import { type CambioFila, soloCambios } from '../sync/filasPendientes'
import { cargaDe, EN_COLA, leerEnNube, leerSinSaber, listarDesde } from './diario'
import { filasDe, leerDeAqui } from './recibirOperaciones'

interface Historia {
  /** The operation that changed the column last. */
  ultima: string
  /** What it held before that, and before each earlier change. */
  antes: unknown[]
}

const columnaDe = ({ tabla, id }: CambioFila, campo: string) => `${tabla} ${id} ${campo}`

/** What was changed in the shop since the cloud is known to have had everything, by column. */
async function leerHistoria(base: BaseAbierta): Promise<ReadonlyMap<string, Historia>> {
  const historia = new Map<string, Historia>()
  for (const operacion of await listarDesde(base, await leerEnNube(base), -1))
    for (const fila of filasDe(operacion))
      for (const campo of Object.keys(fila.antes ?? {})) {
        const { antes = [] } = historia.get(columnaDe(fila, campo)) ?? {}
        antes.push(fila.antes![campo])
        historia.set(columnaDe(fila, campo), { ultima: operacion.uuid, antes })
      }
  return historia
}

/**
 * The columns of a row that the cloud may lack, now that this device knows all that the cloud does: what has been changed
 * since is somebody else's to tell.
 */
function loQueFalta(
  fila: CambioFila,
  deAqui: CambioFila['campos'] | undefined,
  uuid: string,
  historia: ReadonlyMap<string, Historia>,
): CambioFila {
  const { campos, antes } = fila
  const dichas = deAqui?.actualizado_en ? soloCambios(fila) : campos
  const previos = { ...antes }
  const faltan = Object.entries(dichas).filter(([campo, valor]) => {
    const cambios = historia.get(columnaDe(fila, campo))
    if (cambios && cambios.ultima !== uuid) return false
    if (!deAqui || mismo(deAqui[campo], valor)) return true
    // The cloud still has what was there before one of these changes.
    const esViejo = cambios?.antes.some(previo => mismo(deAqui[campo], previo)) ?? false
    if (esViejo) previos[campo] = deAqui[campo]
    return esViejo
  })
  return { ...fila, campos: Object.fromEntries(faltan), ...(antes && { antes: previos }) }
}

/**
 * Without internet other tills told this one what they did. Whoever did it should have told the cloud by now; what it
 * doesn't know is told from here: a till may never come back. To be called when the cloud has told all it knows.
 */
export async function subirLoDeOtros(base: BaseAbierta, receptores: Receptores): Promise<void> {
  const operaciones = await leerSinSaber(base)
  if (!operaciones.length) return
  const historia = await leerHistoria(base)
  for (const operacion of operaciones) {
    const { uuid: opUuid, tipo, createdAt, seq } = operacion
    const filas = filasDe(operacion)
    const deAqui = await leerDeAqui(base, filas, receptores)
    const faltan = filas.map((fila, i) => loQueFalta(fila, deAqui[i], opUuid, historia)).filter(tieneCampos)
    const { registro = filas[0]?.id ?? opUuid, descripcion = '', usuario } = cargaDe(operacion)
    await enTurno(async () => {
      const carga = { opUuid, tipo, descripcion, usuario, filas: faltan }
      const enCola = faltan.length ? await unirACola(base, registro, carga, undefined, createdAt) : []
      const args = [EN_COLA, seq]
      await base.transaccion([
        ...enCola,
        { sql: 'UPDATE lan_operaciones SET estadoNube = ? WHERE seq = ?', args },
      ])
    })
  }
  buscarOpcional('ColaOutbox')?.alEntrar()
}

const tieneCampos = ({ campos }: CambioFila) => Object.keys(campos).length > 0

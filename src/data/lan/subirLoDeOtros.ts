import { enTurno } from '#data/database/enTurno'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import type { Receptores } from '../sync/Bajada'
import { mismo } from '../sync/disputas'
import { unirACola } from '../sync/entradasCola'
import { type CambioFila, soloCambios } from '../sync/filasPendientes'
import { cargaDe, EN_COLA, leerSinSaber } from './diario'
import { filasDe, leerDeAqui } from './recibirOperaciones'

/**
 * The columns of a row that the cloud may lack, now that this device knows all that the cloud does: what has been changed
 * since is somebody else's to tell.
 */
function loQueFalta(fila: CambioFila, deAqui: CambioFila['campos'] | undefined): CambioFila {
  const { campos, antes = {} } = fila
  const dichas = deAqui?.actualizado_en ? soloCambios(fila) : campos
  const faltan = Object.entries(dichas).filter(
    ([campo, valor]) =>
      !deAqui || mismo(deAqui[campo], valor) || (campo in antes && mismo(deAqui[campo], antes[campo])),
  )
  return { ...fila, campos: Object.fromEntries(faltan) }
}

/**
 * Without internet other tills told this one what they did. Whoever did it should have told the cloud by now; what it
 * doesn't know is told from here: a till may never come back. To be called when the cloud has told all it knows.
 */
export async function subirLoDeOtros(base: BaseAbierta, receptores: Receptores): Promise<void> {
  const operaciones = await leerSinSaber(base)
  for (const operacion of operaciones) {
    const filas = filasDe(operacion)
    const deAqui = await leerDeAqui(base, filas, receptores)
    const faltan = filas.map((fila, i) => loQueFalta(fila, deAqui[i])).filter(tieneCampos)
    const { uuid: opUuid, tipo, createdAt, seq } = operacion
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
  if (operaciones.length) buscarOpcional('ColaOutbox')?.alEntrar()
}

const tieneCampos = ({ campos }: CambioFila) => Object.keys(campos).length > 0

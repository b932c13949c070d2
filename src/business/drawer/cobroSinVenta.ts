import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { leerCantidad, leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { CajaDeCobro } from './cajaDeCobro'

/** What somebody has paid for a record and not by a sale, and which till has it. */
export interface CobroSinVenta extends CajaDeCobro {
  /** Of the movement that brought it in; of what another device told that till, of the one with which this began: the till has that. */
  readonly uuid: string
  readonly efectivo: number
  readonly tarjeta: number
  readonly transferencia: number
}

export const idDeCobro = (id: string): string => uuidDeNombre(`caja:cobrado:${id}`)

/** `id` is the record's. */
export const leerCobroSinVenta = (id: string): Promise<CobroSinVenta> => leerMovimientoDeCaja(idDeCobro(id))

/** What came into a drawer, or left it, without a sale, and which till's that was. */
export async function leerMovimientoDeCaja(uuid: string): Promise<CobroSinVenta> {
  const [fila] = await exigirBase().consultar<{ aqui: number; json: string }>(
    `SELECT 1 aqui, payloadJson json FROM caja_mov_local WHERE uuid = ?
     UNION ALL SELECT 0, json FROM sync_hecho WHERE tabla = 'movimientos_caja' AND borradoEn IS NULL AND id = ? LIMIT 1`,
    [uuid, uuid],
  )
  const { monto, tarjeta, transferencia, origen_equipo_id, origen_nombre, devuelve } = leerObjeto(
    leerJson(fila?.json),
  )
  return {
    uuid: leerTexto(leerObjeto(devuelve).cobro) || uuid,
    efectivo: leerCantidad(monto),
    tarjeta: leerCantidad(tarjeta),
    transferencia: leerCantidad(transferencia),
    guardadaAqui: Boolean(fila?.aqui),
    origenEquipoId: leerTexto(origen_equipo_id),
    origenNombre: leerTexto(origen_nombre),
  }
}

import { isoUtc } from '#data/database/tiempo'
import type { ParteOperacion } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { documentoLocal } from '#data/sync/operaciones'
import type { CategoriaCaja } from './categoriasGasto'
import { personaActual } from './PersonaCaja'

interface DineroDeCaja {
  readonly tipo: 'entrada' | 'salida'
  /** In cash. */
  readonly monto: number
  /** What the bank has of it; below 0 it gives it back. */
  readonly tarjeta?: number
  readonly transferencia?: number
  readonly concepto: string
  readonly categoria: CategoriaCaja
}

/** Money that comes in or goes out without a sale or payment of its own: a part of the operation that moves it. */
export function moverCaja(uuid: string, dinero: DineroDeCaja): ParteOperacion {
  const campos = { id_sucursal: idSucursalActual(), ...dinero, fecha_movimiento: isoUtc() }
  return {
    enEquipo: tx =>
      tx.insertarSiFalta(
        'caja_mov_local',
        documentoLocal(dinero.tipo, uuid, dinero.concepto, { ...campos, ...personaActual() }),
      ),
    filas: [{ tabla: 'movimientos_caja', id: uuid, campos }],
  }
}

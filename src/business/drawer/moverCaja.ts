import { isoUtc } from '#data/database/tiempo'
import { leerObjeto, leerTexto } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { abrirEnEspejo, guardarEspejo } from '#data/sync/espejo'
import { documentoLocal } from '#data/sync/operaciones'
import type { Receptor } from '#data/sync/Receptor'
import type { FormaCobro } from '../document/cobros'
import { siEntro } from './anotarEnCaja'
import { columnasDeCaja, esEsteEquipo } from './cajaDeCobro'
import type { CategoriaCaja } from './categoriasGasto'
import type { CobroSinVenta } from './cobroSinVenta'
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
  /** The record (UUID) for which it is paid, once: another till may have done it too, see `pagadoDosVeces`. */
  readonly id_registro?: string
}

/** An amount where it comes in or goes out: cash in the drawer, all else at the bank. */
export function dineroEn(
  forma: FormaCobro,
  tipo: DineroDeCaja['tipo'],
  monto: number,
): Pick<DineroDeCaja, 'tipo' | 'monto' | 'tarjeta' | 'transferencia'> {
  const enBanco = tipo === 'entrada' ? monto : -monto
  return {
    tipo,
    monto: forma === 'EFECTIVO' ? monto : 0,
    ...(forma === 'TARJETA' && { tarjeta: enBanco }),
    ...(forma === 'TRANSFERENCIA' && { transferencia: enBanco }),
  }
}

/**
 * Money that comes in or goes out without a sale or payment of its own: a part of the operation that moves it. `deOtraCaja` is what
 * another till was paid, which gives it back.
 */
export function moverCaja(uuid: string, dinero: DineroDeCaja, deOtraCaja?: CobroSinVenta): ParteOperacion {
  const campos = { id_sucursal: idSucursalActual(), ...dinero, fecha_movimiento: isoUtc() }
  if (deOtraCaja) {
    const { origenEquipoId: equipo, origenNombre: origen_nombre, uuid: cobro } = deOtraCaja
    const suyos = { origen_equipo_id: equipo, origen_nombre, devuelve: { equipo, cobro } }
    const fila = { tabla: 'movimientos_caja', id: uuid, campos: { ...campos, ...suyos } }
    // Taken back before the cloud has told of it, it is that till's money all the same.
    return { enEquipo: tx => abrirEnEspejo(tx, [fila]), filas: [fila] }
  }
  return {
    enEquipo: tx =>
      tx.insertarSiFalta(
        'caja_mov_local',
        documentoLocal(dinero.tipo, uuid, dinero.concepto, { ...campos, ...personaActual() }),
      ),
    filas: [{ tabla: 'movimientos_caja', id: uuid, campos: { ...campos, ...columnasDeCaja() } }],
  }
}

/** What another device has told this till to give back leaves its drawer, once. */
export const recibirMovimientosCaja: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    for (const { id, campos } of filas) {
      const { devuelve, tipo, concepto, ...dinero } = campos
      const { equipo, cobro } = leerObjeto(devuelve)
      if (!esEsteEquipo(equipo)) continue
      const payload = { ...dinero, tipo, concepto, ...personaActual() }
      tx.insertarSiFalta(
        'caja_mov_local',
        documentoLocal(leerTexto(tipo), id, leerTexto(concepto), payload),
        siEntro(leerTexto(cobro)),
      )
    }
  },
}

/** What changes the shop's debts, wherever that is done. */

import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { anotarEntrada } from '#business/drawer/anotarEnCaja'
import { PAGO_DEUDA } from '#business/drawer/categoriasGasto'
import type { DineroMovido } from '#business/drawer/DineroMovido'
import { personaActual } from '#business/drawer/PersonaCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { CambioFila } from '#data/sync/filasPendientes'
import { documentoLocal, registrarOperacion } from '#data/sync/operaciones'
import { buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import type { Titular } from './debts/ListaAcreedores'

type PermisoDeuda = Permiso<'acc.deudas.mutar'>
type DeQuien = Pick<Titular, 'idUuid' | 'nombre' | 'esProveedor'>

/** Not everybody may say what the shop owes. */
export const pedirPermisoDeuda = (nombre: string, antes: number, ahora: number) =>
  pedirPermiso('acc.deudas.mutar', {
    titulo: 'Autorizar deuda',
    lineas: [nombre, `${formatearDinero(antes)} → ${formatearDinero(ahora)}`],
  })

interface Movimiento {
  readonly tipo: 'pago' | 'cargo' | 'ajuste'
  readonly monto: number
  readonly metodo?: string
  readonly nota?: string
}

const filaMovimiento = (id: string, de: DeQuien, { tipo, monto, metodo = '', nota = '' }: Movimiento) => ({
  tabla: 'movimientos_deuda',
  id,
  campos: {
    id_titular: de.idUuid,
    tipo_titular: de.esProveedor ? 'PROVEEDOR' : 'ACREEDOR',
    tipo,
    monto: redondear2(monto),
    motivo: metodo,
    nota: nota.trim(),
    nombre_usuario: buscarOpcional('EstadoSesion')?.usuarioActual.nombreCompleto ?? '',
    fecha_movimiento: isoUtc(),
  },
})

type PagoDeuda = Omit<DineroMovido, 'uuid' | 'nota'> & Partial<DineroMovido>

/** Pays a debt. What is taken out of the drawer is missing there, and is no expense: the goods or the loan were. */
export async function pagarDeuda(
  titular: DeQuien,
  { fuente, uuid = nuevoUuid(), ...pago }: PagoDeuda,
  _permiso: PermisoDeuda,
): Promise<void> {
  const concepto = `Pago a ${titular.nombre}`
  const enCaja = {
    id_sucursal: idSucursalActual(),
    tipo: 'salida',
    monto: redondear2(pago.monto),
    concepto,
    categoria: PAGO_DEUDA,
    fecha_movimiento: isoUtc(),
  }
  const deCaja = fuente === 'CAJA'
  const filas: CambioFila[] = [filaMovimiento(uuid, titular, { tipo: 'pago', ...pago })]
  if (deCaja) filas.push({ tabla: 'movimientos_caja', id: uuid, campos: enCaja })
  await registrarOperacion({
    tipo: 'proveedor.pago',
    uuid,
    registro: uuid,
    descripcion: `${concepto} ${formatearDinero(pago.monto)}`,
    enEquipo(tx) {
      if (deCaja)
        tx.guardar(
          'caja_mov_local',
          documentoLocal('salida', uuid, concepto, { ...enCaja, ...personaActual() }),
        )
    },
    filas,
  })
}

/** The shop owes him more, or with an amount below 0 less, without any money changing hands. */
export async function cargarDeuda(
  titular: DeQuien,
  { monto, nota, uuid = nuevoUuid() }: { monto: number; nota: string; uuid?: string },
  _permiso: PermisoDeuda,
): Promise<void> {
  const tipo = monto > 0 ? 'cargo' : 'ajuste'
  await registrarOperacion({
    tipo: 'proveedor.ajuste',
    uuid,
    registro: uuid,
    descripcion: `${titular.nombre} ${formatearDinero(monto)}`,
    filas: [filaMovimiento(uuid, titular, { tipo, monto, nota })],
  })
}

/** Takes a movement back. Money that had left a drawer, this one or another till's, comes back into this one. */
export async function anularMovimientoDeuda(
  titular: DeQuien,
  { id, monto }: { id: string; monto: number },
  _permiso: PermisoDeuda,
): Promise<void> {
  const deCaja = await exigirBase().consultar(
    `SELECT 1 FROM caja_mov_local WHERE uuid = ?
     UNION SELECT 1 FROM sync_hecho WHERE tabla = 'movimientos_caja' AND id = ?`,
    [id, id],
  )
  await registrarOperacion({
    tipo: 'proveedor.ajuste',
    registro: id,
    descripcion: `Anular movimiento de ${titular.nombre}`,
    enEquipo(tx) {
      if (deCaja.length)
        anotarEntrada(tx, uuidDeNombre(`deuda:anulada:${id}`), monto, `Pago anulado a ${titular.nombre}`, {
          categoria: PAGO_DEUDA,
        })
    },
    filas: [{ tabla: 'movimientos_deuda', id, campos: { borrado_en: isoUtc() } }],
  })
}

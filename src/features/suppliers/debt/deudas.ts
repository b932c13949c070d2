import type { Proveedor } from '#business/supplier/Proveedor'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { registrarOperacion } from '#data/sync/operaciones'
import { type Permiso, pedirPermiso } from '#features/access/pedirPermiso'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'

type PermisoDeuda = Permiso<'acc.deudas.mutar'>

/** Not everybody may say what the shop owes. */
export const pedirPermisoDeuda = (nombre: string, antes: number, ahora: number) =>
  pedirPermiso('acc.deudas.mutar', {
    titulo: 'Autorizar deuda a proveedor',
    lineas: [nombre, `${formatearDinero(antes)} → ${formatearDinero(ahora)}`],
  })

/** What was paid to him lessens the debt. */
export const pagarProveedor = (proveedor: Proveedor, monto: number, permiso: PermisoDeuda) =>
  moverDeuda(proveedor, 'pago', monto, permiso)

/** Puts the debt right where the books are wrong. */
export async function ajustarDeuda(proveedor: Proveedor, deuda: number, permiso: PermisoDeuda) {
  const { deuda: actual } = buscar('ListaProveedores').porUuid(proveedor.idUuid) ?? proveedor
  const diferencia = redondear2(deuda - actual)
  return diferencia ? moverDeuda(proveedor, 'ajuste', diferencia, permiso) : proveedor
}

async function moverDeuda(
  { idUuid, nombre }: Proveedor,
  tipo: 'pago' | 'ajuste',
  monto: number,
  _permiso: PermisoDeuda,
): Promise<Proveedor> {
  await registrarOperacion({
    tipo: `proveedor.${tipo}`,
    descripcion: nombre,
    filas: [
      {
        tabla: 'movimientos_deuda',
        id: nuevoUuid(),
        campos: { id_titular: idUuid, tipo_titular: 'PROVEEDOR', tipo, monto, fecha_movimiento: isoUtc() },
      },
    ],
  })
  return buscar('ListaProveedores').porUuid(idUuid)!
}

import type { Permiso } from '#business/consent/pedirPermiso'
import type { Fuente } from '#business/drawer/DineroMovido'
import type { Proveedor } from '#business/supplier/Proveedor'
import { dejarDeuda, pagarDeuda } from '#features/accounts/moverDeuda'
import { buscar } from '#registry'

type PermisoDeuda = Permiso<'acc.deudas.mutar'>

const ahora = ({ idUuid }: Proveedor) => buscar('ListaProveedores').porUuid(idUuid)!

/** What was paid to him lessens the debt, and the drawer where it came from there. */
export async function pagarProveedor(
  proveedor: Proveedor,
  { monto, fuente, uuid }: { monto: number; fuente: Fuente; uuid?: string },
  permiso: PermisoDeuda,
): Promise<Proveedor> {
  const metodo = fuente === 'BANCO' ? 'TRANSFERENCIA' : 'EFECTIVO'
  await pagarDeuda({ ...proveedor, esProveedor: true }, { monto, metodo, fuente, uuid }, permiso)
  return ahora(proveedor)
}

/** Puts the debt right where the books are wrong. */
export async function ajustarDeuda(proveedor: Proveedor, deuda: number, permiso: PermisoDeuda) {
  await dejarDeuda({ ...proveedor, esProveedor: true }, deuda, permiso)
  return ahora(proveedor)
}

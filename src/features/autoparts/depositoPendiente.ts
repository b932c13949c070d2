import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtenerCascos } from './cores/ListaCascos'

/** What a customer has left on a sale for the old parts of so many of these, and would get back if he brought them. */
export async function depositoPendiente(
  idVenta: string,
  idProducto: string,
  cuantas: number,
): Promise<number> {
  if (!moduloEnUso('cascos_cambio')) return 0
  const cascos = obtenerCascos()
  await cascos.carga
  return cascos.depositoPendiente(idVenta, idProducto, cuantas)
}

import { devolverAnticipo } from '#business/drawer/anticipos'
import { type Apartado, nombrarApartado, obtenerApartados } from './ListaApartados'

/** The customer doesn't want it any more; nothing where somebody went back. */
export async function cancelarApartado(apartado: Apartado): Promise<Apartado | undefined> {
  const { idUuid: id, anticipo: monto } = apartado
  const devuelto = await devolverAnticipo({ id, nombre: nombrarApartado(apartado), monto })
  if (!devuelto) return undefined
  return obtenerApartados().cambiarUnaVez(apartado, 'estado', { estado: 'cancelado' }, devuelto)
}

import { devolverAnticipo } from '#business/drawer/anticipos'
import { type Apartado, nombrarApartado, obtenerApartados } from './ListaApartados'

/** The customer doesn't want it any more; nothing where somebody went back. */
export async function cancelarApartado(apartado: Apartado): Promise<Apartado | undefined> {
  const devuelto = await devolverAnticipo(apartado.idUuid, nombrarApartado(apartado), apartado.anticipo)
  if (!devuelto) return undefined
  return obtenerApartados().cambiarUnaVez(apartado, 'estado', { estado: 'cancelado' }, devuelto)
}

import { devolverAnticipo } from '#business/drawer/anticipos'
import { type Apartado, nombrarApartado, obtenerApartados } from './ListaApartados'

/** The customer doesn't want it any more; nothing where somebody went back. */
export async function cancelarApartado(apartado: Apartado): Promise<Apartado | undefined> {
  const nombre = nombrarApartado(apartado)
  const devuelto = await devolverAnticipo({
    id: apartado.idUuid,
    nombre,
    monto: apartado.anticipo,
    titulo: `Cancelar ${nombre}`,
    permiso: 'acc.ventas.cancelar',
  })
  if (!devuelto) return undefined
  return obtenerApartados().cambiarUnaVez(apartado, 'estado', { estado: 'cancelado' }, devuelto)
}

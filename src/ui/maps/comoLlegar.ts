import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '../dialogs/avisos'
import type { Punto } from './lugar'

/** Whether there is a service that leads somewhere by road. */
export const hayComoLlegar = (): boolean => plataforma().nube.direcciones.llegar !== ''

/** The way to a point, in the map program of this device. */
export async function abrirComoLlegar({ latitud, longitud }: Punto, titulo = 'Cómo llegar'): Promise<void> {
  const url = `${plataforma().nube.direcciones.llegar}/maps/dir/?api=1&destination=${latitud},${longitud}`
  if (!hayComoLlegar() || !(await plataforma().sistema.abrirEnlace(url)))
    mostrarAviso(titulo, 'No se pudo abrir Google Maps')
}

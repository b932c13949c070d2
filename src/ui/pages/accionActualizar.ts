import { oirALosDemas } from '#data/sync/oirALosDemas'
import { esperaInternet } from '#data/sync/operaciones'
import { mostrarAviso } from '../dialogs/avisos'
import type { AccionEncabezado } from './accionesEncabezado'

/**
 * What others did comes by itself, but where the cloud announces nothing it takes a while: whoever waits for it need not. `leer`: what
 * the page has worked out, anew with that.
 */
export const accionActualizar = (titulo: string, leer?: () => Promise<unknown>): AccionEncabezado => ({
  icono: 'refresh',
  etiqueta: 'Actualizar',
  async alPresionar() {
    await oirALosDemas({ forzar: true })
    await leer?.()
    if (esperaInternet()) mostrarAviso(titulo, 'Sin internet: ves lo último que llegó a este equipo.')
  },
})

import { oirALosDemas } from '#data/sync/oirALosDemas'
import { conCuenta } from '#data/sync/operaciones'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { nubePerdida, sinServidorLocal } from './alcance'

/** A till's first download takes minutes. */
const MS_SIN_LEER = 4000

/** Why nothing new can have come from the others; nothing where it has. */
function sinNoticias(): string | undefined {
  // The shop's own server tells it, too.
  if (buscarOpcional('EnlaceLan')?.conectado) return undefined
  if (!conCuenta()) return sinServidorLocal() ? 'Sin Servidor Local' : undefined
  const perdida = nubePerdida()
  if (perdida) return perdida.sinNube
  return buscarOpcional('ServicioSincronizacion')?.ultimoError && 'No se pudo preguntar a la nube'
}

async function oirAhora() {
  const monitor = buscarOpcional('MonitorConexion')
  // Between two of its looks the line may have come back.
  if (monitor?.activo && !monitor.enLinea) await monitor.comprobar()
  await oirALosDemas({ forzar: true })
}

/**
 * What others did comes by itself, but where the cloud announces nothing it takes a while: whoever waits for it need not. `leer`: what
 * the page has worked out, anew with that.
 */
export const accionActualizar = (titulo: string, leer?: () => Promise<unknown>): AccionEncabezado => ({
  icono: 'refresh',
  etiqueta: 'Actualizar',
  async alPresionar() {
    const oido = oirAhora()
    const tarda = new Promise<true>(cumplir => setTimeout(cumplir, MS_SIN_LEER, true))
    // Meanwhile he sees what is here.
    if (await Promise.race([oido, tarda])) await leer?.()
    await oido
    await leer?.()
    const falta = sinNoticias()
    if (falta) mostrarAviso(titulo, `${falta}: ves lo último que llegó a este equipo.`)
  },
})

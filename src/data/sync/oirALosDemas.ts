import { when } from 'mobx'
import { buscarOpcional } from '#registry'

/**
 * Ends once this device knows what others did while it was off, as far as there is a line: to the cloud, or to the
 * shop's own server. What it does unasked comes after that: somebody may have called it off last night. `forzar`: also where it has just looked.
 */
export async function oirALosDemas({ forzar = false } = {}): Promise<void> {
  const monitor = buscarOpcional('MonitorConexion')
  await when(() => !monitor?.activo || monitor.revisada)
  if (monitor?.enLinea) await buscarOpcional('ServicioSincronizacion')?.sincronizar({ forzar })
  else await buscarOpcional('EnlaceLan')?.intercambiar()
}

import { reaction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { buscar, buscarOpcional } from '#registry'

/** Whenever nothing is on its way to the cloud or from there, for whoever is signed in. */
export function trasSincronizar(hacer: () => Promise<void>): void {
  const sincronizacion = buscar('ServicioSincronizacion')
  const listo = () => !sincronizacion.enCurso && buscar('EstadoSesion').tieneSesion && baseLocalAbierta()
  // Who changes business meanwhile closes what is being read.
  const fallo = (error: unknown) =>
    buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'Sincronización', mensaje: String(error) })
  reaction(listo, base => base && void hacer().catch(fallo))
}

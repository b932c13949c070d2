import { baseLocalAbierta } from '#data/database/BaseLocal'
import { Bajada } from '#data/sync/Bajada'
import { NubeSyncApi } from '#data/sync/NubeSync'
import { TABLA_UBICACIONES } from '#data/sync/tablas'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'

/** Who may see where others are: all day, or only the ways of the shop's vehicles. */
const DERECHOS = ['mod.monitoreo', 'acc.flota.ver_trayecto', 'pag.flota.unidades', 'acc.flota.asignar']

let enCurso: Promise<boolean> | undefined

async function traer(): Promise<boolean> {
  const base = baseLocalAbierta()
  if (!base || !buscar('EstadoSesion').token || !DERECHOS.some(derecho => tienePermiso(derecho))) return false
  await new Bajada({ base, nube: new NubeSyncApi() }).correr([TABLA_UBICACIONES])
  return true
}

/** Asks the cloud where everybody is. False where nobody can be asked, or who asks may not know. */
export function traerUbicaciones(): Promise<boolean> {
  enCurso ??= traer().finally(() => {
    enCurso = undefined
  })
  return enCurso
}

/** What other features may ask of the settings. */
import type { ErrorNegocioDanado } from '#data/database/BaseLocal'
import type { Permiso } from '#platform/PermisosDispositivo'
import { vistaPerezosa } from '#ui/vistaPerezosa'

export { hayAjusteGeneral } from './general/ajustesGenerales'
export { NOMBRES_AJUSTES } from './nombresAjustes'

/** The businesses of the account, for pages that are about one of them. */
export const NegociosCuenta = vistaPerezosa(
  async () => (await import('./company/NegociosCuenta')).NegociosCuenta,
  { deFondo: true },
)

/** True at once where it is on, else once somebody has agreed to switch it on. */
export const pedirModulo = async (clave: string): Promise<boolean> =>
  (await import('./modules/pedirModulo')).pedirModulo(clave)

/** All of the open business in a file that only its password opens; false where the user doesn't have it. */
export const guardarRespaldo = async (): Promise<boolean> =>
  (await import('./backup/respaldoPortable')).guardarRespaldo()

/** The same as from the general settings: for the owner alone. */
export const exportarRespaldo = async (): Promise<void> =>
  (await import('./backup/respaldoPortable')).crearRespaldoPortable()

/** Damaged data kept somebody out: he may have them repaired. What came of it, or nothing where he would rather wait. */
export const ofrecerRecuperacion = async (error: ErrorNegocioDanado): Promise<string | undefined> =>
  (await import('./backup/recuperarDatos')).ofrecerRecuperacion(error)

/** Asks the user for what the device must allow, and tells him where to change it if he has refused that for good. */
export const asegurarPermiso = async (permiso: Permiso): Promise<boolean> =>
  (await import('./modules/permisosDispositivo')).asegurarPermiso(permiso)

/** Asks for the location, once a session; who refuses goes on working, and nobody asks him again. `ya`: also who is busy. */
export const pedirUbicacionMonitoreo = async (como?: { ya: boolean }): Promise<boolean> =>
  (await import('./modules/permisosDispositivo')).pedirUbicacionMonitoreo(como)

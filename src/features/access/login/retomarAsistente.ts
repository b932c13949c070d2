import { CLAVE_MODULOS } from '#data/access/quienDecide'
import { hayTrabajo } from '#data/database/hayTrabajo'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { olvidarAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { NubeSyncApi } from '#data/sync/NubeSync'
import { buscarOpcional } from '#registry'

/** Nobody waits longer for the cloud to start selling. */
const MS_PARA_SABER = 4000
const AJUSTES = 200

/** Another device has said what is sold here, or has sold it. */
async function estaEnNube(): Promise<boolean> {
  const nube = new NubeSyncApi()
  const [ajustes, productos] = await Promise.all([
    nube.bajar('configuracion', undefined, AJUSTES),
    nube.bajar('productos', undefined, 1),
  ])
  return productos.filas.length > 0 || ajustes.filas.some(({ clave }) => clave === CLAVE_MODULOS)
}

/**
 * Who left the first-run wizard for his account gets it after all, where that is as new as the device: nobody would ever ask him what he
 * sells. What can't be found out in time counts as settled.
 */
export async function retomarAsistente(): Promise<void> {
  if (!esCuentaDelDueno() || buscarOpcional('ServicioModulos')?.giro || (await hayTrabajo())) return
  const tarde = new Promise<true>(cumplir => setTimeout(cumplir, MS_PARA_SABER, true))
  if (!(await Promise.race([estaEnNube().catch(() => true), tarde]))) await olvidarAsistenteInicial()
}

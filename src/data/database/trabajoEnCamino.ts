import { renombrarArchivosNegocio } from '#data/media/archivosNegocio'
import { adoptarPreferencias } from '#data/settings/PreferenciasNegocio'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { mismaClaveEmpresa, nombreArchivoBase } from './archivosBase'
import { leerLista, leerTexto } from './valores'

/** Work that is on its way into an account: from which business to which. */
export const EN_CAMINO = 'negocio.en_camino'

/** Settings, photos and papers go along with the work. */
export async function llevarConsigo(de: string, a: string): Promise<void> {
  await renombrarArchivosNegocio(de, a)
  await adoptarPreferencias(a)
}

/**
 * To be called before anything opens. Where the program died while its work went over to an account, that isn't tied to this
 * device yet, and would open it empty: the work is back where it was, and whoever signs in again takes it along again.
 */
export async function regresarTrabajoEnCamino(): Promise<void> {
  const { preferencias, bases } = plataforma()
  const [de, a] = leerLista(preferencias.leer(EN_CAMINO)).map(leerTexto)
  const { cuentaLigada, sellado } = buscar('EstadoAcceso')
  if (!de || !a || sellado) return
  const base = buscar('BaseLocal')
  const regresa = !mismaClaveEmpresa(cuentaLigada, a)
  if (regresa && !(await base.tieneArchivo(de)) && (await base.tieneArchivo(a)))
    await bases.mover(nombreArchivoBase(a), nombreArchivoBase(de))
  if (regresa) await llevarConsigo(a, de)
  await preferencias.quitar(EN_CAMINO)
}

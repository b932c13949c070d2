import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import { buscar } from '#registry'
import { bajarImagen } from './bajarImagen'
import type { EntradaMedia } from './MediaLocalStore'

interface MedioDeOtro extends Pick<EntradaMedia, 'categoria' | 'idRecurso'> {
  extension: string
  /** Where the cloud has it. */
  url: string
}

/** Where each picture was last said to be: one that is slow to arrive may be an older one. */
const dichas = new Map<string, string>()

/**
 * Keeps the picture that another device has sent. One that was chosen here and waits is newer. False where there was nothing to
 * bring, or something else has taken its place meanwhile.
 */
export async function traerMedio({ categoria, idRecurso, extension, url }: MedioDeOtro): Promise<boolean> {
  const medios = buscar('MediaLocalStore')
  const negocio = negocioEnUso()
  const cual = `${negocio} ${categoria} ${idRecurso}`
  const aqui = () => medios.entrada(categoria, idRecurso)
  dichas.set(cual, url)
  if (aqui()?.urlNube === url || aqui()?.estado === 'pendiente_nube') return false
  const bytes = await bajarImagen(url)
  if (negocio !== negocioEnUso() || dichas.get(cual) !== url || aqui()?.estado === 'pendiente_nube')
    return false
  if (bytes) {
    await medios.guardarMedioLocal(categoria, idRecurso, extension, bytes)
    await medios.anotarEnNube(aqui()!, url)
  }
  return true
}

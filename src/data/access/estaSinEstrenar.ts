import { leerJson, leerObjeto } from '#data/database/valores'
import type { CaminoLogin } from '#data/session/ClienteLogin'
import { tablasDeSync } from '#data/sync/tablas'
import { pedirCambios, type SesionNegocio } from './pedirCambios'

const A_LA_VEZ = 6
/** What an account has by itself, before anybody has worked in it. */
const DE_NACIMIENTO = ['configuracion', 'sucursales', 'departamentos']

/** Whether nobody has ever worked in that business. What the cloud won't tell counts as work; where there is no answer it fails. */
export async function estaSinEstrenar(sesion: SesionNegocio, camino: CaminoLogin): Promise<boolean> {
  const sinNada = async (tabla: string) => {
    const { estado, cuerpo } = await pedirCambios(sesion, { tabla, limite: '1' }, camino)
    const { filas } = leerObjeto(leerJson(new TextDecoder().decode(cuerpo)))
    return estado === 200 && Array.isArray(filas) && !filas.length
  }
  const tablas = tablasDeSync.filter(tabla => !DE_NACIMIENTO.includes(tabla))
  for (let i = 0; i < tablas.length; i += A_LA_VEZ) {
    const vacias = await Promise.all(tablas.slice(i, i + A_LA_VEZ).map(sinNada))
    if (vacias.includes(false)) return false
  }
  return true
}

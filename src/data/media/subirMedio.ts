import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { aBase64 } from '#data/secure/base64'
import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import { archivosNegocio } from './archivosNegocio'

interface Medio {
  /** Among the files of the business in use. */
  ruta: string
  nombre: string
  tipo: string
}

/** Larger pictures the cloud doesn't take. */
export const PESO_IMAGEN = 1_200_000

/**
 * Gives the cloud a file of the business in use. The answer is the token under which it has it, or nothing where the file is
 * gone. While it is on its way another business may come in: that one's cloud never gets it, and nothing is noted there.
 */
export async function subirMedio({ ruta, nombre, tipo }: Medio): Promise<string | undefined> {
  const negocio = negocioEnUso()
  const exigirNegocio = () => {
    if (negocio !== negocioEnUso()) throw new Error('Entró otro negocio')
  }
  const bytes = await archivosNegocio(negocio).leer(ruta)
  if (!bytes?.length) return undefined
  if (tipo.startsWith('image/') && bytes.length > PESO_IMAGEN)
    throw new Error('La foto sigue pesando más de 1.2 MB. Elige una imagen más chica.')
  exigirNegocio()
  const respuesta = await new ClienteApi({ recepcion: 90_000 }).post('/v1/medios', {
    // The only kind that the cloud is known to take, whatever it is.
    tipo: 'articulo',
    nombre_archivo: nombre,
    contenido_base64: aBase64(bytes),
  })
  exigirNegocio()
  const token = leerTexto(leerObjeto(respuesta).token)
  if (!/^[a-f0-9]{64}$/i.test(token)) throw new Error('No se pudo subir la foto (token inválido).')
  return token
}

import { urlMedio } from '#data/cloud/urls'
import { plataforma } from '#platform/Plataforma'
import { abrirVisorImagen } from '../images/visores'

interface ArchivoNube {
  /** Under which the cloud has it. */
  token: string
  nombre: string
  esImagen: boolean
}

/** Shows a file that another device has put into the cloud; false where nothing could open it. */
export async function abrirDeNube({ token, nombre, esImagen }: ArchivoNube): Promise<boolean> {
  if (!esImagen) return plataforma().sistema.abrirEnlace(urlMedio(token))
  await abrirVisorImagen({ url: token, nombre })
  return true
}

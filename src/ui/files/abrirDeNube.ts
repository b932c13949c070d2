import { urlMedio } from '#data/cloud/urls'
import { plataforma } from '#platform/Plataforma'
import { ejecutarConProgreso } from '../dialogs/dialogos'
import { abrirVisorImagen } from '../images/visores'
import { abrirPapel } from './abrirPapel'

interface ArchivoNube {
  /** Under which the cloud has it. */
  token: string
  nombre: string
  esImagen: boolean
}

/** Shows a file that another device has put into the cloud; false where it didn't come. */
export async function abrirDeNube({ token, nombre, esImagen }: ArchivoNube): Promise<boolean> {
  const url = urlMedio(token)
  if (esImagen) {
    await abrirVisorImagen({ url, nombre })
    return true
  }
  const traer = () => plataforma().http.pedir({ metodo: 'GET', url, limites: { recepcion: 90_000 } })
  const respuesta = await ejecutarConProgreso('Abriendo…', traer).catch(() => undefined)
  if (respuesta?.estado !== 200 || !respuesta.cuerpo?.length) return false
  const tipo = /\.pdf$/i.test(nombre) ? 'application/pdf' : 'application/octet-stream'
  await abrirPapel({ nombre, tipo, bytes: respuesta.cuerpo })
  return true
}

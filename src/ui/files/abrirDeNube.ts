import { urlAdjunto } from '#data/cloud/urls'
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

/** What the cloud has under a token; nothing where it didn't come. */
export async function traerDeNube(token: string): Promise<Uint8Array | undefined> {
  const traer = () =>
    plataforma().http.pedir({ metodo: 'GET', url: urlAdjunto(token), limites: { recepcion: 90_000 } })
  const respuesta = await ejecutarConProgreso('Abriendo…', traer).catch(() => undefined)
  return respuesta?.estado === 200 && respuesta.cuerpo?.length ? respuesta.cuerpo : undefined
}

/** Shows a file that another device has put into the cloud; false where it didn't come. */
export async function abrirDeNube({ token, nombre, esImagen }: ArchivoNube): Promise<boolean> {
  if (esImagen) {
    await abrirVisorImagen({ url: urlAdjunto(token), nombre })
    return true
  }
  const bytes = await traerDeNube(token)
  if (!bytes) return false
  const tipo = /\.pdf$/i.test(nombre) ? 'application/pdf' : 'application/octet-stream'
  await abrirPapel({ nombre, tipo, bytes })
  return true
}

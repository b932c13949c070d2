import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { aBase64 } from '#data/secure/base64'
import type { ArchivoElegido } from '#platform/Sistema'

/** Gives the cloud a file; the answer is the token under which it has it, or nothing where it couldn't take it. */
export async function subirMedio({ nombre, tipo, bytes }: ArchivoElegido): Promise<string | undefined> {
  try {
    const cliente = new ClienteApi({ recepcion: 90_000 })
    const respuesta = await cliente.post('/v1/medios', {
      tipo: tipo.startsWith('image/') ? 'articulo' : 'documento',
      nombre_archivo: nombre,
      contenido_base64: aBase64(bytes),
    })
    return leerTexto(leerObjeto(respuesta).token) || undefined
  } catch {
    // `ClienteApi` has noted why.
    return undefined
  }
}

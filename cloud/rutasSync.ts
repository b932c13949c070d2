/*
 * Serves the row sync of a business with a session, and its files. An uploaded file is stored
 * under a token, which the handler returns; the image route of the second table gets no session
 * and finds the file by that token alone.
 */
import { createHash } from 'node:crypto'
import { TABLA_UBICACIONES } from '#data/sync/tablas'
import { cambios, subir } from './filas'
import { Rechazo } from './Rechazo'
import type { Abiertas, ConSesion } from './rutas'

const MAXIMO_MEDIO = 12 * 1024 * 1024

/** Rows of the business, and its files. */
export const rutasSync: ConSesion = {
  'POST /v1/sync/subir': ({ nube, cuerpo }, { id_negocio, rol, familia, id_cuenta }) => {
    const resultados = subir(
      nube.almacen,
      id_negocio,
      rol,
      cuerpo.cambios,
      id_cuenta,
      String(cuerpo.id_dispositivo ?? ''),
    )
    // Somebody is on the move all day: who wants to see it asks for it.
    if (resultados.some(({ estado, tabla }) => estado === 'aceptado' && tabla !== TABLA_UBICACIONES))
      nube.alCambiar(id_negocio, familia)
    // With this trait the caller learns only state and code of refused rows, and gets an object
    // without `resultados` where none was refused.
    if (!nube.almacen.caracter.rarezas.has('callada')) return { resultados }
    const rechazados = resultados.filter(({ estado }) => estado === 'rechazado')
    return rechazados.length
      ? { resultados: rechazados.map(({ estado, codigo }) => ({ estado, codigo })) }
      : {}
  },
  'GET /v1/sync/cambios': ({ nube, consulta }, sesion) =>
    cambios(nube.almacen, sesion.id_negocio, consulta, sesion),
  'POST /v1/medios': ({ nube, cuerpo }, { id_negocio }) => {
    const contenido = Buffer.from(String(cuerpo.contenido_base64 ?? ''), 'base64')
    // Decoding base64 skips characters it doesn't know instead of throwing, so text with nothing
    // usable in it ends up here as zero bytes.
    if (!contenido.length) throw new Rechazo(422, 'datos_invalidos', { campo: 'contenido_base64' })
    if (contenido.length > MAXIMO_MEDIO) throw new Rechazo(413, 'archivo_grande')
    // The digest covers business and bytes: the same file sent again by the same business gives
    // the same token.
    const token = createHash('sha256').update(id_negocio).update(contenido).digest('hex')
    nube.almacen.hacer(
      'INSERT OR IGNORE INTO medios VALUES (?, ?, ?, ?)',
      token,
      id_negocio,
      String(cuerpo.tipo ?? ''),
      contenido,
    )
    return { token }
  },
}

export const rutasMedios: Abiertas = {
  'GET /v1/medios/imagen/:token': ({ nube, partes }) => {
    const medio = nube.almacen.una<{ contenido: Buffer }>(
      'SELECT contenido FROM medios WHERE token = ?',
      partes.token!,
    )
    if (!medio) throw new Rechazo(404, 'no_encontrado')
    return medio.contenido
  },
}

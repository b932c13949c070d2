import { leerJson, leerObjeto, leerObjetos } from '#data/database/valores'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'
import { negada } from './loPermite'

export const subeFilas = ({ metodo, url }: SolicitudHttp) =>
  metodo !== 'GET' && new URL(url).pathname.toLowerCase().replace(/\/+$/, '').endsWith('/sync/subir')

/**
 * Sends rows to the cloud. Those that don't pass stay here, each refused by itself as the cloud refuses a cashier's: they hold up
 * no other.
 */
export async function subirFilas(
  solicitud: SolicitudHttp,
  revisar: (cambios: readonly Record<string, unknown>[]) => Promise<boolean[] | RespuestaHttp>,
  hacer: (solicitud: SolicitudHttp) => Promise<RespuestaHttp>,
): Promise<RespuestaHttp> {
  if (solicitud.cuerpo?.tipo !== 'json') return negada()
  const valor = leerObjeto(solicitud.cuerpo.valor)
  const cambios = leerObjetos(valor.cambios)
  const pasan = await revisar(cambios)
  if (!Array.isArray(pasan)) return pasan
  if (pasan.every(Boolean)) return hacer(solicitud)
  const cuerpo = { tipo: 'json' as const, valor: { ...valor, cambios: cambios.filter((_, i) => pasan[i]) } }
  const respuesta = await hacer({ ...solicitud, cuerpo })
  const datos = leerObjeto(leerJson(new TextDecoder().decode(respuesta.cuerpo)))
  if (respuesta.estado !== 200 || !Array.isArray(datos.resultados)) return respuesta
  const suyos = [...datos.resultados]
  const resultados = cambios.map(({ tabla, id }, i) =>
    pasan[i] ? suyos.shift() : { tabla, id, estado: 'rechazado', codigo: 'sin_permiso' },
  )
  return { ...respuesta, cuerpo: new TextEncoder().encode(JSON.stringify({ ...datos, resultados })) }
}

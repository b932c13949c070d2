import type { Porteria } from '#data/access/Porteria'
import { leerJson, leerObjeto, leerObjetos } from '#data/database/valores'
import { crearTurno } from '#platform/crearTurno'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'
import { negada } from './loPermite'

export const subeFilas = ({ metodo, url }: SolicitudHttp) =>
  metodo !== 'GET' && new URL(url).pathname.toLowerCase().replace(/\/+$/, '').endsWith('/sync/subir')

type Json = Record<string, unknown>

/** What one request makes of a row the next one has to know. */
const enTurno = crearTurno()

/**
 * Sends rows to the cloud. Those that don't pass stay here, each refused by itself as the cloud refuses a cashier's: they hold up
 * no other.
 */
export async function subirFilas(
  solicitud: SolicitudHttp,
  porteria: Pick<Porteria, 'revisarSubida'>,
  hacer: (solicitud: SolicitudHttp) => Promise<RespuestaHttp>,
): Promise<RespuestaHttp> {
  if (solicitud.cuerpo?.tipo !== 'json') return negada()
  const valor = leerObjeto(solicitud.cuerpo.valor)
  const cambios = leerObjetos(valor.cambios)
  if (!cambios.some(({ tabla }) => tabla === 'configuracion')) return hacer(solicitud)
  return enTurno(async () => {
    const revision = await porteria.revisarSubida(cambios)
    if ('estado' in revision) return revision
    const { pasan, anotar } = revision
    const enviados = pasan.filter(fila => fila !== undefined)
    const cuerpo = { tipo: 'json' as const, valor: { ...valor, cambios: enviados } }
    const respuesta = await hacer({ ...solicitud, cuerpo })
    const datos = leerObjeto(leerJson(new TextDecoder().decode(respuesta.cuerpo)))
    if (respuesta.estado !== 200 || !Array.isArray(datos.resultados)) return respuesta
    const suyos: Json[] = [...datos.resultados]
    await anotar(enviados.filter((_, i) => leerObjeto(suyos[i]).estado !== 'rechazado'))
    const resultados = cambios.map(({ tabla, id }, i) =>
      pasan[i] ? suyos.shift() : { tabla, id, estado: 'rechazado', codigo: 'sin_permiso' },
    )
    return { ...respuesta, cuerpo: new TextEncoder().encode(JSON.stringify({ ...datos, resultados })) }
  })
}

import { leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'

/** No code has so many figures. */
const TACHADO = '10000000'

/** The business may live at an address with a path of its own. */
export const enviaCodigo = ({ metodo, url }: SolicitudHttp) =>
  metodo === 'POST' && new URL(url).pathname.endsWith('/v1/avisos/autorizacion')

/** The page asks for a message with a code that it doesn't know; it stands in no answer either. */
export async function enviarCodigo(
  solicitud: SolicitudHttp,
  codigoDe: (vale: string) => string | undefined,
  hacer: (solicitud: SolicitudHttp) => Promise<RespuestaHttp>,
): Promise<RespuestaHttp> {
  const dicho = leerObjeto(solicitud.cuerpo?.tipo === 'json' ? solicitud.cuerpo.valor : undefined)
  const vale = leerTexto(dicho.codigo)
  const codigo = codigoDe(vale)
  if (!codigo) return hacer(solicitud)
  // Nothing else goes along: whom it reaches is for the cloud to say.
  const valor = {
    codigo,
    lineas: leerLista(dicho.lineas).map(uno => leerTexto(uno).replaceAll(vale, codigo)),
  }
  const respuesta = await hacer({ ...solicitud, cuerpo: { tipo: 'json', valor } })
  const texto = new TextDecoder().decode(respuesta.cuerpo).replaceAll(codigo, TACHADO)
  return { ...respuesta, cuerpo: new TextEncoder().encode(texto) }
}

/** What the wizard asks of the login server. Each call has its limit: nobody waits for the cloud to start selling. */

import { urlLogin } from '#data/cloud/urls'
import { leerObjeto, leerObjetos } from '#data/database/valores'
import type { SolicitudHttp } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { type ArticuloSugerido, leerArticuloSugerido } from './articulosSugeridos'

async function pedir(ruta: string, solicitud: Omit<SolicitudHttp, 'url'>, segundos: number) {
  const { estado, cuerpo } = await plataforma().http.pedir({
    ...solicitud,
    url: `${urlLogin()}${ruta}`,
    cancelar: AbortSignal.timeout(segundos * 1000),
  })
  if (estado < 200 || estado > 299) throw new Error(`${ruta} contestó ${estado}`)
  return cuerpo
}

/** Better suggestions than our own, if there are any. */
export async function descargarSugeridos(giro: string): Promise<readonly ArticuloSugerido[]> {
  if (!urlLogin()) return []
  const ruta = `/v1/catalogo/sugerido?tipo=${encodeURIComponent(giro)}`
  const cuerpo = await pedir(ruta, { metodo: 'GET', encabezados: { Accept: 'application/json' } }, 5)
  const { productos } = leerObjeto(JSON.parse(new TextDecoder().decode(cuerpo)))
  return leerObjetos(productos)
    .map(leerArticuloSugerido)
    .filter(a => a.nombre)
}

/** Tells the account of the business what kind it is. */
export async function publicarTipoNegocio(giro: string): Promise<void> {
  const { token } = buscar('EstadoSesion')
  if (!urlLogin() || !token) return
  const encabezados = { Accept: 'application/json', Authorization: `Bearer ${token}` }
  const cuerpo = { tipo: 'json', valor: { tipo_negocio: giro } } as const
  await pedir('/v1/negocio/tipo', { metodo: 'POST', encabezados, cuerpo }, 4)
}

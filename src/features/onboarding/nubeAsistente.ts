/** What the wizard asks of the login server: nobody waits for the cloud to start selling. */

import { urlLogin } from '#data/cloud/urls'
import { leerObjeto, leerObjetos } from '#data/database/valores'
import { pedirConSesion } from '#data/session/pedirConSesion'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { type ArticuloSugerido, leerArticuloSugerido } from './articulosSugeridos'

const MS_SUGERIDOS = 5000

/** Better suggestions than our own, if there are any. */
export async function descargarSugeridos(giro: string): Promise<readonly ArticuloSugerido[]> {
  if (!urlLogin()) return []
  const { estado, cuerpo } = await plataforma().http.pedir({
    metodo: 'GET',
    url: `${urlLogin()}/v1/catalogo/sugerido?tipo=${encodeURIComponent(giro)}`,
    encabezados: { Accept: 'application/json' },
    cancelar: AbortSignal.timeout(MS_SUGERIDOS),
  })
  if (estado < 200 || estado > 299) return []
  const { productos } = leerObjeto(JSON.parse(new TextDecoder().decode(cuerpo)))
  return leerObjetos(productos)
    .map(leerArticuloSugerido)
    .filter(a => a.nombre)
}

/** Tells the account of the business what kind it is. */
export async function publicarTipoNegocio(giro: string): Promise<void> {
  if (urlLogin() && buscar('EstadoSesion').token)
    await pedirConSesion('POST', '/v1/negocio/tipo', { tipo_negocio: giro })
}

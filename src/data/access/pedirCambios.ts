import { direccionNegocio } from '#data/cloud/direccionNegocio'
import { VERSION_HABLADA } from '#data/cloud/encabezadosOrigen'
import type { CaminoLogin } from '#data/session/ClienteLogin'
import type { RespuestaHttp } from '#platform/Http'

const limites = { conexion: 8000, recepcion: 20_000 }

export interface SesionNegocio {
  readonly token: string
  readonly urlApi: string
}

/** A page of what a table of the cloud has, for whoever keeps the door: the session may not be in use yet. */
export const pedirCambios = (
  { token, urlApi }: SesionNegocio,
  consulta: Readonly<Record<string, string>>,
  { http, nube }: CaminoLogin,
): Promise<RespuestaHttp> =>
  http.pedir({
    metodo: 'GET',
    url: `${direccionNegocio(urlApi) || nube.direcciones.api}/v1/sync/cambios?${new URLSearchParams(consulta)}`,
    encabezados: {
      accept: 'application/json',
      authorization: `Bearer ${token}`,
      ...VERSION_HABLADA,
    },
    limites,
  })

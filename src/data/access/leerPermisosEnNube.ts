import { direccionNegocio } from '#data/cloud/direccionNegocio'
import { leerJson, leerLista, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { CaminoLogin } from '#data/session/ClienteLogin'
import type { CuentaGuardada } from './CuentasGuardadas'

const POR_PAGINA = 500
const limites = { conexion: 8000, recepcion: 20_000 }

/** What the owner lets this account do, as the cloud of the business has it; fails where that can't be told. */
export async function leerPermisosEnNube(
  { http, nube }: CaminoLogin,
  { token, urlApi, idCuenta }: CuentaGuardada,
): Promise<string> {
  const base = direccionNegocio(urlApi) || nube.direcciones.api
  const clave = `permisos_empleado.${idCuenta}`
  let permisos = ''
  let lugar: Record<string, string> = {}
  for (;;) {
    const consulta = new URLSearchParams({ tabla: 'configuracion', limite: String(POR_PAGINA), ...lugar })
    const { estado, cuerpo } = await http.pedir({
      metodo: 'GET',
      url: `${base}/v1/sync/cambios?${consulta}`,
      encabezados: {
        accept: 'application/json',
        authorization: `Bearer ${token}`,
        'X-Version-App': '0.1.0',
      },
      limites,
    })
    const { filas, siguiente, completo } = leerObjeto(leerJson(new TextDecoder().decode(cuerpo)))
    if (estado !== 200 || !Array.isArray(filas)) throw new Error(`HTTP ${estado}`)
    // An entry with its own id in its key can be written by everybody who works here.
    for (const fila of leerObjetos(filas))
      if (fila.clave === clave && fila.id !== idCuenta)
        permisos = leerTexto(fila.borrado_en) ? '' : leerLista(fila.permisos).map(String).join(' ')
    const { version, id } = leerObjeto(siguiente)
    if (completo === true || !filas.length) return permisos
    lugar = { version: leerTexto(version), id: leerTexto(id) }
  }
}

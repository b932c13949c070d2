import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { pedirLogin } from '#data/session/ClienteLogin'
import { ErrorLogin } from '#platform/ErrorLogin'
import { ErrorRed } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { esOtraPagina } from './esOtraPagina'
import { idDispositivo } from './idDispositivo'
import { hayUrlLogin } from './urls'

declare module '#registry' {
  interface Servicios {
    AlmacenInstalacion: AlmacenInstalacion
  }
}

const LLAVE = 'storage.instalacion.api_key'
const BUCKET = 'storage.instalacion.id_bucket'
const VINCULADO = 'storage.instalacion.vinculado'
const ULTIMA_URL = 'respaldo_ligero.ultima_url_storage'
const MS_DE_PAUSA = 600_000
const MS_DE_ALTA = 4000
const MS_DE_SUBIDA = 90_000
const MS_DE_BAJADA = 45_000

const urlStorage = () => plataforma().nube.direcciones.storage

/** The space that this installation has in the storage service, and the key to it. */
export class AlmacenInstalacion {
  private noAntesDe = 0
  /** With this session the account has been told, or couldn't be. */
  private tokenAvisado = ''

  /** Its key, asked for where there is none yet; empty where none can be had now. */
  async llave(): Promise<string> {
    const guardada = await leerSeguro(LLAVE)
    if (guardada || !hayUrlLogin() || !urlStorage() || Date.now() < this.noAntesDe) return guardada ?? ''
    try {
      const cuerpo = { id_instalacion: await idDispositivo(), app: 'tiendora' }
      const datos = await pedirLogin('POST', '/v1/instalacion/storage', { cuerpo, limite: MS_DE_ALTA })
      const [llave, bucket] = [leerTexto(datos.api_key), leerTexto(datos.id_bucket)]
      if (!llave || !bucket) return ''
      await guardarSeguro(LLAVE, llave)
      await guardarCifrado(BUCKET, bucket)
      return llave
    } catch (error) {
      if (estaAgobiado(error)) this.noAntesDe = Date.now() + MS_DE_PAUSA
      anotar(error)
      return ''
    }
  }

  /** The account learns that this space is its own: whoever loses the device finds his backup by it. */
  private async vincular(): Promise<void> {
    const token = buscarOpcional('EstadoSesion')?.token
    if (!token || token === this.tokenAvisado) return
    this.tokenAvisado = token
    if (!(await this.llave()) || (await leerCifrado(VINCULADO)) === '1') return
    try {
      const cuerpo = { id_instalacion: await idDispositivo() }
      await pedirLogin('POST', '/v1/instalacion/storage/vincular', { cuerpo, token, limite: MS_DE_ALTA })
      await guardarCifrado(VINCULADO, '1')
    } catch (error) {
      anotar(error)
    }
  }

  /** Whether the service took it. Of a backup, the address to fetch it from is remembered. */
  async subir(ruta: string, valor: Uint8Array, { recordar = false } = {}): Promise<boolean> {
    await this.vincular()
    const archivo = ruta.split('/').at(-1)!
    const respuesta = await plataforma().http.pedir({
      metodo: 'POST',
      url: `${urlStorage()}/api/files/upload`,
      encabezados: { 'X-API-Key': await this.llave() },
      cuerpo: {
        tipo: 'formulario',
        campos: [
          { nombre: 'path', valor: ruta },
          { nombre: 'file', valor, archivo, contentType: 'application/octet-stream' },
        ],
      },
      limites: { conexion: 15_000, envio: MS_DE_SUBIDA, recepcion: MS_DE_SUBIDA },
    })
    if (respuesta.estado < 200 || respuesta.estado > 299 || esOtraPagina(respuesta)) return false
    const url = recordar && direccionDe(respuesta.cuerpo)
    if (url) await plataforma().preferencias.guardar(ULTIMA_URL, url)
    return true
  }

  /** The first of these files that is there. The key goes to the storage service and to nobody else. */
  async bajar(rutas: readonly string[]): Promise<Uint8Array<ArrayBuffer> | undefined> {
    const base = urlStorage()
    if (!base) return undefined
    const recordada = leerTexto(plataforma().preferencias.leer(ULTIMA_URL))
    const urls = [
      ...(recordada ? [new URL(recordada, base).href] : []),
      ...rutas.map(ruta => `${base}/api/files/download?${new URLSearchParams({ path: ruta })}`),
    ]
    for (const url of urls) {
      if (new URL(url).origin !== new URL(base).origin) continue
      const respuesta = await plataforma()
        .http.pedir({
          metodo: 'GET',
          url,
          encabezados: { 'X-API-Key': await this.llave() },
          limites: { conexion: 15_000, recepcion: MS_DE_BAJADA },
        })
        .catch(anotar)
      if (!respuesta || respuesta.estado < 200 || respuesta.estado > 299 || esOtraPagina(respuesta)) continue
      if (respuesta.cuerpo.length) return new Uint8Array(respuesta.cuerpo)
    }
    return undefined
  }
}

/** The server fails or doesn't keep up. Where there was only no line, whoever tries again needn't wait. */
const estaAgobiado = (error: unknown): boolean => {
  if (error instanceof ErrorLogin) return error.estado >= 500
  return !(error instanceof ErrorRed) || error.falla !== 'sin-red'
}

function direccionDe(cuerpo: Uint8Array): string {
  const datos = leerObjeto(leerJson(new TextDecoder().decode(cuerpo)))
  const en = ({ access_url, accessUrl, url }: Record<string, unknown>) =>
    leerTexto(access_url || accessUrl || url).trim()
  return en(datos) || en(leerObjeto(datos.file))
}

const anotar = (error: unknown): undefined => {
  buscarOpcional('ConsolaSistema')?.logWarn({
    fuente: 'Storage',
    mensaje: `Sin espacio en la nube: ${error}`,
  })
}

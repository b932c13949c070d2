import { randomBytes } from 'node:crypto'
import type { Porteria } from '#data/access/Porteria'
import { direccionNegocio } from '#data/cloud/direccionNegocio'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { CuentaAbierta } from '#platform/Acceso'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'
import type { DireccionesNube } from '#platform/PuertoNube'
import { enviaCodigo, enviarCodigo } from './enviarCodigo'
import { loPermite, negada } from './loPermite'
import { subeFilas, subirFilas } from './subirFilas'

interface Llave {
  token: string
  /** Where it opens anything. */
  origenes: readonly string[]
  /** It is somebody else's: to whom it is lent. */
  prestadaA: Porteria['prestadaA']
}

const origenDe = (url: string) => (URL.canParse(url) ? new URL(url).origin : undefined)

/**
 * What opens the cloud stays here. The page gets a stand-in that says the same of its owner and opens nothing by itself: the
 * host puts the real one in its place, on the way to the cloud and nowhere else.
 */
export class LlavesPagina {
  private llaves = new Map<string, Llave>()

  constructor(
    private direcciones: DireccionesNube,
    private porteria: Pick<Porteria, 'revisarSubida' | 'revisarPorElDueno' | 'codigoDe'>,
  ) {}

  /** Somebody else works here: what was given out before opens nothing any more. */
  olvidar() {
    this.llaves.clear()
  }

  guardar<C extends CuentaAbierta | undefined>(cuenta: C, prestadaA: Llave['prestadaA']): C {
    if (!cuenta) return cuenta
    const { token, urlApi } = cuenta
    const { login, api, storage } = this.direcciones
    const origenes = [login, api, storage, urlApi].flatMap(url => origenDe(url) ?? [])
    const [cabeza, datos] = token.split('.')
    const sello = randomBytes(24).toString('base64url')
    const vale = datos === undefined ? sello : `${cabeza}.${datos}.${sello}`
    this.llaves.set(vale, { token, origenes, prestadaA })
    return { ...cuenta, token: vale }
  }

  /** The business has moved there: its keys open that place, too. */
  seguirA(urlApi: string | false | undefined) {
    const origen = urlApi && origenDe(urlApi)
    if (!origen) return
    for (const [vale, llave] of this.llaves)
      this.llaves.set(vale, { ...llave, origenes: [...llave.origenes, origen] })
  }

  /** The address with the real key in it, where the page put its stand-in. */
  enDireccion(direccion: string): string {
    const url = new URL(direccion)
    const llave = this.llaves.get(url.searchParams.get('acceso') ?? '')
    if (!llave?.origenes.includes(url.origin.replace(/^ws/, 'http'))) return direccion
    url.searchParams.set('acceso', llave.token)
    return url.href
  }

  async pedir(solicitud: SolicitudHttp, hacer: (solicitud: SolicitudHttp) => Promise<RespuestaHttp>) {
    const { encabezados = {}, url } = solicitud
    const nombre = Object.keys(encabezados).find(uno => uno.toLowerCase() === 'authorization') ?? ''
    const llave = this.llaves.get(encabezados[nombre]?.replace(/^Bearer /, '') ?? '')
    if (!llave?.origenes.includes(origenDe(url) ?? '')) return hacer(solicitud)
    const abierta = { ...solicitud, encabezados: { ...encabezados, [nombre]: `Bearer ${llave.token}` } }
    if (llave.prestadaA && !loPermite(abierta, llave.prestadaA)) return negada()
    if (enviaCodigo(abierta)) return enviarCodigo(abierta, vale => this.porteria.codigoDe(vale), hacer)
    if (subeFilas(abierta)) return subirFilas(abierta, this.porteria, hacer)
    const respuesta = await hacer(abierta)
    // Only the login server knows where a business lives.
    if (respuesta.estado === 409 && origenDe(url) === origenDe(this.direcciones.login)) {
      const { error, url_api } = leerObjeto(leerJson(new TextDecoder().decode(respuesta.cuerpo)))
      if (error === 'celda_incorrecta') this.seguirA(direccionNegocio(leerTexto(url_api)))
    }
    return respuesta
  }
}

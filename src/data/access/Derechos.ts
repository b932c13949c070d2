import { direccionNegocio } from '#data/cloud/direccionNegocio'
import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { leerJson, leerLista, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import type { CaminoLogin } from '#data/session/ClienteLogin'
import { crearTurno } from '#platform/crearTurno'
import type { RespuestaHttp } from '#platform/Http'
import type { Plataforma } from '#platform/Plataforma'
import type { CuentaGuardada } from './CuentasGuardadas'
import { clavePermisos, estaAvalado, estaGuardada, loQueDice } from './filasDeDerechos'

/** Of the second kind since it knows where the shop is paid: what was read before that is read again. */
const CLAVE_LEIDO = 'derechos_nube_v2'
const CLAVE_AVALES = 'derechos_avalados_v1'
export const CLAVES_DERECHOS = [CLAVE_LEIDO, CLAVE_AVALES]
const POR_PAGINA = 500
const limites = { conexion: 8000, recepcion: 20_000 }

interface Leido {
  negocio: string
  /** How far the cloud's settings have been read. */
  version: string
  id: string
  /** The guarded rows, by their ids. */
  filas: Record<string, { clave: string; dice: Record<string, unknown>; borrada: boolean }>
}

const enTurno = crearTurno()

/**
 * The settings of a business that say who may do what: as its cloud has them, and as somebody who may has had them saved here.
 */
export class Derechos {
  private leido: Leido | undefined

  constructor(private readonly puertos: Pick<Plataforma, 'secretos'> & CaminoLogin) {}

  /** Reads what has changed in the cloud since the last time. Gives its answer where it refuses; fails where there is none. */
  async actualizar(cuenta: CuentaGuardada): Promise<RespuestaHttp | undefined> {
    const { http, nube } = this.puertos
    const { token, urlApi, idTenant } = cuenta
    const base = direccionNegocio(urlApi) || nube.direcciones.api
    const leido = await this.abrir(idTenant)
    for (let completo = false; !completo; ) {
      const { version, id } = leido
      const lugar = { ...(version && { version }), ...(id && { id }) }
      const consulta = new URLSearchParams({ tabla: 'configuracion', limite: String(POR_PAGINA), ...lugar })
      const respuesta = await http.pedir({
        metodo: 'GET',
        url: `${base}/v1/sync/cambios?${consulta}`,
        encabezados: {
          accept: 'application/json',
          authorization: `Bearer ${token}`,
          'X-Version-App': '0.1.0',
        },
        limites,
      })
      const datos = leerObjeto(leerJson(new TextDecoder().decode(respuesta.cuerpo)))
      if (respuesta.estado !== 200 || !Array.isArray(datos.filas)) return respuesta
      const filas = leerObjetos(datos.filas)
      for (const fila of filas) this.anotar(leido, fila)
      const siguiente = leerObjeto(datos.siguiente)
      leido.version = leerTexto(siguiente.version) || version
      leido.id = leerTexto(siguiente.id)
      completo = datos.completo === true || !filas.length
      if (filas.length) await guardarSeguro(CLAVE_LEIDO, JSON.stringify(leido), this.puertos)
    }
    return undefined
  }

  private anotar({ filas }: Leido, fila: Record<string, unknown>) {
    const [id, clave] = [leerTexto(fila.id), leerTexto(fila.clave)]
    // What was guarded once is watched for good.
    if (!estaGuardada(clave) && !filas[id]) return
    filas[id] = { clave, dice: loQueDice(fila), borrada: leerTexto(fila.borrado_en) !== '' }
  }

  private async abrir(negocio: string): Promise<Leido> {
    if (this.leido?.negocio === negocio) return this.leido
    const guardado = leerObjeto(leerJson(await leerSeguro(CLAVE_LEIDO, this.puertos)))
    const nuevo: Leido = { negocio, version: '', id: '', filas: {} }
    this.leido = guardado.negocio === negocio ? { ...nuevo, ...(guardado as Partial<Leido>) } : nuevo
    return this.leido
  }

  permisosDe(idCuenta: string): string {
    const suya = Object.entries(this.leido?.filas ?? {}).find(
      // An entry with its own id in its key can be written by everybody who works here.
      ([id, { clave, borrada }]) => clave === clavePermisos(idCuenta) && id !== idCuenta && !borrada,
    )
    return leerLista(suya?.[1].dice.permisos).map(String).join(' ')
  }

  /** The cloud of this business begins anew; what it said before is still known. */
  async releer(negocio: string): Promise<void> {
    Object.assign(await this.abrir(negocio), { version: '', id: '' })
  }

  /** Whoever may decide it has had this saved here. */
  avalar(negocio: string, clave: string, valor: Readonly<Record<string, unknown>>): Promise<void> {
    return enTurno(async () => {
      const avales = { ...(await this.avalesDe(negocio)), [clave]: valor }
      await guardarSeguro(CLAVE_AVALES, JSON.stringify({ negocio, avales }), this.puertos)
    })
  }

  /** Work that was done without an account goes on in this business. */
  llevarA(negocio: string): Promise<void> {
    return enTurno(async () => {
      const avales = await this.avalesDe('')
      if (Object.keys(avales).length)
        await guardarSeguro(CLAVE_AVALES, JSON.stringify({ negocio, avales }), this.puertos)
    })
  }

  private async avalesDe(negocio: string) {
    const guardado = leerObjeto(leerJson(await leerSeguro(CLAVE_AVALES, this.puertos)))
    return mismaClaveEmpresa(leerTexto(guardado.negocio), negocio) ? leerObjeto(guardado.avales) : {}
  }

  /**
   * Which of these rows may go to the cloud. Anybody may have put a guarded one into the queue, to wait there for the
   * owner's session; but what the cloud has said itself it may hear again. Where it refuses to say it, its answer.
   */
  async pasan(
    cuenta: CuentaGuardada,
    cambios: readonly Readonly<Record<string, unknown>>[],
  ): Promise<boolean[] | RespuestaHttp> {
    if (!cambios.some(({ tabla }) => tabla === 'configuracion')) return cambios.map(() => true)
    const respuesta = await this.actualizar(cuenta)
    if (respuesta) return respuesta
    const avales = await this.avalesDe(cuenta.idTenant)
    const { filas } = await this.abrir(cuenta.idTenant)
    const dichos = (clave: string) =>
      Object.values(filas).flatMap(fila => (fila.clave === clave && !fila.borrada ? [fila.dice] : []))
    return cambios.map(({ tabla, id, campos }) => {
      if (tabla !== 'configuracion') return true
      const claves = [leerObjeto(campos).clave, filas[leerTexto(id)]?.clave]
        .map(leerTexto)
        .filter(estaGuardada)
      return claves.every(clave =>
        [avales[clave], ...dichos(clave)].some(aval => estaAvalado(campos, clave, aval)),
      )
    })
  }
}

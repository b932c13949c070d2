import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { esUuid } from '#data/database/ids'
import {
  leerFechaFlexible,
  leerJson,
  leerLista,
  leerObjeto,
  leerObjetos,
  leerTexto,
} from '#data/database/valores'
import { leerEntrada } from '#data/records/leerEntrada'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { type CaminoLogin, pedirLogin } from '#data/session/ClienteLogin'
import { normalizarRol } from '#data/session/jwt'
import { quedaMas } from '#data/sync/cursores'
import { mismo } from '#data/sync/disputas'
import { crearTurno } from '#platform/crearTurno'
import type { RespuestaHttp } from '#platform/Http'
import type { Plataforma } from '#platform/Plataforma'
import type { CuentaGuardada } from './CuentasGuardadas'
import { pedirCambios } from './pedirCambios'
import { claveDeAjuste, clavePermisos, esRegistro, loQueDice, quienDecide } from './quienDecide'

/** Of the fourth kind since it knows branches and everybody's preferences, too: what was read before that is read again. */
const CLAVE_LEIDO = 'derechos_nube_v4'
const CLAVE_AVALES = 'derechos_avalados_v1'
export const CLAVES_DERECHOS = [CLAVE_LEIDO, CLAVE_AVALES]
const POR_PAGINA = 500

type Json = Readonly<Record<string, unknown>>

/** Of these the cloud takes more from whoever runs the shop than from a cashier. */
type Tabla = 'configuracion' | 'sucursales'

/** How far the cloud's configuration has been read. */
interface Lugar {
  version: string
  id: string
}

/** What has been decided here and the cloud hasn't heard yet: by whose account, of which setting. Without one it was the owner. */
type Avales = Readonly<Record<string, Readonly<Record<string, Json>>>>

/** When each of them was decided, by setting and column. */
type Horas = Readonly<Record<string, Readonly<Record<string, number>>>>

const SIN_CUENTA = ''

/** What of some rows may go to the cloud, or nothing of one; `anotar` hears which ones it has taken. */
export interface Revision {
  pasan: (Json | undefined)[]
  anotar: (aceptados: readonly Json[]) => Promise<void>
}

interface Ajuste {
  clave: string
  dice: Json
  borrada: boolean
}

interface Cambiado {
  antes?: Ajuste
  ahora: Ajuste
  /** When the cloud took it. */
  ms: number
}

interface Leido extends Lugar {
  negocio: string
  /** All has been read once: a row that comes now is new. */
  entera: boolean
  /** The same of the branches; nothing before they have been read. */
  sucursales?: Lugar
  /** The settings of the shop, by the ids of their rows; its branches by their keys. */
  filas: Record<string, Ajuste>
}

const DESDE_EL_PRINCIPIO: Lugar = { version: '', id: '' }

const enTurno = crearTurno()

/**
 * The settings of a business, which say who may do what and how it sells: as its cloud has them, and as somebody who decides them
 * has had them saved here.
 */
export class Derechos {
  private leido: Leido | undefined
  /** Which rows the cloud has, as far as they have been gone through since the program started: they may be tens of thousands. */
  private vistas = nadaVisto('')
  /** What went there from here and hasn't been read since, by row: no cloud says so of each. */
  private readonly enviados = new Map<string, Json>()
  /** By how much the cloud's clock is ahead of ours. */
  private desfase = 0

  constructor(private readonly puertos: Pick<Plataforma, 'secretos'> & CaminoLogin) {}

  /**
   * Reads what has changed in the cloud since the last time; of the branches only where somebody needs to know them. Gives its answer
   * where it refuses; fails where there is none.
   */
  async actualizar(cuenta: CuentaGuardada, conSucursales = false): Promise<RespuestaHttp | undefined> {
    const leido = await this.abrir(cuenta.idTenant)
    const leer = async (tabla: Tabla, filas: readonly Json[], avance: Partial<Leido>) => {
      const cambiados = filas.flatMap(fila => this.anotar(leido, tabla, fila) ?? [])
      Object.assign(leido, avance)
      if (cambiados.length) await this.olvidarAvales(leido.negocio, cambiados)
      await guardarSeguro(CLAVE_LEIDO, JSON.stringify(leido), this.puertos)
    }
    const falla = await this.recorrer(
      cuenta,
      'configuracion',
      leido,
      async (filas, lugar) => void (filas.length && (await leer('configuracion', filas, lugar))),
    )
    if (falla) return falla
    if (!leido.entera) await leer('configuracion', [], { entera: true })
    if (leido.sucursales && !conSucursales) return undefined
    const desde = leido.sucursales ?? DESDE_EL_PRINCIPIO
    const todas: Json[] = []
    let hasta = desde
    const otra = await this.recorrer(cuenta, 'sucursales', desde, async (filas, lugar) => {
      todas.push(...filas)
      hasta = lugar
    })
    if (!otra && (todas.length || !leido.sucursales)) await leer('sucursales', todas, { sucursales: hasta })
    return otra
  }

  /** The cloud has just taken these: it says the same from now on. */
  private async anotarSubidos(leido: Leido, cambios: readonly Json[]): Promise<void> {
    const cambiados = cambios.flatMap(({ tabla, id, campos }) => {
      if (!esVigilada(tabla)) return []
      const antes = leido.filas[lugarDe(tabla, id)]
      const fila = { ...antes?.dice, clave: antes?.clave, ...leerEntrada(leerObjeto(campos)), id }
      // Without a key it is a part of something that isn't known here.
      return ((tabla === 'sucursales' || fila.clave) && this.anotar(leido, tabla, fila)) || []
    })
    if (cambiados.length) await this.olvidarAvales(leido.negocio, cambiados)
  }

  /** Goes through a table of the cloud from there on. */
  private async recorrer(
    cuenta: CuentaGuardada,
    tabla: Tabla,
    desde: Lugar,
    leer: (filas: Record<string, unknown>[], lugar: Lugar) => Promise<void>,
  ): Promise<RespuestaHttp | undefined> {
    let { version, id } = desde
    for (let sigue = true; sigue; ) {
      const lugar = { ...(version && { version }), ...(id && { id }) }
      const consulta = { tabla, limite: String(POR_PAGINA), ...lugar }
      const respuesta = await pedirCambios(cuenta, consulta, this.puertos)
      const datos = leerObjeto(leerJson(new TextDecoder().decode(respuesta.cuerpo)))
      if (respuesta.estado !== 200 || !Array.isArray(datos.filas)) return respuesta
      const horaNube = new Date(respuesta.encabezados.date ?? '').getTime()
      if (horaNube) this.desfase = horaNube - Date.now()
      const filas = leerObjetos(datos.filas).map(leerEntrada)
      const siguiente = leerObjeto(datos.siguiente)
      const antes = { version, id }
      version = leerTexto(siguiente.version) || version
      id = leerTexto(siguiente.id)
      if (tabla === 'configuracion') this.verFilas(cuenta.idTenant, filas, antes, { version, id })
      await leer(filas, { version, id })
      sigue = quedaMas({ completo: datos.completo === true, siguiente: { version, id } }, antes)
    }
    return undefined
  }

  private verFilas(negocio: string, filas: readonly Json[], desde: Lugar, hasta: Lugar) {
    if (this.vistas.negocio !== negocio) this.vistas = nadaVisto(negocio)
    if (!mismo(this.vistas.lugar, desde)) return
    for (const fila of filas) this.vistas.ids.add(leerTexto(fila.id).toLowerCase())
    this.vistas.lugar = hasta
  }

  /** Gives the setting where the row is one, with what was known of it. */
  private anotar(leido: Leido, tabla: Tabla, fila: Json): Cambiado | undefined {
    const { filas } = leido
    const lugar = lugarDe(tabla, fila.id)
    const antes = filas[lugar]
    // What was one once is watched for good.
    if (tabla === 'configuracion' && esRegistro(fila.id, fila.clave) && !antes) return undefined
    const clave = tabla === 'sucursales' ? lugar : leerTexto(fila.clave)
    const borrada = tabla === 'configuracion' && leerTexto(fila.borrado_en) !== ''
    const ahora = { clave, dice: loQueDice(fila, clave), borrada }
    filas[lugar] = ahora
    const ms = leerFechaFlexible(fila.actualizado_en)?.getTime() ?? Number.POSITIVE_INFINITY
    const conocidas = tabla === 'sucursales' ? leido.sucursales : leido.entera
    const sabido = antes ?? (conocidas ? { ...ahora, dice: {} } : undefined)
    const propio = this.enviados.get(lugar)
    this.enviados.delete(lugar)
    return { antes: sabido && { ...sabido, dice: { ...sabido.dice, ...propio } }, ahora, ms }
  }

  /** Without a business that which was read last. */
  private async abrir(de?: string): Promise<Leido> {
    if (this.leido && this.leido.negocio === de) return this.leido
    const guardado = leerObjeto(leerJson(await leerSeguro(CLAVE_LEIDO, this.puertos)))
    const negocio = de ?? leerTexto(guardado.negocio)
    const nuevo: Leido = { negocio, entera: false, ...DESDE_EL_PRINCIPIO, filas: {} }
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

  /** What he may do as the cloud has it, or as it has just been decided here. */
  async permisosVigentes({ idTenant, idCuenta }: CuentaGuardada): Promise<string> {
    const avales = Object.values((await this.leerAvales(idTenant)).avales)
    const decididos = avales.flatMap(({ [clavePermisos(idCuenta)]: dice }) => dice?.permisos ?? [])
    return decididos.length ? decididos.map(String).join(' ') : this.permisosDe(idCuenta)
  }

  /** The cloud of this business begins anew; what it said before is still known. */
  async releer(negocio: string): Promise<void> {
    this.vistas = nadaVisto(negocio)
    Object.assign(await this.abrir(negocio), DESDE_EL_PRINCIPIO, { entera: false, sucursales: undefined })
  }

  /** Whoever may decide it has had this saved here, `quien` being his account. What else was said of it stays. */
  avalar(negocio: string, clave: string, valor: Json, quien = SIN_CUENTA): Promise<void> {
    return enTurno(async () => {
      const dice = loQueDice(valor, clave)
      const guardados = await this.leerAvales(negocio)
      const avales = soloColumnas(guardados.avales, clave, columna => !(columna in dice))
      const suyos = avales[quien]
      const ahora = Object.fromEntries(Object.keys(dice).map(columna => [columna, Date.now()]))
      await this.guardarAvales(negocio, {
        avales: { ...avales, [quien]: { ...suyos, [clave]: { ...suyos?.[clave], ...dice } } },
        horas: { ...guardados.horas, [clave]: { ...guardados.horas[clave], ...ahora } },
      })
    })
  }

  /** Of what a row says only what hasn't been decided here or in the cloud. */
  async loQueNadieDijo(negocio: string, clave: string, valor: Json): Promise<Json> {
    const fuentes = this.loQueDicen(clave, await this.abrir(negocio), (await this.leerAvales(negocio)).avales)
    return Object.fromEntries(
      Object.entries(loQueDice(valor, clave)).filter(
        ([columna]) => !fuentes.some(fuente => columna in fuente),
      ),
    )
  }

  private loQueDicen(clave: string, { filas }: Leido, avales: Avales): Json[] {
    const enNube = Object.values(filas).flatMap(fila => (fila.clave === clave ? [fila.dice] : []))
    return [...enNube, ...Object.values(avales).flatMap(({ [clave]: dice }) => (dice ? [dice] : []))]
  }

  /** What another till may hear of the rows of some operations: of what settles something for the shop, only what somebody has decided. */
  async paraOtros(operaciones: readonly (readonly Json[])[]): Promise<Json[][]> {
    const guardado = leerObjeto(leerJson(await leerSeguro(CLAVE_AVALES, this.puertos)))
    const negocio = leerTexto(guardado.negocio)
    const leido = this.leido ?? (await this.abrir(negocio || undefined))
    const { avales } = await this.leerAvales(negocio)
    const sinCuenta = mismaClaveEmpresa(leido.negocio, '')
    const loQuePasa = (fila: Json): Json[] => {
      const { tabla, id } = fila
      const campos = leerObjeto(fila.campos)
      const clave = claveDeAjuste(tabla, id, campos.clave)
      if (!clave) return tabla === 'configuracion' && !campos.clave ? [] : [fila]
      const fuentes = this.loQueDicen(clave, leido, avales)
      // Of a branch from before anybody noted who had opened it: its goods lie there. Without an account any till opens some.
      if (tabla === 'sucursales' && (sinCuenta || !fuentes.length)) return [fila]
      const dichas = Object.entries(campos).filter(([c, valor]) =>
        estaAvalada(clave, { [c]: valor }, fuentes),
      )
      const queda = dichas.some(([columna]) => columna !== 'clave')
      return queda ? [{ ...fila, campos: Object.fromEntries(dichas) }] : []
    }
    return operaciones.map(filas => filas.flatMap(loQuePasa))
  }

  /** Work that was done without an account goes on in this business. */
  llevarA(negocio: string): Promise<void> {
    return enTurno(async () => {
      const guardados = await this.leerAvales('')
      if (Object.keys(guardados.avales).length) await this.guardarAvales(negocio, guardados)
    })
  }

  /** What the cloud has heard, or has been told otherwise since, nobody may send again: it may be changed by now. */
  private olvidarAvales(negocio: string, cambiados: readonly Cambiado[]): Promise<void> {
    return enTurno(async () => {
      const { avales, horas } = await this.leerAvales(negocio)
      const nuevos = cambiados.reduce(
        (quedan, { antes, ahora: { clave, dice }, ms }) =>
          soloColumnas(quedan, clave, (columna, valor) => {
            const cambio = antes && !mismo(dice[columna], antes.dice[columna])
            const despues = (horas[clave]?.[columna] ?? 0) + this.desfase > ms
            return !mismo(dice[columna], valor) && (!cambio || despues)
          }),
        avales,
      )
      if (!mismo(nuevos, avales)) await this.guardarAvales(negocio, { avales: nuevos, horas })
    })
  }

  private guardarAvales(negocio: string, { avales: todos, horas }: { avales: Avales; horas: Horas }) {
    const { [SIN_CUENTA]: avales, ...deCuentas } = todos
    return guardarSeguro(CLAVE_AVALES, JSON.stringify({ negocio, avales, deCuentas, horas }), this.puertos)
  }

  private async leerAvales(negocio: string): Promise<{ avales: Avales; horas: Horas }> {
    const guardado = leerObjeto(leerJson(await leerSeguro(CLAVE_AVALES, this.puertos)))
    if (!mismaClaveEmpresa(leerTexto(guardado.negocio), negocio)) return { avales: {}, horas: {} }
    const avales = { ...leerObjeto(guardado.deCuentas), [SIN_CUENTA]: leerObjeto(guardado.avales) } as Avales
    return { avales, horas: leerObjeto(guardado.horas) as Horas }
  }

  /** Whether he still decides that: he may have been sent away, or lost the right, while this till was off. */
  private async decide(cuenta: CuentaGuardada, quien: string, clave: string): Promise<boolean> {
    if (quien === SIN_CUENTA || quien === cuenta.idCuenta) return true
    const { token } = cuenta
    // Where nobody says so it waits for the next time, and holds up no sale.
    const { empleados } = await pedirLogin('GET', '/v1/empleados', { token }, this.puertos).catch(() => ({
      empleados: [],
    }))
    const suyo = leerObjetos(empleados).find(({ id_usuario }) => leerTexto(id_usuario) === quien)
    if (!suyo || !['', 'activo'].includes(leerTexto(suyo.estado).toLowerCase())) return false
    const permisos = this.permisosDe(quien).split(' ')
    return (
      normalizarRol(leerTexto(suyo.rol)) === 'ADMINISTRADOR' ||
      quienDecide(clave).some(derecho => permisos.includes(derecho))
    )
  }

  /**
   * What of these rows may go to the cloud. Anybody may have put a setting into the queue, to wait there for the owner's
   * session; but what the cloud has said itself it may hear again. Where it refuses to say it, its answer.
   */
  async revisarSubida(cuenta: CuentaGuardada, cambios: readonly Json[]): Promise<Revision | RespuestaHttp> {
    const respuesta = await this.actualizar(
      cuenta,
      cambios.some(({ tabla }) => tabla === 'sucursales'),
    )
    if (respuesta) return respuesta
    const { avales } = await this.leerAvales(cuenta.idTenant)
    const leido = await this.abrir(cuenta.idTenant)
    const { filas } = leido
    /** What goes with it: a setting whose row is new, or something else. */
    const enviadas = new Map<string, Ajuste | undefined>()
    const loQuePasa = async (cambio: Json): Promise<Json | undefined> => {
      const { tabla, id: suId, campos: suyos } = cambio
      if (!esVigilada(tabla)) return cambio
      if (!esUuid(suId)) return undefined
      const id = leerTexto(suId).toLowerCase()
      const lugar = lugarDe(tabla, id)
      const campos = leerEntrada(leerObjeto(suyos))
      const antes = filas[lugar] ?? enviadas.get(lugar)
      const clave = claveDeAjuste(tabla, id, 'clave' in campos ? campos.clave : antes?.clave)
      const loEra = antes !== undefined && claveDeAjuste(tabla, id, antes.clave) !== ''
      if (!loEra && !clave) {
        enviadas.set(lugar, antes)
        return cambio
      }
      const enNube = Object.values(filas).flatMap(fila =>
        fila.clave === clave && !fila.borrada ? [fila.dice] : [],
      )
      const fuentes = [...enNube]
      for (const [quien, { [clave]: dice }] of Object.entries(avales))
        if (dice && (await this.decide(cuenta, quien, clave))) fuentes.push(dice)
      if (loEra) {
        if (clave !== antes.clave) return undefined
        if (estaAvalada(clave, antes.borrada ? { ...antes.dice, ...campos } : campos, fuentes)) return cambio
        // In the queue both lie in one row: what the owner decides doesn't wait for what somebody else would like.
        const avaladas = Object.entries(campos).filter(([c, valor]) =>
          estaAvalada(clave, { [c]: valor }, fuentes),
        )
        const algoNuevo = avaladas.some(([c, valor]) => c !== 'clave' && !mismo(antes.dice[c], valor))
        return algoNuevo && !antes.borrada
          ? { ...cambio, campos: comoVinieron(leerObjeto(suyos), Object.fromEntries(avaladas), antes.dice) }
          : undefined
      }
      // What becomes a setting brings along all that it held until then, and takes the place of older rows.
      const bien =
        !enviadas.has(lugar) &&
        enNube.every(dice => Object.keys(dice).every(columna => columna in campos)) &&
        fuentes.some(dice => Object.keys(dice).length > 0) &&
        estaAvalada(clave, { ...antes?.dice, ...campos }, fuentes) &&
        (antes !== undefined || tabla === 'sucursales' || !(await this.hay(cuenta, id)))
      if (bien) enviadas.set(lugar, { clave, dice: {}, borrada: false })
      return bien ? cambio : undefined
    }
    const pasan: Revision['pasan'] = []
    for (const cambio of cambios) pasan.push(await loQuePasa(cambio))
    for (const { tabla, id, campos } of pasan.filter(fila => fila !== undefined))
      if (esVigilada(tabla)) this.enviados.set(lugarDe(tabla, id), loQueDice(leerEntrada(leerObjeto(campos))))
    return { pasan, anotar: aceptados => this.anotarSubidos(leido, aceptados) }
  }

  /** Whether the cloud has that row. Asked where a setting is new, which happens once for each. */
  private async hay(cuenta: CuentaGuardada, id: string): Promise<boolean> {
    const { negocio, lugar } = this.vistas
    const desde = negocio === cuenta.idTenant ? lugar : DESDE_EL_PRINCIPIO
    const respuesta = await this.recorrer(cuenta, 'configuracion', desde, async () => {})
    return this.vistas.ids.has(id) || respuesta !== undefined
  }
}

const nadaVisto = (negocio: string) => ({ negocio, lugar: DESDE_EL_PRINCIPIO, ids: new Set<string>() })

const esVigilada = (tabla: unknown): tabla is Tabla => tabla === 'configuracion' || tabla === 'sucursales'

/** Under which its row is known here: an entry of the configuration may have the id of a branch. */
const lugarDe = (tabla: Tabla, id: unknown) =>
  tabla === 'sucursales' ? claveDeAjuste(tabla, id, undefined) : leerTexto(id)

/** Of one setting only those columns. */
const soloColumnas = (
  avales: Avales,
  clave: string,
  quedan: (columna: string, valor: unknown) => boolean,
): Avales =>
  Object.fromEntries(
    Object.entries(avales).map(([quien, { [clave]: dice = {}, ...otros }]) => {
      const suyas = Object.entries(dice).filter(columna => quedan(...columna))
      return [quien, suyas.length ? { ...otros, [clave]: Object.fromEntries(suyas) } : otros]
    }),
  )

/** What may pass of a row, in the form in which it was sent. One value takes the place of another whole: the rest of it stays as it was. */
function comoVinieron(suyos: Json, pasan: Json, antes: Json): Json {
  if (!('valor' in suyos)) return pasan
  const enValor = Object.keys(leerEntrada({ valor: suyos.valor })).map((columna): [string, unknown] => [
    columna,
    columna in pasan ? pasan[columna] : antes[columna],
  ])
  const columnas = Object.entries(pasan).filter(([columna]) => columna in suyos)
  return { ...Object.fromEntries(columnas), valor: Object.fromEntries(enValor) }
}

/** Whether each column says just what somebody has said of it who may. A change names only some of them. */
function estaAvalada(clave: string, campos: Json, fuentes: readonly Json[]): boolean {
  const dice = loQueDice(campos, clave)
  if (leerTexto(campos.borrado_en) && !('borrado_en' in dice)) return false
  return Object.entries(dice).every(([columna, valor]) => {
    const dicen = fuentes.filter(fuente => columna in fuente)
    return dicen.length ? dicen.some(fuente => mismo(fuente[columna], valor)) : mismo(valor, null)
  })
}

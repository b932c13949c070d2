import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { hayConexion } from '#data/sync/MonitorConexion'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { crearTurno } from '#platform/crearTurno'
import { plataforma } from '#platform/Plataforma'
import type { ContestacionHttp, PeticionHttp, ServidorAbierto } from '#platform/ServidorHttp'
import type { Soltar } from '#platform/Sistema'
import { buscar, buscarOpcional } from '#registry'
import type { Receptores } from '../sync/Receptor'
import { ENCABEZADO_CLAVE, puertoValido } from './ClienteLan'
import { claveComparable, configInicial } from './ConfigRedLocal'
import { conClaves } from './conClaves'
import {
  aNuestraHora,
  corregirHoras,
  desfaseDe,
  leerEnNube,
  leerUuidDiario,
  listarDesde,
  type OperacionLan,
  operacionAJson,
  operacionDeJson,
  RECIBIDA,
  sinConocidas,
} from './diario'
import { motivoDeRechazo } from './negocioRed'
import { recibirOperaciones, sinAjustes, sinLoSuperado } from './recibirOperaciones'
import { encolarAjena } from './subirLoDeOtros'

declare module '#registry' {
  interface Servicios {
    ServidorLocalLan: ServidorLocalLan
  }
}

/** Another device of the shop that has been heard of since the program started. */
interface EstacionLan {
  equipoId: string
  nombre: string
  plataforma: string
  ultimaActividad: string
  totalOperaciones: number
}

interface OpcionesServidorLan {
  equipoId?: string
  nombre?: string
  clave?: string
  puerto?: number
}

const CATALOGO_MAXIMO = 5000
const TIENDA_CERRADA = 'El Servidor Local no tiene abiertos los datos de la tienda.'
const DIAS_GUARDADA = 60
const MS_ENTRE_INTENTOS = 60_000

const bien = (cuerpo: Record<string, unknown>): ContestacionHttp => ({
  estado: 200,
  cuerpo: { ok: true, ...cuerpo },
})
const mal = (estado: number, error: string, mensaje?: string): ContestacionHttp => ({
  estado,
  cuerpo: { ok: false, error, ...(mensaje && { mensaje }) },
})

const entero = (texto: string | undefined, enSuLugar: number) =>
  /^\s*-?\d+\s*$/.test(texto ?? '') ? Number(texto) : enSuLugar

/** Keeps the tills of a shop together while the internet is down: each tells it what it did, and hears of the others. */
export class ServidorLocalLan {
  escuchando = false
  puertoActivo = 0
  ips: readonly string[] = []
  estacionesVistas: readonly EstacionLan[] = []
  operacionesRecibidas = 0
  ultimoError = ''
  #nombre = ''
  #equipoId = ''
  #servidor: ServidorAbierto | undefined
  /** What the open server was opened with. */
  #abiertoCon = ''
  #soltarRed: Soltar | undefined
  /** One after the other: the same operation may come twice at once. */
  #enOrden = crearTurno()
  #alEncender = crearTurno()

  constructor(private receptores: Receptores = {}) {
    makeAutoObservable<this, 'receptores'>(
      this,
      { ips: observableRef, estacionesVistas: observableRef, receptores: false },
      { autoBind: true },
    )
  }

  /**
   * On for as long as this device is to serve the others. It may stand in a back room: should another program have its port when the
   * machine starts, nobody sees there that it is off.
   */
  seguirAjustes(): Soltar {
    const sirve = () => buscar('ServicioRedLocal').config.modo === 'servidorLocal'
    const soltar = reaction(sirve, si => void (si ? this.iniciar() : this.detener()), {
      fireImmediately: true,
    })
    const reloj = setInterval(() => {
      if (sirve() && !this.escuchando) void this.iniciar()
    }, MS_ENTRE_INTENTOS)
    return () => {
      soltar()
      clearInterval(reloj)
    }
  }

  iniciar(opciones: OpcionesServidorLan = {}): Promise<boolean> {
    return this.#alEncender(() => this.abrir(opciones))
  }

  detener(): Promise<void> {
    return this.#alEncender(() => this.cerrar())
  }

  private async abrir(opciones: OpcionesServidorLan): Promise<boolean> {
    const config = buscarOpcional('ServicioRedLocal')?.config ?? configInicial
    const puerto = opciones.puerto ?? config.puerto
    const abiertoCon = JSON.stringify([config, opciones])
    // Whoever saves the settings wants it open, and so does who follows them: the stations shouldn't lose it twice.
    if (this.#servidor && this.#abiertoCon === abiertoCon) return true
    await this.cerrar()
    const { servidorHttp } = plataforma()
    const fallar = (error: string) =>
      runInAction(() => {
        this.ultimoError = error
        return false
      })
    if (!puertoValido(puerto)) return fallar(`Puerto inválido (${puerto})`)
    if (!servidorHttp) return fallar('Este equipo no puede ser Servidor Local')
    this.#nombre = (opciones.nombre ?? config.nombreEquipo).trim() || 'Servidor Local'
    this.#equipoId = (opciones.equipoId ?? config.equipoId).trim()
    const valor = claveComparable(opciones.clave ?? config.claveLan)
    const negada = mal(401, 'clave_lan_invalida', 'Clave LAN incorrecta o faltante.')
    try {
      const llave = { encabezado: ENCABEZADO_CLAVE, valor, negada }
      const servidor = await servidorHttp.escuchar({ puerto, llave, atender: this.atender })
      runInAction(() => {
        this.#servidor = servidor
        this.#abiertoCon = abiertoCon
        this.puertoActivo = servidor.puerto
        this.escuchando = true
        this.ultimoError = ''
      })
      // After a power cut the program is up before the router, and others are told this address.
      this.#soltarRed = plataforma().red.alCambiar(() => void this.actualizarIps())
      void this.actualizarIps()
      return true
    } catch (error) {
      const motivo = error instanceof Error ? error.message : String(error)
      return fallar(`No se pudo abrir el puerto ${puerto} en este equipo: ${motivo}`)
    }
  }

  private async cerrar(): Promise<void> {
    const servidor = this.#servidor
    this.#servidor = undefined
    this.#soltarRed?.()
    this.escuchando = false
    this.puertoActivo = 0
    await servidor?.cerrar().catch(() => {})
  }

  async actualizarIps(): Promise<readonly string[]> {
    const ips = (await plataforma().servidorHttp?.direcciones()) ?? []
    runInAction(() => {
      this.ips = ips
    })
    return ips
  }

  /** Whoever gets here has shown the key. */
  async atender({ metodo, ruta, consulta, cuerpo }: PeticionHttp): Promise<ContestacionHttp> {
    try {
      const base = baseLocalAbierta()
      const motivo = await motivoDeRechazo(base, consulta)
      if (motivo) return mal(403, 'otro_negocio', motivo)
      const peticion = `${metodo} ${ruta}`
      if (peticion === 'GET /lan/salud') return await this.salud()
      if (peticion === 'GET /lan/estaciones') return bien({ estaciones: this.estacionesVistas })
      const atender = {
        'POST /lan/operaciones': (base: BaseAbierta) => this.recibir(base, JSON.parse(cuerpo)),
        'GET /lan/operaciones': (base: BaseAbierta) => this.listar(base, consulta),
        'GET /lan/catalogo': catalogo,
      }[peticion]
      if (!atender) return mal(404, 'ruta_no_encontrada')
      if (base) await corregirHoras(base)
      return base ? await atender(base) : mal(503, 'tienda_cerrada', TIENDA_CERRADA)
    } catch (error) {
      return mal(500, error instanceof Error ? error.message : String(error))
    }
  }

  private async salud() {
    const sql = 'SELECT seq, uuid FROM lan_operaciones ORDER BY seq DESC LIMIT 1'
    const base = baseLocalAbierta()
    const [ultima] = (await base?.consultar<{ seq: number; uuid: string }>(sql)) ?? []
    return bien({
      app: 'tiendorapv',
      version: '1',
      servidorNombre: this.#nombre,
      equipoId: this.#equipoId,
      ramaVersion: 'servidor_local',
      tiendaAbierta: Boolean(base),
      internetDisponible: hayConexion(),
      operacionesPendientesNube: buscarOpcional('ColaOutbox')?.pendientes ?? 0,
      estacionesConectadas: this.estacionesVistas.length,
      timestamp: isoLocal(),
      ultimoSeq: ultima?.seq ?? 0,
      ultimoUuid: ultima?.uuid ?? (base ? await leerUuidDiario(base) : ''),
    })
  }

  private async recibir(base: BaseAbierta, json: unknown): Promise<ContestacionHttp> {
    if (typeof json !== 'object' || !json || Array.isArray(json)) return mal(400, 'json_invalido')
    const { estacion, operaciones = [], ahora, tras } = json as Record<string, unknown>
    const enviadas = operaciones ?? []
    if (!Array.isArray(enviadas)) throw new Error('"operaciones" no es una lista')
    const validas = enviadas.flatMap(o => (o && typeof o === 'object' && operacionDeJson(o)) || [])
    // Before it waits for its turn: the clocks are compared now.
    const aTiempo = aNuestraHora(validas, desfaseDe(ahora))
    const { equipoId } = leerObjeto(estacion)
    const aceptadas = await this.#enOrden(async () =>
      this.guardar(base, await trasLoSabido(base, aTiempo, leerTexto(equipoId), leerTexto(tras))),
    )
    runInAction(() => {
      this.operacionesRecibidas += aceptadas
      this.anotarEstacion(leerObjeto(estacion), aceptadas)
    })
    return bien({
      aceptadas,
      duplicadas: validas.length - aceptadas,
      total: enviadas.length,
      ahora: isoLocal(),
      horas: await otrasHoras(base, aTiempo),
    })
  }

  /** Each one with its rows, its place in the journal and its way to the cloud, or not at all. */
  private async guardar(base: BaseAbierta, operaciones: readonly OperacionLan[]): Promise<number> {
    const nuevas = await sinConocidas(base, operaciones)
    for (const nueva of nuevas) {
      const operacion = await sinLoSuperado(base, await sinAjustes(base, nueva, this.receptores))
      const { seq: _, ...fila } = operacion
      await recibirOperaciones(
        base,
        [operacion],
        this.receptores,
        tx => tx.insertar('lan_operaciones', { ...fila, estadoNube: RECIBIDA }),
        () => encolarAjena(base, operacion),
      )
    }
    if (nuevas.length) void buscarOpcional('ColaOutbox')?.alEntrar()
    return nuevas.length
  }

  private anotarEstacion(estacion: Record<string, unknown>, aceptadas: number) {
    const texto = (...claves: string[]) =>
      leerTexto(claves.map(clave => estacion[clave]).find(valor => valor != null)).trim()
    const equipoId = texto('equipoId', 'origenEquipoId')
    if (!equipoId) return
    const antes = this.estacionesVistas.find(otra => otra.equipoId === equipoId)
    const vista: EstacionLan = {
      equipoId,
      nombre: texto('nombre', 'origenNombre') || antes?.nombre || equipoId,
      plataforma: texto('plataforma') || 'LAN',
      ultimaActividad: isoLocal(),
      totalOperaciones: (antes?.totalOperaciones ?? 0) + aceptadas,
    }
    this.estacionesVistas = antes
      ? this.estacionesVistas.map(otra => (otra === antes ? vista : otra))
      : [...this.estacionesVistas, vista]
  }

  /**
   * `uuid` names the operation at `desdeSeq`. Where another one stands there, or none, this journal isn't the one that was
   * read until now: then whatever the cloud can't tell follows. Where that is nothing, `lugar` is the place to go on from.
   */
  private async listar(
    base: BaseAbierta,
    { desdeSeq, uuid, limite }: Record<string, string>,
  ): Promise<ContestacionHttp> {
    const cuantas = Math.min(Math.max(entero(limite, 200), 1), 500)
    const pedido = entero(desdeSeq, 0)
    const sql = 'SELECT 1 FROM lan_operaciones WHERE seq = ? AND uuid = ?'
    const enNube = await leerEnNube(base)
    const conocido =
      uuid === undefined ||
      (await base.consultar(sql, [pedido, uuid])).length > 0 ||
      (pedido <= enNube && uuid === (await leerUuidDiario(base)))
    const desde = conocido ? pedido : enNube
    const operaciones = await conClaves(base, await listarDesde(base, desde, cuantas))
    return bien({
      conocido,
      ...(!conocido && !operaciones.length && { lugar: { seq: desde, uuid: await leerUuidDiario(base) } }),
      ahora: isoLocal(),
      ultimoSeq: operaciones.at(-1)?.seq ?? desde,
      operaciones: operaciones.map(operacionAJson),
    })
  }
}

/**
 * A station did things one after the other, and after what it knew by then: `tras`. Where its clock was behind and has been put right since,
 * they seem to be older.
 */
async function trasLoSabido(
  base: BaseAbierta,
  operaciones: readonly OperacionLan[],
  equipoId: string,
  tras: string,
): Promise<OperacionLan[]> {
  const sql = 'SELECT createdAt FROM lan_operaciones WHERE uuid = ?'
  const [sabida] = await base.consultar<{ createdAt: string }>(sql, [tras])
  let desde = sabida?.createdAt ?? ''
  return operaciones.map(operacion => {
    if (operacion.origenEquipoId !== equipoId) return operacion
    if (operacion.createdAt > desde) desde = operacion.createdAt
    return { ...operacion, createdAt: desde }
  })
}

const UN_SEGUNDO = 1000

/** Those that were done later than their station thinks. */
async function otrasHoras(base: BaseAbierta, operaciones: readonly OperacionLan[]) {
  const anotadas = await base.consultar<{ uuid: string; createdAt: string }>(
    'SELECT uuid, createdAt FROM lan_operaciones WHERE uuid IN (SELECT value FROM json_each(?))',
    [JSON.stringify(operaciones.map(({ uuid }) => uuid))],
  )
  const dichas = new Map(operaciones.map(({ uuid, createdAt }) => [uuid, Date.parse(createdAt)]))
  return anotadas.filter(({ uuid, createdAt }) => Date.parse(createdAt) - dichas.get(uuid)! > UN_SEGUNDO)
}

async function catalogo(base: BaseAbierta): Promise<ContestacionHttp> {
  const leer = async (tabla: string, donde: string) => {
    const filas = await base.consultar<{ json: string }>(
      `SELECT json FROM ${tabla} WHERE json_valid(json) AND ${donde} LIMIT ${CATALOGO_MAXIMO}`,
    )
    return filas.map(({ json }) => JSON.parse(json))
  }
  return bien({
    articulos: await leer('articulo_cache', 'pendingDelete = 0'),
    clientes: await leer('cliente_cache', "json ->> '$.borradoEn' IS NULL"),
  })
}

/** Who was away for longer gets the rest from the cloud; what isn't there stays. */
export async function limpiarDiario() {
  const base = baseLocalAbierta()
  const antes = isoLocal(new Date(Date.now() - DIAS_GUARDADA * 86_400_000))
  await base?.ejecutar('DELETE FROM lan_operaciones WHERE createdAt < ? AND seq <= ?', [
    antes,
    await leerEnNube(base),
  ])
}

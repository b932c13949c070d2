import { makeAutoObservable, reaction, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { CON_CARGA } from '#data/database/empacado'
import { leerEstado } from '#data/database/estadoSync'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { alCambiarTabla } from '../sync/Cambios'
import { abiertasDe } from '../sync/entradasCola'
import { hayConexion } from '../sync/MonitorConexion'
import { conCuenta, guardarEnEquipo } from '../sync/operaciones'
import type { Receptores } from '../sync/Receptor'
import { ErrorLan, esEstacionConfigurada, pedirLan } from './ClienteLan'
import type { ConfigRedLocal } from './ConfigRedLocal'
import {
  aNuestraHora,
  cargaDe,
  corregirHoras,
  desfaseDe,
  EN_COLA,
  ENTREGADA,
  leerEnNube,
  leerOperacionLan,
  type OperacionLan,
  operacionAJson,
  operacionDeJson,
  PENDIENTE,
  RECIBIDA,
  sinConocidas,
} from './diario'
import { filasDe, recibirOperaciones, sinLoSuperado } from './recibirOperaciones'

declare module '#registry' {
  interface Servicios {
    EnlaceLan: EnlaceLan
  }
}

const MS_ENTRE_MIRADAS = 5000
const MS_DE_CALMA = 200
const MS_DE_RESPUESTA = 500
const POR_ENVIO = 50
const MS_DE_MARGEN = 600_000
const MIRADAS_ATORADO = 4
const CLAVE_LUGAR = 'lan.lugar'

/** How far the server's journal was read. The operation there tells whether it is still the same journal. */
type Lugar = Pick<OperacionLan, 'seq' | 'uuid'>

/** A station's line to the local server: hands over what is done here, and brings what the others did. */
export class EnlaceLan {
  /** Whether the server answered last; nothing while this is no station. */
  conectado: boolean | undefined
  /** Why it isn't, in words. */
  falla = ''
  /** So many milliseconds the server's clock is ahead of ours. */
  desfaseReloj = 0
  /** With it the server's times are told as ours. */
  #desfase = Number.NaN
  #reloj: ReturnType<typeof setTimeout> | undefined
  #enCurso: Promise<void> | undefined
  #marca: { lugar: Lugar; ms: number } | undefined
  /** So many looks in a row something waited at the server for its upload. */
  #atorado = 0
  /** The settings with which the server knows this station: it should see who is there, also while nothing is sold. */
  #presentadaCon: ConfigRedLocal | undefined

  constructor(private receptores: Receptores = {}) {
    makeAutoObservable<this, 'receptores'>(this, { receptores: false }, { autoBind: true })
  }

  iniciar() {
    const red = buscar('ServicioRedLocal')
    reaction(
      () => [baseLocalAbierta(), red.config] as const,
      () => this.pronto(0),
      { fireImmediately: true },
    )
    // What is done here shouldn't wait for the next look.
    alCambiarTabla('lan_operaciones', () => this.pronto(MS_DE_CALMA))
  }

  alCerrar() {
    clearTimeout(this.#reloj)
  }

  private pronto(ms: number) {
    clearTimeout(this.#reloj)
    this.#reloj = setTimeout(() => void this.intercambiar(), ms)
  }

  /** One exchange at a time. A server that doesn't answer is asked again: nothing is lost meanwhile. */
  intercambiar(): Promise<void> {
    this.#enCurso ??= this.intercambiarAhora().finally(() => {
      this.#enCurso = undefined
    })
    return this.#enCurso
  }

  private async intercambiarAhora() {
    const base = baseLocalAbierta()
    const red = buscarOpcional('ServicioRedLocal')
    if (!base || !red || !esEstacionConfigurada(red.config)) return this.anotar(undefined)
    try {
      await corregirHoras(base)
      await this.entregar(base)
      await this.traer(base)
      this.anotar(true)
    } catch (error) {
      this.#presentadaCon = undefined
      if (this.conectado !== false)
        buscarOpcional('ConsolaSistema')?.logWarn({
          fuente: 'RedLocal',
          mensaje: `Sin Servidor Local: ${error}`,
        })
      const direccion = `${red.config.hostServidor}:${red.config.puerto}`
      this.anotar(
        false,
        error instanceof ErrorLan ? error.message : `El Servidor Local (${direccion}) no contesta.`,
      )
    }
    this.pronto(MS_ENTRE_MIRADAS)
  }

  private anotar(conectado: boolean | undefined, falla = '') {
    runInAction(() => {
      this.conectado = conectado
      this.falla = falla
    })
  }

  private anotarHora(suya: unknown) {
    const desfase = desfaseDe(suya)
    if (!Number.isFinite(desfase)) return
    this.desfaseReloj = -desfase
    // An answer may take its time: of two things that the server tells, the later one stays the later one here.
    if (!(Math.abs(desfase - this.#desfase) < MS_DE_RESPUESTA)) this.#desfase = desfase
  }

  private async entregar(base: BaseAbierta) {
    const { config, origenActual } = buscar('ServicioRedLocal')
    const estacion = {
      equipoId: origenActual.origenEquipoId,
      nombre: origenActual.origenNombre,
      plataforma: plataforma().servidorHttp ? 'escritorio' : 'movil',
    }
    const enNube = await leerEnNube(base)
    for (;;) {
      const filas = await base.consultar(
        `SELECT ${CON_CARGA} FROM lan_operaciones WHERE estadoNube IN (?, ?) AND seq > ? ORDER BY seq LIMIT ?`,
        [PENDIENTE, RECIBIDA, enNube, POR_ENVIO],
      )
      const presentada = this.#presentadaCon === config
      if (!filas.length && presentada) return
      const operaciones = await this.sinSubir(base, filas.map(leerOperacionLan))
      if (operaciones.length || !presentada) {
        const { horas, ahora } = await pedirLan(config, 'POST', '/lan/operaciones', {
          ahora: isoLocal(),
          estacion,
          tras: filas.length ? await ultimaEntregada(base, Number(filas[0]!.seq)) : undefined,
          operaciones: operaciones.map(operacionAJson),
        })
        this.anotarHora(ahora)
        await anotarHoras(base, leerObjetos(horas), this.#desfase)
      }
      this.#presentadaCon = config
      if (!filas.length) return
      const hasta = Number(filas.at(-1)!.seq)
      const sql = 'UPDATE lan_operaciones SET estadoNube = ? WHERE estadoNube = ? AND seq <= ?'
      await base.transaccion([
        { sql, args: [ENTREGADA, PENDIENTE, hasta] },
        { sql, args: [EN_COLA, RECIBIDA, hasta] },
      ])
    }
  }

  /**
   * What the cloud has taken meanwhile, everybody gets from there. Told again days later, it would undo what others
   * changed since. Of what others did this device knows no more than that they did it.
   */
  private async sinSubir(base: BaseAbierta, operaciones: OperacionLan[]): Promise<OperacionLan[]> {
    const registros = operaciones.map(operacion => [
      cargaDe(operacion).registro ?? '',
      ...filasDe(operacion).map(fila => fila.id),
    ])
    const abiertas = new Set((await abiertasDe(base, registros.flat())).map(({ localId }) => localId))
    const { origenEquipoId } = buscar('ServicioRedLocal').origenActual
    return operaciones.filter(
      (operacion, i) =>
        operacion.origenEquipoId !== origenEquipoId || registros[i]!.some(id => abiertas.has(id)),
    )
  }

  /** A server that doesn't know where we were has lost something, or is a new one: it is told once more. */
  private async devolver(base: BaseAbierta) {
    const sql = 'UPDATE lan_operaciones SET estadoNube = ? WHERE estadoNube = ? AND seq > ?'
    const enNube = await leerEnNube(base)
    await base.transaccion([
      { sql, args: [PENDIENTE, ENTREGADA, enNube] },
      { sql, args: [RECIBIDA, EN_COLA, enNube] },
    ])
    await this.entregar(base)
  }

  private async traer(base: BaseAbierta) {
    const { config } = buscar('ServicioRedLocal')
    if (conNube() && (await this.seguirDeLejos(base))) return
    this.#marca = undefined
    for (;;) {
      const { seq, uuid } = (await leerLugar(base)) ?? { seq: 0, uuid: '' }
      const ruta = `/lan/operaciones?desdeSeq=${seq}&uuid=${uuid}`
      const { operaciones, conocido, lugar, ahora } = await pedirLan(config, 'GET', ruta)
      this.anotarHora(ahora)
      if (conocido === false) await this.devolver(base)
      const lista = leerObjetos(operaciones).flatMap(o => operacionDeJson(o) ?? [])
      const ultima = lista.at(-1)
      if (!ultima) {
        if (lugar) await guardarEnEquipo(tx => tx.guardar('sync_estado', filaLugar(leerObjeto(lugar))), base)
        return
      }
      const nuevas: OperacionLan[] = []
      for (const nueva of await sinConocidas(base, aNuestraHora(lista, this.#desfase)))
        nuevas.push(await sinLoSuperado(base, nueva))
      await recibirOperaciones(base, nuevas, this.receptores, tx => {
        tx.guardar('sync_estado', filaLugar(ultima))
        for (const { seq: _, ...fila } of nuevas)
          tx.insertar('lan_operaciones', { ...fila, estadoNube: ENTREGADA })
      })
    }
  }

  /**
   * While the cloud can be reached, it brings what others do. Only how far the server's journal has come is kept, some
   * minutes behind: what didn't get into the cloud any more when the line went down is read then. False where the server
   * itself doesn't reach the cloud, and nobody else would tell what is done there.
   */
  private async seguirDeLejos(base: BaseAbierta): Promise<boolean> {
    const { config } = buscar('ServicioRedLocal')
    const salud = await pedirLan(config, 'GET', '/lan/salud')
    const { ultimoSeq, ultimoUuid, internetDisponible, operacionesPendientesNube } = salud
    this.#atorado = Number(operacionesPendientesNube) > 0 ? this.#atorado + 1 : 0
    if (internetDisponible === false || this.#atorado >= MIRADAS_ATORADO) return false
    if (this.#atorado) return true
    const lugar = { seq: Number(ultimoSeq) || 0, uuid: leerTexto(ultimoUuid) }
    const ahora = { lugar, ms: performance.now() }
    this.#marca ??= ahora
    const vencida = ahora.ms - this.#marca.ms > MS_DE_MARGEN
    if (!vencida && (await leerLugar(base))) return true
    const fila = filaLugar(this.#marca.lugar)
    await guardarEnEquipo(tx => tx.guardar('sync_estado', fila), base)
    this.#marca = ahora
    return true
  }
}

/** What was known here, and to the server, before something was done. */
async function ultimaEntregada(base: BaseAbierta, seq: number): Promise<string | undefined> {
  const sql = 'SELECT uuid FROM lan_operaciones WHERE seq < ? AND estadoNube = ? ORDER BY seq DESC LIMIT 1'
  const [fila] = await base.consultar<{ uuid: string }>(sql, [seq, ENTREGADA])
  return fila?.uuid
}

/** When something was done of which the server knows better, our clock having been wrong then. */
async function anotarHoras(base: BaseAbierta, horas: readonly Record<string, unknown>[], desfase: number) {
  const nuestras = aNuestraHora(
    horas.flatMap(hora => operacionDeJson(hora) ?? []),
    desfase,
  )
  if (nuestras.length)
    await base.transaccion(
      nuestras.map(({ uuid, createdAt }) => ({
        sql: 'UPDATE lan_operaciones SET createdAt = ? WHERE uuid = ?',
        args: [createdAt, uuid],
      })),
    )
}

const conNube = () => conCuenta() && hayConexion()

async function leerLugar(base: BaseAbierta): Promise<Lugar | undefined> {
  const valor = await leerEstado(base, CLAVE_LUGAR)
  return valor ? leerDocumento<Lugar & Record<string, unknown>>('sync_estado', CLAVE_LUGAR, valor) : undefined
}

const filaLugar = ({ seq, uuid }: { seq?: unknown; uuid?: unknown }) => ({
  clave: CLAVE_LUGAR,
  valor: JSON.stringify({ seq: Number(seq) || 0, uuid: leerTexto(uuid) }),
})

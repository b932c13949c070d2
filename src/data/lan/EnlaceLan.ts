import { makeAutoObservable, reaction, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerDocumento } from '#data/database/leerDocumento'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import type { Receptores } from '../sync/Bajada'
import { alCambiarTabla } from '../sync/Cambios'
import { abiertasDe } from '../sync/entradasCola'
import { guardarEnEquipo } from '../sync/operaciones'
import { esEstacionConfigurada, pedirLan } from './ClienteLan'
import {
  cargaDe,
  ENTREGADA,
  leerOperacionLan,
  type OperacionLan,
  operacionAJson,
  operacionDeJson,
  PENDIENTE,
} from './diario'
import { filasDe, recibirOperaciones } from './recibirOperaciones'

declare module '#registry' {
  interface Servicios {
    EnlaceLan: EnlaceLan
  }
}

const MS_ENTRE_MIRADAS = 5000
const MS_DE_CALMA = 200
const POR_ENVIO = 50
const MS_DE_MARGEN = 600_000
const CLAVE_CURSOR = 'lan.cursor'

interface Cursor extends Record<string, unknown> {
  /** Which server counted so far. */
  servidor: string
  seq: number
}

/** A station's line to the local server: hands over what is done here, and brings what the others did. */
export class EnlaceLan {
  /** Whether the server answered last; nothing while this is no station. */
  conectado: boolean | undefined
  private reloj: ReturnType<typeof setTimeout> | undefined
  private enCurso: Promise<void> | undefined
  private marca: { servidor: string; seq: number; ms: number } | undefined

  constructor(private receptores: Receptores = {}) {
    makeAutoObservable<this, 'receptores' | 'reloj' | 'enCurso' | 'marca'>(
      this,
      { receptores: false, reloj: false, enCurso: false, marca: false },
      { autoBind: true },
    )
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

  private pronto(ms: number) {
    clearTimeout(this.reloj)
    this.reloj = setTimeout(() => void this.intercambiar(), ms)
  }

  /** One exchange at a time. A server that doesn't answer is asked again: nothing is lost meanwhile. */
  intercambiar(): Promise<void> {
    this.enCurso ??= this.intercambiarAhora().finally(() => {
      this.enCurso = undefined
    })
    return this.enCurso
  }

  private async intercambiarAhora() {
    const base = baseLocalAbierta()
    const red = buscarOpcional('ServicioRedLocal')
    if (!base || !red || !esEstacionConfigurada(red.config)) return this.anotar(undefined)
    try {
      await this.entregar(base)
      await this.traer(base)
      this.anotar(true)
    } catch (error) {
      if (this.conectado !== false)
        buscarOpcional('ConsolaSistema')?.logWarn({
          fuente: 'RedLocal',
          mensaje: `Sin Servidor Local: ${error}`,
        })
      this.anotar(false)
    }
    this.pronto(MS_ENTRE_MIRADAS)
  }

  private anotar(conectado: boolean | undefined) {
    runInAction(() => {
      this.conectado = conectado
    })
  }

  private async entregar(base: BaseAbierta) {
    const { config, origenActual } = buscar('ServicioRedLocal')
    const estacion = {
      equipoId: origenActual.origenEquipoId,
      nombre: origenActual.origenNombre,
      plataforma: plataforma().servidorHttp ? 'escritorio' : 'movil',
    }
    for (;;) {
      const filas = await base.consultar(
        'SELECT * FROM lan_operaciones WHERE estadoNube = ? AND origenEquipoId = ? ORDER BY seq LIMIT ?',
        [PENDIENTE, estacion.equipoId, POR_ENVIO],
      )
      if (!filas.length) return
      const operaciones = await this.sinSubir(base, filas.map(leerOperacionLan))
      if (operaciones.length)
        await pedirLan(config, 'POST', '/lan/operaciones', {
          estacion,
          operaciones: operaciones.map(operacionAJson),
        })
      await base.ejecutar('UPDATE lan_operaciones SET estadoNube = ? WHERE estadoNube = ? AND seq <= ?', [
        ENTREGADA,
        PENDIENTE,
        Number(filas.at(-1)!.seq),
      ])
    }
  }

  /**
   * What the cloud has taken meanwhile, everybody gets from there. Told again days later, it would undo what others
   * changed since.
   */
  private async sinSubir(base: BaseAbierta, operaciones: OperacionLan[]): Promise<OperacionLan[]> {
    const registros = operaciones.map(operacion => [
      cargaDe(operacion).registro ?? '',
      ...filasDe(operacion).map(fila => fila.id),
    ])
    const abiertas = new Set((await abiertasDe(base, registros.flat())).map(({ localId }) => localId))
    return operaciones.filter((_, i) => registros[i]!.some(id => abiertas.has(id)))
  }

  private async traer(base: BaseAbierta) {
    const { config, origenActual } = buscar('ServicioRedLocal')
    const servidor = `${config.hostServidor.trim()}:${config.puerto}`
    if (conNube()) return this.seguirDeLejos(base, servidor)
    this.marca = undefined
    for (;;) {
      const desde = (await leerCursor(base, servidor)) ?? 0
      const { operaciones, ultimoSeq } = await pedirLan(config, 'GET', `/lan/operaciones?desdeSeq=${desde}`)
      const lista = Array.isArray(operaciones) ? operaciones : []
      if (!lista.length) return
      const ajenas = lista
        .flatMap(operacion => operacionDeJson(operacion) ?? [])
        .filter(({ origenEquipoId }) => origenEquipoId !== origenActual.origenEquipoId)
      const cursor = filaCursor(servidor, Number(ultimoSeq))
      if (ajenas.length)
        await recibirOperaciones(base, ajenas, this.receptores, tx => tx.guardar('sync_estado', cursor))
      else await guardarEnEquipo(tx => tx.guardar('sync_estado', cursor), base)
    }
  }

  /**
   * While the cloud can be reached, it brings what others do. Only how far the server's journal has come is kept, some
   * minutes behind: what didn't get into the cloud any more when the line went down is read then.
   */
  private async seguirDeLejos(base: BaseAbierta, servidor: string) {
    const { ultimoSeq } = await pedirLan(buscar('ServicioRedLocal').config, 'GET', '/lan/salud')
    const ahora = { servidor, seq: Number(ultimoSeq) || 0, ms: performance.now() }
    const conocido = await leerCursor(base, servidor)
    if (this.marca?.servidor !== servidor) this.marca = ahora
    const vencida = ahora.ms - this.marca.ms > MS_DE_MARGEN
    if (conocido !== undefined && !vencida) return
    const { seq } = this.marca
    await guardarEnEquipo(tx => tx.guardar('sync_estado', filaCursor(servidor, seq)), base)
    this.marca = ahora
  }
}

const conNube = () =>
  Boolean(buscarOpcional('MonitorConexion')?.enLinea && buscarOpcional('EstadoSesion')?.token)

async function leerCursor(base: BaseAbierta, servidor: string): Promise<number | undefined> {
  const sql = 'SELECT valor FROM sync_estado WHERE clave = ?'
  const [fila] = await base.consultar<{ valor: string }>(sql, [CLAVE_CURSOR])
  const cursor = fila && leerDocumento<Cursor>('sync_estado', CLAVE_CURSOR, fila.valor)
  return cursor?.servidor === servidor ? cursor.seq : undefined
}

const filaCursor = (servidor: string, seq: number) => ({
  clave: CLAVE_CURSOR,
  valor: JSON.stringify({ servidor, seq } satisfies Cursor),
})

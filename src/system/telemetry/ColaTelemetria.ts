import { hayUrlLogin, urlLogin } from '#data/cloud/urls'
import { leerJson, leerLista } from '#data/database/valores'
import { APP } from '#data/session/ClienteLogin'
import { privacidadAvisada } from '#data/settings/avisoPrivacidad'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import type { ColaReportes } from '#system/console/reporteErrores'
import { type EventoTelemetria, leerEvento } from './EventoTelemetria'

declare module '#registry' {
  interface Servicios {
    ColaTelemetria: ColaTelemetria
  }
}

const CLAVE_COLA = 'telemetria.cola'
const CLAVE_ID = 'telemetria.id_instalacion'
const MAXIMO = 500
const POR_LOTE = 50
const BYTES_POR_LOTE = 48 * 1024
const MS_ENTRE_ENVIOS = 2 * 60_000
const MS_LIMITE = 15_000
const MS_MAXIMO = 3_600_000
/** Sent once more it would be refused once more. */
const SIN_REMEDIO = [400, 413, 422]
const ES_UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

const bytesDe = (evento: EventoTelemetria) => new TextEncoder().encode(JSON.stringify(evento)).length

/** From the oldest on, as many as go in one request; one that is too large goes alone. */
function armarLote(eventos: readonly EventoTelemetria[]): EventoTelemetria[] {
  let bytes = 0
  const hasta = eventos.findIndex((evento, lugar) => {
    bytes += bytesDe(evento)
    return lugar > 0 && (lugar >= POR_LOTE || bytes > BYTES_POR_LOTE)
  })
  return eventos.slice(0, hasta < 0 ? undefined : hasta)
}

/**
 * What the maker learns of this installation, without a name or a sum in it: failures, and, where the user lets it, what
 * is used and how long it takes. It waits here for a line, the newest 500; no sale ever waits for it.
 */
export class ColaTelemetria implements ColaReportes {
  readonly vistos = new Map<string, number>()
  private eventos: EventoTelemetria[]
  private readonly id: string
  private enviando = false
  private readonly reloj: ReturnType<typeof setInterval>
  private readonly soltar: () => void

  constructor() {
    const { preferencias, vida } = plataforma()
    const guardado = preferencias.leer(CLAVE_ID)
    this.id = typeof guardado === 'string' && ES_UUID.test(guardado) ? guardado : crypto.randomUUID()
    if (this.id !== guardado) void preferencias.guardar(CLAVE_ID, this.id)
    this.eventos = leerLista(leerJson(preferencias.leer(CLAVE_COLA)))
      .flatMap(uno => leerEvento(uno) ?? [])
      .slice(-MAXIMO)
    this.reloj = setInterval(() => void this.enviar(), MS_ENTRE_ENVIOS)
    this.soltar = vida.alCambiar(estado => {
      if (estado === 'paused') void this.enviar()
    })
  }

  alCerrar() {
    clearInterval(this.reloj)
    this.soltar()
  }

  get pendientes(): readonly EventoTelemetria[] {
    return this.eventos
  }

  encolarEvento(evento: EventoTelemetria) {
    if (!pasa(evento)) return
    this.eventos = [...this.eventos, evento].slice(-MAXIMO)
    this.guardar()
  }

  /** A page of a module was opened. */
  registrarAperturaPieza(pieza: string) {
    this.encolarEvento({ tipo: 'uso', nombre: 'abrir_pieza', props: { pieza } })
  }

  registrarRendimiento(nombre: string, ms: number, props: EventoTelemetria['props'] = {}) {
    const valor_ms = Math.round(Math.min(Math.max(ms, 0), MS_MAXIMO))
    this.encolarEvento({ tipo: 'rendimiento', nombre, valor_ms, props })
  }

  /** What waited before somebody switched it off doesn't leave afterwards either. */
  filtrar() {
    this.eventos = this.eventos.filter(pasa)
    this.guardar()
  }

  /** What is used waits until somebody here has read that it is sent. */
  private porSalir(): readonly EventoTelemetria[] {
    return privacidadAvisada() ? this.eventos : this.eventos.filter(({ tipo }) => tipo === 'error')
  }

  /** False while something still waits. */
  async enviar(): Promise<boolean> {
    if (this.enviando || !hayUrlLogin()) return this.eventos.length === 0
    this.enviando = true
    try {
      this.filtrar()
      for (let salen = this.porSalir(); salen.length > 0; salen = this.porSalir()) {
        const lote = armarLote(salen)
        if (!(await this.enviarLote(lote))) return false
        // The very ones that were sent: others may have taken their places meanwhile.
        this.eventos = this.eventos.filter(evento => !lote.includes(evento) && pasa(evento))
        this.guardar()
      }
      return this.eventos.length === 0
    } catch {
      return false
    } finally {
      this.enviando = false
    }
  }

  private async enviarLote(eventos: readonly EventoTelemetria[]): Promise<boolean> {
    const { version, compilacion } = plataforma().sistema.version
    const { token } = buscar('EstadoSesion')
    const giro = buscar('ServicioModulos').giro
    const { estado, cuerpo } = await plataforma().http.pedir({
      metodo: 'POST',
      url: `${urlLogin()}/v1/telemetria`,
      encabezados: { accept: 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      cuerpo: {
        tipo: 'json',
        valor: {
          id_instalacion: this.id,
          app: APP,
          version: `${version}.${compilacion}`,
          plataforma: 'android',
          canal: plataforma().sinRedLocal ? 'web' : 'windows',
          ...(giro && { giro }),
          eventos,
        },
      },
      limites: { conexion: MS_LIMITE, envio: MS_LIMITE, recepcion: MS_LIMITE },
    })
    return (
      SIN_REMEDIO.includes(estado) ||
      (estado === 200 && leerJson(new TextDecoder().decode(cuerpo)) !== undefined)
    )
  }

  private guardar() {
    void plataforma()
      .preferencias.guardar(CLAVE_COLA, JSON.stringify(this.eventos))
      .catch(() => {})
  }
}

/** Failures always go; the rest is for the user to say. */
const pasa = ({ tipo }: EventoTelemetria) =>
  tipo === 'error' || !buscarOpcional('PreferenciasApp')?.telemetriaDesactivada

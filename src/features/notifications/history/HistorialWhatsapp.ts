import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { sumarDias } from '#data/database/tiempo'
import { esObjeto, leerFechaFlexible, leerObjetos, leerSinBlancos } from '#data/database/valores'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaIso } from '#ui/text/formato'

/** One message that the cloud sent for the business. */
export interface EnvioWhatsapp {
  /** Nobody else gives it one. */
  readonly clave: number
  readonly fecha?: Date
  readonly plantilla: boolean
  readonly destino: string
  readonly contenido: string
  /** How far it got, as the cloud calls it. */
  readonly estado: string
  readonly error: string
}

const ESTADOS: Readonly<Record<string, string>> = {
  failed: 'Fallido',
  aceptado: 'Aceptado',
  sent: 'Enviado',
  delivered: 'Entregado',
  read: 'Leído',
}

export const etiquetaEstadoEntrega = (estado: string): string =>
  Object.hasOwn(ESTADOS, estado) ? ESTADOS[estado]! : estado

const leerEnvio = (fila: Record<string, unknown>, clave: number): EnvioWhatsapp => ({
  clave,
  fecha: leerFechaFlexible(fila.fecha),
  plantilla: fila.tipo === 'plantilla',
  destino: leerSinBlancos(fila.destino),
  contenido: leerSinBlancos(fila.contenido),
  estado: leerSinBlancos(fila.estado_entrega) || leerSinBlancos(fila.status),
  error: leerSinBlancos(fila.error),
})

const FALLAS: Readonly<Record<string, string>> = {
  sin_permiso: 'Solo el dueño puede ver el historial.',
  avisos_no_disponibles: 'WhatsApp de la nube aún no está listo para este negocio.',
  ruta_no_encontrada: 'Tu nube aún no guarda el historial de mensajes.',
  datos_invalidos: 'Revisa las fechas, el teléfono o el estado.',
}

const motivo = (error: unknown) => {
  const { codigo = '', falla = undefined } = error instanceof ErrorApi ? error : {}
  if (falla) return 'Sin conexión. El historial lo guarda la nube: revisa tu internet.'
  return FALLAS[codigo] ?? 'No se pudo cargar el historial. Intenta de nuevo.'
}

interface DiasEnvio {
  readonly desde: Date
  readonly hasta: Date
}

/** The quick choices, as of a given day; on the first of a month "Mes" would be a single day. */
export function rangosRapidos(dia: Date): Readonly<Record<string, DiasEnvio>> {
  const [anio, mes, hoyMes] = [dia.getFullYear(), dia.getMonth(), dia.getDate()]
  const hasta = new Date(anio, mes, hoyMes)
  const atras = (dias: number) => ({ desde: new Date(anio, mes, hoyMes - dias), hasta })
  return {
    Hoy: atras(0),
    '7 días': atras(6),
    '30 días': atras(29),
    Mes: hoyMes === 1 ? atras(29) : atras(hoyMes - 1),
  }
}

const POR_PAGINA = 100
/** More than anybody reads through. */
const PAGINAS = 20

/** What was sent in some days. All of it is fetched: a filter that knows only a part would say "none" of what there is. */
export class HistorialWhatsapp {
  envios: readonly EnvioWhatsapp[] = []
  dias: DiasEnvio = rangosRapidos(hoy()).Mes!
  cargando = true
  falla: string | undefined
  /** There are older ones in these days. */
  hayMas = false
  #vuelta = 0
  readonly lista = new ListaFiltrada<EnvioWhatsapp>({
    clave: ({ clave }) => clave,
    fuente: () => ({
      todos: this.envios,
      cargada: !this.cargando,
      falla: this.falla,
      hayMas: this.hayMas,
    }),
    texto: ({ destino, contenido, error }) => [destino, contenido, error],
    filtros: [
      { clave: 'todos', grupo: 'estado', etiqueta: 'Todos' },
      ...Object.entries(ESTADOS).map(([clave, etiqueta]) => ({
        clave,
        grupo: 'estado',
        etiqueta,
        pasa: ({ estado }: EnvioWhatsapp) => estado === clave,
      })),
    ],
  })

  constructor() {
    makeAutoObservable(this, { envios: observableRef, dias: observableRef, lista: false }, { autoBind: true })
    void this.cargar()
  }

  /** The first moment after these days. */
  private get fin(): Date {
    const { hasta } = this.dias
    return sumarDias(hasta, 1)
  }

  fijarDias(dias: DiasEnvio): Promise<void> {
    this.dias = dias
    this.envios = []
    return this.cargar()
  }

  async cargar(): Promise<void> {
    this.#vuelta += 1
    const vuelta = this.#vuelta
    this.cargando = true
    this.falla = undefined
    const envios: EnvioWhatsapp[] = []
    let falla: string | undefined
    let hayMas = true
    try {
      for (let pagina = 1; hayMas && pagina <= PAGINAS; pagina++) {
        const filas = await this.pedir(pagina)
        // Other days were asked for meanwhile.
        if (vuelta !== this.#vuelta) return
        const desde = envios.length
        envios.push(...filas.map((fila, i) => leerEnvio(fila, desde + i)))
        hayMas = filas.length >= POR_PAGINA
      }
    } catch (error) {
      falla = motivo(error)
    }
    if (vuelta !== this.#vuelta) return
    const { desde } = this.dias
    const deEsosDias = ({ fecha }: EnvioWhatsapp) => !fecha || (fecha >= desde && fecha < this.fin)
    runInAction(() =>
      Object.assign(this, {
        envios: falla ? [] : envios.filter(deEsosDias),
        hayMas,
        falla,
        cargando: false,
      }),
    )
  }

  private async pedir(pagina: number) {
    const api = new ClienteApi({ conexion: 8000, recepcion: 20_000 })
    // The cloud's day ends before that of the shop: what was sent in the evening stands on its next one.
    const consulta = { desde: fechaIso(this.dias.desde), hasta: fechaIso(this.fin) }
    const respuesta = await api.get('/v1/avisos/historial', {
      consulta: { ...consulta, pagina, por_pagina: POR_PAGINA },
    })
    if (!esObjeto(respuesta)) throw new Error('No history')
    return leerObjetos(respuesta.envios)
  }
}

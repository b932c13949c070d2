import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { alRegistrarOperacion } from '#data/sync/operaciones'
import { navegador } from '#nav/routes/navegador'
import { buscarOpcional, registrar } from '#registry'
import { felicitar } from '#ui/dialogs/felicitar'
import { abrirLugar } from '#ui/pages/abrirLugar'
import { buscarAncla, recuadroDeAncla } from './buscarAncla'
import { paginaActual } from './paginaActual'
import type { PasoRecorrido, Recorrido } from './Recorrido'
import { fueOmitido, marcarRecorridoOmitido, marcarRecorridoVisto } from './recorridosVistos'

declare module '#registry' {
  interface Servicios {
    ControladorRecorridos: ControladorRecorridos
  }
}

/** As long as a page takes to come, and what moves on it to stand still. */
const MS_ABRIR = 700
const ACERCADAS = 5
/** Of a control taller than this the rest may lie below. */
const ALTO_A_LA_VISTA = 60

/** The same things are praised by the first steps of a new shop. */
const PRIMEROS_PASOS = {
  primera_venta: 'primera_venta',
  primer_articulo: 'primer_producto',
  configurar_impresora: 'impresora',
  datos_negocio: 'datos_negocio',
} as const

/** The tour that somebody follows on the real screens: where he is in it, and what moves it on. */
export class ControladorRecorridos {
  recorrido: Recorrido | undefined
  deQuien = ''
  indice = 0
  /** It began by itself: whoever doesn't want it can say so for good. */
  automatico = false
  noMostrarMas = false
  /** A window of the till that was opened from the card is in front. */
  pausado = false
  /** The cursor is in the card: Escape means the tour, not what lies behind it. */
  conFoco = false
  /** Where its controls were seen last, or where it has led. */
  pagina: string | undefined
  llevadoEn = Number.NEGATIVE_INFINITY
  /** How often its control has been scrolled into view; the user may want to see something else. */
  private acercadas = 0
  private acercado: HTMLElement | undefined
  private dejarDeOir: (() => void) | undefined
  private espera: ReturnType<typeof setTimeout> | undefined

  constructor() {
    makeAutoObservable<this, 'acercadas' | 'acercado' | 'espera' | 'dejarDeOir'>(
      this,
      {
        recorrido: observableRef,
        pagina: false,
        llevadoEn: false,
        acercadas: false,
        acercado: false,
        espera: false,
        dejarDeOir: false,
      },
      { autoBind: true },
    )
  }

  get paso(): PasoRecorrido | undefined {
    return this.recorrido?.pasos[this.indice]
  }

  get esUltimo(): boolean {
    return this.indice === (this.recorrido?.pasos.length ?? 0) - 1
  }

  /** A window that isn't part of the step lies in front of it. */
  get oculto(): boolean {
    return this.pausado || (!this.paso?.sobreVentanas && navegador.tope?.esPagina === false)
  }

  iniciar(recorrido: Recorrido, { automatico = false } = {}) {
    this.dejarDeOir ??= alRegistrarOperacion(this.notificar)
    this.recorrido = recorrido
    this.deQuien = claveUsuarioEmpresa()
    this.automatico = automatico
    this.noMostrarMas = automatico && fueOmitido(recorrido.id)
    this.pausado = false
    this.irA(0)
  }

  private irA(indice: number, desde = paginaActual()) {
    this.indice = indice
    this.acercadas = 0
    this.acercado = undefined
    clearTimeout(this.espera)
    // What the user did may have opened the page already, and he may have gone on to another.
    this.espera = setTimeout(() => {
      const { paso } = this
      if (paginaActual() !== desde) return
      // Behind a window it is out of reach, but there.
      if (!navegador.tope?.esPagina || !paso?.pagina || !paso.ancla) return
      if (!buscarAncla(paso.ancla)) this.llevar(paso.pagina)
    }, MS_ABRIR)
  }

  siguiente() {
    this.seguir()
  }

  private seguir(desde?: string) {
    // Who has read it to the end knows the way, but nothing was sold or saved by that.
    if (this.esUltimo) return this.acabar()
    if (!this.recorrido) return
    this.irA(this.indice + 1, desde)
    this.abrirVentana()
  }

  /** What it points at stands in a window that the step before it opens: who was only reading hasn't done that. */
  private abrirVentana(): boolean {
    const { paso, recorrido, indice } = this
    if (!paso?.sobreVentanas || !paso.ancla || buscarAncla(paso.ancla)) return false
    const abre = recorrido?.pasos[indice - 1]?.ancla
    const control = abre && buscarAncla(abre)
    if (control) control.click()
    return Boolean(control)
  }

  /** Whatever the user has done by himself since the last look is behind him. */
  revisar() {
    const { paso } = this
    if (!paso || this.pausado) return
    // Where he did it: he may have left since, and isn't fetched back. A tile is pressed by being where it leads.
    if (paso.hecho?.() && !this.esUltimo) return this.seguir(paso.enInicio ? undefined : this.pagina)
    if (!paso.ancla) return
    // "Más datos" has been pressed: what it led to stands for it now, and may lie below.
    if (this.acercado && !(this.acercado.isConnected && this.acercado.matches(paso.ancla))) this.acercadas = 0
    const control = this.acercadas < ACERCADAS ? buscarAncla(paso.ancla) : undefined
    if (!control) return
    this.acercado = control
    const { top = 0, bottom = 0 } = recuadroDeAncla(paso.ancla) ?? {}
    if (bottom - top >= Math.min(control.offsetHeight, ALTO_A_LA_VISTA)) this.acercadas = ACERCADAS
    else {
      // What comes onto the page afterwards may push it out of sight again.
      this.acercadas++
      control.scrollIntoView({ block: 'center' })
    }
  }

  /** Something was saved, here or by a page that says so. */
  notificar(evento: string) {
    const { recorrido, paso } = this
    if (!recorrido || !paso) return
    // What is saved on the way to the page is something else.
    if (!paso.enInicio && recorrido.fin?.some(uno => uno === evento)) {
      this.acabar()
      this.felicitar(recorrido)
    } else if (paso.evento === evento) this.siguiente()
  }

  fijarNoMostrarMas(valor: boolean) {
    this.noMostrarMas = valor
  }

  fijarFoco(valor: boolean) {
    this.conFoco = valor
  }

  irAhi() {
    const { recorrido, paso } = this
    const control = paso?.ancla && buscarAncla(paso.ancla)
    // It is on this very page, out of sight.
    if (control) return control.scrollIntoView({ block: 'center' })
    if (!recorrido || this.abrirVentana()) return
    this.llevar(paso?.pagina ?? recorrido.ruta, recorrido.ajuste)
    if (paso?.sobreVentanas) this.espera = setTimeout(() => this.abrirVentana(), MS_ABRIR)
  }

  private llevar(ruta: string, ajuste?: string) {
    this.llevadoEn = performance.now()
    void abrirLugar(ruta, ajuste, { enPestana: true })
  }

  /** Runs something that opens windows of its own; the card waits behind them. */
  async conPausa(accion: () => unknown) {
    this.pausado = true
    try {
      await accion()
    } finally {
      runInAction(() => {
        this.pausado = false
        this.acercadas = 0
      })
    }
  }

  private acabar() {
    if (this.recorrido) marcarRecorridoVisto(this.recorrido.id)
    this.soltar()
  }

  omitir() {
    const { recorrido, noMostrarMas, automatico } = this
    if (recorrido && noMostrarMas) marcarRecorridoVisto(recorrido.id)
    else if (recorrido && automatico) marcarRecorridoOmitido(recorrido.id)
    this.soltar()
  }

  private felicitar({ id, hito = '' }: Recorrido) {
    const paso = Object.hasOwn(PRIMEROS_PASOS, id)
      ? PRIMEROS_PASOS[id as keyof typeof PRIMEROS_PASOS]
      : undefined
    const primeros = buscarOpcional('PrimerosPasos')
    if (paso && primeros) {
      if (primeros.hechos.has(paso) && primeros.visible) return
      primeros.marcar(paso)
    }
    void felicitar(hito)
  }

  /** Neither read nor skipped. */
  soltar() {
    this.dejarDeOir?.()
    this.dejarDeOir = undefined
    clearTimeout(this.espera)
    this.recorrido = undefined
    this.pagina = undefined
    this.indice = 0
    this.pausado = false
    this.conFoco = false
  }
}

/** Registered with the first tour: until then no page has anybody to tell. */
export const obtenerRecorridos = (): ControladorRecorridos =>
  buscarOpcional('ControladorRecorridos') ?? registrar('ControladorRecorridos', new ControladorRecorridos())

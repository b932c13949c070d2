import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { plataforma } from '#platform/Plataforma'
import { buscarLugares, hayBusquedaLugares } from './buscarLugares'
import {
  CENTRO_DE_SIEMPRE,
  direccionDelMapa,
  interpretarCoordenadas,
  type Lugar,
  MI_UBICACION,
  type Punto,
  recortarEtiqueta,
  textoCoordenadas,
} from './lugar'
import { MandoMapa } from './MandoMapa'
import { obtenerUbicacionActual } from './obtenerUbicacionActual'

const ESPERA_MS = 450
const MINIMO_LETRAS = 3
/** In degrees: less than a hand can drag. */
const MISMO_PUNTO = 1e-7

interface OpcionesSelector {
  lugar?: Lugar
  /** Where the map begins without a place. */
  inicio?: Punto
  alElegir: (lugar: Lugar) => void
  /** There is a pin also while no place is chosen. */
  conPin?: boolean
  /** How close a chosen place is shown; the device's own place one closer. */
  cerca: number
  lejos: number
  /** What is said where a name is looked for without internet. */
  sinInternet: string
}

/** Chooses a place: by name, by coordinates, on the map, or where the device is. */
export class SelectorLugar {
  texto = ''
  mensaje = ''
  resultados: readonly Lugar[] = []
  buscando = false
  ubicando = false
  sinRed = false
  lugar: Lugar | undefined
  readonly mando: MandoMapa

  #turno = 0
  #abierto = false
  #reloj: ReturnType<typeof setTimeout> | undefined

  constructor(private opciones: OpcionesSelector) {
    const { lugar, inicio, cerca, lejos } = opciones
    this.lugar = lugar
    this.texto = recortarEtiqueta(lugar?.etiqueta ?? '')
    this.mando = new MandoMapa(lugar ?? inicio ?? CENTRO_DE_SIEMPRE, lugar ? cerca : lejos)
    this.mando.alMover = () => this.seguirCentro()
    makeAutoObservable<this, 'opciones'>(
      this,
      { lugar: observableRef, mando: false, opciones: false },
      { autoBind: true },
    )
  }

  /** While it is on screen; answers how it is closed. */
  abrir(): () => void {
    this.#abierto = true
    this.mirarRed()
    const soltarRed = plataforma().red.alCambiar(this.mirarRed)
    return () => {
      this.#abierto = false
      clearTimeout(this.#reloj)
      soltarRed()
    }
  }

  get pista(): string {
    if (!hayBusquedaLugares()) return 'lat, lng'
    return this.sinRed ? 'Búsqueda requiere internet' : 'Buscar localidad o lat, lng'
  }

  private mirarRed() {
    this.sinRed = plataforma().red.tipos.every(tipo => tipo === 'ninguna')
  }

  /** The user types: after a moment he sees what there is of that name. */
  escribir(texto: string) {
    this.texto = texto
    this.olvidarBusqueda()
    const porNombre = hayBusquedaLugares() && !this.sinRed
    if (porNombre && texto.trim().length >= MINIMO_LETRAS)
      this.#reloj = setTimeout(() => void this.buscar({ sola: true }), ESPERA_MS)
  }

  /** `sola`: nobody asked for it, so nothing is chosen for him. */
  async buscar({ sola = false } = {}) {
    const texto = this.texto.replace(MI_UBICACION, '').trim()
    clearTimeout(this.#reloj)
    if (!texto) return
    // The place that is chosen: its name stands there shortened, and nobody would find it.
    if (this.lugar && texto === recortarEtiqueta(direccionDelMapa(this.lugar)))
      return this.mando.mover(this.lugar, this.opciones.cerca)
    this.mensaje = ''
    this.resultados = []
    if (!interpretarCoordenadas(texto)) {
      if (!hayBusquedaLugares()) this.mensaje = 'Escribe las coordenadas, por ejemplo 19.4326, -99.1332'
      else if (this.sinRed) this.mensaje = this.opciones.sinInternet
      if (this.mensaje) return
    }
    const turno = ++this.#turno
    this.buscando = true
    let lugares: Lugar[] = []
    let mensaje = ''
    try {
      lugares = await buscarLugares(texto)
      if (!lugares.length) mensaje = 'Sin resultados. Prueba población o lat, lng'
    } catch (error) {
      mensaje = `No se pudo buscar: ${mensajeDeError(error)}`
    }
    if (turno !== this.#turno || !this.#abierto) return
    runInAction(() => {
      this.buscando = false
      this.mensaje = mensaje
      this.resultados = lugares
    })
    if (lugares.length === 1 && !sola) this.elegirResultado(lugares[0]!)
  }

  elegirResultado(lugar: Lugar) {
    this.elegir(lugar, recortarEtiqueta(lugar.etiqueta))
    this.mando.mover(lugar, this.opciones.cerca)
  }

  /** A name that was typed stays: it says more than the coordinates. */
  marcar(punto: Punto) {
    const etiqueta = textoCoordenadas(punto)
    const conNombre =
      this.texto.trim() && !this.texto.startsWith(MI_UBICACION) && !interpretarCoordenadas(this.texto)
    this.elegir({ ...punto, etiqueta }, conNombre ? this.texto : etiqueta)
  }

  tocar(punto: Punto) {
    const yaMiraba = this.lugar || this.opciones.conPin
    this.mando.mover(punto, yaMiraba ? this.mando.zoom : this.opciones.cerca)
    this.marcar(punto)
  }

  async ubicar() {
    if (this.ubicando) return
    this.ubicando = true
    this.mensaje = ''
    try {
      const lugar = await obtenerUbicacionActual()
      if (!this.#abierto) return
      this.elegir(lugar, lugar.etiqueta)
      this.mando.mover(lugar, this.opciones.cerca + 1)
    } catch (error) {
      runInAction(() => {
        this.mensaje = (error as Error).message
      })
    } finally {
      runInAction(() => {
        this.ubicando = false
      })
    }
  }

  /** The form has another place than the one that was chosen here, perhaps from the enlarged map. */
  recibir(lugar: Lugar | undefined) {
    const antes = this.lugar
    if (lugar === antes) return
    this.lugar = lugar
    if (!lugar) {
      this.escribir('')
      return
    }
    if (antes && esMismoPunto(lugar, antes) && lugar.etiqueta === antes.etiqueta) return
    const anterior = recortarEtiqueta(antes?.etiqueta ?? '')
    if (lugar.etiqueta && (direccionDelMapa(lugar) || !this.texto || this.texto === anterior))
      this.texto = recortarEtiqueta(lugar.etiqueta)
    this.olvidarBusqueda()
    if (!antes || !esMismoPunto(lugar, antes)) this.mando.mover(lugar, this.opciones.cerca)
  }

  /** Takes what lies under a pin that was there from the beginning. */
  aceptarCentro() {
    const { centro } = this.mando
    if (!this.lugar || !esMismoPunto(centro, this.lugar)) this.marcar(centro)
  }

  /** With a pin in the middle, who drags the map moves the place. */
  private seguirCentro() {
    if (this.lugar || this.opciones.conPin) this.aceptarCentro()
  }

  /** What was looked for until now is no longer asked, nor shown. */
  private olvidarBusqueda() {
    this.#turno++
    clearTimeout(this.#reloj)
    this.buscando = false
    this.mensaje = ''
    this.resultados = []
  }

  private elegir(lugar: Lugar, texto: string) {
    this.olvidarBusqueda()
    this.texto = texto
    this.lugar = lugar
    this.opciones.alElegir(lugar)
  }
}

const esMismoPunto = (uno: Punto, otro: Punto) =>
  Math.abs(uno.latitud - otro.latitud) < MISMO_PUNTO && Math.abs(uno.longitud - otro.longitud) < MISMO_PUNTO

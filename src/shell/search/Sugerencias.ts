import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { hayCuentaIa, mensajeIa } from '#data/cloud/mensajeIa'
import type { ComandoPaleta, Hallazgo } from './comandosPaleta'
import { ServicioBusquedaIa } from './ServicioBusquedaIa'

/** What the cloud thinks of a text. */
interface EstadoIaPaleta {
  readonly consulta: string
  readonly buscando?: boolean
  readonly rutas?: readonly string[]
  readonly mensaje?: string
  /** Why there is no answer; empty where nobody had asked. */
  readonly falla?: string
}

const MINIMO = 3
/** Whoever goes on typing hasn't said yet what he wants. */
const PAUSA_MS = 550
const NADA: EstadoIaPaleta = { consulta: '' }

/** What was typed into a search field, what that finds, and which of it Enter would take. */
export class Sugerencias {
  texto = ''
  seleccion = 0
  private ia = NADA
  #espera: ReturnType<typeof setTimeout> | undefined
  readonly #buscador = new ServicioBusquedaIa()

  /** `lugares` are those that the cloud may propose. */
  constructor(
    private readonly buscar: (texto: string) => Hallazgo,
    private readonly lugares: () => readonly ComandoPaleta[],
  ) {
    makeAutoObservable<this, 'buscar' | 'lugares' | 'ia'>(
      this,
      { buscar: false, lugares: false, ia: observableRef },
      { autoBind: true },
    )
  }

  private get consulta(): string {
    return this.texto.trim()
  }

  private get hallazgo(): Hallazgo {
    return this.buscar(this.texto)
  }

  private get deEstaConsulta(): EstadoIaPaleta {
    return this.ia.consulta === this.consulta ? this.ia : NADA
  }

  get buscandoIa(): boolean {
    return this.deEstaConsulta.buscando === true
  }

  /** What the cloud says of its proposals, or why it has none. */
  get mensajeIa(): string {
    const { mensaje = '', falla = '' } = this.deEstaConsulta
    return falla || (this.propuestos.length > 0 ? mensaje : '')
  }

  private get propuestos(): readonly ComandoPaleta[] {
    const { rutas = [] } = this.deEstaConsulta
    const lugares = rutas.length > 0 ? this.lugares() : []
    return rutas.flatMap(ruta => {
      const suyos = lugares.filter(lugar => lugar.ruta === ruta)
      const lugar = suyos.find(({ ajuste }) => !ajuste) ?? suyos[0]
      return lugar ? { ...lugar, deIa: true } : []
    })
  }

  /** There is a cloud to ask, and it hasn't proposed anything yet. */
  get sePuedePreguntar(): boolean {
    return this.consulta.length >= MINIMO && !this.buscandoIa && this.propuestos.length === 0 && hayCuentaIa()
  }

  private get pregunta(): readonly ComandoPaleta[] {
    if (!this.sePuedePreguntar) return []
    const yaPreguntada = this.deEstaConsulta !== NADA
    return [
      {
        titulo: yaPreguntada ? 'Volver a intentar con IA' : `Buscar "${this.consulta}" con IA`,
        seccion:
          yaPreguntada && this.deEstaConsulta.falla === undefined
            ? 'La IA no encontró a dónde llevarte'
            : 'Pregunta a la nube',
        palabrasClave: '',
        icono: 'auto_awesome',
        seQueda: true,
        accion: this.preguntar,
      },
    ]
  }

  get resultados(): readonly ComandoPaleta[] {
    const { propuestos } = this
    const rutas = new Set(propuestos.map(({ ruta }) => ruta))
    const propios = this.hallazgo.comandos.filter(({ ruta }) => !ruta || !rutas.has(ruta))
    return [...propuestos, ...propios, ...this.pregunta]
  }

  get elegido(): ComandoPaleta | undefined {
    return this.resultados[this.seleccion]
  }

  escribir(texto: string) {
    this.texto = texto
    this.seleccion = 0
    this.soltar()
    if (this.consulta.length <= MINIMO || !this.hallazgo.debil || !hayCuentaIa()) return
    this.#espera = setTimeout(() => void this.preguntar(false), PAUSA_MS)
  }

  /** Nobody looks any more. */
  soltar() {
    clearTimeout(this.#espera)
  }

  /** `pedida`: the user wants to know. */
  async preguntar(pedida = true): Promise<void> {
    this.soltar()
    const { consulta } = this
    if (consulta.length < MINIMO || this.buscandoIa) return
    this.ia = { consulta, buscando: true }
    // Only so many fit: what is a page of its own comes before the settings on it.
    const opciones = this.lugares()
      .toSorted((uno, otro) => Number(Boolean(uno.ajuste)) - Number(Boolean(otro.ajuste)))
      .flatMap(({ ruta, titulo, seccion }) => (ruta ? { ruta, titulo, modulo: seccion } : []))
    let respuesta: EstadoIaPaleta
    try {
      const { rutas, explicacion } = await this.#buscador.preguntar(consulta, opciones)
      const falla = pedida && rutas.length === 0 ? { falla: 'La IA no encontró a dónde llevarte.' } : {}
      respuesta = { consulta, rutas, mensaje: explicacion, ...falla }
    } catch (error) {
      respuesta = { consulta, falla: pedida ? mensajeIa(error, 'La IA no contestó.') : '' }
    }
    runInAction(() => this.recibir(respuesta))
  }

  /** What Enter would take stays what it was, though others come before it. */
  private recibir(respuesta: EstadoIaPaleta) {
    if (this.ia.consulta !== respuesta.consulta) return
    const antes = this.elegido
    this.ia = respuesta
    const suyo = this.resultados.findIndex(
      uno => antes && uno.titulo === antes.titulo && uno.seccion === antes.seccion && !uno.seQueda,
    )
    this.seleccion = Math.max(0, suyo)
  }

  /** Round the ends. */
  mover(paso: number) {
    const cuantos = this.resultados.length
    if (cuantos > 0) this.seleccion = (this.seleccion + paso + cuantos) % cuantos
  }
}

import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '../../dialogs/avisos'
import { comoJpeg } from '../comoJpeg'
import { LADO_FOTO } from '../reducirImagen'
import { entre, type Punto } from '../zoom'
import { componerFoto, continuar, type HerramientaDibujo, type TrazoAnotacion } from './anotaciones'
import { type AreaRecorte, areaRecorte, rectanguloRecorte } from './recorte'

export const COLORES = ['#f15a24', '#e53935', '#ffeb3b', '#1e88e5', '#43a047', '#ffffff', '#000000'] as const

const PREFIJO = 'crm_anotacion_evidencia_'
const DIBUJO: readonly unknown[] = ['lapiz', 'flecha', 'circulo'] satisfies HerramientaDibujo[]

/** The longer side of a photo on which a line is as wide as its figure says; on a larger one it grows with it. */
const LADO_LINEA = 700

const opaco = (color: string) => (0xff000000 | Number.parseInt(color.slice(1), 16)) >>> 0

/** Marks on a photo, and its crop. Colour, width and tool are remembered on this device. */
export class EditorAnotacion {
  foto: ImageBitmap | undefined
  trazos: readonly TrazoAnotacion[] = []
  trazoActual: TrazoAnotacion | undefined
  inicioRecorte: Punto | undefined
  finRecorte: Punto | undefined
  herramienta: HerramientaDibujo | 'recorte' = 'lapiz'
  color: string = COLORES[0]
  grosor = 4
  panelVisible = false
  ocupado = false
  private recortada = false
  /** While a finger draws a box: the one that there was. */
  private recorteAnterior: { inicio?: Punto; fin?: Punto } | undefined

  constructor() {
    makeAutoObservable(
      this,
      { foto: observableRef, trazos: observableRef, trazoActual: observableRef },
      { autoBind: true },
    )
    const { preferencias } = plataforma()
    const [color, grosor, herramienta] = ['color', 'grosor', 'herramienta'].map(clave =>
      preferencias.leer(PREFIJO + clave),
    )
    if (typeof color === 'number') this.color = `#${(color & 0xffffff).toString(16).padStart(6, '0')}`
    if (typeof grosor === 'number') this.grosor = entre(1, grosor, 16)
    if (DIBUJO.includes(herramienta)) this.herramienta = herramienta as HerramientaDibujo
  }

  /** The dragged box, in pixels of the photo. */
  get recorte() {
    return rectanguloRecorte(this.inicioRecorte, this.finRecorte)
  }

  /** Whether leaving would lose something. */
  get tocado(): boolean {
    return this.recortada || this.trazos.length > 0 || this.areaMarcada !== undefined
  }

  /** A phone shows a photo at a fifth of its size: a line of four of its points would be a hair there. */
  private get puntosPorLinea(): number {
    const { width = 0, height = 0 } = this.foto ?? {}
    return Math.max(1, width / LADO_LINEA, height / LADO_LINEA)
  }

  private get areaMarcada(): AreaRecorte | undefined {
    const { foto, recorte } = this
    return foto && recorte && areaRecorte(recorte, foto.width, foto.height)
  }

  async abrir(bytes: Uint8Array): Promise<void> {
    const foto = await createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>]))
    runInAction(() => {
      this.foto = foto
    })
  }

  elegirHerramienta(herramienta: HerramientaDibujo | 'recorte') {
    this.herramienta = herramienta
    this.trazoActual = undefined
    if (herramienta === 'recorte') this.panelVisible = false
    else this.olvidarRecorte()
    this.recordar()
  }

  elegirColor(color: string) {
    this.color = color
    this.recordar()
  }

  elegirGrosor(grosor: number) {
    this.grosor = entre(1, grosor, 16)
    this.recordar()
  }

  alternarPanel() {
    this.panelVisible = !this.panelVisible
  }

  bajar(punto: Punto) {
    this.panelVisible = false
    const { herramienta, color, grosor } = this
    if (herramienta === 'recorte') {
      this.recorteAnterior = { inicio: this.inicioRecorte, fin: this.finRecorte }
      this.inicioRecorte = punto
      this.finRecorte = punto
    } else this.trazoActual = { herramienta, color, grosor: grosor * this.puntosPorLinea, puntos: [punto] }
  }

  mover(punto: Punto) {
    if (this.recorteAnterior) this.finRecorte = punto
    else if (this.trazoActual) this.trazoActual = continuar(this.trazoActual, punto)
  }

  levantar() {
    if (this.trazoActual) this.trazos = [...this.trazos, this.trazoActual]
    this.trazoActual = undefined
    this.recorteAnterior = undefined
  }

  /** A second finger has come down: what the first one began was no mark, and no other box. */
  soltar() {
    this.trazoActual = undefined
    if (!this.recorteAnterior) return
    this.inicioRecorte = this.recorteAnterior.inicio
    this.finRecorte = this.recorteAnterior.fin
    this.recorteAnterior = undefined
  }

  deshacer() {
    this.trazos = this.trazos.slice(0, -1)
  }

  borrar() {
    this.trazos = []
    this.trazoActual = undefined
  }

  /** Cuts the photo with its marks, which become part of it. */
  async aplicarRecorte(): Promise<void> {
    const { foto, recorte, trazos, areaMarcada } = this
    if (!foto || !recorte || this.ocupado) return
    if (!areaMarcada) return mostrarAviso('Recorte', 'Arrastra un área más grande para recortar')
    this.ocupado = true
    try {
      const nueva = await createImageBitmap(componerFoto(foto, trazos, areaMarcada))
      runInAction(() => {
        this.foto = nueva
        this.recortada = true
        this.borrar()
        this.olvidarRecorte()
        this.herramienta = 'lapiz'
      })
      mostrarAviso('Recorte', 'Imagen recortada. Puedes seguir anotando.')
    } catch (error) {
      mostrarAviso('Recorte', 'No se pudo recortar la imagen', { error })
    } finally {
      runInAction(() => {
        this.ocupado = false
      })
    }
  }

  /**
   * The finished picture as JPEG, cut to the area that is marked, and no larger than a new photo: one that is drawn on
   * again and again would grow. Nothing, and a notice, when it can't be made.
   */
  async exportar(): Promise<Uint8Array | undefined> {
    const { foto, trazos, areaMarcada } = this
    if (!foto || this.ocupado) return undefined
    this.ocupado = true
    try {
      const entera = { x: 0, y: 0, ancho: foto.width, alto: foto.height }
      return await comoJpeg(componerFoto(foto, trazos, areaMarcada ?? entera, LADO_FOTO))
    } catch (error) {
      mostrarAviso('Anotación', 'No se pudo guardar la imagen anotada', { error })
      return undefined
    } finally {
      runInAction(() => {
        this.ocupado = false
      })
    }
  }

  private olvidarRecorte() {
    this.inicioRecorte = undefined
    this.finRecorte = undefined
  }

  private recordar() {
    const { preferencias } = plataforma()
    void preferencias.guardar(`${PREFIJO}color`, opaco(this.color))
    void preferencias.guardar(`${PREFIJO}grosor`, this.grosor)
    if (this.herramienta !== 'recorte') void preferencias.guardar(`${PREFIJO}herramienta`, this.herramienta)
  }
}

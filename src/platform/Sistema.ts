export type TipoRed = 'wifi' | 'ethernet' | 'movil' | 'ninguna'
export type EstadoVida = 'resumed' | 'inactive' | 'paused' | 'detached'
export type Oyente<T> = (valor: T) => void
/** Ends a subscription. */
export type Soltar = () => void

export interface Red {
  readonly tipos: readonly TipoRed[]
  alCambiar(oyente: Oyente<readonly TipoRed[]>): Soltar
}

export interface CicloVida {
  readonly estado: EstadoVida
  alCambiar(oyente: Oyente<EstadoVida>): Soltar
}

export interface ArchivoElegido {
  nombre: string
  tipo: string
  bytes: Uint8Array
}

export interface VersionApp {
  version: string
  compilacion: number
}

export interface Impresora {
  nombre: string
  predeterminada: boolean
}

export interface ResultadoImpresion {
  impreso: boolean
  /** In words for the user when nothing was printed. */
  motivo?: string
  /** It took too long since the user's last press: right after another one it can be printed. */
  faltaToque?: true
  /** No program of the machine prints documents unasked; the browser's own dialog can. */
  sinPrograma?: true
}

/** What the machine does for the user outside the page. */
export interface Sistema {
  readonly version: VersionApp
  readonly zonaHoraria: string
  /** Only http, https, mailto and tel; anything else is refused with false. */
  abrirEnlace(url: string): Promise<boolean>
  copiar(texto: string): Promise<void>
  /** A picture, to be pasted into a chat. False where the machine takes none. */
  copiarImagen(png: Uint8Array): Promise<boolean>
  pegar(): Promise<string>
  /** Asks where to put it. False when the user went back. */
  guardarArchivo(nombre: string, bytes: Uint8Array, tipo: string): Promise<boolean>
  /** With `camara` a phone opens its camera at once. */
  elegirArchivos(opciones: { tipos: string[]; varios?: boolean; camara?: boolean }): Promise<ArchivoElegido[]>
  /** It could share these, but only right after the user's next press. */
  faltaToque(datos: { archivos?: ArchivoElegido[] }): boolean
  /** False where the machine can't share; callers then save the file. */
  compartir(datos: { titulo?: string; texto?: string; archivos?: ArchivoElegido[] }): Promise<boolean>
  impresoras(): Promise<Impresora[]>
  /** The screen stays on until it is let go; only where a device can do that. */
  mantenerEncendida?(): Soltar
  /** To the named printer without questions, or through the system's own dialog. */
  imprimirPdf(
    pdf: Uint8Array,
    opciones: { titulo: string; impresora?: string; copias?: number },
  ): Promise<ResultadoImpresion>
  /** Bytes in the printer's own language, which nothing on their way changes. */
  imprimirCrudo(impresora: string, bytes: Uint8Array): Promise<ResultadoImpresion>
}

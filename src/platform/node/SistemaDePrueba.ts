import { createRequire } from 'node:module'
import type { ArchivoElegido, Impresora, ResultadoImpresion, Sistema, VersionApp } from '../Sistema'

// Browser tests run this in plain Node, which takes no names out of a JSON file.
const { version, compilacion }: VersionApp = createRequire(import.meta.url)('../../../package.json')

/** Keeps what the program asked of the machine, and answers what the test put in. */
export class SistemaDePrueba implements Sistema {
  version = { version, compilacion }
  zonaHoraria = 'America/Mexico_City'

  enlaces: string[] = []
  portapapeles = ''
  guardados: ArchivoElegido[] = []
  compartidos: { titulo?: string; texto?: string; archivos?: ArchivoElegido[] }[] = []
  crudos: { impresora: string; bytes: Uint8Array }[] = []
  impresos: { pdf: Uint8Array; titulo: string; impresora?: string; copias?: number }[] = []

  /** What the user picks next; nothing is "went back". */
  porElegir: ArchivoElegido[] = []
  /** Whether the user goes on with saving and sharing. */
  acepta = true
  /** His last press is too long ago to share something. */
  tardo = false
  instaladas: Impresora[] = [{ nombre: 'Mostrador', predeterminada: true }]
  resultadoImpresion: ResultadoImpresion = { impreso: true }

  async abrirEnlace(url: string) {
    const permitido = /^(https?|mailto|tel):/i.test(url)
    if (permitido) this.enlaces.push(url)
    return permitido
  }

  async copiar(texto: string) {
    this.portapapeles = texto
  }

  async copiarImagen() {
    return false
  }

  async pegar() {
    return this.portapapeles
  }

  async guardarArchivo(nombre: string, bytes: Uint8Array, tipo: string) {
    if (this.acepta) this.guardados.push({ nombre, bytes, tipo })
    return this.acepta
  }

  async elegirArchivos({ varios = false }: { tipos: string[]; varios?: boolean }) {
    return this.porElegir.splice(0, varios ? this.porElegir.length : 1)
  }

  faltaToque() {
    return this.tardo
  }

  async compartir(datos: { titulo?: string; texto?: string; archivos?: ArchivoElegido[] }) {
    if (this.acepta) this.compartidos.push(datos)
    return this.acepta
  }

  async impresoras() {
    return this.instaladas
  }

  async imprimirPdf(pdf: Uint8Array, opciones: { titulo: string; impresora?: string; copias?: number }) {
    if (this.resultadoImpresion.impreso) this.impresos.push({ pdf, ...opciones })
    return this.resultadoImpresion
  }

  async imprimirCrudo(impresora: string, bytes: Uint8Array) {
    if (this.resultadoImpresion.impreso) this.crudos.push({ impresora, bytes })
    return this.resultadoImpresion
  }
}

import type { ArchivoElegido, Sistema } from '../Sistema'
import { versionApp } from '../versionApp'
import type { Maquina } from './FuncionesAnfitrion'

/** Chromium asks where to put a file; other browsers put it among the downloads. */
interface VentanaConGuardar {
  showSaveFilePicker?(opciones: {
    suggestedName: string
    types?: { accept: Record<string, string[]> }[]
  }): Promise<FileSystemFileHandle>
}

/** Whoever gives the file a name of his own needn't type its ending: without it nothing would open it. */
function tiposPara(nombre: string, tipo: string) {
  const [extension] = /\.[a-z0-9]{1,15}$/i.exec(nombre) ?? []
  const [soloTipo = ''] = tipo.split(';')
  return extension && soloTipo.includes('/') ? { types: [{ accept: { [soloTipo]: [extension] } }] } : {}
}

/** An iPhone shares any file. Other browsers refuse all but these, and only once they are asked to share them. */
const SE_COMPARTE = /^(audio|image|text|video)\/|\/pdf$/

/** Some browsers never say that the document is there. */
const MS_PARA_MOSTRAR = 8000

const TARDO = 'Tardó en prepararse. Ábrelo e imprímelo desde ahí.'
const SIN_PDF = 'Este navegador no puede imprimir documentos. Guárdalo e imprímelo desde ahí.'

/** What a browser offers the user, and the host's printers. */
export class SistemaNavegador implements Sistema {
  version = versionApp

  constructor(private maquina: Maquina) {}

  get zonaHoraria() {
    return Intl.DateTimeFormat().resolvedOptions().timeZone
  }

  /** A browser forgets it whenever the page is out of sight. */
  mantenerEncendida() {
    let sigue = true
    let candado: WakeLockSentinel | undefined
    const pedir = async () => {
      if (!sigue || document.visibilityState !== 'visible') return
      // Refused to save the battery, or unknown: then the screen goes dark as ever.
      const nuevo = await navigator.wakeLock?.request('screen').catch(() => undefined)
      if (sigue) candado = nuevo
      else await nuevo?.release()
    }
    document.addEventListener('visibilitychange', pedir)
    void pedir()
    return () => {
      sigue = false
      document.removeEventListener('visibilitychange', pedir)
      void candado?.release()
    }
  }

  async abrirEnlace(url: string) {
    if (!/^(https?|mailto|tel):/i.test(url)) return false
    // So long after the press the browser may refuse a new page, and only tells it here.
    if (/^http/i.test(url) && navigator.userActivation?.isActive === false) {
      const ventana = window.open(url, '_blank')
      if (ventana) ventana.opener = null
      return ventana !== null
    }
    const enlace = document.createElement('a')
    Object.assign(enlace, {
      href: url,
      target: /^http/i.test(url) ? '_blank' : '',
      rel: 'noopener noreferrer',
    })
    enlace.click()
    return true
  }

  async copiar(texto: string) {
    await navigator.clipboard.writeText(texto)
  }

  async copiarImagen(png: Uint8Array) {
    const tipo = 'image/png'
    try {
      const imagen = new Blob([png as Uint8Array<ArrayBuffer>], { type: tipo })
      await navigator.clipboard.write([new ClipboardItem({ [tipo]: imagen })])
      return true
    } catch {
      return false
    }
  }

  async pegar() {
    return navigator.clipboard.readText()
  }

  async guardarArchivo(nombre: string, bytes: Uint8Array, tipo: string) {
    const contenido = new Blob([bytes as Uint8Array<ArrayBuffer>], { type: tipo })
    const { showSaveFilePicker } = window as VentanaConGuardar
    // The browser only asks right after the user did something; later it is a download.
    if (!showSaveFilePicker || !navigator.userActivation?.isActive) {
      descargar(nombre, contenido)
      return true
    }
    try {
      const destino = await showSaveFilePicker.call(window, {
        suggestedName: nombre,
        ...tiposPara(nombre, tipo),
      })
      const escritura = await destino.createWritable()
      await escritura.write(contenido)
      await escritura.close()
      return true
    } catch (error) {
      if ((error as Error).name === 'AbortError') return false
      throw error
    }
  }

  elegirArchivos({
    tipos,
    varios = false,
    camara = false,
  }: Parameters<Sistema['elegirArchivos']>[0]): Promise<ArchivoElegido[]> {
    const campo = document.createElement('input')
    Object.assign(campo, { type: 'file', accept: tipos.join(','), multiple: varios })
    if (camara) campo.setAttribute('capture', 'environment')
    // Outside of the page Safari may throw it away while the user still looks for his photo.
    campo.hidden = true
    document.body.append(campo)
    return new Promise<ArchivoElegido[]>((cumplir, rechazar) => {
      campo.addEventListener('cancel', () => cumplir([]))
      campo.addEventListener('change', () => leerArchivos([...(campo.files ?? [])]).then(cumplir, rechazar))
      try {
        // Safari ignores a click that doesn't follow the user's own at once, as after code has been fetched.
        campo.showPicker()
      } catch {
        campo.click()
      }
    }).finally(() => campo.remove())
  }

  /** A browser lets the user pick a program only right after a press. */
  faltaToque({ archivos = [] }: Parameters<Sistema['faltaToque']>[0]) {
    const seComparten = 'standalone' in navigator || archivos.every(({ tipo }) => SE_COMPARTE.test(tipo))
    return navigator.userActivation?.isActive === false && 'share' in navigator && seComparten
  }

  async compartir({ titulo, texto, archivos }: Parameters<Sistema['compartir']>[0]) {
    const files = archivos?.map(
      a => new File([a.bytes as Uint8Array<ArrayBuffer>], a.nombre, { type: a.tipo }),
    )
    const datos: ShareData = { title: titulo, text: texto, ...(files?.length && { files }) }
    if (!navigator.canShare?.(datos)) return false
    try {
      await navigator.share(datos)
      return true
    } catch (error) {
      // Going back is an answer too: nothing is left to do.
      if ((error as Error).name === 'AbortError') return true
      return false
    }
  }

  async impresoras() {
    return this.maquina.impresoras()
  }

  async imprimirPdf(pdf: Uint8Array, { titulo, impresora, copias }: Parameters<Sistema['imprimirPdf']>[1]) {
    if (impresora) {
      const resultado = await this.maquina.imprimirPdf(pdf, { titulo, impresora, copias })
      if (!resultado.sinPrograma) return resultado
    }
    // Most phones show no PDF in a page, and an iPhone only says so: the paper would be empty. What they share it with
    // prints it.
    const loMuestra = navigator.pdfViewerEnabled !== false && !('standalone' in navigator)
    if (loMuestra) return imprimirConCuadro(pdf, titulo)
    if (navigator.userActivation?.isActive === false)
      return { impreso: false, motivo: TARDO, faltaToque: true as const }
    const archivo = { nombre: `${titulo}.pdf`, tipo: 'application/pdf', bytes: pdf }
    const impreso = await this.compartir({ titulo, archivos: [archivo] })
    return { impreso, ...(!impreso && { motivo: SIN_PDF }) }
  }

  async imprimirCrudo(impresora: string, bytes: Uint8Array) {
    return this.maquina.imprimirCrudo(impresora, bytes)
  }
}

function descargar(nombre: string, contenido: Blob) {
  const enlace = document.createElement('a')
  Object.assign(enlace, { href: URL.createObjectURL(contenido), download: nombre })
  enlace.click()
  setTimeout(() => URL.revokeObjectURL(enlace.href), 60_000)
}

const leerArchivos = (archivos: File[]): Promise<ArchivoElegido[]> =>
  Promise.all(
    archivos.map(async archivo => ({
      nombre: archivo.name,
      tipo: archivo.type,
      bytes: new Uint8Array(await archivo.arrayBuffer()),
    })),
  )

/** Longer ago than this, whoever prints anew has closed the dialog of what he printed before. */
const MS_DE_UN_CUADRO = 60_000

/** The browser's own print dialog, on the PDF in a frame that nobody sees. */
function imprimirConCuadro(pdf: Uint8Array, titulo: string) {
  // Each takes some 20 MB for as long as it is there, and a till may print a ticket a minute.
  for (const viejo of document.querySelectorAll<HTMLElement>('iframe[data-impreso-ms]'))
    if (Date.now() - Number(viejo.dataset.impresoMs) > MS_DE_UN_CUADRO) viejo.remove()
  const marco = document.createElement('iframe')
  const url = URL.createObjectURL(new Blob([pdf as Uint8Array<ArrayBuffer>], { type: 'application/pdf' }))
  // Inert: with the focus in it, neither scanner nor keys would reach the till once the dialog has closed.
  Object.assign(marco, { title: titulo, src: url, inert: true })
  marco.dataset.impresoMs = String(Date.now())
  marco.style.cssText = 'position:fixed;width:1px;height:1px;inset:auto 0 0 auto;border:0;opacity:0'
  return new Promise<{ impreso: boolean; motivo?: string }>(cumplir => {
    const noSePuede = () => cumplir({ impreso: false, motivo: SIN_PDF })
    const espera = setTimeout(() => {
      marco.remove()
      noSePuede()
    }, MS_PARA_MOSTRAR)
    marco.addEventListener('load', () => {
      clearTimeout(espera)
      try {
        marco.contentWindow?.print()
        cumplir({ impreso: true })
      } catch {
        noSePuede()
      }
      // The dialog reads the document for as long as it is open.
      setTimeout(() => {
        marco.remove()
        URL.revokeObjectURL(url)
      }, 600_000)
    })
    document.body.append(marco)
  })
}

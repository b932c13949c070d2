import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { uuidDeNombre } from '#data/database/ids'
import { sinConexion } from '#data/sync/MonitorConexion'
import { ceder } from '#platform/ceder'
import { archivosNegocio } from './archivosNegocio'
import { bajarImagen } from './bajarImagen'

declare module '#registry' {
  interface Servicios {
    CopiasImagenes: CopiasImagenes
  }
}

const CARPETA = 'copias_imagenes'
/** The first time in a large shop takes several runs: the line is for selling, too. */
const POR_VEZ = 400
/** A dead address isn't asked all day long. */
const MS_POR_FALLIDA = 12 * 3_600_000
/** As many names as are made without a key having to wait. */
const POR_PORCION = 500

/**
 * Pictures that were taken elsewhere, as the cloud has them: without a line they are seen from here. They can be had again, so no
 * backup holds them.
 */
export class CopiasImagenes {
  /** Their files, by name. */
  private nombres: ReadonlySet<string> = new Set()
  /** Ends when it is known what is here. */
  carga = this.leer()
  /** What the file of each address is called: for all photos of a large shop that takes half a second. */
  readonly #nombreDe = new Map<string, string>()
  /** Addresses that led to no picture, and when: it may have been the cloud that had a bad hour. */
  readonly #fallidas = new Map<string, number>()
  #enMarcha: Promise<void> | undefined

  constructor() {
    makeAutoObservable<this, 'nombres'>(this, { nombres: observableRef, carga: false }, { autoBind: true })
  }

  private async leer() {
    const archivos = await archivosNegocio()
      .listar(CARPETA)
      .catch(() => [])
    runInAction(() => {
      this.nombres = new Set(archivos.map(({ nombre }) => nombre))
    })
  }

  /** Another business has come in: it has pictures of its own. */
  recargar() {
    this.nombres = new Set()
    this.carga = this.leer()
  }

  /** Where the program's files hold the picture of that address. */
  copiaDe(url: string): string | undefined {
    if (!this.nombres.size) return undefined
    const nombre = uuidDeNombre(url)
    return this.nombres.has(nombre) ? `${CARPETA}/${nombre}` : undefined
  }

  /** Fetches those that are missing of these addresses, and forgets what none of them means. */
  guardar(urls: readonly string[]): Promise<void> {
    this.#enMarcha ??= this.traer(urls).finally(() => {
      this.#enMarcha = undefined
    })
    return this.#enMarcha
  }

  private async traer(urls: readonly string[]) {
    const { carga } = this
    await carga
    const archivos = archivosNegocio()
    const pedidas = new Map<string, string>()
    for (const url of urls) {
      let nombre = this.#nombreDe.get(url)
      if (!nombre) {
        nombre = uuidDeNombre(url)
        this.#nombreDe.set(url, nombre)
        if (this.#nombreDe.size % POR_PORCION === 0) await ceder()
      }
      pedidas.set(nombre, url)
    }
    if (this.carga !== carga) return
    const sobran = [...this.nombres].filter(nombre => !pedidas.has(nombre))
    const faltan = [...pedidas].filter(
      ([nombre, url]) =>
        !this.nombres.has(nombre) && Date.now() - (this.#fallidas.get(url) ?? 0) >= MS_POR_FALLIDA,
    )
    for (const nombre of sobran) {
      this.anotar(nombre, false)
      await archivos.borrar(`${CARPETA}/${nombre}`)
    }
    for (const [nombre, url] of faltan.slice(0, POR_VEZ)) {
      const bytes = await bajarImagen(url)
      if (this.carga !== carga) return
      if (!bytes) {
        if (sinConexion()) return
        this.#fallidas.set(url, Date.now())
        continue
      }
      await archivos.guardar(`${CARPETA}/${nombre}`, bytes)
      this.anotar(nombre, true)
    }
  }

  private anotar(nombre: string, esta: boolean) {
    const nombres = new Set(this.nombres)
    if (esta) nombres.add(nombre)
    else nombres.delete(nombre)
    this.nombres = nombres
  }
}

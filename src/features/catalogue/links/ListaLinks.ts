import type { Articulo } from '#business/article/Articulo'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { ErrorRed } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, obtener } from '#registry'
import { limpiarUrlWeb } from '../editor/limpiarUrlWeb'

declare module '#registry' {
  interface Servicios {
    ListaLinks: ListaLinks
  }
}

export type EstadoLink = 'PENDIENTE' | 'OK' | 'ROTO' | 'NO_VERIFICABLE'

const COLUMNAS = {
  /** The address that was looked at: of another one nothing is known yet. */
  url: columna.texto(),
  estado: columna.opcion<EstadoLink>(['PENDIENTE', 'OK', 'ROTO', 'NO_VERIFICABLE']),
  detalle: columna.texto(),
  revisado: columna.fecha(),
  ultimoOk: columna.fecha(),
}

type Revision = RegistroDe<typeof COLUMNAS>

/** A product's web page, and how it answered this device. */
export interface LinkArticulo extends Omit<Revision, 'url'> {
  readonly articulo: Articulo
  readonly url: string
}

const noSeSabe = (detalle: string) => ({ estado: 'NO_VERIFICABLE' as const, detalle })

/** When a page last answered, whatever it said: then there is internet. */
let contestoMs = Number.NEGATIVE_INFINITY
const RECIENTE_MS = 600_000
const hayInternet = () =>
  buscarOpcional('MonitorConexion')?.enLinea === true || Date.now() - contestoMs < RECIENTE_MS

async function mirar(url: string): Promise<Pick<Revision, 'estado' | 'detalle'>> {
  try {
    const { estado } = await plataforma().http.pedir({
      metodo: 'GET',
      url,
      soloPublicas: true,
      sinCuerpo: true,
      encabezados: { 'user-agent': 'Mozilla/5.0 (compatible; Tiendora)' },
      limites: { conexion: 15_000, recepcion: 20_000 },
    })
    contestoMs = Date.now()
    if (estado < 400) return { estado: 'OK', detalle: '' }
    if (estado === 404 || estado === 410) return { estado: 'ROTO', detalle: 'La página ya no existe' }
    return noSeSabe(`La página no se deja revisar (${estado})`)
  } catch (error) {
    if (!(error instanceof ErrorRed)) throw error
    // Others are there: it isn't the line. A phone's browser is let into hardly any page, and doesn't learn why.
    if (error.falla === 'sin-red' && hayInternet() && !plataforma().sinRedLocal)
      return { estado: 'ROTO', detalle: 'Su sitio ya no existe, o está apagado' }
    return noSeSabe(error.message)
  }
}

/** The web pages of products, each as this device last found it. */
export class ListaLinks extends RegistrosEquipo<Revision> {
  constructor() {
    super({
      tipo: 'link_articulo',
      titulo: 'Enlace de artículo',
      nombre: ({ url }) => url,
      ...describir(COLUMNAS),
    })
  }

  /** Nothing for a product without a proper address. */
  deArticulo(articulo: Articulo): LinkArticulo | undefined {
    const url = limpiarUrlWeb(articulo.urlWeb ?? '')
    if (!url) return undefined
    const { idUuid } = articulo
    const revision = this.porUuid(idUuid)
    if (revision?.url === url) return { ...revision, url, articulo }
    return { idUuid, url, articulo, estado: 'PENDIENTE', detalle: '' }
  }

  get links(): readonly LinkArticulo[] {
    return buscar('ListaArticulos').todos.flatMap(articulo => this.deArticulo(articulo) ?? [])
  }

  /** Asks the page itself. Without a line nothing could be told. */
  async verificar({ articulo: { idUuid }, url, ultimoOk }: LinkArticulo): Promise<Revision> {
    const visto = await mirar(url)
    const revisado = new Date()
    const { estado } = visto
    return this.guardar({ idUuid, url, ...visto, revisado, ultimoOk: estado === 'OK' ? revisado : ultimoOk })
  }
}

export const obtenerListaLinks = (): ListaLinks => obtener('ListaLinks', () => new ListaLinks())

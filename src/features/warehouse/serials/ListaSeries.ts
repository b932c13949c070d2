import type { Articulo } from '#business/article/Articulo'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { nuevoUuid } from '#data/database/ids'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import { type EstadoSerie, type Serie, serieAFila, serieDesdeFila } from './Serie'

declare module '#registry' {
  interface Servicios {
    ListaSeries: ListaSeries
  }
}

interface DatosSeries {
  articulo: Articulo
  series: readonly string[]
  mesesGarantia: number
}

const clave = (idArticulo: string, serie: string) => `${idArticulo} ${serie.toUpperCase()}`

/** Every numbered unit: where it is, who bought it. */
export class ListaSeries extends RegistrosNube<Serie> {
  constructor() {
    super({
      tabla: 'series',
      tipo: 'serie',
      nombre: ({ serie }) => serie,
      leer: serieDesdeFila,
      escribir: serieAFila,
      claves: {
        serie: ({ idArticulo, serie }) => [clave(idArticulo, serie)],
        articulo: ({ idArticulo }) => [idArticulo],
        venta: ({ idVenta }) => (idVenta ? [idVenta] : []),
      },
    })
  }

  buscarSerie({ idUuid }: Articulo, serie: string): Serie | undefined {
    return this.por('serie', clave(idUuid, serie))[0]
  }

  deArticulo({ idUuid }: Articulo): Serie[] {
    return this.por('articulo', idUuid)
  }

  enAlmacen(articulo: Articulo): Serie[] {
    return this.deArticulo(articulo).filter(({ estado }) => estado === 'EN_STOCK')
  }

  /** A number that is there already isn't entered twice; the answer tells both kinds apart. */
  async altaSeries({ articulo, series, ...datos }: DatosSeries & Partial<Pick<Serie, 'idIngreso' | 'nota'>>) {
    await this.carga
    const repetidas = series.filter(serie => this.buscarSerie(articulo, serie))
    const agregadas = series.filter(serie => !repetidas.includes(serie))
    await this.guardarVarios(agregadas.map(serie => nueva(articulo, serie, datos)))
    return { agregadas, repetidas }
  }

  /** What changes when they come with a receipt. One that the supplier had taken back may come again. */
  recibir(articulo: Articulo, series: readonly string[], idIngreso: string): ParteOperacion[] {
    return series.flatMap(serie => {
      const actual = this.buscarSerie(articulo, serie) ?? nueva(articulo, serie, {})
      return this.cambio({ ...actual, ...EN_ALMACEN, idIngreso }) ?? []
    })
  }

  /**
   * Sold with that sale: from its day on the warranty runs, as long as was said when they came unless somebody says otherwise.
   * One that nobody had entered is entered now.
   */
  async vender({ articulo, series, mesesGarantia }: DatosSeries, venta: ResumenVenta): Promise<void> {
    await this.carga
    await this.guardarVarios(
      series.map(serie => {
        const actual = this.buscarSerie(articulo, serie) ?? nueva(articulo, serie, {})
        return {
          ...actual,
          estado: 'VENDIDA',
          idVenta: venta.idUuid,
          folioVenta: venta.folio,
          fechaVenta: venta.fechaDocumento ?? new Date(),
          mesesGarantia: mesesGarantia || actual.mesesGarantia,
        }
      }),
    )
  }

  /** What changes when these sales are taken back: they are on the shelf again. */
  async volverDe(idsVentas: readonly string[]): Promise<ParteOperacion> {
    await this.carga
    const vuelven = idsVentas.flatMap(id => this.por('venta', id))
    return unirPartes(vuelven.flatMap(serie => this.cambio({ ...serie, ...EN_ALMACEN }) ?? []))
  }

  /** What changes when they go back to the supplier. */
  devolver(articulo: Articulo, series: readonly string[], idDevolucion: string): ParteOperacion[] {
    return series.flatMap(serie => {
      const actual = this.buscarSerie(articulo, serie) ?? nueva(articulo, serie, {})
      return this.cambio({ ...actual, estado: 'DEVUELTA_PROVEEDOR', idDevolucion }) ?? []
    })
  }

  /** What changes when they didn't go back after all. */
  sinDevolucion(idDevolucion: string): ParteOperacion {
    const vuelven = this.todos.filter(serie => serie.idDevolucion === idDevolucion)
    return unirPartes(vuelven.flatMap(serie => this.cambio({ ...serie, ...EN_ALMACEN }) ?? []))
  }

  /** What changes when the receipt never was: those still here can be entered again. */
  sinIngreso(idIngreso: string): ParteOperacion {
    return this.baja(this.todos.filter(serie => serie.idIngreso === idIngreso && serie.estado === 'EN_STOCK'))
  }

  /** What is back on the shelf belongs to no sale and no return. */
  cambiarEstado(serie: Serie, estado: EstadoSerie): Promise<Serie> {
    return this.guardar({ ...serie, ...(estado === 'EN_STOCK' ? EN_ALMACEN : { estado }) }, serie)
  }
}

const EN_ALMACEN = {
  estado: 'EN_STOCK',
  idVenta: '',
  folioVenta: '',
  fechaVenta: undefined,
  idDevolucion: '',
} as const

const nueva = ({ idUuid }: Articulo, serie: string, datos: Partial<Serie>): Serie => ({
  idUuid: nuevoUuid(),
  idArticulo: idUuid,
  serie,
  ...EN_ALMACEN,
  idIngreso: '',
  mesesGarantia: 0,
  nota: '',
  ...datos,
})

/** Made when somebody first asks for a number. */
export const obtenerSeries = () => obtener('ListaSeries', () => new ListaSeries())

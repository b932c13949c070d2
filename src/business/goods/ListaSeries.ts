import type { Articulo } from '#business/article/Articulo'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { idSucursalActual, lugarDe } from '#data/settings/sucursalParaOperar'
import { buscarOpcional, obtener } from '#registry'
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

type ConUuid = Pick<Articulo, 'idUuid'>

interface Mudanza {
  /** UUID of what moves them, and of the branch where they are then, or from which they leave. */
  documento: string
  sucursal?: string
  estado: EstadoSerie
  /** What else is known of them by it. */
  datos?: Partial<Pick<Serie, 'idIngreso' | 'idDevolucion' | 'idVenta' | 'folioVenta' | 'fechaVenta'>>
}

/** Every numbered unit: where it is, who bought it. */
export class ListaSeries extends RegistrosNube<Serie> {
  constructor() {
    super({
      tabla: 'series',
      tipo: 'serie',
      titulo: 'Número de serie',
      nombre: ({ serie }) => serie,
      leer: serieDesdeFila,
      escribir: serieAFila,
      claves: {
        serie: ({ idArticulo, serie }) => [clave(idArticulo, serie)],
        articulo: ({ idArticulo }) => [idArticulo],
        venta: ({ idVenta }) => (idVenta ? [idVenta] : []),
        documento: ({ idIngreso, idDevolucion, idMovimiento }) => [
          ...new Set([idIngreso, idDevolucion, idMovimiento].filter(Boolean)),
        ],
      },
    })
  }

  buscarSerie({ idUuid }: ConUuid, serie: string): Serie | undefined {
    return this.por('serie', clave(idUuid, serie))[0]
  }

  deArticulo({ idUuid }: ConUuid): Serie[] {
    return this.por('articulo', idUuid)
  }

  enAlmacen(articulo: ConUuid): Serie[] {
    return this.deArticulo(articulo).filter(({ estado }) => estado === 'EN_STOCK')
  }

  /** Those that lie in a branch. */
  enSucursal(articulo: ConUuid, sucursal: string): Serie[] {
    const lista = buscarOpcional('ListaSucursales')
    const duena = (id: string) => lista?.duenaDe(id) ?? MATRIZ
    return this.enAlmacen(articulo).filter(({ idSucursal }) => duena(idSucursal) === duena(sucursal))
  }

  /** Which of these numbers belong to units that lie in another branch, as "SN1 (Norte)": mostly one was misread. */
  enOtraSucursal(articulo: ConUuid, series: readonly string[]): string[] {
    const aqui = this.enSucursal(articulo, idSucursalActual() ?? MATRIZ)
    return series.flatMap(serie => {
      const suya = this.buscarSerie(articulo, serie)
      const lejos = suya?.estado === 'EN_STOCK' && !aqui.includes(suya)
      return lejos ? `${suya.serie} (${lugarDe(suya.idSucursal) || 'otra sucursal'})` : []
    })
  }

  /**
   * A number that is there already isn't entered twice; the answer tells both kinds apart. What came with a receipt has no warranty
   * until somebody says here how long it runs.
   */
  async altaSeries({ articulo, series, ...datos }: DatosSeries & Partial<Pick<Serie, 'idIngreso' | 'nota'>>) {
    await this.carga
    const repetidas = series.filter(serie => this.buscarSerie(articulo, serie))
    const agregadas = series.filter(serie => !repetidas.includes(serie))
    const { mesesGarantia } = datos
    const enAlmacen = repetidas
      .map(serie => this.buscarSerie(articulo, serie)!)
      .filter(({ estado }) => estado === 'EN_STOCK')
    await this.guardarVarios([
      ...agregadas.map(serie => nueva(articulo, serie, datos)),
      // One that was sold keeps what its customer was promised.
      ...(mesesGarantia ? enAlmacen.map(serie => ({ ...serie, mesesGarantia })) : []),
    ])
    return { agregadas, repetidas }
  }

  /** What changes when a document moves them. One that nobody had entered is entered now, and one that had left may come again. */
  mover(
    articulo: string,
    series: readonly string[],
    { documento, sucursal, estado, datos }: Mudanza,
  ): ParteOperacion[] {
    const idUuid = articulo
    return series.flatMap(serie => {
      const actual = this.buscarSerie({ idUuid }, serie) ?? nueva({ idUuid }, serie, {})
      const lugar = { idMovimiento: documento, idSucursal: sucursal ?? actual.idSucursal }
      return (
        this.cambio({
          ...actual,
          ...(estado === 'EN_STOCK' ? EN_ALMACEN : { estado }),
          ...datos,
          ...lugar,
        }) ?? []
      )
    })
  }

  /** What changes when just these were found in a branch: others are gone. */
  dejarSolo(
    articulo: string,
    halladas: readonly string[],
    { documento, sucursal }: Required<Pick<Mudanza, 'documento' | 'sucursal'>>,
  ): ParteOperacion[] {
    const estaban = this.enSucursal({ idUuid: articulo }, sucursal).map(({ serie }) => serie)
    const faltan = estaban.filter(serie => !halladas.includes(serie))
    const nuevas = halladas.filter(serie => !estaban.includes(serie))
    return [
      ...this.mover(articulo, faltan, { documento, sucursal, estado: 'BAJA' }),
      ...this.mover(articulo, nuevas, { documento, sucursal, estado: 'EN_STOCK' }),
    ]
  }

  /**
   * What changes when that document never was. What left with it is on the shelf again, what came is gone, as long as it is still
   * here, and can be entered again; `salieronDe` tells of each product from which branch it went to another.
   */
  regresar(documento: string, salieronDe: ReadonlyMap<string, string> = new Map()): ParteOperacion {
    const suyas = this.por('documento', documento)
    const enAlmacen = suyas.filter(({ estado }) => estado === 'EN_STOCK')
    const llegaron = enAlmacen.filter(({ idArticulo }) => !salieronDe.has(idArticulo))
    const vuelven = suyas.filter(
      serie =>
        !llegaron.includes(serie) &&
        (serie.idMovimiento === documento || (!serie.idMovimiento && serie.idDevolucion === documento)),
    )
    return unirPartes([
      this.baja(llegaron),
      ...vuelven.flatMap(serie => {
        const idSucursal = salieronDe.get(serie.idArticulo) ?? serie.idSucursal
        return this.cambio({ ...serie, ...EN_ALMACEN, idSucursal, idMovimiento: '' }) ?? []
      }),
    ])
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
          idMovimiento: venta.idUuid,
          idVenta: venta.idUuid,
          folioVenta: venta.folio,
          fechaVenta: venta.fechaDocumento ?? new Date(),
          mesesGarantia: mesesGarantia || actual.mesesGarantia,
        }
      }),
    )
  }

  /** What changes when their sale is taken back: they are on the shelf again. */
  volver(series: readonly Serie[]): ParteOperacion {
    return unirPartes(series.flatMap(serie => this.cambio({ ...serie, ...EN_ALMACEN }) ?? []))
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

const nueva = ({ idUuid }: ConUuid, serie: string, datos: Partial<Serie>): Serie => ({
  idUuid: nuevoUuid(),
  idArticulo: idUuid,
  serie,
  ...EN_ALMACEN,
  idIngreso: '',
  // Whoever has it in hand stands there.
  idSucursal: idSucursalActual() ?? '',
  idMovimiento: '',
  mesesGarantia: 0,
  nota: '',
  ...datos,
})

/** Made when somebody first asks for a number. */
export const obtenerSeries = () => obtener('ListaSeries', () => new ListaSeries())

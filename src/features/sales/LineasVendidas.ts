import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { ArchivoDerivado } from '#data/database/ArchivoDerivado'
import { archivoLineas } from '#data/database/archivosBase'
import { fechaDeVenta, ventaDeRenglon } from '#data/database/indices'
import {
  leerFechaFlexible,
  leerJson,
  leerLista,
  leerObjeto,
  redondear2,
  textoONulo,
} from '#data/database/valores'
import type { FilaSql, Sentencia } from '#platform/BaseSqlite'
import { buscarOpcional, obtener } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { enSuOrden } from './filasVenta'
import { VENTAS_CAMBIADAS, ventasTocadas } from './IndiceVentas'
import { lineasDeVenta } from './lineasDeVenta'
import { resumenDesdeFilaVentas, unirConNube } from './resumenNube'
import { documentoDesdeFilaVentas, documentoDesdeVentaLocal } from './ventaGuardada'

declare module '#registry' {
  interface Servicios {
    LineasVendidas: LineasVendidas
  }
}

/** Local days, both counted. */
export interface DiasVendidos {
  readonly desde: Date
  readonly hasta: Date
}

export interface SumaVendida {
  /** What they are grouped by. */
  readonly clave: string
  readonly nombre: string
  readonly sku: string
  /** Sales, not lines. */
  readonly ventas: number
  readonly cantidad: number
  readonly pagado: number
  readonly iva: number
  readonly costo: number
  /** Paid without VAT for goods of which nobody knows what they had cost: all of it looks like profit. */
  readonly sinCosto: number
  readonly deLista: number
}

interface VendidoEnSucursal {
  readonly articulo: string
  /** Empty: the first one. */
  readonly sucursal: string
  readonly cantidad: number
}

export interface VendidoBajoCosto extends Pick<SumaVendida, 'clave' | 'nombre' | 'sku' | 'ventas'> {
  /** The day of the last such sale. */
  readonly ultimo: string
  readonly perdido: number
}

type Grupo = 'dia' | 'articulo' | 'vendedor' | 'promocion' | 'lote' | 'todo'

const GRUPOS: Readonly<Record<Grupo, string>> = {
  dia: 'dia',
  articulo: "iif(articulo = '', upper(nombre), articulo)",
  vendedor: 'vendedor',
  promocion: 'promocion',
  lote: 'lote',
  todo: "''",
}

interface Fila extends FilaSql {
  clave: string
  /** Only of a sale that was made here. */
  payloadJson: string | null
  nube: string | null
  detalle: string | null
}

const PROPIAS = `SELECT localId clave, createdAt fecha, localId, uuid, serverId, folio, tipoDocumento, estadoSync, createdAt, payloadJson,
    (SELECT json FROM sync_hecho WHERE tabla = 'ventas' AND id = localId) nube, NULL detalle
  FROM venta_local WHERE tipoDocumento = 'VENTA'`

const ajenas = (indice = '') => `SELECT id clave, ${fechaDeVenta} fecha, NULL payloadJson, json nube,
    (SELECT json_group_array(json) FROM sync_hecho
      WHERE tabla = 'venta_detalle' AND borradoEn IS NULL AND ${ventaDeRenglon} = +v.id) detalle
  FROM sync_hecho v ${indice} WHERE tabla = 'ventas' AND json_valid(json) AND id NOT IN (SELECT localId FROM venta_local)`

function documentoDe(fila: Fila): DetalleVenta | undefined {
  const deNube = leerObjeto(leerJson(fila.nube))
  if (fila.payloadJson !== null) {
    const suya = documentoDesdeVentaLocal(fila)
    return { ...suya, ...unirConNube(suya, fila.nube ? resumenDesdeFilaVentas(deNube) : undefined) }
  }
  if (deNube.borrado_en) return undefined
  const edicion = textoONulo(deNube.edicion)
  const renglones = leerLista(leerJson(fila.detalle))
    .map(linea => leerObjeto(leerJson(linea)))
    .filter(linea => textoONulo(linea.edicion) === edicion)
  const detalle = enSuOrden({ idUuid: fila.clave, edicion }, renglones)
  return documentoDesdeFilaVentas({ ...deNube, detalle })
}

/** Of a line: what its goods had cost, or what they cost today where nobody knew. */
const COSTO = 'coalesce(costo, round(cantidad * precio, 2))'

const COLUMNAS =
  'venta dia articulo nombre sku cantidad pagado iva costo deLista promocion lote vendedor sucursal'.split(
    ' ',
  )

function lineasDe(fila: Fila): unknown[][] {
  const venta = documentoDe(fila)
  const dia = fechaIso(venta?.fechaDocumento)
  if (!venta || !dia) return []
  const sucursal = venta.idSucursal ?? ''
  return lineasDeVenta(venta).map(linea => {
    const valores: Readonly<Record<string, unknown>> = { ...linea, venta: fila.clave, dia, sucursal }
    return COLUMNAS.map(columna => valores[columna] ?? null)
  })
}

const MES = new Intl.DateTimeFormat('es-MX', { month: 'long', year: 'numeric' })

/** All of them in two statements: thousands would keep the till waiting. */
const poner = (filas: readonly Fila[]): Sentencia[] => [
  {
    sql: 'DELETE FROM lineas WHERE venta IN (SELECT value FROM json_each(?))',
    args: [JSON.stringify(filas.map(({ clave }) => clave))],
  },
  {
    sql: `INSERT INTO lineas (${COLUMNAS}) SELECT ${COLUMNAS.map((_, n) => `value ->> ${n}`)} FROM json_each(?)`,
    args: [JSON.stringify(filas.flatMap(lineasDe))],
  },
]

/** Every line that was sold, here and at other tills: what all reports add up. */
export class LineasVendidas {
  private readonly archivo = new ArchivoDerivado<Fila, 'venta_local' | 'sync_hecho'>({
    nombre: 'los reportes de ventas',
    archivo: archivoLineas,
    version: 7,
    crear: [
      `CREATE TABLE lineas (venta TEXT NOT NULL, dia TEXT NOT NULL, articulo TEXT NOT NULL, nombre TEXT NOT NULL, sku TEXT NOT NULL,
        cantidad REAL NOT NULL, pagado REAL NOT NULL, iva REAL NOT NULL, costo REAL, deLista REAL NOT NULL,
        promocion TEXT NOT NULL, lote TEXT NOT NULL, vendedor TEXT NOT NULL,
        sucursal TEXT NOT NULL)`,
      'CREATE INDEX lineas_dia ON lineas (dia)',
      'CREATE INDEX lineas_venta ON lineas (venta)',
      'CREATE INDEX lineas_sin_costo ON lineas (dia) WHERE costo IS NULL',
    ],
    fuentes: {
      venta_local: { sql: PROPIAS, clave: 'localId', fecha: 'createdAt' },
      sync_hecho: {
        sql: ajenas(),
        clave: 'id',
        fecha: fechaDeVenta,
        sqlPorFecha: ajenas('INDEXED BY idx_sync_hecho_venta'),
      },
    },
    poner,
    antes: () => buscarOpcional('ListaArticulos')?.carga,
    tablas: VENTAS_CAMBIADAS,
    tocados: (tabla, cambios) => {
      if (tabla === 'venta_local') return [['venta_local', cambios.guardadas.map(fila => fila.localId)]]
      // Another till may have cancelled one of ours.
      const ventas = ventasTocadas(cambios)
      return [
        ['venta_local', ventas],
        ['sync_hecho', ventas],
      ]
    },
  })

  /**
   * What goods cost today of which nobody knew the cost when they were sold, by their UUID. Looked up each time: a cost that is
   * entered later holds for all reports of all tills.
   */
  private async costosDeHoy(dias: readonly string[]): Promise<string> {
    const articulos = buscarOpcional('ListaArticulos')
    await articulos?.carga
    const filas = await this.archivo.leer<{ articulo: string }>(
      `SELECT DISTINCT articulo FROM lineas WHERE costo IS NULL AND articulo <> '' AND dia BETWEEN ? AND ?`,
      dias,
    )
    const costos = filas.map(({ articulo }) => [
      articulo,
      articulos?.porUuid(articulo)?.precioCompra || undefined,
    ])
    return JSON.stringify(Object.fromEntries(costos))
  }

  /** The largest amount first. */
  async sumar({ desde, hasta }: DiasVendidos, por: Grupo, vendedor?: string): Promise<SumaVendida[]> {
    await this.lleno(desde)
    const dias = [fechaIso(desde), fechaIso(hasta)]
    const deQuien = vendedor === undefined ? '' : 'AND vendedor = ?'
    const filas = await this.archivo.leer<FilaSql & SumaVendida>(
      // Joined before they are grouped: only so SQLite makes an index of the prices, and doesn't read all of them for each line.
      `WITH hoy AS MATERIALIZED (SELECT key de, value precio FROM json_each(?)),
       vendidas AS MATERIALIZED (SELECT lineas.*, precio FROM lineas LEFT JOIN hoy ON costo IS NULL AND de = articulo
         WHERE dia BETWEEN ? AND ? ${deQuien})
       SELECT ${GRUPOS[por]} clave, max(nombre) nombre, max(sku) sku, count(DISTINCT venta) ventas, sum(cantidad) cantidad,
         sum(pagado) pagado, sum(iva) iva, coalesce(sum(${COSTO}), 0) costo, sum(iif(${COSTO} IS NULL, pagado - iva, 0)) sinCosto,
         sum(deLista) deLista
       FROM vendidas GROUP BY 1 ORDER BY sum(pagado) DESC`,
      [await this.costosDeHoy(dias), ...dias, ...(vendedor === undefined ? [] : [vendedor])],
    )
    return filas.map(fila => ({
      ...fila,
      pagado: redondear2(fila.pagado),
      iva: redondear2(fila.iva),
      costo: redondear2(fila.costo),
      sinCosto: redondear2(fila.sinCosto),
      deLista: redondear2(fila.deLista),
    }))
  }

  /** All of these days together. */
  async total(dias: DiasVendidos, vendedor?: string): Promise<SumaVendida> {
    const [total] = await this.sumar(dias, 'todo', vendedor)
    return total ?? NADA
  }

  /** The day on which each product was last sold, by its UUID. */
  async ultimasVentas(): Promise<ReadonlyMap<string, string>> {
    await this.lleno()
    const filas = await this.archivo.leer<{ articulo: string; dia: string }>(
      "SELECT articulo, max(dia) dia FROM lineas WHERE articulo <> '' GROUP BY articulo",
    )
    return new Map(filas.map(({ articulo, dia }) => [articulo, dia]))
  }

  /** How many of each product each branch sold; a free line is no product. */
  async porSucursal({ desde, hasta }: DiasVendidos): Promise<readonly VendidoEnSucursal[]> {
    await this.lleno(desde)
    return this.archivo.leer<FilaSql & VendidoEnSucursal>(
      `SELECT articulo, sucursal, sum(cantidad) cantidad FROM lineas
       WHERE dia BETWEEN ? AND ? AND articulo <> '' GROUP BY articulo, sucursal`,
      [fechaIso(desde), fechaIso(hasta)],
    )
  }

  /** What went for less than it had cost, without VAT; the largest loss first. */
  async bajoCosto({ desde, hasta }: DiasVendidos): Promise<readonly VendidoBajoCosto[]> {
    await this.lleno(desde)
    return this.archivo.leer<FilaSql & VendidoBajoCosto>(
      `SELECT ${GRUPOS.articulo} clave, max(nombre) nombre, max(sku) sku, count(DISTINCT venta) ventas, max(dia) ultimo,
         round(sum(costo - pagado + iva), 2) perdido
       FROM lineas WHERE dia BETWEEN ? AND ? AND cantidad > 0 AND costo > pagado - iva + 0.009 GROUP BY 1 ORDER BY perdido DESC`,
      [fechaIso(desde), fechaIso(hasta)],
    )
  }

  /** Ends when it holds all sales that there are, or all since a day: half of them would look like a bad month. */
  lleno(desde?: Date): Promise<void> {
    // Other tills tell the time in UTC, where a day may begin on the one before.
    return this.archivo.lleno(
      desde && fechaIso(new Date(desde.getFullYear(), desde.getMonth(), desde.getDate() - 1)),
    )
  }

  /** For whoever waits while sales are read for the first time; nothing where all since a day are there. */
  avisoLectura(desde?: Date): string | undefined {
    const leido = leerFechaFlexible(this.archivo.leidoDesde)
    if (!leido || (desde && leido < desde)) return undefined
    return `Leyendo tus ventas por primera vez: va en ${MES.format(leido)}. Puedes seguir vendiendo.`
  }

  alCerrar() {
    this.archivo.alCerrar()
  }
}

const NADA: SumaVendida = {
  clave: '',
  nombre: '',
  sku: '',
  ventas: 0,
  cantidad: 0,
  pagado: 0,
  iva: 0,
  costo: 0,
  sinCosto: 0,
  deLista: 0,
}

/** Profit without VAT. */
export const utilidadDe = ({ pagado, iva, costo }: Pick<SumaVendida, 'pagado' | 'iva' | 'costo'>): number =>
  redondear2(pagado - iva - costo)

export const obtenerLineasVendidas = (): LineasVendidas =>
  obtener('LineasVendidas', () => new LineasVendidas())

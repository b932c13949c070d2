import { sinCosto } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { devueltoEnDias } from '#business/document/conVentas'
import { type DetalleVenta, estaTimbrada } from '#business/document/DocumentoVenta'
import type { ComponenteKit } from '#business/document/LineaDocumento'
import type { RenglonDevuelto } from '#business/document/RenglonVendido'
import { ArchivoDerivado } from '#data/database/ArchivoDerivado'
import { archivoLineas } from '#data/database/archivosBase'
import { enMapa } from '#data/database/enMapa'
import { fechaDeVenta, ventaDeRenglon } from '#data/database/indices'
import { sumarDias } from '#data/database/tiempo'
import {
  leerCantidad,
  leerFechaFlexible,
  leerJson,
  leerLista,
  leerObjeto,
  leerRealFlexible,
  redondear2,
  redondear6,
  textoONulo,
} from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional, obtener } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { costosCorregidos } from './costosCorregidos'
import { depositosDevueltos } from './depositosDevueltos'
import { enSuOrden } from './filasVenta'
import { VENTAS_CAMBIADAS, ventasTocadas } from './IndiceVentas'
import { lineasDeVenta } from './lineasDeVenta'
import { resumenDesdeFilaVentas, unirConNube } from './resumenNube'
import {
  CON_PERDIDA,
  type Cuales,
  type Devuelto,
  type DiasVendidos,
  type Grupo,
  importesDevueltos,
  MAL_COSTEADA,
  ponerLineas,
  sumarLineas,
  TABLAS,
  vendidosSinCosto,
} from './tablasVendidas'
import { vendidoAparte } from './vendidoAparte'
import { documentoDesdeFilaVentas, documentoDesdeVentaLocal } from './ventaGuardada'

export type { DiasVendidos }

declare module '#registry' {
  interface Servicios {
    LineasVendidas: LineasVendidas
  }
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

type ImportesVenta = Pick<SumaVendida, 'pagado' | 'costo'>

interface VendidoPorCampana {
  /** UUID. */
  readonly campana: string
  readonly ventas: number
  readonly vendido: number
  readonly descuento: number
}

interface VendidoEnSucursal {
  readonly articulo: string
  /** Empty: the first one. */
  readonly sucursal: string
  readonly cantidad: number
}

export interface VendidoDeLote {
  /** UUID of its sale, if it is one. */
  readonly venta?: string
  readonly lote: string
  readonly cantidad: number
  readonly pagado: number
}

export interface VendidoBajoCosto extends Pick<SumaVendida, 'clave' | 'nombre' | 'sku' | 'ventas'> {
  /** The day of the last such sale. */
  readonly ultimo: string
  readonly perdido: number
}

interface Fila extends FilaSql {
  clave: string
  /** Only of a sale that was made here. */
  payloadJson: string | null
  nube: string | null
  detalle: string | null
  /** The old parts that belong to it. */
  cascos: string | null
  /** What went out in its kits; its lines don't tell. */
  kits: string | null
}

const cascosDe = (venta: string) => `(SELECT json_group_array(json) FROM sync_hecho
    WHERE tabla = 'movimientos_cascos' AND borradoEn IS NULL AND ${ventaDeRenglon} = +${venta}) cascos`

const PROPIAS = `SELECT localId clave, createdAt fecha, localId, uuid, serverId, folio, tipoDocumento, estadoSync, createdAt, payloadJson,
    (SELECT json FROM sync_hecho WHERE tabla = 'ventas' AND id = localId) nube, NULL detalle, NULL kits,
    ${cascosDe('localId')}
  FROM venta_local WHERE tipoDocumento = 'VENTA'`

const ajenas = (indice = '') => `SELECT id clave, ${fechaDeVenta} fecha, NULL payloadJson, json nube,
    (SELECT json_group_array(json) FROM sync_hecho
      WHERE tabla = 'venta_detalle' AND borradoEn IS NULL AND ${ventaDeRenglon} = +v.id) detalle,
    (SELECT json_group_array(json) FROM sync_hecho
      WHERE tabla = 'movimientos_inventario' AND ${ventaDeRenglon} IS NOT NULL AND ${ventaDeRenglon} = +v.id) kits,
    ${cascosDe('v.id')}
  FROM sync_hecho v ${indice} WHERE tabla = 'ventas' AND json_valid(json) AND id NOT IN (SELECT localId FROM venta_local)`

const parteDeKit = (parte: Readonly<Record<string, unknown>>): ComponenteKit => ({
  nombre: '',
  sku: '',
  cantidad: -leerCantidad(parte.de_kit),
  idLote: textoONulo(parte.id_lote),
  costo: leerRealFlexible(parte.costo_unitario),
  parteDelPrecio: leerCantidad(parte.parte_precio),
})

/** What stands on its row of the cloud holds for the invoice that it was written for, as long as that counts. */
function conSuFactura(
  venta: DetalleVenta,
  { iva_en_factura }: Readonly<Record<string, unknown>>,
): DetalleVenta {
  const { uuid, parte } = leerObjeto(iva_en_factura)
  const vale = venta.ivaPorcentaje <= 0 && estaTimbrada(venta) && uuid === venta.uuidCfdi
  return vale ? { ...venta, parteConIva: leerCantidad(parte) } : venta
}

function documentoDe(fila: Fila): DetalleVenta | undefined {
  const deNube = leerObjeto(leerJson(fila.nube))
  if (fila.payloadJson !== null) {
    const suya = documentoDesdeVentaLocal(fila)
    const unida = { ...suya, ...unirConNube(suya, fila.nube ? resumenDesdeFilaVentas(deNube) : undefined) }
    return conSuFactura(unida, deNube)
  }
  if (deNube.borrado_en) return undefined
  const edicion = textoONulo(deNube.edicion)
  const renglones = leerLista(leerJson(fila.detalle))
    .map(linea => leerObjeto(leerJson(linea)))
    .filter(linea => textoONulo(linea.edicion) === edicion)
  const detalle = enSuOrden({ idUuid: fila.clave, edicion }, renglones)
  const venta = conSuFactura(documentoDesdeFilaVentas({ ...deNube, detalle }), deNube)
  const partes = leerLista(leerJson(fila.kits))
    .map(parte => leerObjeto(leerJson(parte)))
    .filter(parte => parte.parte_precio != null && textoONulo(parte.edicion) === edicion)
  if (!partes.length) return venta
  const items = venta.items.map((linea, i) => {
    const suyas = partes.filter(({ linea_kit }) => linea_kit === i)
    return suyas.length ? { ...linea, componentesKit: suyas.map(parteDeKit) } : linea
  })
  return { ...venta, items }
}

/** Nothing of what doesn't count as sold. */
function lineasDe(fila: Fila) {
  const venta = documentoDe(fila)
  if (!venta?.fechaDocumento) return []
  const sucursal = venta.idSucursal ?? ''
  const dia = fechaIso(venta.fechaDocumento)
  const cascos = leerLista(leerJson(fila.cascos)).map(casco => leerObjeto(leerJson(casco)))
  return [...lineasDeVenta(venta), ...depositosDevueltos(venta, cascos)].map(linea => ({
    ...linea,
    // What others were joined into is no sale more.
    piezas: linea.piezas ?? linea.cantidad,
    propia: linea.dia === dia && !venta.unionDe ? 1 : 0,
    // What the catalogue doesn't know is one product where it has one name.
    clave: linea.articulo || linea.nombre.toUpperCase(),
    venta: fila.clave,
    sucursal,
  }))
}

/** What was sold of a product that was joined to another one since is that one's. */
const ahora = (articulo: string) => obtenerUniones().quedaDe(articulo)

/** Empty is the latest: it was sold in these days. */
const laMasReciente = (una: string | undefined, otra: string | undefined) => {
  if (una === undefined || otra === undefined) return una ?? otra
  return una && otra && (una > otra ? una : otra)
}

/** Products that were joined to another one since have its department. */
const conUnidos = (departamentos: ReadonlyMap<string, string>) =>
  new Map([
    ...departamentos,
    ...obtenerUniones().todos.flatMap(({ idUuid }) => {
      const suyo = departamentos.get(ahora(idUuid))
      return suyo ? [[idUuid, suyo] as const] : []
    }),
  ])

/** By what it is added up with what was sold. Of a batch its pieces count, as there. */
function agrupada(renglon: RenglonDevuelto, por: Grupo, { departamentos }: Cuales): Devuelto[] {
  const { articulo, nombre, lote, dia, vendedor, piezas } = renglon
  if (por === 'lote') return lote ? [[lote, ...importesDevueltos({ ...renglon, cantidad: piezas ?? 0 })]] : []
  const departamento = departamentos?.get(articulo) ?? ''
  const claves = { dia, vendedor, departamento, todo: '', articulo: articulo || nombre.toUpperCase() }
  return [[claves[por], ...importesDevueltos(renglon)]]
}

const DESDE_SIEMPRE = new Date(2000, 0, 1)

const MES = new Intl.DateTimeFormat('es-MX', { month: 'long', year: 'numeric' })

/** Every line that was sold, here and at other tills: what all reports add up. */
export class LineasVendidas {
  private readonly archivo = new ArchivoDerivado<Fila, 'venta_local' | 'sync_hecho'>({
    nombre: 'los reportes de ventas',
    archivo: archivoLineas,
    version: 18,
    crear: TABLAS,
    fuentes: {
      venta_local: { sql: PROPIAS, clave: 'localId', fecha: 'createdAt' },
      sync_hecho: {
        sql: ajenas(),
        clave: 'id',
        fecha: fechaDeVenta,
        sqlPorFecha: ajenas('INDEXED BY idx_sync_hecho_venta'),
      },
    },
    poner: filas =>
      ponerLineas(
        filas.map(({ clave }) => clave),
        filas.flatMap(lineasDe),
      ),
    // Losses and payments move to another day with it: sales that stayed would tear a day apart.
    segun: () => new Intl.DateTimeFormat().resolvedOptions().timeZone,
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
   * What goods cost today of which nobody knew the cost when they were sold. Looked up each time: a cost that is entered
   * later holds for all reports of all tills.
   */
  private async costosDeHoy(dias: DiasVendidos): Promise<Record<string, number>> {
    const articulos = buscarOpcional('ListaArticulos')
    await articulos?.carga
    const { sql, args } = vendidosSinCosto(dias)
    const filas = await this.archivo.leer<{ n: number; articulo: string }>(sql, args)
    return Object.fromEntries(
      filas.flatMap(({ n, articulo }) => {
        const suyo = articulos?.porUuid(ahora(articulo))
        // A service has none to enter: it costs nothing.
        return suyo && !sinCosto(suyo) ? [[n, suyo.precioCompra]] : []
      }),
    )
  }

  /** Products that were joined to another one, and that one, by the numbers that they have here. */
  private async unidos(): Promise<Record<string, number>> {
    const { todos } = obtenerUniones()
    if (!todos.length) return {}
    const uuids = new Set(todos.flatMap(({ idUuid }) => [idUuid, ahora(idUuid)]))
    const filas = await this.archivo.leer<{ n: number; clave: string }>(
      'SELECT n, clave FROM vendidos WHERE clave IN (SELECT value FROM json_each(?))',
      [JSON.stringify([...uuids])],
    )
    // One that stayed may never have been sold: then one of the others stands for all.
    const quedan = new Map(filas.map(({ n, clave }) => [ahora(clave), n]))
    return Object.fromEntries(
      filas.flatMap(({ n, clave }) => {
        const queda = quedan.get(ahora(clave))!
        return queda === n ? [] : [[n, queda]]
      }),
    )
  }

  /**
   * As the sales history tells it: what came back later stays in it. The largest amount first, unless `primeros` asks otherwise.
   * What belongs to no batch is in none of theirs.
   */
  sumar(dias: DiasVendidos, por: Grupo, cuales: Cuales = {}): Promise<SumaVendida[]> {
    return this.sumas(dias, por, cuales, [])
  }

  /** What was sold, less what came back in these days: that wasn't earned, and nobody need buy it again. */
  async sumarNeto(dias: DiasVendidos, por: Grupo, cuales: Cuales = {}): Promise<SumaVendida[]> {
    const { vendedor, departamentos, departamento } = cuales
    const devuelto = (await devueltoEnDias(dias))
      .filter(renglon => vendedor === undefined || renglon.vendedor === vendedor)
      .filter(
        ({ articulo }) => departamento === undefined || (departamentos?.get(articulo) ?? '') === departamento,
      )
    return this.sumas(
      dias,
      por,
      cuales,
      devuelto.flatMap(renglon => agrupada(renglon, por, cuales)),
    )
  }

  private async sumas(
    dias: DiasVendidos,
    por: Grupo,
    { departamentos, ...cuales }: Cuales,
    devuelto: readonly Devuelto[],
  ): Promise<SumaVendida[]> {
    await Promise.all([this.lleno(dias.desde), obtenerUniones().carga])
    const [hoy, corregidos] = [await this.costosDeHoy(dias), await costosCorregidos(dias)]
    const unidos = por === 'articulo' ? await this.unidos() : undefined
    const { sql, args } = sumarLineas({
      ...cuales,
      dias,
      por,
      hoy,
      corregidos,
      unidos,
      devuelto,
      departamentos: departamentos && conUnidos(departamentos),
    })
    const filas = await this.archivo.leer<FilaSql & SumaVendida>(sql, args)
    return filas.map(fila => ({
      ...fila,
      clave: por === 'articulo' ? ahora(fila.clave) : fila.clave,
      cantidad: redondear6(fila.cantidad),
      pagado: redondear2(fila.pagado),
      iva: redondear2(fila.iva),
      costo: redondear2(fila.costo),
      sinCosto: redondear2(fila.sinCosto),
      deLista: redondear2(fila.deLista),
    }))
  }

  /** All of these days together. */
  async total(dias: DiasVendidos, vendedor?: string): Promise<SumaVendida> {
    const [total] = await this.sumar(dias, 'todo', { vendedor })
    return total ?? NADA
  }

  /** When each product (UUID) last went to a customer, also in a kit, on a tape or in an exchange; empty where that was in these days. */
  async ultimasVentas({ desde, hasta }: DiasVendidos): Promise<ReadonlyMap<string, string>> {
    await Promise.all([this.lleno(), obtenerUniones().carga])
    const dias = [fechaIso(desde), fechaIso(hasta)]
    const ultimas = await enMapa<string>(
      (...consulta) => this.archivo.leer(...consulta),
      // Looked up once for each product: without a limit it would be once for each place that names it.
      `SELECT clave, CASE WHEN ultima < ? THEN ultima
         WHEN ultima <= ? OR EXISTS (SELECT 1 FROM lineas WHERE vendido = n AND dia BETWEEN ? AND ?) THEN '' ELSE ultima END valor
       FROM (SELECT n, articulo clave, (SELECT max(dia) FROM lineas WHERE vendido = n) ultima
         FROM vendidos WHERE articulo <> '' LIMIT -1)`,
      [...dias, ...dias],
    )
    const siempre = { desde: DESDE_SIEMPRE, hasta }
    const cambiados = (await devueltoEnDias(siempre)).filter(({ cantidad }) => cantidad > 0)
    for (const { articulo, ultimo } of [
      ...(await vendidoAparte(siempre)),
      ...cambiados.map(({ articulo, dia }) => ({ articulo, ultimo: dia })),
    ])
      ultimas.set(articulo, laMasReciente(ultimas.get(articulo), ultimo < dias[0]! ? ultimo : '')!)
    for (const { idUuid } of obtenerUniones().todos) {
      const queda = ahora(idUuid)
      const reciente = laMasReciente(ultimas.get(idUuid), ultimas.get(queda))
      if (reciente !== undefined) ultimas.set(queda, reciente)
    }
    return ultimas
  }

  /** What each campaign sold and took off its prices, less what came back of it. */
  async porCampana(dias: DiasVendidos): Promise<VendidoPorCampana[]> {
    await this.lleno(dias.desde)
    const vendidas = await this.archivo.leer<FilaSql & VendidoPorCampana>(
      `SELECT promocion campana, count(DISTINCT venta) ventas, sum(pagado) vendido, sum(rebajado) descuento
       FROM lineas WHERE promocion > '' AND +dia BETWEEN ? AND ? GROUP BY 1`,
      [fechaIso(dias.desde), fechaIso(dias.hasta)],
    )
    const devuelto = await devueltoEnDias(dias)
    return vendidas.map(({ campana, ventas, ...una }) => {
      const suyos = devuelto.filter(({ promocion }) => promocion === campana)
      const [vendido, descuento] = suyos.reduce(
        ([pagado, rebajado], suyo) => [pagado + suyo.pagado, rebajado + suyo.rebajado],
        [una.vendido, una.descuento],
      )
      return { campana, ventas, vendido: redondear2(vendido), descuento: redondear2(descuento) }
    })
  }

  /**
   * How many of each product each branch sold, also in kits and on tapes, and didn't get back, in one or several rows; a free line is no
   * product.
   */
  async porSucursal({ desde, hasta }: DiasVendidos): Promise<readonly VendidoEnSucursal[]> {
    await Promise.all([this.lleno(desde), obtenerUniones().carga])
    const filas = await this.archivo.leer<FilaSql & VendidoEnSucursal>(
      `SELECT articulo, sucursal, sum(cantidad) cantidad FROM lineas JOIN vendidos ON n = vendido
       WHERE dia BETWEEN ? AND ? AND articulo <> '' GROUP BY vendido, sucursal`,
      [fechaIso(desde), fechaIso(hasta)],
    )
    const devuelto = (await devueltoEnDias({ desde, hasta })).filter(({ articulo }) => articulo)
    const aparte = await vendidoAparte({ desde, hasta })
    return [...filas, ...aparte, ...devuelto].map(({ articulo, sucursal, cantidad }) => ({
      articulo: ahora(articulo),
      sucursal,
      cantidad,
    }))
  }

  /** By sale (UUID), how much of each peso paid is VAT. Only of those that have been read. */
  async parteDeIva(ventas: readonly string[]): Promise<Map<string, number>> {
    const filas = await this.archivo.leer<{ venta: string; parte: number }>(
      `SELECT venta, sum(iva) / sum(pagado) parte FROM lineas WHERE venta IN (SELECT value FROM json_each(?))
       GROUP BY venta HAVING sum(pagado) > 0.009`,
      [JSON.stringify(ventas)],
    )
    return new Map(filas.map(({ venta, parte }) => [venta, parte]))
  }

  /** By sale (UUID), what it was paid and what its goods had cost, or cost today where nobody knew. */
  async importesDe(ventas: readonly string[]): Promise<ReadonlyMap<string, ImportesVenta>> {
    await this.lleno()
    const hoy = await this.costosDeHoy({ desde: new Date(2000, 0, 1), hasta: new Date() })
    const filas = await this.archivo.leer<FilaSql & ImportesVenta & { venta: string }>(
      `WITH hoy (n, cuesta) AS MATERIALIZED (SELECT CAST(key AS INTEGER), value FROM json_each(?))
       SELECT venta, sum(pagado) pagado, sum(coalesce(costo, cantidad * cuesta, 0)) costo
       FROM lineas LEFT JOIN hoy ON n = vendido WHERE venta IN (SELECT value FROM json_each(?)) GROUP BY venta`,
      [JSON.stringify(hoy), JSON.stringify(ventas)],
    )
    return new Map(filas.map(({ venta, ...importes }) => [venta, importes]))
  }

  /** Each line that was sold out of one of these batches (UUID). */
  async deLotes(lotes: readonly string[], hasta?: Date): Promise<readonly VendidoDeLote[]> {
    await this.lleno()
    return this.archivo.leer<FilaSql & VendidoDeLote>(
      `SELECT venta, lote, piezas cantidad, pagado FROM lineas
       WHERE lote > '' AND lote IN (SELECT value FROM json_each(?)) AND dia <= ?`,
      [JSON.stringify(lotes), hasta ? fechaIso(hasta) : '9999'],
    )
  }

  /** What went for less than it had cost, without VAT; the largest loss first. */
  async bajoCosto({ desde, hasta }: DiasVendidos): Promise<readonly VendidoBajoCosto[]> {
    await this.lleno(desde)
    return this.archivo.leer<FilaSql & VendidoBajoCosto>(
      `SELECT clave, nombre, sku, count(DISTINCT venta) ventas, max(dia) ultimo, round(sum(costo - pagado + iva), 2) perdido
       FROM lineas JOIN vendidos ON n = vendido WHERE dia BETWEEN ? AND ? AND ${CON_PERDIDA}
         AND NOT EXISTS (SELECT 1 FROM json_each(?) mal WHERE mal.value ->> 'articulo' = clave AND ${MAL_COSTEADA})
       GROUP BY n ORDER BY perdido DESC`,
      [fechaIso(desde), fechaIso(hasta), JSON.stringify(await costosCorregidos({ desde, hasta }))],
    )
  }

  /** Ends when it holds all sales that there are, or all since a day: half of them would look like a bad month. */
  lleno(desde?: Date): Promise<void> {
    // Other tills tell the time in UTC, where a day may begin on the one before.
    return this.archivo.lleno(desde && fechaIso(sumarDias(desde, -1)))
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

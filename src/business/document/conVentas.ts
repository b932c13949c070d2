import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import type { AccionAviso } from '#ui/dialogs/avisos'
import type { FiltroLista } from '#ui/lists/ListaFiltrada'
import type { DetalleVenta, ResumenVenta } from './DocumentoVenta'
import type { EncargoVenta } from './EncargoVenta'
import type { RenglonDevuelto } from './RenglonVendido'

/** What becomes of a sale: without `antes` it is new, without `ahora` it is cancelled. */
export interface CambioVenta {
  readonly antes?: DetalleVenta
  readonly ahora?: DetalleVenta
}

/** Both counted. */
interface DiasLocales {
  readonly desde: Date
  readonly hasta: Date
}

/** What was put aside for a customer, until he gets it: it counts as stock, and isn't for sale. */
export interface Reserva {
  readonly idUuid: string
  /** Where it lies; the first branch where it names none. */
  readonly sucursal: string
  /** UUIDs of the products and their sizes; both empty for what isn't goods. */
  readonly lineas: readonly {
    readonly articulo: string
    readonly variante: string
    readonly cantidad: number
  }[]
  /** The customer's name. */
  readonly para: () => string
}

type Cosas = readonly { readonly cantidad: number; readonly nombre: string }[]

/** What came back of a sale, and what was given for it. */
export interface RegresoVenta {
  readonly idUuid: string
  readonly folio: string
  readonly fecha?: Date
  readonly entro: Cosas
  readonly salio: Cosas
  /** What the customer paid for it; below 0, what he got back. */
  readonly diferencia: number
  /** How much of that his card is to get. */
  readonly aTarjeta: number
}

/** Something that hangs on sales. Its area hands it in, see `app/conVentas.ts`: the till needn't know of it. */
export interface ConVenta {
  /** Why the sale can't change like that, in words. */
  readonly falla?: (cambio: CambioVenta) => Promise<string | undefined> | string | undefined
  /** Why it can't become one with other sales, in words. */
  readonly fallaAlUnir?: (venta: DetalleVenta) => Promise<string | undefined>
  /** What has to know that these are one document now: saved with that. */
  readonly alUnir?: (
    documentos: readonly DetalleVenta[],
    unida: DetalleVenta,
  ) => Promise<ParteOperacion | undefined>
  /** What of it went back or was paid back since, in words: an invoice would tell of it all the same. */
  readonly alFacturar?: (venta: DetalleVenta) => Promise<string | undefined>
  /** What of it came back since, for whoever looks at the sale. */
  readonly regresos?: (venta: DetalleVenta) => Promise<readonly RegresoVenta[]>
  /** What came back of sales in these local days, and what was given for it: their own lines still tell of it as sold. */
  readonly devuelto?: (dias: DiasLocales) => Promise<readonly RenglonDevuelto[]>
  /** Why the record that ends with a sale can't be charged, right before anybody pays. `pedido`: see `textoPedido`. */
  readonly fallaAlCobrar?: (encargo: EncargoVenta, pedido: string) => Promise<string | undefined>
  /** What becomes of that record, for whoever is asked how its customer pays. */
  readonly alPagar?: (encargo: EncargoVenta) => string | undefined
  /** What is spoken for, once that was read. */
  readonly reservas?: { readonly cargar: () => Promise<unknown>; readonly todas: () => readonly Reserva[] }
  /** What is saved with it, all together or not at all. What it needs it reads; a new sale waits for nothing else. */
  readonly parte?: (
    cambio: CambioVenta,
  ) => Promise<Partial<ParteOperacion> | undefined> | Partial<ParteOperacion> | undefined
  /** What there is to ask or to tell once a sale, or a changed one, is saved. */
  readonly despues?: (cambio: CambioVenta) => unknown
  /** A quote was saved of what such a record brought to the till. */
  readonly alCotizar?: (cotizacion: DetalleVenta) => unknown
  /** The way back to the record that brought it to the till, for whoever has more to do there. */
  readonly volver?: (documento: DetalleVenta) => AccionAviso | undefined
  /** A code that is no product's but such a record's: scanned at the till it is charged there. */
  readonly codigo?: {
    readonly es: (texto: string) => boolean
    readonly cobrar: (texto: string) => Promise<void>
  }
  /** By what the sales history is filtered. */
  readonly filtros?: readonly FiltroLista<ResumenVenta>[]
}

let todos: readonly ConVenta[] = []

export const fijarConVentas = (conVentas: readonly ConVenta[]): void => {
  todos = conVentas
}

export async function fallaConVenta(cambio: CambioVenta): Promise<string | undefined> {
  for (const { falla } of todos) {
    const porque = await falla?.(cambio)
    if (porque) return porque
  }
  return undefined
}

export async function fallaAlUnirVentas(ventas: readonly DetalleVenta[]): Promise<string | undefined> {
  const fallas = await Promise.all(
    ventas.flatMap(venta => todos.map(({ fallaAlUnir }) => fallaAlUnir?.(venta))),
  )
  return fallas.find(falla => falla)
}

export async function partesAlUnir(
  documentos: readonly DetalleVenta[],
  unida: DetalleVenta,
): Promise<ParteOperacion> {
  const partes = await Promise.all(todos.map(({ alUnir }) => alUnir?.(documentos, unida)))
  return unirPartes(partes.flatMap(parte => parte ?? []))
}

export async function devueltoDeVenta(venta: DetalleVenta): Promise<string[]> {
  const textos = await Promise.all(todos.map(({ alFacturar }) => alFacturar?.(venta)))
  return textos.flatMap(texto => texto || [])
}

export async function regresosDeVenta(venta: DetalleVenta): Promise<RegresoVenta[]> {
  const partes = await Promise.all(todos.map(({ regresos }) => regresos?.(venta)))
  return partes.flatMap(parte => parte ?? [])
}

export async function devueltoEnDias(dias: DiasLocales): Promise<RenglonDevuelto[]> {
  const partes = await Promise.all(todos.map(({ devuelto }) => devuelto?.(dias)))
  return partes.flatMap(parte => parte ?? [])
}

/** Charges the record that was scanned; nothing where it is the code of none. */
export const cobrarCodigo = (texto: string): Promise<void> | undefined =>
  todos.find(({ codigo }) => codigo?.es(texto))?.codigo?.cobrar(texto)

/** Tells whether the lines with which a record was brought to the till are still the same. */
export const textoPedido = (lineas: readonly object[]): string => JSON.stringify(lineas)

export async function fallaAlCobrar(encargo: EncargoVenta, pedido: string): Promise<string | undefined> {
  const fallas = await Promise.all(todos.map(una => una.fallaAlCobrar?.(encargo, pedido)))
  return fallas.find(falla => falla)
}

export const textoAlPagar = (encargo: EncargoVenta): string | undefined =>
  todos.map(({ alPagar }) => alPagar?.(encargo)).find(texto => texto)

export const cargarReservas = (): Promise<unknown> =>
  Promise.all(todos.map(({ reservas }) => reservas?.cargar()))

export const todasLasReservas = (): Reserva[] => todos.flatMap(({ reservas }) => reservas?.todas() ?? [])

/** For the operation that saves, changes or cancels the sale. */
export async function partesConVenta(cambio: CambioVenta): Promise<ParteOperacion> {
  const partes = await Promise.all(todos.map(({ parte }) => parte?.(cambio)))
  return {
    enEquipo: tx => {
      for (const parte of partes) parte?.enEquipo?.(tx)
    },
    filas: partes.flatMap(parte => parte?.filas ?? []),
  }
}

export const trasGuardarVenta = (cambio: CambioVenta): void => {
  for (const { despues } of todos) void despues?.(cambio)
}

export const trasCotizar = (cotizacion: DetalleVenta): void => {
  for (const { alCotizar } of todos) void alCotizar?.(cotizacion)
}

export const volverDe = (documento: DetalleVenta): AccionAviso | undefined =>
  todos.map(({ volver }) => volver?.(documento)).find(accion => accion)

export const filtrosConVentas = (): FiltroLista<ResumenVenta>[] =>
  todos.flatMap(({ filtros = [] }) => filtros)

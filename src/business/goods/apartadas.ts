import { MATRIZ } from '#data/database/matriz'
import { redondear3 } from '#data/database/valores'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad } from '#ui/text/formato'
import type { Articulo } from '../article/Articulo'
import { obtenerUniones } from '../article/ListaUniones'
import type { VarianteProducto } from '../article/VarianteProducto'
import { cargarReservas, todasLasReservas } from '../document/conVentas'

/** Pieces that lie on the shelf and are spoken for: they count as stock until they are handed over. */
interface Apartada {
  readonly cantidad: number
  /** UUID of their size; empty where nobody said it. */
  readonly variante: string
  /** The customer's name. */
  readonly para: string
}

interface De {
  /** Only those of that size. */
  readonly variante?: string
  /** Where this till stands, if none is named. */
  readonly sucursal?: string
  /** UUID of the record whose goods are being handed over. */
  readonly menos?: string
}

/** Ends when `apartadasDe` knows them all. */
export const cargarApartadas = async (): Promise<void> => {
  await cargarReservas()
  if (todasLasReservas().length) await obtenerUniones().carga
}

/** Whose pieces of a product (UUID) there are in a branch. */
export function apartadasDe(articulo: string, { variante, sucursal, menos }: De = {}): readonly Apartada[] {
  const aqui = sucursal || idSucursalActual() || MATRIZ
  const reservas = todasLasReservas().filter(
    reserva => reserva.idUuid !== menos && (reserva.sucursal || MATRIZ) === aqui,
  )
  if (!reservas.length) return []
  const uniones = obtenerUniones()
  return reservas.flatMap(({ lineas, para }) =>
    lineas
      .filter(linea => linea.articulo && uniones.quedaDe(linea.articulo) === articulo)
      .map(({ cantidad, variante: suya }) => ({
        cantidad,
        variante: suya && uniones.quedaDe(suya),
        para: para(),
      }))
      .filter(apartada => variante === undefined || apartada.variante === variante),
  )
}

export const sumarApartadas = (apartadas: readonly Apartada[]): number =>
  redondear3(apartadas.reduce((suma, { cantidad }) => suma + cantidad, 0))

/** "3, 1 apartada", for whoever chooses or counts them. */
export function conApartadas(hay: number, apartadas: readonly Apartada[]): string {
  const suyas = sumarApartadas(apartadas)
  return [formatearCantidad(hay), suyas > 0 && contar(suyas, ['apartada', 'apartadas'])]
    .filter(Boolean)
    .join(', ')
}

/** The same of a whole product, where this till stands. */
export const existenciaDe = ({ idUuid, stock }: Pick<Articulo, 'idUuid' | 'stock'>): string =>
  conApartadas(stock, apartadasDe(idUuid))

/** … and of one of its sizes. */
export const existenciaDeTalla = ({ idUuid, idProducto, stock }: VarianteProducto): string =>
  conApartadas(stock, apartadasDe(idProducto, { variante: idUuid }))

import { obtenerUniones } from '#business/article/ListaUniones'
import { MATRIZ } from '#data/database/matriz'
import { redondear3 } from '#data/database/valores'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad } from '#ui/text/formato'
import { clienteDe, obtenerApartados } from './ListaApartados'

/** Pieces that lie on the shelf and are spoken for: they count as stock until they are handed over. */
export interface Apartada {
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
  /** UUID of the layaway that is being handed over. */
  readonly menos?: string
}

/** Ends when `apartadasDe` knows them all. */
export const cargarApartadas = async (): Promise<void> => {
  if (moduloEnUso('apartado')) await Promise.all([obtenerApartados().carga, obtenerUniones().carga])
}

/** Whose pieces of a product (UUID) there are in a branch. */
export function apartadasDe(articulo: string, { variante, sucursal, menos }: De = {}): readonly Apartada[] {
  if (!moduloEnUso('apartado')) return []
  const uniones = obtenerUniones()
  const aqui = sucursal || idSucursalActual() || MATRIZ
  return obtenerApartados().todos.flatMap(apartado => {
    const { estado, idUuid, lineas } = apartado
    if (estado !== 'abierto' || idUuid === menos || (apartado.sucursal || MATRIZ) !== aqui) return []
    return lineas
      .map(linea => ({ ...linea, variante: linea.variante && uniones.quedaDe(linea.variante) }))
      .filter(linea => linea.articulo && uniones.quedaDe(linea.articulo) === articulo)
      .filter(linea => variante === undefined || linea.variante === variante)
      .map(({ cantidad, variante: suya }) => ({ cantidad, variante: suya, para: clienteDe(apartado) }))
  })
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

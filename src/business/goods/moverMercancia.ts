import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { isoUtc } from '#data/database/tiempo'
import { redondear6 } from '#data/database/valores'
import { partesDeLibro } from '#data/ledger/cuentasDeArticulo'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { costoDePieza } from '../article/costoDePieza'
import { obtenerUniones } from '../article/ListaUniones'
import { columnasMovidas, type LineaMovida } from './LineaMovida'
import { obtenerSeries } from './ListaSeries'
import type { EstadoSerie } from './Serie'

/**
 * Goods of one kind that come or go. Where no batch is named they go out of the oldest, where no cost is named, they cost what they
 * cost today.
 */
export interface Mercancia extends LineaMovida {
  /** UUID of the product. */
  readonly articulo: string
  /** Above 0 they come in, below 0 they go out. */
  readonly cantidad: number
  /** The numbers of these pieces. */
  readonly series?: readonly string[]
  /** Of the movement, where the same one may be written twice: it counts once. */
  readonly uuid?: string
}

interface Movimiento {
  /** UUID of the record that moves them: it can take them back, see `regresarMercancia`. */
  readonly documento?: string
  /** One of `motivos.ts` of the warehouse. */
  readonly motivo: string
  readonly nota: string
}

/** What one more movement of a document is called, so that it is known again. */
export const uuidMovimiento = (documento: string, lugar: number) =>
  uuidDeNombre(`ajuste:${documento}:${lugar}`)

/** The rows that count. A service has no stock. */
const filasMovidas = (
  mercancias: readonly Mercancia[],
  { documento, motivo, nota }: Movimiento,
): CambioFila[] =>
  mercancias.flatMap(({ articulo, cantidad, uuid = nuevoUuid(), costo, ...linea }) => {
    if (!cantidad || buscar('ListaArticulos').porUuid(articulo)?.esServicio) return []
    return {
      tabla: 'movimientos_inventario',
      id: uuid,
      campos: {
        id_producto: articulo,
        id_documento: documento,
        cantidad,
        motivo,
        nota,
        nombre_usuario: nombreUsuario(),
        fecha_movimiento: isoUtc(),
        ...columnasMovidas({ ...linea, costo: costo ?? costoDePieza({ idUuid: articulo }, linea.variante) }),
      },
    }
  })

/** The same for an operation that has nothing else to do with them: goods without numbers, of lists that have been read. */
export const parteMovida = (mercancias: readonly Mercancia[], movimiento: Movimiento): ParteOperacion => ({
  enEquipo: () => {},
  filas: filasMovidas(mercancias, movimiento),
})

/**
 * What an operation needs for goods to come or go: stock, sizes, batches and numbers follow, each in its branch. `salen` is what
 * becomes of pieces with a number that go out.
 *
 *     const sale = await moverMercancia([{ articulo, cantidad: -2 }], { documento: idUuid, motivo: 'OTRO', nota: 'Vale 12' })
 *     await registrarOperacion({ …, ...unirPartes([registro, sale]) })
 */
export async function moverMercancia(
  dichas: readonly Mercancia[],
  {
    salen = 'BAJA',
    ...movimiento
  }: Movimiento & { documento: string; salen?: Exclude<EstadoSerie, 'EN_STOCK'> },
): Promise<ParteOperacion> {
  const uniones = obtenerUniones()
  await Promise.all([buscar('ListaArticulos').carga, uniones.carga])
  // An old ticket names a product that may be joined to another one since.
  const mercancias = dichas.map(({ articulo, variante, ...mercancia }) => ({
    ...mercancia,
    articulo: uniones.quedaDe(articulo),
    variante: variante && uniones.quedaDe(variante),
  }))
  const series = mercancias.some(({ series }) => series?.length)
    ? await partesDeSeries(mercancias, movimiento.documento, salen)
    : []
  return unirPartes([parteMovida(mercancias, movimiento), ...series])
}

/** A piece that goes out of one branch and into another is moved once. */
async function partesDeSeries(
  mercancias: readonly Mercancia[],
  documento: string,
  salen: EstadoSerie,
): Promise<ParteOperacion[]> {
  const lista = obtenerSeries()
  await lista.carga
  const llegan = new Set(
    mercancias.flatMap(({ articulo, cantidad, series = [] }) =>
      cantidad > 0 ? series.map(serie => `${articulo} ${serie}`) : [],
    ),
  )
  return mercancias.flatMap(({ articulo, cantidad, sucursal = idSucursalActual(), series = [] }) =>
    lista.mover(
      articulo,
      series.filter(serie => cantidad > 0 || !llegan.has(`${articulo} ${serie}`)),
      { documento, sucursal, estado: cantidad > 0 ? 'EN_STOCK' : salen },
    ),
  )
}

interface Movido extends FilaSql {
  id: string
  de: string
  cantidad: number
  motivo: string | null
  sucursal: string | null
  costo: number | null
  variante: string | null
  lote: string | null
}

const uuidVuelta = (id: string) => uuidDeNombre(`mercancia:vuelve:${id}`)

/**
 * The opposite of all that a document has moved, whoever did it, or of one movement: once, however many tills take it back. What was
 * joined to another product since is moved there. It refuses, in words, where the movement isn't here yet. Without `conSeries` whoever asks says what becomes of the numbers.
 */
export async function regresarMercancia(
  documento: string,
  {
    motivo,
    nota = '',
    conSeries = true,
    sinLineas = false,
  }: Partial<Pick<Movimiento, 'motivo' | 'nota'>> & {
    conSeries?: boolean
    /** None of them need count any more. */
    sinLineas?: boolean
  } = {},
): Promise<ParteOperacion> {
  const uniones = obtenerUniones()
  await Promise.all([buscar('ListaArticulos').carga, uniones.carga])
  const movidas = await exigirBase().consultar<Movido>(
    `SELECT id, de, cantidad, motivo, sucursal, costo, ${partesDeLibro('libro.id')}
     FROM libro WHERE (documento = ? OR id = ?) AND cuenta = 'articulo' AND linea = 0 AND vale = 1 AND cantidad <> 0`,
    [documento, documento],
  )
  if (!movidas.length && !sinLineas)
    throw new ErrorExplicado('Sus artículos aún no llegan a este equipo. Inténtalo en un momento.')
  const vueltas = new Set(movidas.map(({ id }) => uuidVuelta(id)))
  const hechas = new Set(movidas.map(({ id }) => id))
  const vuelven = movidas
    .filter(({ id }) => !vueltas.has(id) && !hechas.has(uuidVuelta(id)))
    .flatMap(({ id, de, cantidad, sucursal, costo, variante, lote, motivo: suyo }) =>
      filasMovidas(
        [
          {
            articulo: uniones.quedaDe(de),
            cantidad: redondear6(-cantidad),
            variante: variante ? uniones.quedaDe(variante) : undefined,
            lote: lote ?? undefined,
            // What names none was moved in the first.
            sucursal: sucursal ?? MATRIZ,
            costo: costo ?? undefined,
            uuid: uuidVuelta(id),
          },
        ],
        { documento, motivo: motivo ?? suyo ?? 'CORRECCION', nota },
      ),
    )
  if (!conSeries) return { enEquipo: () => {}, filas: vuelven }
  const series = obtenerSeries()
  await series.carga
  const salieronDe = new Map(
    movidas.flatMap(({ de, cantidad, sucursal }) =>
      cantidad < 0 && sucursal ? [[uniones.quedaDe(de), sucursal]] : [],
    ),
  )
  return unirPartes([{ enEquipo: () => {}, filas: vuelven }, series.regresar(documento, salieronDe)])
}

import { asignarConsumoFifo, lotesPorArticulo } from '#business/article/lotes'
import { moverLote } from '#business/document/lotesDeLineas'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear6, sinHuecos } from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { costoDePieza } from '../article/costoDePieza'
import { obtenerSeries } from './ListaSeries'
import type { EstadoSerie } from './Serie'

/** Goods of one kind that come or go. */
export interface Mercancia {
  /** UUID of the product. */
  readonly articulo: string
  /** Above 0 they come in, below 0 they go out. */
  readonly cantidad: number
  /** UUID of their size or colour, and of their batch; where no batch is named, they go out of the oldest. */
  readonly variante?: string
  readonly lote?: string
  /** The numbers of these pieces. */
  readonly series?: readonly string[]
  /** UUID of the branch, where it isn't that of this till. */
  readonly sucursal?: string
  /** What a piece cost, without VAT, where that isn't what it costs today. */
  readonly costo?: number
  /** Of the movement, where the same one may be written twice: it counts once. */
  readonly uuid?: string
}

interface Movimiento {
  /** UUID of the record that moves them: it can take them back, see `regresarMercancia`. */
  readonly documento: string
  /** One of `motivos.ts` of the warehouse. */
  readonly motivo: string
  readonly nota: string
  /** What becomes of pieces with a number that go out. */
  readonly salen?: Exclude<EstadoSerie, 'EN_STOCK'>
}

/** What one more movement of a document is called, so that it is known again. */
export const uuidMovimiento = (documento: string, lugar: number) =>
  uuidDeNombre(`ajuste:${documento}:${lugar}`)

/** A service has no stock. */
const tieneStock = ({ articulo, cantidad }: Mercancia) =>
  cantidad !== 0 && !buscar('ListaArticulos').porUuid(articulo)?.esServicio

const fila = (mercancia: Mercancia, { documento, motivo, nota }: Omit<Movimiento, 'salen'>): CambioFila => {
  const { articulo, cantidad, variante, lote, sucursal, costo, uuid = nuevoUuid() } = mercancia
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
      ...sinHuecos({
        id_variante: variante,
        id_lote: lote,
        id_sucursal: sucursal,
        costo_unitario: costo ?? costoDePieza({ idUuid: articulo }),
      }),
    },
  }
}

/**
 * What an operation needs for goods to come or go: stock, sizes, batches and numbers follow, each in its branch.
 *
 *     const sale = await moverMercancia([{ articulo, cantidad: -2 }], { documento: idUuid, motivo: 'OTRO', nota: 'Vale 12' })
 *     await registrarOperacion({ …, ...unirPartes([registro, sale]) })
 */
export async function moverMercancia(
  mercancias: readonly Mercancia[],
  { salen = 'BAJA', ...movimiento }: Movimiento,
): Promise<ParteOperacion> {
  await buscar('ListaArticulos').carga
  const suyas = mercancias.filter(tieneStock)
  const lotes = await partesDeLotes(suyas)
  const series = suyas.some(({ series }) => series?.length)
    ? await partesDeSeries(suyas, movimiento.documento, salen)
    : []
  return unirPartes([
    { enEquipo: () => {}, filas: suyas.map(una => fila(una, movimiento)) },
    ...lotes,
    ...series,
  ])
}

async function partesDeLotes(mercancias: readonly Mercancia[]): Promise<ParteOperacion[]> {
  const porArticulo = await lotesPorArticulo()
  return mercancias.flatMap(({ articulo, cantidad, lote, sucursal }) => {
    if (lote) return { enEquipo: tx => moverLote(tx, lote, cantidad), filas: [] }
    if (cantidad > 0 || (sucursal && sucursal !== idSucursalActual())) return []
    const numero = buscar('ListaArticulos').porUuid(articulo)?.idArticulo ?? 0
    return asignarConsumoFifo(porArticulo.get(numero) ?? [], -cantidad).map(consumo => ({
      enEquipo: tx => moverLote(tx, consumo.idLote, -consumo.cantidad),
      filas: [],
    }))
  })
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
}

const uuidVuelta = (id: string) => uuidDeNombre(`mercancia:vuelve:${id}`)

/**
 * The opposite of all that a document has moved, whoever did it: once, however many tills take it back. It refuses, in
 * words, where the movement isn't here yet.
 */
export async function regresarMercancia(
  documento: string,
  { motivo, nota = '' }: Partial<Pick<Movimiento, 'motivo' | 'nota'>> = {},
): Promise<ParteOperacion> {
  await buscar('ListaArticulos').carga
  const movidas = await exigirBase().consultar<Movido>(
    `SELECT id, de, cantidad, motivo, sucursal, costo,
       (SELECT v.de FROM libro v WHERE v.id = libro.id AND v.cuenta = 'variante') variante
     FROM libro WHERE documento = ? AND cuenta = 'articulo' AND linea = 0 AND vale = 1 AND cantidad <> 0`,
    [documento],
  )
  if (!movidas.length)
    throw new ErrorExplicado('Sus artículos aún no llegan a este equipo. Inténtalo en un momento.')
  const vueltas = new Set(movidas.map(({ id }) => uuidVuelta(id)))
  const hechas = new Set(movidas.map(({ id }) => id))
  const vuelven = movidas
    .filter(({ id }) => !vueltas.has(id) && !hechas.has(uuidVuelta(id)))
    .map(({ id, de, cantidad, sucursal, costo, variante, motivo: suyo }) =>
      fila(
        {
          articulo: de,
          cantidad: redondear6(-cantidad),
          variante: variante ?? undefined,
          sucursal: sucursal ?? undefined,
          costo: costo ?? undefined,
          uuid: uuidVuelta(id),
        },
        { documento, motivo: motivo ?? suyo ?? 'CORRECCION', nota },
      ),
    )
  const series = obtenerSeries()
  await series.carga
  const salieronDe = new Map(
    movidas.flatMap(({ de, cantidad, sucursal }) => (cantidad < 0 && sucursal ? [[de, sucursal]] : [])),
  )
  return unirPartes([{ enEquipo: () => {}, filas: vuelven }, series.regresar(documento, salieronDe)])
}

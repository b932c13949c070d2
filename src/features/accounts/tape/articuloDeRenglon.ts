/** Goods that a customer took and that stand on his tape: they leave the stock with the line, and come back with it. */
import { type Articulo, sePesa } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { puedeSinAutorizacion } from '#business/consent/facultades'
import type { Permiso } from '#business/consent/pedirPermiso'
import { costoDelProductor } from '#business/document/costoDeProductor'
import { IVA_GENERAL } from '#business/document/totales'
import {
  type Mercancia,
  moverMercancia,
  regresarMercancia,
  uuidMovimiento,
} from '#business/goods/moverMercancia'
import { tomarDeLotes } from '#business/goods/tomarDeLotes'
import { tasaPropia } from '#business/price/precioConIva'
import { precioHoy } from '#business/price/precioHoy'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { redondear2, redondear3 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { ParteOperacion } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { formatearCantidad } from '#ui/text/formato'
import type { CargoCapturado } from './leerCargo'
import { leerCargo, leerCargoCapturado } from './leerCargo'
import { type ArticuloRenglon, camposDeArticulo, exigirRenglon, type RenglonCinta } from './RenglonCinta'

export interface ArticuloElegido extends Pick<Mercancia, 'series'> {
  readonly articulo: Articulo
  readonly piezas: number
  readonly variante?: VarianteProducto
  /** What their customer pays for one, where that isn't everybody's price. */
  readonly pagado?: number
  /** False: they left the stock before. */
  readonly descontar?: false
}

export const articuloDe = ({ articulo }: Pick<RenglonCinta, 'articulo'>): Articulo | undefined =>
  articulo && buscar('ListaArticulos').porUuid(articulo.articulo)

/** How many of these a line has taken already: they come back when it is tied anew. */
export const yaSacadas = (
  { articulo: antes }: Pick<RenglonCinta, 'articulo'>,
  { articulo, variante }: Pick<ArticuloElegido, 'articulo' | 'variante'>,
): number => {
  const mismas = antes?.articulo === articulo.idUuid && (!variante || antes.variante === variante.idUuid)
  return mismas && antes.descontado ? antes.piezas : 0
}

/**
 * Why they can't leave, where the shop gives out no more than it has; elsewhere the user is only told. `regresan`: so many come back
 * in the same moment.
 */
export function sinExistencia(
  { articulo, piezas, variante }: ArticuloElegido,
  regresan = 0,
): string | undefined {
  const stock = redondear3((variante ?? articulo).stock + regresan)
  if (articulo.esServicio || piezas <= stock + 1e-4) return undefined
  const falta = `No hay existencia suficiente de ${articulo.nombre} (hay ${formatearCantidad(stock)})`
  if (!buscar('PreferenciasApp').permitirStockNegativo) return falta
  mostrarAviso('Inventario', `${falta}: queda en negativo`)
  return undefined
}

const nombreCompleto = ({ articulo, variante }: ArticuloElegido) =>
  [articulo.nombre, variante && detalleVariante(variante.talla, variante.color)].filter(Boolean).join(' ')

const SIGNOS = /^[^\p{L}\d]+/u

/** Behind the price it would go on with the sum: "10 -20% Cera" are no -10 pesos. */
const sinSignos = (nombre: string): string =>
  leerCargoCapturado(`$1 ${nombre}`)?.concepto === nombre ? nombre : nombre.replace(SIGNOS, '')

const numeroCorto = (numero: number) => String(redondear2(numero))

/** "3*12.5 Tornillo": at the price that the customer pays. "$12.5 X 4 Clavos" are no four of them. */
function textoDeArticulo(elegido: ArticuloElegido): string {
  const { articulo, piezas, variante, pagado = precioHoy(articulo, piezas, variante).pagado } = elegido
  const cuantos = piezas === 1 ? '$' : `${formatearCantidad(piezas)}*`
  return `${cuantos}${numeroCorto(pagado)} ${sinSignos(nombreCompleto(elegido))}`
}

export const capturaDeArticulo = (elegido: ArticuloElegido): CargoCapturado =>
  leerCargo(textoDeArticulo(elegido))

/** What its line will come to; nothing for more than a line can hold, as where a telephone was typed before its name. */
export const importeDeArticulo = (elegido: ArticuloElegido): number | undefined =>
  leerCargoCapturado(textoDeArticulo(elegido))?.monto

/** Half a bulb is none on the shelf: taken out of the stock, it would be missing in every count. */
export const salenPiezas = (articulo: Articulo, piezas: number): boolean =>
  articulo.permiteDecimales || sePesa(articulo) || Number.isInteger(piezas)

/**
 * What takes the goods out of the stock for a line, under `salida`, and what the line then tells of them. A service has no stock, and
 * what left it before doesn't leave again, but the line is still about it.
 */
export async function sacarArticulo(
  { articulo, piezas, variante, pagado, series, descontar }: ArticuloElegido,
  salida = nuevoUuid(),
): Promise<{ articulo: ArticuloRenglon; partes: ParteOperacion[] }> {
  const { idUuid, esServicio } = articulo
  const descontado = descontar !== false && !esServicio
  const talla = variante?.idUuid
  const salen = descontado ? await tomarDeLotes({ idUuid }, piezas, talla) : []
  const neto = pagado === undefined ? undefined : pagado / (1 + (tasaPropia(articulo) ?? IVA_GENERAL) / 100)
  const mercancias = salen.map(({ cantidad, lote, costo }, i) => ({
    articulo: idUuid,
    cantidad: -cantidad,
    variante: talla,
    lote,
    costo: (neto === undefined ? undefined : costoDelProductor(lote, neto)) ?? costo,
    // All numbers go with the first part.
    ...(i ? { uuid: uuidMovimiento(salida, i) } : { uuid: salida, series }),
  }))
  return {
    articulo: { articulo: idUuid, variante: variante?.idUuid ?? '', piezas, salida, descontado },
    partes: descontado
      ? [await moverMercancia(mercancias, { documento: salida, motivo: 'SALIDA_CINTA', nota: '' })]
      : [],
  }
}

/** Puts them back where they came from, once, however many tills take that line away. */
export async function devolverArticulo({
  articulo,
}: Pick<RenglonCinta, 'articulo'>): Promise<ParteOperacion[]> {
  const uniones = obtenerUniones()
  await Promise.all([uniones.carga, buscar('ListaArticulos').carga])
  const suyo = articulo && buscar('ListaArticulos').porUuid(uniones.quedaDe(articulo.articulo))
  return !suyo || suyo.esServicio || !articulo?.descontado
    ? []
    : [await regresarMercancia(articulo.salida, { motivo: 'DEVOLUCION_CINTA' })]
}

/** What the goods cost today, where the line asks less for them and somebody has to agree. */
export function precioSinAlcanzar({ monto }: RenglonCinta, elegido: ArticuloElegido): number | undefined {
  const { monto: precio } = capturaDeArticulo(elegido)
  return monto < precio - 0.009 && !puedeSinAutorizacion() ? precio : undefined
}

/**
 * What takes these goods out for a line: the same at two tills that don't hear of one another, so that they leave once. After they have
 * come back it is another one.
 */
async function salidaDe({ id }: RenglonCinta, { articulo, variante, piezas, series = [] }: ArticuloElegido) {
  const que = [id, articulo.idUuid, variante?.idUuid, piezas, ...series].join(':')
  for (let vez = 0; ; vez++) {
    const salida = uuidDeNombre(`cinta:salida:${que}:${vez}`)
    if (!(await exigirBase().consultar('SELECT 1 FROM libro WHERE id = ? LIMIT 1', [salida])).length)
      return salida
  }
}

/** The line is about these goods from now on, or about none. Its amount stays. */
export const ligarArticulo = deUnoEnUno(
  async (
    renglon: RenglonCinta,
    elegido?: ArticuloElegido,
    permiso?: Permiso<'acc.ventas.precio_bajo_catalogo'>,
  ): Promise<void> => {
    if (elegido && !permiso && precioSinAlcanzar(renglon, elegido) !== undefined)
      throw new ErrorExplicado('Dejarlo por menos de su precio necesita permiso.')
    await exigirRenglon(renglon)
    const nuevo =
      elegido &&
      (await sacarArticulo(
        { ...elegido, pagado: renglon.monto / elegido.piezas },
        await salidaDe(renglon, elegido),
      ))
    const partes = [...(await devolverArticulo(renglon)), ...(nuevo?.partes ?? [])]
    const campos = nuevo
      ? camposDeArticulo(nuevo.articulo)
      : { id_producto: null, id_variante: null, piezas: null, id_salida: null }
    await registrarOperacion({
      tipo: 'cliente.cargo',
      registro: renglon.id,
      descripcion: elegido ? `Ligar ${elegido.articulo.nombre}` : 'Desligar producto de un renglón',
      enEquipo: tx => {
        for (const parte of partes) parte.enEquipo(tx)
      },
      filas: [{ tabla: 'abonos', id: renglon.id, campos }, ...partes.flatMap(({ filas }) => filas)],
    })
  },
)

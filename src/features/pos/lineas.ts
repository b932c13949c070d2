/*
 * Works out the lines of an open document as plain data: each function takes a list and gives one
 * back, without altering what it was given. Additions look for a line to join first, then price
 * the joined quantity, and open a new line at the end where none fits. A changed line is put back
 * by its key, which is why copies must carry `clave` along. The one shared state is the counter
 * those keys come from.
 */
import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import type { ComponenteKit, LineaDocumento } from '#business/document/LineaDocumento'
import { mejorPromocion } from '#business/price/campanas'
import type { Promocion } from '#business/price/Promocion'
import { precioPorCantidad, recalcularPrecioPorCantidad } from '#business/price/reglasPrecio'

/** A line of an open document. Its key tells it from its neighbours while its values change. */
export type LineaAbierta = LineaDocumento & { readonly clave: number }
type Lineas = readonly LineaAbierta[]

/**
 * Counted for the whole module, not per document, so lines of two lists don't share a key either.
 */
let ultimaClave = 0
export const abrirLinea = (linea: LineaDocumento): LineaAbierta => ({ ...linea, clave: ++ultimaClave })

/** What is sold out of one batch; without batches, all of it. */
export interface PorcionLote {
  readonly idLote?: string
  readonly cantidad: number
  readonly costo?: number
}

export interface ArticuloPorAgregar {
  readonly articulo: Articulo
  readonly porcion: PorcionLote
  /** A price given by hand or by the customer's level: no promotion touches it. */
  readonly precio?: number
  readonly variante?: VarianteProducto
  readonly imagenUrl?: string
  /** In place of the article's own name. */
  readonly nombre?: string
  readonly promociones?: readonly Promocion[]
}

/**
 * Spread over a line, these undefined values overwrite what it had. The fields must match those
 * `conPromocion` sets, apart from the price, or a trace of an ended promotion stays on the line.
 */
const SIN_PROMOCION = {
  idPromocion: undefined,
  modoPromo: undefined,
  valorPromo: undefined,
  etiquetaPromo: undefined,
  precioLista: undefined,
}

/** Nothing where no promotion is for that article today. */
function conPromocion(articulo: Articulo, promociones: readonly Promocion[], precio: number) {
  const mejor = mejorPromocion(articulo, promociones, precio)
  // Undefined rather than an unchanged price, so that the caller can fall back with `??` and see
  // from the missing `idPromocion` that none applied.
  if (!mejor.idPromocion) return undefined
  return {
    precioUnitario: mejor.precio,
    idPromocion: mejor.idPromocion,
    modoPromo: mejor.modo && (mejor.modo === 'precioFijo' ? 'precio_fijo' : 'porcentaje'),
    valorPromo: mejor.valorPromo,
    etiquetaPromo: mejor.etiqueta || undefined,
    precioLista: mejor.precioLista,
  }
}

/**
 * Zero and negative prices count as not given, so the next price in line takes over.
 */
const positivo = (precio: number | undefined) => (precio !== undefined && precio > 0 ? precio : undefined)

/** Adds a portion to its line, or opens one: the same article, batch and variant make one line. */
export function agregarPorcion(lineas: Lineas, pedido: ArticuloPorAgregar): Lineas {
  const { articulo, porcion, variante, promociones = [] } = pedido
  // The same list comes back, not a copy. Portions can't take pieces off a line this way.
  if (porcion.cantidad <= 0) return lineas
  const precioDado = positivo(pedido.precio)
  // Undefined matches undefined here: a portion without batch joins the line without batch, not
  // one that has a batch.
  const actual = lineas.find(
    linea =>
      linea.idArticulo === articulo.idArticulo &&
      linea.idLote === porcion.idLote &&
      linea.idVariante === variante?.idUuid,
  )
  // The quantity price depends on the joined total: 6 on the line and 6 more are priced as 12.
  const cantidad = (actual?.cantidad ?? 0) + porcion.cantidad
  const precioLista = precioPorCantidad(articulo, cantidad).precio
  // The variant's own price goes first. A line without promotion hands in its current price, so
  // that a typed one can survive: 9 stays 9 at 21 pieces. With a promotion the current price is
  // already reduced, and it starts from the list again.
  const precioBase =
    positivo(variante?.precio) ??
    (actual && !actual.idPromocion
      ? recalcularPrecioPorCantidad(articulo, cantidad, actual.precioUnitario)
      : precioLista)
  // A given price ends the matter before promotions are looked at. For a line that is already open
  // the promotion is reckoned from the list price, so 9.50 typed earlier doesn't become the base
  // of a discount.
  const precios =
    precioDado !== undefined
      ? { precioUnitario: precioDado }
      : (conPromocion(articulo, promociones, actual ? precioLista : precioBase) ?? {
          precioUnitario: precioBase,
        })

  // Written anew with each addition; where the article or variant has nothing to say, the line
  // mostly keeps what it had. Costs use `??` because a cost of 0 is a value, while an empty size
  // or colour is none.
  const delArticulo = {
    nombreArticulo: (pedido.nombre?.trim() || articulo.nombre).toUpperCase(),
    notasInternas: articulo.notasInternas?.trim() || actual?.notasInternas,
    skuProveedor: articulo.skuProveedor.trim() ? articulo.skuProveedor : actual?.skuProveedor,
    claveProdServ: articulo.claveProdServ || (actual?.claveProdServ ?? ''),
    claveUnidad: articulo.claveUnidad,
    objetoImp: articulo.objetoImp,
    costoLote: porcion.costo ?? actual?.costoLote,
    tallaVariante: variante?.talla || actual?.tallaVariante,
    colorVariante: variante?.color || actual?.colorVariante,
    costoVariante: variante?.costo ?? actual?.costoVariante,
  }
  if (actual) {
    const nueva = { ...actual, ...delArticulo, cantidad, ...precios }
    const sinPromocion = precioDado === undefined && !('idPromocion' in precios)
    // `SIN_PROMOCION` has to come last, since `nueva` still carries the promotion fields of the
    // old line.
    return reemplazarLinea(lineas, sinPromocion ? { ...nueva, ...SIN_PROMOCION } : nueva)
  }
  return [
    ...lineas,
    abrirLinea({
      idArticulo: articulo.idArticulo,
      nombreArticuloCatalogo: articulo.nombre,
      nombreArticuloEsHtml: false,
      imagenUrl: pedido.imagenUrl,
      sku: articulo.sku,
      esDineroPersonal: false,
      idLote: porcion.idLote,
      idVariante: variante?.idUuid,
      ...delArticulo,
      cantidad,
      ...precios,
    }),
  ]
}

/** A line that no article stands behind. */
export const lineaLibre = (concepto: string, cantidad: number, precio: number): LineaDocumento => ({
  nombreArticulo: concepto.trim().toUpperCase(),
  nombreArticuloEsHtml: false,
  sku: 'LIBRE',
  claveProdServ: '',
  claveUnidad: 'H87',
  objetoImp: '02',
  precioUnitario: Math.max(precio, 0),
  cantidad: cantidad > 0 ? cantidad : 1,
  esDineroPersonal: false,
})

/**
 * Keeps the line's place. With a key that isn't in the list nothing is replaced.
 */
export const reemplazarLinea = (lineas: Lineas, nueva: LineaAbierta): Lineas =>
  lineas.map(linea => (linea.clave === nueva.clave ? nueva : linea))

function escalarComponentes(componentes: readonly ComponenteKit[] | undefined, de: number, a: number) {
  // Scaling to 0 would wipe out the proportions for good, and scaling from 0 would divide by it.
  // So the parts keep their last quantities.
  if (de <= 0 || a <= 0) return componentes
  // From 2 kits to 3, a part that counted 8 becomes 8 × 3 / 2 = 12.
  return componentes?.map(componente => ({ ...componente, cantidad: (componente.cantidad * a) / de }))
}

/** The parts of a kit follow its quantity. */
export const conCantidad = <L extends LineaDocumento>(linea: L, cantidad: number): L => ({
  ...linea,
  cantidad,
  componentesKit: escalarComponentes(linea.componentesKit, linea.cantidad, cantidad),
})

/** `hacia` is a place between lines, counted before the line leaves its own. */
export function moverLinea(lineas: Lineas, desde: number, hacia: number): Lineas {
  // An index outside the list, -1 included, finds no line and leaves the order alone.
  const linea = lineas[desde]
  if (!linea || hacia < 0 || hacia > lineas.length) return lineas
  const resto = lineas.toSpliced(desde, 1)
  // Taking the line out shifts the places behind it by one. Moving A in ABC to place 2 leaves BC
  // and inserts at 1: BAC. Towards the front nothing shifts.
  return resto.toSpliced(desde < hacia ? hacia - 1 : hacia, 0, linea)
}

/** A kit joins the line that carries its SKU; lines of plain articles don't count. */
export function agregarLineaKit(lineas: Lineas, kit: LineaDocumento): Lineas {
  const clave = (linea: LineaDocumento) => linea.sku.trim().toUpperCase()
  const nombreArticulo = kit.nombreArticulo.toUpperCase()
  // An empty SKU stops the search, or kits without one would join each other. A line with an
  // article number counts only if it has an `idKit` too.
  const actual =
    clave(kit) &&
    lineas.find(linea => (linea.idArticulo === undefined || linea.idKit) && clave(linea) === clave(kit))
  if (!actual) return [...lineas, abrirLinea({ ...kit, nombreArticulo })]
  const crecida = conCantidad(actual, actual.cantidad + 1)
  // Price and tax keys are those of the kit as it was added last, also for the pieces already
  // there. The parts remain the line's own, scaled with it, unless it had none.
  return reemplazarLinea(lineas, {
    ...crecida,
    nombreArticulo,
    precioUnitario: kit.precioUnitario,
    claveProdServ: kit.claveProdServ,
    claveUnidad: kit.claveUnidad,
    objetoImp: kit.objetoImp,
    idKit: kit.idKit ?? actual.idKit,
    componentesKit: crecida.componentesKit?.length ? crecida.componentesKit : kit.componentesKit,
  })
}

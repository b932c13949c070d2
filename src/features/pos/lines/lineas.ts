import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { type ComponenteKit, type LineaDocumento, SKU_LIBRE } from '#business/document/LineaDocumento'
import { netoDeLista, precioSinIva, tasaPropia } from '#business/price/precioConIva'
import { SIN_OFERTA } from '#business/price/precioDeVenta'
import { mismoMonto, redondear6 } from '#data/database/valores'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { formatearCantidad } from '#ui/text/formato'

/** A line of an open document. Its key tells it from its neighbours while its values change. */
export type LineaAbierta = LineaDocumento & {
  readonly clave: number
  /**
   * Its price doesn't follow the catalogue: somebody typed it, the shop has set it for a template or a whole package, or it
   * came with a stored document and hasn't been compared with today's yet.
   */
  readonly precioFijo?: 'tecleado' | 'negocio' | 'guardado'
}
type Lineas = readonly LineaAbierta[]

let ultimaClave = 0
export const abrirLinea = (linea: LineaDocumento): LineaAbierta => ({ ...linea, clave: ++ultimaClave })

/** How many pieces of an article there are, on however many lines. */
export const cantidadDe = (lineas: readonly LineaDocumento[], idArticulo: number): number =>
  lineas.reduce((suma, linea) => (linea.idArticulo === idArticulo ? suma + linea.cantidad : suma), 0)

/**
 * What makes one line for whoever reads the document. Taken out of several batches it is kept as several, which the
 * cashier changes as one.
 */
export const mismaPartida = (una: LineaAbierta, otra: LineaAbierta): boolean =>
  una.clave === otra.clave ||
  (una.idArticulo !== undefined &&
    una.idArticulo === otra.idArticulo &&
    una.idVariante === otra.idVariante &&
    una.nombreArticulo === otra.nombreArticulo &&
    una.esDineroPersonal === otra.esDineroPersonal &&
    una.precioFijo === otra.precioFijo &&
    (!una.precioFijo || una.precioUnitario === otra.precioUnitario))

interface ArticuloPorAgregar {
  readonly articulo: Articulo
  readonly cantidad: number
  /** Given by hand, or by what the article comes with: no offer touches it. */
  readonly precio?: number
  readonly variante?: VarianteProducto
  readonly imagenUrl?: string
  /** In place of the article's own name. */
  readonly nombre?: string
}

/** What a line has of the size and colour that is sold. */
export const deVariante = (articulo: Articulo, variante: VarianteProducto | undefined) => ({
  // Of two makers the same part may have neither, and has its own number.
  sku: variante?.sku.trim() || articulo.sku.trim() || claveDePieza(articulo),
  idVariante: variante?.idUuid,
  tallaVariante: variante?.talla || undefined,
  colorVariante: variante?.color || undefined,
  costoVariante: variante?.costo,
})

/** A price that somebody typed is no offer's. */
export const conPrecioTecleado = (linea: LineaAbierta, precioUnitario: number): LineaAbierta => ({
  ...linea,
  precioUnitario,
  precioFijo: 'tecleado',
  ...SIN_OFERTA,
})

/** A whole package stands on a line of its own: what is sold loose beside it has another price. */
export const nombreEmpaque = ({ nombre, kilosPorEmpaque = 0 }: Articulo): string =>
  `${nombre} · EMPAQUE DE ${formatearCantidad(kilosPorEmpaque)} KG`.toUpperCase()

/** What a kilo costs in a whole package that has a price of its own. */
export const precioEnEmpaque = (articulo: Articulo): number | undefined => {
  const { kilosPorEmpaque = 0, precioEmpaque = 0 } = articulo
  return kilosPorEmpaque > 0 && precioEmpaque > 0
    ? netoDeLista(precioSinIva(precioEmpaque / kilosPorEmpaque), articulo)
    : undefined
}

/** What a template asks for a piece is neither the price of those that stand there already, nor of those that come after it. */
function valeLoMismo(linea: LineaAbierta, { articulo, precio = 0 }: ArticuloPorAgregar): boolean {
  if (precio <= 0 && linea.precioFijo !== 'negocio') return true
  return mismoMonto(linea.precioUnitario, precio || netoDeLista(articulo.precioVenta, articulo))
}

/** Adds to the line of the article, or opens one. What it costs follows from the whole document, see `acomodarLineas`. */
export function sumarArticulo(lineas: Lineas, pedido: ArticuloPorAgregar): Lineas {
  const { articulo, cantidad, precio = 0, variante, nombre = '' } = pedido
  if (cantidad <= 0) return lineas
  const { idArticulo } = articulo
  const empaque = nombreEmpaque(articulo)
  const actual = lineas.find(
    linea =>
      linea.idArticulo === idArticulo &&
      linea.idVariante === variante?.idUuid &&
      (linea.nombreArticulo === empaque) === (nombre === empaque) &&
      (nombre === empaque || valeLoMismo(linea, pedido)),
  )
  const base: LineaAbierta =
    actual ??
    abrirLinea({
      idArticulo,
      nombreArticulo: articulo.nombre.toUpperCase(),
      nombreArticuloCatalogo: articulo.nombre,
      nombreArticuloEsHtml: false,
      imagenUrl: pedido.imagenUrl,
      claveProdServ: '',
      claveUnidad: '',
      objetoImp: '',
      precioUnitario: 0,
      tasaIva: tasaPropia(articulo),
      cantidad: 0,
      esDineroPersonal: false,
      ...deVariante(articulo, variante),
    })
  const crecida: LineaAbierta = {
    ...base,
    cantidad: redondear6(base.cantidad + cantidad),
    ...(nombre.trim() && { nombreArticulo: nombre.trim().toUpperCase(), nombreArticuloEsHtml: false }),
    notasInternas: articulo.notasInternas?.trim() || base.notasInternas,
    skuProveedor: articulo.skuProveedor.trim() ? articulo.skuProveedor : base.skuProveedor,
    claveProdServ: articulo.claveProdServ || base.claveProdServ,
    claveUnidad: articulo.claveUnidad,
    objetoImp: articulo.objetoImp,
  }
  const conPrecio = (linea: LineaAbierta): LineaAbierta =>
    precio > 0 ? { ...conPrecioTecleado(linea, precio), precioFijo: 'negocio' } : linea
  if (!actual) return [...lineas, conPrecio(crecida)]
  return cambiarPartida(lineas, actual, linea => conPrecio(linea === actual ? crecida : linea))
}

/** Changes a line together with the other batches of the same. */
export const cambiarPartida = (
  lineas: Lineas,
  linea: LineaAbierta,
  cambio: (linea: LineaAbierta) => LineaAbierta,
): Lineas => lineas.map(otra => (mismaPartida(otra, linea) ? cambio(otra) : otra))

/**
 * As many deposits for used parts as there are new ones. Whoever has brought one pays for one less, and that stays so.
 * `antes` is how the document stood.
 */
export function conDepositos(antes: Lineas, lineas: Lineas): Lineas {
  if (!antes.some(({ cascoDe }) => cascoDe)) return lineas
  return lineas.flatMap(linea => {
    const { cascoDe } = linea
    if (!cascoDe) return linea
    const piezas = cantidadDe(lineas, cascoDe)
    const mas = antes.includes(linea) ? piezas - cantidadDe(antes, cascoDe) : 0
    const cantidad = Math.min(piezas, linea.cantidad + mas)
    return cantidad === linea.cantidad ? linea : cantidad > 0 ? conCantidad(linea, cantidad) : []
  })
}

export const ES_DEMASIADO = 'El importe es demasiado grande: revisa cantidad y precio.'

/** A line that no article stands behind. */
export const lineaLibre = (concepto: string, cantidad: number, precio: number): LineaDocumento => ({
  nombreArticulo: concepto.trim().toUpperCase(),
  nombreArticuloEsHtml: false,
  sku: SKU_LIBRE,
  claveProdServ: '',
  claveUnidad: 'H87',
  objetoImp: '02',
  precioUnitario: Math.max(precio, 0),
  cantidad: cantidad > 0 ? cantidad : 1,
  esDineroPersonal: false,
})

/** Changes a line as it is now: whoever had it before him in a window may have been scanning on. */
export const cambiarLinea = (
  lineas: Lineas,
  { clave }: LineaAbierta,
  cambio: (linea: LineaAbierta) => LineaAbierta,
): Lineas => lineas.map(linea => (linea.clave === clave ? cambio(linea) : linea))

function escalarComponentes(componentes: readonly ComponenteKit[] | undefined, de: number, a: number) {
  if (de <= 0 || a <= 0) return componentes
  return componentes?.map(componente => ({ ...componente, cantidad: (componente.cantidad * a) / de }))
}

/** The parts of a kit follow its quantity. */
export const conCantidad = <L extends LineaDocumento>(linea: L, cantidad: number): L => ({
  ...linea,
  cantidad: redondear6(cantidad),
  componentesKit: escalarComponentes(linea.componentesKit, linea.cantidad, cantidad),
})

/** `hacia` is a place between lines, counted before the line leaves its own. */
export function moverLinea(lineas: Lineas, desde: number, hacia: number): Lineas {
  const linea = lineas[desde]
  if (!linea || hacia < 0 || hacia > lineas.length) return lineas
  const resto = lineas.toSpliced(desde, 1)
  return resto.toSpliced(desde < hacia ? hacia - 1 : hacia, 0, linea)
}

/** A kit joins the line that carries its SKU; lines of plain articles don't count. */
export function agregarLineaKit(lineas: Lineas, kit: LineaDocumento): Lineas {
  const clave = (linea: LineaDocumento) => linea.sku.trim().toUpperCase()
  const tallas = ({ componentesKit = [] }: LineaDocumento) =>
    componentesKit.map(({ idVariante }) => idVariante).join()
  const actual =
    clave(kit) &&
    lineas.find(
      linea =>
        (linea.idArticulo === undefined || linea.idKit) &&
        clave(linea) === clave(kit) &&
        tallas(linea) === tallas(kit),
    )
  if (!actual) return [...lineas, abrirLinea({ ...kit, nombreArticulo: kit.nombreArticulo.toUpperCase() })]
  const crecida = conCantidad(actual, actual.cantidad + kit.cantidad)
  return cambiarLinea(lineas, actual, () => ({
    ...crecida,
    precioUnitario: actual.precioFijo ? actual.precioUnitario : kit.precioUnitario,
    tasaIva: kit.tasaIva,
    claveProdServ: kit.claveProdServ,
    claveUnidad: kit.claveUnidad,
    objetoImp: kit.objetoImp,
    idKit: kit.idKit ?? actual.idKit,
    componentesKit: crecida.componentesKit?.length ? crecida.componentesKit : kit.componentesKit,
  }))
}

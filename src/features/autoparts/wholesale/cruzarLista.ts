import type { Articulo } from '#business/article/Articulo'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import {
  ivaDeCompra,
  listaDeNeto,
  netoDeLista,
  precioConIva,
  precioSinIva,
} from '#business/price/precioConIva'
import { mismoMonto, redondear2, redondear6 } from '#data/database/valores'
import { leerFacturaDeCompra } from '#features/suppliers/review/puertas'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'
import {
  type ColumnasElegidas,
  cifraImportada,
  codigoDeCelda,
  FilaInvalida,
  type LecturaImportacion,
  leerConPlantilla,
  textoCeldaImportada,
} from '#ui/files/importacion'
import type { FilasTabla } from '#ui/files/tabla'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { hallarConDuda } from './hallarPieza'
import { OTROS_NUMEROS } from './leerCatalogo'

/** What a supplier asks for a part from now on. */
export interface CostoDeLista {
  readonly numeroParte: string
  readonly marcaPieza?: string
  readonly nombre: string
  readonly costo: number
  /** Known already, from the supplier's earlier invoices. */
  readonly articulo?: Articulo
  /** Pieces in what that cost is for. */
  readonly piezas?: number
}

const ELIGE = 'Elige cuál es en «Columnas del archivo».'

const columna = (etiqueta: string, otros: readonly string[]) => ({ etiqueta, otros, ayuda: '', ejemplo: '' })
const COLUMNAS = {
  numero_parte: columna('Número de parte', [
    'no_parte',
    'num_parte',
    'numero_de_parte',
    'no_de_parte',
    'parte',
    'codigo',
    'clave',
    ...OTROS_NUMEROS,
  ]),
  marca_pieza: columna('Marca', ['marca', 'fabricante']),
  nombre: columna('Nombre', ['descripcion', 'producto', 'articulo']),
  costo: columna('Costo', [
    'costo_nuevo',
    'precio_lista_proveedor',
    'precio_distribuidor',
    'precio_compra',
    'costo_unitario',
    // What he calls a price is the shop's cost: first the one that is most likely its own.
    'precio_neto',
    'neto',
    'precio_mayoreo',
    'mayoreo',
    'precio_unitario',
    'precio',
    'precio_lista',
    'importe',
  ]),
}

/** A wholesaler's list. */
export function leerListaMayorista(
  tabla: FilasTabla,
  elegidas?: ColumnasElegidas,
): Promise<LecturaImportacion<CostoDeLista>> {
  return leerConPlantilla<keyof typeof COLUMNAS, CostoDeLista>(tabla, {
    columnas: COLUMNAS,
    requerida: 'numero_parte',
    faltaRequerida: `Ninguna columna se llama número de parte, código o SKU. ${ELIGE}`,
    elegidas,
    leerFila: (celda, _, hay) => {
      const texto = (cual: keyof typeof COLUMNAS) => textoCeldaImportada(celda(cual), 120)
      const numeroParte = codigoDeCelda(texto('numero_parte')).toUpperCase()
      const costo = cifraImportada(celda('costo'), COLUMNAS.costo.etiqueta)
      if (!hay('costo')) throw new FilaInvalida(`Ninguna columna se llama costo o precio. ${ELIGE}`)
      if (!numeroParte) throw new FilaInvalida('Falta el número de parte')
      if (!costo) throw new FilaInvalida(`${numeroParte} no trae costo`)
      return { numeroParte, marcaPieza: texto('marca_pieza').toUpperCase(), nombre: texto('nombre'), costo }
    },
  })
}

/** The same from a purchase invoice. */
export async function leerPreciosCfdi(xml: Uint8Array): Promise<LecturaImportacion<CostoDeLista>> {
  const { lineas } = await leerFacturaDeCompra(xml)
  const filas = lineas
    .filter(({ costoUnitario }) => costoUnitario > 0)
    .map(({ codigo, descripcion, costoUnitario, articuloSugerido, confianza, factorConversion }) => ({
      numeroParte: codigo.toUpperCase(),
      nombre: descripcion,
      costo: costoUnitario,
      articulo:
        articuloSugerido && confianza === 'alta'
          ? buscar('ListaArticulos').porNumero(articuloSugerido.idArticulo)
          : undefined,
      piezas: factorConversion,
    }))
  return { filas, errores: [], columnasSinUso: [] }
}

/** Of the part's sheet, or of the product itself. */
const OTROS_PRECIOS = {
  precio_mecanico: 'Mecánico',
  precio_taller: 'Taller',
  precio_mayoreo_refac: 'Flotilla',
  precioMayoreo: 'Mayoreo',
} as const

interface OtroPrecio {
  readonly columna: keyof typeof OTROS_PRECIOS
  readonly etiqueta: string
  readonly antes: number
  readonly ahora: number
}

/** What a new cost means for a product of the shop. Costs are without VAT, prices as the customer pays them. */
export interface CruceCosto {
  readonly idUuid: string
  readonly articulo: Articulo
  readonly codigo: string
  readonly costoAnterior: number
  readonly costoNuevo: number
  readonly precioAnterior: number
  readonly precioSugerido: number
  /** What others pay for it, which follows the price. */
  readonly otros: readonly OtroPrecio[]
  /** Sale units in what the list's price is for: it was divided by them. */
  readonly piezas: number
  /** What the list calls it. */
  readonly enLista: string
  /** It may be another part. */
  readonly dudosa: boolean
}

interface ComoSeCruza {
  /** Percent on top of the cost, at the least. */
  readonly margenMinimo: number
  /** The list's prices hold VAT. */
  readonly conIva: boolean
}

/** Lists tell cents, and the catalogue more than that; screws cost less than a cent. */
const mismoCosto = (uno: number, otro: number) =>
  Math.abs(uno - otro) <= Math.min(0.0051, 0.005 * Math.max(uno, otro))

/** A shop that writes $888 on its shelves doesn't want $932.41 there: up to the next price of today's kind. */
function comoSeEscribe(precio: number, deHoy: number): number {
  const paso = [1, 0.5, 0.1].find(
    uno => uno <= precio / 50 && mismoMonto(deHoy, Math.round(deHoy / uno) * uno),
  )
  return paso ? redondear2(Math.ceil((precio - 0.005) / paso) * paso) : precio
}

/** In the same proportion as the price: whoever buys every week would go on paying what it cost a year ago. */
function otrosPrecios(articulo: Articulo, precioAnterior: number, precioSugerido: number): OtroPrecio[] {
  if (precioAnterior <= 0 || mismoMonto(precioAnterior, precioSugerido)) return []
  const { precioMayoreo } = articulo
  const suyos: Partial<Record<keyof typeof OTROS_PRECIOS, unknown>> = {
    ...obtenerRefacciones().fichaDe(articulo),
    precioMayoreo,
  }
  return Object.entries(OTROS_PRECIOS).flatMap(([columna, etiqueta]) => {
    const antes = precioConIva(Number(suyos[columna as keyof typeof OTROS_PRECIOS] ?? 0))
    const ahora = comoSeEscribe(redondear2((antes * precioSugerido) / precioAnterior), antes)
    return antes > 0 ? { columna: columna as keyof typeof OTROS_PRECIOS, etiqueta, antes, ahora } : []
  })
}

export function cruzar(
  fila: CostoDeLista,
  articulo: Articulo,
  { margenMinimo, conIva }: ComoSeCruza,
  dudosa = false,
): CruceCosto {
  const { numero_parte = '', factor_conversion = 1 } = obtenerRefacciones().fichaDe(articulo) ?? {}
  const piezas = fila.piezas && fila.piezas !== 1 ? fila.piezas : factor_conversion
  const { precioCompra: costoAnterior } = articulo
  const leido = redondear6(fila.costo / piezas / (conIva ? 1 + ivaDeCompra(articulo) : 1))
  const costoNuevo = mismoCosto(leido, costoAnterior) ? costoAnterior : leido
  const neto = netoDeLista(articulo.precioVenta, articulo)
  // What the shop earns on it today stays; where nobody knows its cost, the price does.
  const deHoy = neto / (costoAnterior > 0 ? costoAnterior : costoNuevo)
  const factor = Math.max(1 + margenMinimo / 100, deHoy)
  const precioAnterior = precioConIva(articulo.precioVenta)
  const precioSugerido = comoSeEscribe(
    precioConIva(listaDeNeto(costoNuevo * factor, articulo)),
    precioAnterior,
  )
  return {
    idUuid: articulo.idUuid,
    articulo,
    codigo: numero_parte || fila.numeroParte,
    costoAnterior,
    costoNuevo,
    precioAnterior,
    precioSugerido,
    otros: otrosPrecios(articulo, precioAnterior, precioSugerido),
    piezas,
    enLista: fila.nombre.trim(),
    dudosa,
  }
}

/** Which products the list means, each once: of two rows for one the later counts. `sobran`: how many are in no catalogue. */
export async function cruzarConCatalogo(filas: readonly CostoDeLista[]) {
  const pares = new Map<
    string,
    { readonly fila: CostoDeLista; readonly articulo: Articulo; readonly dudosa: boolean }
  >()
  let sobran = 0
  for (const fila of filas) {
    const hallada = hallarConDuda(fila)
    const articulo = hallada && !hallada.dudosa ? hallada.articulo : (fila.articulo ?? hallada?.articulo)
    if (articulo)
      pares.set(articulo.idUuid, { fila, articulo, dudosa: hallada?.dudosa === true && !fila.articulo })
    else sobran++
    await ceder()
  }
  return { pares: [...pares.values()], sobran }
}

/** In percent; 0 where there was no cost before. */
export const variacionPorcentual = ({ costoAnterior, costoNuevo }: CruceCosto): number =>
  costoAnterior > 0 ? redondear2(((costoNuevo - costoAnterior) / costoAnterior) * 100) : 0

export const cambiaCosto = ({ costoAnterior, costoNuevo }: CruceCosto) => costoAnterior !== costoNuevo
export const cambiaPrecio = ({ precioAnterior, precioSugerido }: CruceCosto) =>
  !mismoMonto(precioAnterior, precioSugerido)

/** More than double: a box was priced against a piece, or a point is missing. */
const SALTO = 2

/**
 * Taken over unless somebody says otherwise: no cheaper price, nothing that was bought in packages or may be another part, and no
 * cost that can't be held against an older one, or has leapt.
 */
export const seRecomienda = (cruce: CruceCosto): boolean =>
  !cruce.dudosa &&
  cruce.piezas === 1 &&
  cruce.costoAnterior > 0 &&
  cruce.costoNuevo <= cruce.costoAnterior * SALTO &&
  cruce.precioSugerido >= cruce.precioAnterior &&
  (cambiaCosto(cruce) || cambiaPrecio(cruce))

/** What the product and its part's sheet keep of it. */
export function cambiosDeCruce(cruce: CruceCosto) {
  const { precioMayoreo, ...ficha } = Object.fromEntries(
    cruce.otros.map(({ columna, ahora }) => [columna, precioSinIva(ahora)]),
  )
  const datos = {
    ...(cambiaCosto(cruce) && { precioCompra: cruce.costoNuevo }),
    ...(cambiaPrecio(cruce) && { precioVenta: precioSinIva(cruce.precioSugerido) }),
    ...(precioMayoreo && { precioMayoreo }),
  }
  return { datos, ficha: ficha as Partial<DatosFicha> }
}

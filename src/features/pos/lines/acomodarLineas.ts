import type { Articulo } from '#business/article/Articulo'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { IVA_GENERAL } from '#business/document/totales'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { cargarLotes, hayLotes } from '#business/goods/tomarDeLotes'
import { cargarCampanas } from '#business/price/ListaCampanas'
import type { PrecioDeLinea } from '#business/price/precioDeVenta'
import { buscar } from '#registry'
import { cantidadDe, type LineaAbierta } from './lineas'
import { loPusoElNegocio } from './loPusoElNegocio'
import { type EnVenta, precioDeLinea } from './precioDeLinea'
import { type LotesDe, type Porcion, queEs, repartirLotes } from './repartirLotes'

type Lineas = readonly LineaAbierta[]

interface DocumentoAbierto extends Pick<EnVenta, 'comprador'> {
  readonly lineas: Lineas
  /** The stored document that is being worked on; a credit sale has taken its goods already. */
  readonly documento: DetalleVenta | undefined
  readonly notaCredito: boolean
  readonly aplicaIva: boolean
  readonly ivaFijo?: number
}

/** Ends when offers and batches are at hand; the till does without what can't be read. */
export const cargarCondiciones = () => Promise.allSettled([cargarCampanas(), hayLotes() && cargarLotes()])

const sinLotes: LotesDe = () => []
const lotesDe: LotesDe = ({ idArticulo = 0, idVariante }) => {
  const articulo = buscar('ListaArticulos').porNumero(idArticulo)
  if (!articulo) return []
  const partes = obtenerLotes().partes(articulo, idVariante)
  return partes.map(({ lote: idLote, ...parte }) => ({ ...parte, idLote }))
}

/** What a credit sale took off the shelf before it was opened again, see `queEs`. */
function yaVendidas({ documento, notaCredito }: DocumentoAbierto): ReadonlyMap<string, readonly Porcion[]> {
  const vendidas = new Map<string, Porcion[]>()
  for (const linea of (notaCredito && documento?.items) || [])
    for (const pieza of linea.componentesKit ?? [{ ...linea, costo: linea.costoLote }]) {
      const { idLote, cantidad, costo } = pieza
      if (pieza.idArticulo === undefined) continue
      vendidas.set(queEs(pieza), [...(vendidas.get(queEs(pieza)) ?? []), { idLote, cantidad, costo }])
    }
  return vendidas
}

interface Opciones {
  /** Another customer, another price: all of them are priced anew. */
  readonly todas?: boolean
  /** Its price is wanted anew in any case; the catalogue may not have been read yet. */
  readonly articulo?: Articulo
}

/**
 * The lines of a document from now on, with the batches and prices that follow from all of them together. An article of
 * which there is as much as before keeps its price: the customer has been told it.
 */
export function acomodarLineas(
  nuevas: Lineas,
  documento: DocumentoAbierto,
  { todas = false, articulo: conocido }: Opciones = {},
): Lineas {
  const lineas = repartirLotes(nuevas, hayLotes() ? lotesDe : sinLotes, yaVendidas(documento))
  const articuloDe = (linea: LineaAbierta) =>
    articuloDeLinea(linea) ?? (linea.idArticulo === conocido?.idArticulo ? conocido : undefined)
  const cambio = (id: number) =>
    id === conocido?.idArticulo || cantidadDe(lineas, id) !== cantidadDe(documento.lineas, id)
  return lineas.map(linea => {
    const { idArticulo, precioFijo } = linea
    if (idArticulo === undefined || !(todas || cambio(idArticulo))) return linea
    const precio = precioDeLinea(linea, { ...documento, lineas }, articuloDe(linea))?.deLinea
    if (!precio) return linea
    if (!precioFijo) return { ...linea, ...precio }
    // What a note has sold was no gift because it costs more by now.
    if (documento.notaCredito && linea.precioLista !== undefined) return linea
    return linea.tasaIva === precio.tasaIva ? { ...linea, precioLista: precio.precioLista } : linea
  })
}

const pagado = ({ precioUnitario, tasaIva = IVA_GENERAL }: PrecioDeLinea, aplicaIva: boolean) =>
  aplicaIva ? precioUnitario * (1 + tasaIva / 100) : precioUnitario

/**
 * A stored document keeps the prices that the customer was told. Those that are still today's follow the catalogue again;
 * `guardadas` are its lines as they came.
 */
export function reconocerPrecios(guardadas: Lineas, documento: DocumentoAbierto): Lineas {
  const { lineas, aplicaIva, ivaFijo } = documento
  const deHoy = new Map<number, PrecioDeLinea>()
  for (const linea of guardadas) {
    const hoy = precioDeLinea(linea, { ...documento, lineas: guardadas })?.deLinea
    if (hoy && Math.abs(pagado(hoy, aplicaIva) - pagado(linea, aplicaIva)) < 1e-5) deHoy.set(linea.clave, hoy)
  }
  // Before each article had a rate of its own, food was sold with VAT. Where that was taken off, it cost less.
  const seCorrigen = aplicaIva && ivaFijo === undefined
  return lineas.map(linea => {
    if (linea.precioFijo !== 'guardado') return linea
    const hoy = deHoy.get(linea.clave)
    const puesto = loPusoElNegocio(linea, { lineas: guardadas }) ? 'negocio' : 'tecleado'
    return { ...linea, ...(seCorrigen && hoy), precioFijo: hoy ? undefined : puesto }
  })
}

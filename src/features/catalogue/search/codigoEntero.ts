import type { Articulo } from '#business/article/Articulo'
import { kilosDe, leerCodigoBascula, leerConfigEtiqueta } from '#business/article/codigoBascula'
import { compactarCodigo } from '#business/article/textosBusqueda'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { redondear6 } from '#data/database/valores'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { interpretarEscaneo } from '#ui/scanner/lecturaEscaneo'
import { leerDinero } from '#ui/text/formato'
import { type ListaVariantes, obtenerListaVariantes } from '../ListaVariantes'

/** "3*7501…" is three of them; "3*" alone has no code. */
export function separarCantidad(texto: string): { cantidad: number; codigo: string; dada: boolean } {
  const partes = /^\s*([\d.,]{1,10}|[1-9]\/[1-9])\s*\*\s*(.*)$/.exec(texto)
  // "1/4*jamón" is how a quarter of a kilo is asked for.
  const [entero = '', entre = '1'] = (partes?.[1] ?? '').split('/')
  const cantidad = redondear6((leerDinero(entero) ?? 0) / Number(entre))
  return cantidad > 0
    ? { cantidad, codigo: partes![2]!.trim(), dada: true }
    : { cantidad: 1, codigo: texto.trim(), dada: false }
}

/** Labels of our own hold the name too: "name|SKU". */
export function partirLectura(texto: string) {
  const { cantidad, codigo: escrito, dada } = separarCantidad(texto)
  const { texto: leido, nombre, clave, esQrEtiqueta } = interpretarEscaneo(escrito)
  if (!esQrEtiqueta) return { codigo: leido, nombre: leido, cantidad, dada }
  return { codigo: clave ?? nombre ?? '', nombre: nombre ?? clave ?? '', cantidad, dada }
}

/** Ends when every code of the business can be read or, for a barcode of the catalogue, as soon as that one can. */
export async function cargarCodigos(codigo = ''): Promise<void> {
  const lista = buscar('ListaArticulos')
  await lista.carga
  if (codigo && lista.conBarras(codigo).length > 0) return
  const refacciones = moduloEnUso('compatibilidad') ? obtenerRefacciones() : undefined
  await Promise.all([
    moduloEnUso('variantes') ? obtenerListaVariantes().carga : undefined,
    refacciones?.fichas.carga,
    refacciones?.equivalentes.carga,
  ])
}

/** What a whole code stands for. */
export interface CodigoEntero {
  /** Several where they share the code. */
  readonly articulos: readonly Articulo[]
  /** The size or colour that has this code. */
  readonly variante?: VarianteProducto
  /** What a label of the scale says that is in the bag. */
  readonly kilos?: number
}

function hallarBarras(codigo: string): CodigoEntero | undefined {
  const articulos = buscar('ListaArticulos').conBarras(codigo)
  return articulos.length > 0 ? { articulos } : hallarVariante(variantes => variantes.conBarras(codigo))
}

function hallarVariante(
  hallar: (variantes: ListaVariantes) => VarianteProducto | undefined,
): CodigoEntero | undefined {
  const variante = moduloEnUso('variantes') ? hallar(obtenerListaVariantes()) : undefined
  const articulo = variante && buscar('ListaArticulos').porUuid(variante.idProducto)
  // What is a service by now has no sizes, as long as it is one.
  return articulo && { articulos: [articulo], ...(!articulo.esServicio && { variante }) }
}

/** Those of a maker who calls them so himself. Two makers may have the same number. */
export function conNumeroDeParte(codigo: string): readonly Articulo[] {
  return conAlgunNumero(codigo).filter(articulo => {
    const { numero_parte = '' } = obtenerRefacciones().fichaDe(articulo) ?? {}
    return compactarCodigo(numero_parte) === compactarCodigo(codigo)
  })
}

function conAlgunNumero(codigo: string): readonly Articulo[] {
  if (!moduloEnUso('compatibilidad')) return []
  const lista = buscar('ListaArticulos')
  return obtenerRefacciones()
    .conCodigo(codigo)
    .flatMap(uuid => lista.porUuid(uuid) ?? [])
}

/** By its own part number or, where none has that, by the code of another maker. */
function hallarPieza(codigo: string): readonly Articulo[] {
  const propios = conNumeroDeParte(codigo)
  return propios.length > 0 ? propios : conAlgunNumero(codigo)
}

/** What a label of the scale says; nothing for any other code. */
export const leerEtiquetaBascula = (codigo: string) =>
  /^2\d{12}$/.test(codigo)
    ? leerCodigoBascula(leerConfigEtiqueta(buscar('PreferenciasApp').configBascula.etiqueta), codigo)
    : undefined

/** A label of the scale names one article by its PLU or, where none has it, by the key that stands there. */
function hallarPesado(codigo: string): CodigoEntero | undefined {
  const leido = leerEtiquetaBascula(codigo)
  if (!leido) return undefined
  const lista = buscar('ListaArticulos')
  const claves = [leido.plu, leido.plu.replace(/^0+(?=\d)/, '')]
  const [articulo, ...otros] =
    [
      lista.conPlu(Number(leido.plu)),
      ...claves.map(clave => lista.conClave(clave, ['sku', 'claveProveedor'])),
    ].find(({ length }) => length > 0) ?? []
  const kilos = articulo && otros.length === 0 ? kilosDe(leido, articulo) : 0
  return kilos > 0 ? { articulos: [articulo!], kilos } : undefined
}

/** Barcode, scale's label, SKU, supplier's keys, part number, PLU: the first kind that fits decides. */
export function hallarEntero(codigo: string): CodigoEntero | undefined {
  if (!codigo) return undefined
  const lista = buscar('ListaArticulos')
  const porClave = (articulos: readonly Articulo[]) => (articulos.length > 0 ? { articulos } : undefined)
  return (
    hallarBarras(codigo) ??
    hallarPesado(codigo) ??
    porClave(lista.conClave(codigo)) ??
    hallarVariante(variantes => variantes.conSku(codigo)) ??
    porClave(hallarPieza(codigo)) ??
    porClave(/^\d{1,9}$/.test(codigo) ? lista.conPlu(Number(codigo)) : [])
  )
}

/** What a supplier's paper names by this code: his own key says more than one of ours that looks the same. */
export function leerCodigoDeProveedor(codigo: string): readonly Articulo[] {
  if (!codigo.trim()) return []
  const claves = ['skuProveedor', 'claveProveedor', 'sku'] as const
  return hallarBarras(codigo)?.articulos ?? buscar('ListaArticulos').conClave(codigo, claves)
}

/** Whether a whole code of the catalogue was read: asked of whatever a scanner types anywhere. */
export const conoceCodigo = (texto: string): boolean =>
  hallarEntero(partirLectura(texto).codigo) !== undefined

/** What other features may ask of the catalogue. */

import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirEmergente, abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { PrecargaArticulo } from './editor/DatosArticulo'
import { obtenerListaVariantes } from './ListaVariantes'
import { pareceCodigo } from './search/coincidencias'
import { obtenerIndiceBusqueda } from './search/IndiceBusqueda'
import { obtenerListaTaxonomia } from './taxonomy/ListaTaxonomia'

interface ResultadoCodigo {
  /** "barras": by barcode, "clave": by SKU or PLU, "nombre": only the name holds it. */
  tipo: 'ninguno' | 'barras' | 'clave' | 'nombre'
  articulos: readonly Articulo[]
}

const SelectorArticulo = vistaPerezosa(
  async () => (await import('./picker/SelectorArticulo')).SelectorArticulo,
)
const FormularioArticulo = vistaPerezosa(
  async () => (await import('./editor/FormularioArticulo')).FormularioArticulo,
)
/**
 * The dialog in which the user picks one product that has stock; nothing when he leaves it. It begins with what is
 * already known to be searched for.
 */
export const elegirArticulo = (titulo: string, busqueda = ''): Promise<Articulo | undefined> =>
  abrirEmergente<Articulo>(cerrar => createElement(SelectorArticulo, { titulo, busqueda, cerrar }), {
    tipo: 'dialogo',
    nombre: 'elegir-articulo',
  })

/** The best products for a text; without one, the first of the list. */
export function buscarArticulos(consulta: string, limite = 40): readonly Articulo[] {
  return obtenerIndiceBusqueda().buscarYOrdenar(buscar('ListaArticulos').todos, consulta).slice(0, limite)
}

/** The product of which one size or colour has this barcode. */
export function articuloDeVariante(codigo: string) {
  const variante = moduloEnUso('variantes') ? obtenerListaVariantes().conBarras(codigo) : undefined
  const articulo = variante && buscar('ListaArticulos').porUuid(variante.idProducto)
  return articulo && { articulo, variante }
}

/** The products that a scanned code stands for. */
export function resolverCodigoEscaneado(codigo: string): ResultadoCodigo {
  const buscado = codigo.trim().toLowerCase()
  if (!buscado) return { tipo: 'ninguno', articulos: [] }
  const lista = buscar('ListaArticulos')
  const conBarras = lista.conBarras(codigo)
  if (conBarras.length > 0) return { tipo: 'barras', articulos: conBarras }
  const deVariante = articuloDeVariante(codigo)
  if (deVariante) return { tipo: 'barras', articulos: [deVariante.articulo] }
  const formas: [ResultadoCodigo['tipo'], (articulo: Articulo) => boolean][] = [
    ['clave', a => a.sku.trim().toLowerCase() === buscado],
    ['clave', a => String(a.plu) === buscado],
    ['nombre', a => a.nombre.toLowerCase().includes(buscado)],
  ]
  for (const [tipo, coincide] of formas) {
    const articulos = lista.todos.filter(coincide)
    if (articulos.length > 0) return { tipo, articulos }
  }
  return { tipo: 'ninguno', articulos: [] }
}

/** The form to add a product or, given one, to change it. Answers the saved product. */
export async function abrirFormularioArticulo({
  articulo,
  precarga,
}: {
  articulo?: Articulo
  precarga?: PrecargaArticulo
} = {}): Promise<Articulo | undefined> {
  if (!puedeEditarArticulos()) {
    void avisoAdvertencia('No tienes permiso para alta o edición de artículos.', { titulo: 'Sin permiso' })
    return undefined
  }
  // The form begins with what these know.
  await Promise.all([obtenerListaTaxonomia().carga, obtenerListaVariantes().carga])
  return abrirEmergente<Articulo>(
    cerrar => createElement(FormularioArticulo, { articulo, precarga, cerrar }),
    {
      tipo: 'dialogo',
      nombre: 'formulario-articulo',
    },
  )
}

export const abrirDetalleArticulo = (articulo: Articulo) =>
  abrirRuta('/detalle-articulo', {
    consulta: { id: articulo.idUuid },
    argumentos: { articulo },
  })

/** The product of a scanned code; the user picks one where it isn't plain which. Waits until the catalogue has been read. */
export async function elegirEscaneado(titulo: string, codigo: string): Promise<Articulo | undefined> {
  await buscar('ListaArticulos').carga
  const { articulos } = resolverCodigoEscaneado(codigo)
  return articulos.length === 1 ? articulos[0] : elegirArticulo(titulo, codigo)
}

/** A code that no product has: add one? Answers the product that was added. */
export async function ofrecerAltaPorCodigo(codigo: string): Promise<Articulo | undefined> {
  const texto = `No existe ningún artículo con el código:\n${codigo}`
  if (!puedeEditarArticulos()) {
    void avisoAdvertencia(texto, { titulo: 'Artículo no encontrado' })
    return undefined
  }
  const alta = await confirmar('Artículo no encontrado', texto, {
    confirmar: 'Dar de alta',
    cancelar: 'Cerrar',
    icono: 'add',
  })
  return alta ? abrirFormularioArticulo({ precarga: precargaDeTexto(codigo) }) : undefined
}

/** The product that has come and is in somebody's hand; one that nobody knows yet may be added. */
export async function escanearRecibido(codigo: string): Promise<Articulo | undefined> {
  // Right after the start nobody knows yet what exists.
  await buscar('ListaArticulos').carga
  const { articulos } = resolverCodigoEscaneado(codigo)
  return articulos.length > 1
    ? elegirArticulo('Artículo recibido', codigo)
    : (articulos[0] ?? ofrecerAltaPorCodigo(codigo))
}

/** What was searched for in vain, as the beginning of a new product. */
export function precargaDeTexto(texto: string): PrecargaArticulo {
  const limpio = texto.trim()
  if (/^\d{6,}$/.test(limpio)) return { codigoBarras: limpio }
  return pareceCodigo(limpio) ? { sku: limpio } : { nombre: limpio }
}

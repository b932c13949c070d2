/** What other features may ask of the catalogue. */

import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirEmergente, abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { PrecargaArticulo } from './editor/DatosArticulo'
import { obtenerListaVariantes } from './ListaVariantes'
import { cargarCodigos, leerCodigoDeProveedor, separarCantidad } from './search/codigoEntero'
import { pareceCodigo, seRefiereA } from './search/coincidencias'
import { obtenerIndiceBusqueda } from './search/IndiceBusqueda'
import { leerCodigo } from './search/leerCodigo'
import { obtenerListaTaxonomia } from './taxonomy/ListaTaxonomia'

export { cargarCodigos, leerCodigo, leerCodigoDeProveedor, separarCantidad, seRefiereA }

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

/**
 * The product of a scanned code. The user picks one where it isn't plain which, and may add one that nobody knows. Waits
 * until the catalogue has been read.
 */
export async function elegirEscaneado(titulo: string, texto: string): Promise<Articulo | undefined> {
  await cargarCodigos()
  const { exacto, articulos, codigo } = leerCodigo(texto)
  if (articulos.length === 0) return ofrecerAltaPorCodigo(codigo)
  return exacto && articulos.length === 1 ? articulos[0] : elegirArticulo(titulo, codigo)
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

/** The product that has come and is in somebody's hand. */
export const escanearRecibido = (texto: string) => elegirEscaneado('Artículo recibido', texto)

/** What was searched for in vain, as the beginning of a new product. */
export function precargaDeTexto(texto: string): PrecargaArticulo {
  const limpio = texto.trim()
  if (/^\d{6,}$/.test(limpio)) return { codigoBarras: limpio }
  return pareceCodigo(limpio) ? { sku: limpio } : { nombre: limpio }
}

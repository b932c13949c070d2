/** What other features may ask of the catalogue. */

import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirEmergente, abrirRuta } from '#nav/routes/navegador'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { abrirFormularioArticulo } from './editor/abrirFormularioArticulo'
import { precargaDeTexto } from './editor/precargaDeTexto'
import { Renglones } from './lines/Renglones'
import { buscarArticulos } from './search/buscarArticulos'
import { cargarCodigos, leerCodigoDeProveedor, separarCantidad } from './search/codigoEntero'
import { seRefiereA } from './search/coincidencias'
import { leerCodigo } from './search/leerCodigo'

export {
  abrirFormularioArticulo,
  buscarArticulos,
  cargarCodigos,
  leerCodigo,
  leerCodigoDeProveedor,
  precargaDeTexto,
  Renglones,
  separarCantidad,
  seRefiereA,
}

/** The lines of a document, and how they are entered … */
export const CapturaRenglones = vistaPerezosa(
  async () => (await import('./lines/CapturaRenglones')).CapturaRenglones,
) as typeof import('./lines/CapturaRenglones').CapturaRenglones
/** … and the whole page of one that is filled in and saved. */
export const PaginaRenglones = vistaPerezosa(
  async () => (await import('./lines/PaginaRenglones')).PaginaRenglones,
) as typeof import('./lines/PaginaRenglones').PaginaRenglones

const SelectorArticulo = vistaPerezosa(
  async () => (await import('./picker/SelectorArticulo')).SelectorArticulo,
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

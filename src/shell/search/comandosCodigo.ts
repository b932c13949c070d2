import type { Articulo } from '#business/article/Articulo'
import { precioHoy } from '#business/price/precioHoy'
import { hallarEntero, partirLectura } from '#features/catalogue/search/codigoEntero'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { buscarOpcional } from '#registry'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { codigoSinLista } from './codigoSinLista'
import type { ComandoPaleta } from './comandosPaleta'

/** Fewer signs are a word on its way, or an amount. */
const MINIMO = 4
const BARRAS = /^\d{8,}$/

/** One product, with what somebody asks for most. */
export const comandoDeArticulo = (articulo: Articulo): ComandoPaleta => ({
  titulo: articulo.nombre,
  seccion: `Producto · ${formatearDinero(precioHoy(articulo).pagado)} · Stock ${formatearCantidad(articulo.stock)}`,
  palabrasClave: '',
  icono: 'inventory_2_outlined',
  accion: async () => (await catalogo()).abrirDetalleArticulo(articulo),
})

const catalogo = () => import('#features/catalogue/puertas')

const yaLeidos = () => buscarOpcional('ListaArticulos')?.cargada === true

function leerCodigo(texto: string): string | undefined {
  const { codigo } = partirLectura(texto)
  const seBusca = buscarOpcional('ListaArticulos') && rutaPermitidaPorGuardas('/detalle-articulo')
  return seBusca && codigo.length >= MINIMO && /\d/.test(codigo) ? codigo : undefined
}

/** A code that is scanned or typed where anything is searched for is that of a product. */
export function comandosCodigo(texto: string): ComandoPaleta[] {
  const codigo = leerCodigo(texto)
  if (!codigo) return []
  const articulos = yaLeidos() ? hallarEntero(codigo)?.articulos : codigoSinLista(codigo)
  return articulos?.map(comandoDeArticulo) ?? []
}

/** Says so where a barcode was typed that nothing has. */
export function codigoDesconocido(texto: string): ComandoPaleta[] {
  const codigo = leerCodigo(texto)
  if (!codigo || !BARRAS.test(codigo) || !yaLeidos()) return []
  const avisar = async () => {
    const { abrirDetalleArticulo, avisarDesconocido } = await catalogo()
    avisarDesconocido(codigo, abrirDetalleArticulo)
  }
  return [
    {
      titulo: `Ningún artículo tiene el código ${codigo}`,
      seccion: 'Productos',
      palabrasClave: '',
      icono: 'search_off',
      accion: avisar,
    },
  ]
}

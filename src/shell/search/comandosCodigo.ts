import { hallarEntero, partirLectura } from '#features/catalogue/search/codigoEntero'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { buscarOpcional } from '#registry'
import { formatearCantidad } from '#ui/text/formato'
import { codigoSinLista } from './codigoSinLista'
import type { ComandoPaleta } from './comandosPaleta'

/** Fewer signs are a word on its way, or an amount. */
const MINIMO = 4
const BARRAS = /^\d{8,}$/

const catalogo = () => import('#features/catalogue/puertas')

/** A code that is scanned or typed where anything is searched for is that of a product. */
export function comandosCodigo(texto: string): ComandoPaleta[] {
  const { codigo } = partirLectura(texto)
  const lista = buscarOpcional('ListaArticulos')
  if (codigo.length < MINIMO || !/\d/.test(codigo) || !lista) return []
  if (!rutaPermitidaPorGuardas('/detalle-articulo')) return []
  const articulos = lista.cargada ? hallarEntero(codigo)?.articulos : codigoSinLista(codigo)
  if (articulos)
    return articulos.map(articulo => ({
      titulo: articulo.nombre,
      seccion: `Producto · Stock ${formatearCantidad(articulo.stock)}`,
      palabrasClave: '',
      icono: 'inventory_2_outlined',
      accion: async () => (await catalogo()).abrirDetalleArticulo(articulo),
    }))
  if (!BARRAS.test(codigo)) return []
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

import { cargarCodigos, leerCodigo } from '#features/catalogue/puertas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import type { EntradaPedido } from './PedidoProveedor'

interface TituloPedido {
  readonly titulo: string
  /** Whoever scans here means that article, in the size whose code it is. */
  readonly entradas: readonly EntradaPedido[]
}

/** What was typed as the title of an order: a barcode is none. */
export async function leerTitulo(escrito: string): Promise<TituloPedido> {
  const titulo = escrito.trim()
  if (!/^\d{8,}$/.test(titulo)) return { titulo, entradas: [] }
  await cargarCodigos()
  const { exacto, articulos, variante, cantidad } = leerCodigo(titulo)
  if (exacto)
    return {
      titulo: '',
      entradas: articulos.slice(0, 1).map(articulo => ({ articulo, idVariante: variante?.idUuid, cantidad })),
    }
  // "31122026" may be a day.
  if (titulo.length < 12) return { titulo, entradas: [] }
  mostrarAviso('Pedido', `${titulo} no está en el catálogo. Escanéalo en el pedido para darlo de alta.`)
  return { titulo: '', entradas: [] }
}

/** Asks how a new order is to be called; nothing where somebody went back. */
export async function pedirTitulo(pista = 'Ej. Surtido semanal'): Promise<TituloPedido | undefined> {
  const escrito = await ingresarTexto({
    titulo: 'Nuevo pedido',
    etiqueta: 'Título (opcional)',
    pista,
    guardar: 'Crear',
  })
  return escrito === undefined ? undefined : leerTitulo(escrito)
}

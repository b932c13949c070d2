import { plataforma } from '#platform/Plataforma'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { agruparPedidoProveedor, type EntradaPedido } from './textoPedido'

/** What to order, as the file that suppliers take. */
export async function guardarTxtPedido(entradas: readonly EntradaPedido[], de: string | number = Date.now()) {
  const texto = agruparPedidoProveedor(entradas)
  if (!texto) return mostrarAviso('Proveedor', 'No hay SKU/SKU proveedor válidos para generar el archivo')
  try {
    const bytes = new TextEncoder().encode(texto)
    const nombre = `pedido_proveedor_${de}.txt`
    if (await plataforma().sistema.guardarArchivo(nombre, bytes, 'text/plain'))
      mostrarAviso('Proveedor', 'TXT generado correctamente')
  } catch (error) {
    await avisoError('No se pudo generar el TXT para proveedor', { titulo: 'Proveedor', error })
  }
}

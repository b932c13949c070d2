import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { agruparPedidoProveedor, type EntradaPedido } from './textoPedido'

/** A line for each code: "4 X BUJ-12". */
export function textoParaProveedor(entradas: readonly EntradaPedido[]): string {
  const texto = agruparPedidoProveedor(entradas)
  if (!texto) mostrarAviso('Proveedor', 'No hay SKU/SKU proveedor válidos para generar el archivo')
  return texto
}

/** What to order, as the file that suppliers take. */
export async function guardarTxtPedido(
  entradas: readonly EntradaPedido[],
  nombre = `pedido_proveedor_${Date.now()}.txt`,
): Promise<void> {
  const texto = textoParaProveedor(entradas)
  if (!texto) return
  try {
    const bytes = new TextEncoder().encode(texto)
    if (await entregarArchivo({ nombre, tipo: 'text/plain', bytes }))
      mostrarAviso('Proveedor', 'TXT generado correctamente')
  } catch (error) {
    await avisoError('No se pudo generar el TXT para proveedor', { titulo: 'Proveedor', error })
  }
}

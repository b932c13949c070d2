import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { agruparPedidoProveedor, type EntradaPedido } from './textoPedido'

/** A line for each code: "4 X BUJ-12". What has none can't be in it, and the user is told. */
export async function textoParaProveedor(entradas: readonly EntradaPedido[]): Promise<string> {
  const texto = agruparPedidoProveedor(entradas)
  const sinCodigo = entradas.filter(({ sku, skuProveedor }) => !`${sku}${skuProveedor}`.trim()).length
  if (!texto) mostrarAviso('Proveedor', 'No hay SKU/SKU proveedor válidos para generar el archivo')
  else if (sinCodigo)
    await avisoAdvertencia(
      sinCodigo === 1
        ? 'Un artículo no tiene SKU y no va en el texto.'
        : `${sinCodigo} artículos no tienen SKU y no van en el texto.`,
    )
  return texto
}

/** What to order, as the file that suppliers take. */
export async function guardarTxtPedido(
  entradas: readonly EntradaPedido[],
  nombre = `pedido_proveedor_${Date.now()}.txt`,
): Promise<void> {
  const texto = await textoParaProveedor(entradas)
  if (!texto) return
  try {
    const bytes = new TextEncoder().encode(texto)
    if (await entregarArchivo({ nombre, tipo: 'text/plain', bytes }))
      mostrarAviso('Proveedor', 'TXT generado correctamente')
  } catch (error) {
    await avisoError('No se pudo generar el TXT para proveedor', { titulo: 'Proveedor', error })
  }
}

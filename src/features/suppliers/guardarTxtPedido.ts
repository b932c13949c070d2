import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { agruparPedidoProveedor, type EntradaPedido } from './textoPedido'

type LeerEntradas = () => readonly EntradaPedido[]

/** A line for each code: "4 X BUJ-12". Right after the start nobody knows yet what a supplier calls his goods: `leer` is asked then. */
export async function textoParaProveedor(leer: LeerEntradas): Promise<string> {
  await Promise.all([buscar('ListaArticulos').carga, obtenerListaVariantes().carga])
  const texto = agruparPedidoProveedor(leer())
  if (!texto) mostrarAviso('Proveedor', 'No hay SKU/SKU proveedor válidos para generar el archivo')
  return texto
}

export const archivoTxt = (nombre: string, texto: string): ArchivoElegido => ({
  nombre,
  tipo: 'text/plain',
  bytes: new TextEncoder().encode(texto),
})

/** What to order, as the file that suppliers take. */
export async function guardarTxtPedido(
  leer: LeerEntradas,
  nombre = `pedido_proveedor_${Date.now()}.txt`,
): Promise<void> {
  const texto = await textoParaProveedor(leer)
  if (!texto) return
  try {
    if (await entregarArchivo(archivoTxt(nombre, texto)))
      mostrarAviso('Proveedor', 'TXT generado correctamente')
  } catch (error) {
    await avisoError('No se pudo generar el TXT para proveedor', { titulo: 'Proveedor', error })
  }
}

import { abrirWhatsApp, normalizarCorreo } from '#features/notifications/puertas'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { agruparPedidoProveedor } from '../textoPedido'
import { type GrupoProveedorPedido, nombreArchivoTxt } from './grupos'
import { type LineaPedido, nombrePedido, type PedidoProveedor } from './PedidoProveedor'

const SIN_CODIGOS = 'No hay SKU/SKU proveedor válidos para generar el archivo'

/** A line for each code: "4 X BUJ-12". What has none can't be in it, and the user is told. */
async function textoDe(lineas: readonly LineaPedido[]): Promise<string> {
  const articulos = buscar('ListaArticulos')
  const entradas = lineas.map(({ idArticulo, sku, cantidad }) => {
    const articulo = articulos.porUuid(idArticulo)
    return { cantidad, sku: articulo?.sku ?? sku, skuProveedor: articulo?.skuProveedor ?? '' }
  })
  const texto = agruparPedidoProveedor(entradas)
  const sinCodigo = entradas.filter(({ sku, skuProveedor }) => !`${sku}${skuProveedor}`.trim()).length
  if (!texto) mostrarAviso('Proveedor', SIN_CODIGOS)
  else if (sinCodigo)
    await avisoAdvertencia(
      sinCodigo === 1
        ? 'Un artículo no tiene SKU y no va en el texto.'
        : `${sinCodigo} artículos no tienen SKU y no van en el texto.`,
    )
  return texto
}

/** Without a group, what follows is about the whole order. */
interface Envio {
  pedido: PedidoProveedor
  lineas: readonly LineaPedido[]
  grupo?: GrupoProveedorPedido
}

export async function guardarTxtPedido({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = await textoDe(lineas)
  if (!texto) return
  try {
    const nombre = nombreArchivoTxt(nombrePedido(pedido), grupo)
    const bytes = new TextEncoder().encode(texto)
    if (await entregarArchivo({ nombre, tipo: 'text/plain', bytes }))
      mostrarAviso('Proveedor', 'TXT generado correctamente')
  } catch (error) {
    await avisoError('No se pudo generar el TXT para proveedor', { titulo: 'Proveedor', error })
  }
}

export async function enviarPedidoPorWhatsApp({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = await textoDe(lineas)
  if (texto) await abrirWhatsApp(grupo?.telefono ?? '', `Pedido: ${nombrePedido(pedido)}\n${texto}`)
}

/** Through the mail program of whoever orders: the supplier answers to him. */
export async function enviarPedidoPorCorreo({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = await textoDe(lineas)
  if (!texto) return
  const correo = await ingresarTexto({
    titulo: `Enviar ${grupo?.nombre ?? 'pedido completo'}`,
    etiqueta: 'Correo del destinatario',
    tipo: 'correo',
    guardar: 'Enviar',
    validar: escrito => (!escrito || normalizarCorreo(escrito) ? undefined : 'Escribe un correo válido'),
  })
  if (!correo) return
  const consulta = `subject=${encodeURIComponent(`Pedido: ${nombrePedido(pedido)}`)}&body=${encodeURIComponent(texto)}`
  if (
    !(await plataforma().sistema.abrirEnlace(
      `mailto:${encodeURIComponent(correo).replace('%40', '@')}?${consulta}`,
    ))
  )
    await avisoError('No se pudo abrir el correo de este equipo.', { titulo: 'Correo' })
}

import { abrirWhatsApp, normalizarCorreo } from '#features/notifications/puertas'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { entradaPedido } from '../entradasPedido'
import { guardarTxtPedido, textoParaProveedor } from '../guardarTxtPedido'
import { type GrupoProveedorPedido, nombreArchivoTxt } from './grupos'
import { type LineaPedido, nombrePedido, type PedidoProveedor } from './PedidoProveedor'

const entradasDe = (lineas: readonly LineaPedido[]) =>
  lineas.map(linea =>
    entradaPedido({ ...linea, articulo: buscar('ListaArticulos').porUuid(linea.idArticulo) }),
  )

/** Without a group, what follows is about the whole order. */
interface Envio {
  pedido: PedidoProveedor
  lineas: readonly LineaPedido[]
  grupo?: GrupoProveedorPedido
}

export const guardarPedidoEnTxt = ({ pedido, lineas, grupo }: Envio): Promise<void> =>
  guardarTxtPedido(entradasDe(lineas), nombreArchivoTxt(nombrePedido(pedido), grupo))

export async function enviarPedidoPorWhatsApp({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = textoParaProveedor(entradasDe(lineas))
  if (texto) await abrirWhatsApp(grupo?.telefono ?? '', `Pedido: ${nombrePedido(pedido)}\n${texto}`)
}

/** Through the mail program of whoever orders: the supplier answers to him. */
export async function enviarPedidoPorCorreo({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = textoParaProveedor(entradasDe(lineas))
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

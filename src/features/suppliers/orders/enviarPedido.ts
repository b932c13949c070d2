/*
 * Sends an order, or one supplier's part of it, as a text file, by WhatsApp or by mail. Every path
 * builds its text from the same entries; sharing, WhatsApp and mail stop quietly when that text is
 * empty. Where the preferred way fails, sharing falls back to saving the file and a long mail to
 * the clipboard.
 */
import { abrirWhatsApp, normalizarCorreo } from '#features/notifications/puertas'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoError, copiarTexto } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { compartirArchivos } from '#ui/files/compartirArchivos'
import { guardarArchivo } from '#ui/files/entregarArchivo'
import { entradaPedido } from '../entradasPedido'
import { archivoTxt, guardarTxtPedido, textoParaProveedor } from '../guardarTxtPedido'
import { type GrupoProveedorPedido, nombreArchivoTxt } from './grupos'
import { type LineaPedido, nombrePedido, type PedidoProveedor } from './PedidoProveedor'

/**
 * Gives back a function, so the articles are looked up when the text is made, not when sending is
 * set up.
 */
const entradasDe = (lineas: readonly LineaPedido[]) => () =>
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

/** To whichever program the user picks. Where this machine can't hand it over he attaches the file himself. */
export async function compartirPedidoEnTxt({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = await textoParaProveedor(entradasDe(lineas))
  if (!texto) return
  const archivo = archivoTxt(nombreArchivoTxt(nombrePedido(pedido), grupo), texto)
  try {
    // A false result falls through to saving. An error in either step ends in the same message.
    if (await compartirArchivos({ titulo: archivo.nombre, archivos: [archivo] }, 'El TXT está listo.')) return
    await guardarArchivo(archivo, 'TXT guardado: adjúntalo donde lo quieras enviar')
  } catch (error) {
    await avisoError('No se pudo compartir el archivo', { titulo: 'Compartir', error })
  }
}

export async function enviarPedidoPorWhatsApp({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = await textoParaProveedor(entradasDe(lineas))
  // Without a group, as for the whole order, the number passed on is empty.
  if (texto) await abrirWhatsApp(grupo?.telefono ?? '', `Pedido: ${nombrePedido(pedido)}\n${texto}`)
}

/** Windows opens no longer one, and says nothing. */
const ENLACE_MAXIMO = 2000

/** Mail ends its lines in its own way. */
const enlaceCorreo = (correo: string, asunto: string, cuerpo: string) =>
  `mailto:${encodeURIComponent(correo).replace('%40', '@')}?subject=${encodeURIComponent(asunto)}&body=${encodeURIComponent(cuerpo.replaceAll('\n', '\r\n'))}`

/** Through the mail program of whoever orders: the supplier answers to him. */
export async function enviarPedidoPorCorreo({ pedido, lineas, grupo }: Envio): Promise<void> {
  const texto = await textoParaProveedor(entradasDe(lineas))
  if (!texto) return
  const correo = await ingresarTexto({
    titulo: `Enviar ${grupo?.nombre ?? 'pedido completo'}`,
    etiqueta: 'Correo del destinatario',
    tipo: 'correo',
    guardar: 'Enviar',
    // An empty field passes here and is then treated like a cancelled dialog, so no error appears
    // before anything is typed.
    validar: escrito => (!escrito || normalizarCorreo(escrito) ? undefined : 'Escribe un correo válido'),
  })
  if (!correo) return
  const asunto = `Pedido: ${nombrePedido(pedido)}`
  let enlace = enlaceCorreo(correo, asunto, texto)
  // Measured after encoding, which lengthens the text: a space takes three characters and a line
  // break six.
  if (enlace.length > ENLACE_MAXIMO) {
    // If copying fails nothing is opened, since the user would face an empty mail with nothing to
    // paste.
    if (!(await copiarTexto(texto, 'Es largo: pégalo en el correo que se abre', 'Pedido copiado'))) return
    // The body is dropped whole instead of being cut, so the supplier can't receive half an order
    // that looks complete.
    enlace = enlaceCorreo(correo, asunto, '')
  }
  if (!(await plataforma().sistema.abrirEnlace(enlace)))
    await avisoError('No se pudo abrir el correo de este equipo.', { titulo: 'Correo' })
}

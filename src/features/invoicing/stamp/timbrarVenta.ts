import { PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import { nombreVisible } from '#business/customer/textosCliente'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { nuevoUuid } from '#data/database/ids'
import type { Cambios } from '#data/sync/Cambios'
import { abrirEnEspejo, ponerEnEspejo } from '#data/sync/espejo'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { ApiFacturacion, type PedidoTimbrado, type ResultadoFactura } from '../ApiFacturacion'
import { quedoSinTimbrar } from '../mensajeErrorFacturacion'
import { refrescarXmlFactura } from '../xmlFactura'

/** Always the same for the same sale: sent twice it is one invoice. */
const claveDe = ({ idUuid }: Pick<ResumenVenta, 'idUuid'>) => `orvan-venta-${idUuid}`

/** Lists call a sale as its invoice does: somebody else than who bought may have asked for it. */
function nombrado(receptor?: string, pedido?: PedidoTimbrado) {
  if (receptor) return receptor !== PUBLICO_EN_GENERAL.nombre && { nombre_cliente_factura: receptor }
  const cliente = pedido?.id_cliente && buscar('ListaClientes').porUuid(pedido.id_cliente)
  return cliente && { nombre_cliente_factura: cliente.nombreFacturacion.trim() || nombreVisible(cliente) }
}

/** How much of what was paid the invoice splits into price and VAT, though the sale had none: that VAT is the shop's to pay. */
function ivaEnFactura({ total, saldoPendiente }: ResumenVenta, uuid: string, pedido?: PedidoTimbrado) {
  if (!uuid || !pedido?.modo_iva?.startsWith('DESGLOSAR')) return undefined
  const parte = pedido.modo_iva === 'DESGLOSAR' ? 1 : saldoPendiente / total
  return { iva_en_factura: { uuid, parte } }
}

/** Whoever asks for the invoice of a sale without a customer has bought it: it stands among his purchases. */
function compradorHallado(
  { idCliente }: ResumenVenta,
  { uuid, receptor }: ResultadoFactura,
  pedido?: PedidoTimbrado,
) {
  const cliente =
    !idCliente && uuid && pedido?.id_cliente && buscar('ListaClientes').porUuid(pedido.id_cliente)
  // Another till may have been first, with somebody else.
  const esOtro =
    cliente && receptor && receptor.toUpperCase() !== cliente.nombreFacturacion.trim().toUpperCase()
  return cliente && !esOtro ? { id_cliente: cliente.idUuid } : undefined
}

/** What the cloud says of a sale's invoice stands here at once: in the lists, and on paper without internet. */
export async function aplicarFactura(
  venta: ResumenVenta,
  resultado: ResultadoFactura,
  pedido?: PedidoTimbrado,
): Promise<void> {
  const { uuid, estado, serie, folio, receptor } = resultado
  const metodoPago = resultado.metodoPago ?? (pedido && (pedido.forma_pago === '99' ? 'PPD' : 'PUE'))
  const fila = {
    tabla: 'ventas',
    id: venta.idUuid,
    campos: {
      estado_factura: estado,
      ...(uuid && { uuid_fiscal: uuid }),
      ...(serie && { serie_factura: serie }),
      ...(folio && { folio_cfdi: folio }),
      ...(metodoPago && { metodo_pago_sat: metodoPago }),
      ...nombrado(receptor, pedido),
    },
  }
  const enEquipo = (tx: Cambios) => {
    abrirEnEspejo(tx, [fila])
    ponerEnEspejo(tx, [fila])
    buscar('IntentosFactura').conRespuesta(venta)(tx)
  }
  const campos = { ...ivaEnFactura(venta, uuid, pedido), ...compradorHallado(venta, resultado, pedido) }
  if (Object.keys(campos).length)
    await registrarOperacion({
      tipo: 'venta.factura',
      registro: venta.idUuid,
      descripcion: `Factura de ${venta.folio}`,
      enEquipo,
      filas: [{ tabla: 'ventas', id: venta.idUuid, campos }],
    })
  else await guardarEnEquipo(enEquipo)
  void refrescarXmlFactura(venta, uuid)
}

async function olvidarIntento(venta: ResumenVenta) {
  await guardarEnEquipo(buscar('IntentosFactura').baja(venta))
}

async function enviar(venta: ResumenVenta, pedido: PedidoTimbrado): Promise<ResultadoFactura> {
  try {
    const resultado = await ApiFacturacion.timbrar(pedido, claveDe(venta))
    await aplicarFactura(venta, resultado, pedido)
    return resultado
  } catch (error) {
    if (quedoSinTimbrar(error)) await olvidarIntento(venta)
    throw error
  }
}

/** Has the cloud stamp the invoice of a sale. */
export async function timbrarVenta(
  venta: ResumenVenta,
  pedido: Omit<PedidoTimbrado, 'id' | 'id_venta'>,
): Promise<ResultadoFactura> {
  const intentos = buscar('IntentosFactura')
  await intentos.carga
  if (intentos.de(venta)) return terminarIntento(venta)
  const completo = { id: nuevoUuid(), id_venta: venta.idUuid, ...pedido }
  await intentos.anotar(venta, completo)
  return enviar(venta, completo)
}

/** The same, and where no answer comes it is asked at once whether the invoice is there. */
export async function timbrarHastaSaber(
  venta: ResumenVenta,
  pedido: Omit<PedidoTimbrado, 'id' | 'id_venta'>,
): Promise<ResultadoFactura> {
  try {
    return await timbrarVenta(venta, pedido)
  } catch (error) {
    if (!buscar('IntentosFactura').de(venta)) throw error
    return terminarIntento(venta)
  }
}

/** Who asks for an invoice isn't told its number, nor whom it names: that stands on the invoice. */
async function conSuXml(venta: ResumenVenta, hecha: ResultadoFactura): Promise<ResultadoFactura> {
  const xml = hecha.uuid && (await ApiFacturacion.xml(venta.idUuid).catch(() => ''))
  if (!xml) return hecha
  const { serie, folio, nombreReceptor, metodoPago } = leerCfdiXml(xml)
  return { ...hecha, serie, folio: Number(folio) || undefined, receptor: nombreReceptor, metodoPago }
}

/** An invoice whose answer was lost, as it was asked for; nothing where `dicha` by the cloud names none. */
export async function hallarFactura(
  venta: ResumenVenta,
  dicha: ResultadoFactura,
): Promise<ResultadoFactura | undefined> {
  if (!dicha.uuid) return undefined
  const pedido = buscar('IntentosFactura').de(venta)
  // What has a fiscal folio is stamped, unless the cloud says otherwise.
  const hecha = await conSuXml(venta, { ...dicha, estado: dicha.estado.trim() || 'timbrada' })
  await aplicarFactura(venta, hecha, pedido)
  return hecha
}

/** An answer was lost: the invoice may be there already. If it isn't, the very same request goes out again. */
export async function terminarIntento(venta: ResumenVenta): Promise<ResultadoFactura> {
  const pedido = buscar('IntentosFactura').de(venta)
  const hecha = await hallarFactura(venta, await ApiFacturacion.consultar(venta.idUuid))
  if (hecha) return hecha
  if (!pedido) throw new Error('Esta venta no tiene ninguna factura en curso.')
  return enviar(venta, pedido)
}

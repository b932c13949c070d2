import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerTexto } from '#data/database/valores'
import { sinConexion } from '#data/sync/MonitorConexion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { ApiFacturacion } from './ApiFacturacion'

const MAXIMO = 8 * 1024 * 1024
const SIN_XML =
  'El XML de esta factura no está en el equipo. Conéctate una vez para guardarlo y reimprimir sin internet.'
/** Whoever reads it is connected: that helps him no further. */
const XML_VACIO = 'La nube no tiene el XML de esta factura. Tráelo con «Recuperar CFDI».'

type Venta = Pick<ResumenVenta, 'idUuid' | 'idVenta'>

const pareceCfdi = (xml: string) => xml.length <= MAXIMO && xml.includes('Comprobante')
const claveDe = ({ idUuid }: Pick<Venta, 'idUuid'>) => `venta:${idUuid}`

/** As this device keeps it; empty where it doesn't. */
export async function leerXmlLocal(venta: Pick<Venta, 'idUuid'>): Promise<string> {
  const filas = await baseLocalAbierta()?.consultar<{ xml: string }>(
    'SELECT xml FROM factura_xml_local WHERE clave = ?',
    [claveDe(venta)],
  )
  return leerTexto(filas?.[0]?.xml)
}

/** Keeps an invoice on this device: from then on it can be printed without internet. */
async function guardarXmlFacturaLocal(venta: Venta, xml: string, uuidFiscal = ''): Promise<void> {
  if (!baseLocalAbierta() || !pareceCfdi(xml)) return
  await guardarEnEquipo(tx =>
    tx.guardar('factura_xml_local', {
      clave: claveDe(venta),
      id_venta: venta.idVenta,
      id_uuid_venta: venta.idUuid,
      uuid_fiscal: uuidFiscal,
      xml,
      estado: 'timbrada',
      updated_at: isoLocal(),
    }),
  )
}

/** The invoice of a sale as it was stamped: of this device, else of the cloud, once. */
export async function obtenerXmlFactura(venta: Venta): Promise<string> {
  const local = await leerXmlLocal(venta)
  if (pareceCfdi(local)) return local
  if (sinConexion()) throw new Error(SIN_XML)
  const xml = await ApiFacturacion.xml(venta.idUuid).catch(() => {
    throw new Error(SIN_XML)
  })
  if (!pareceCfdi(xml)) throw new Error(XML_VACIO)
  // It is here to be printed, whether or not the disk has room for a copy.
  await guardarXmlFacturaLocal(venta, xml).catch(() => {})
  return xml
}

/** Fetches it anew, as after it was stamped, recovered or cancelled. It can wait: nobody is told of a failure. */
export async function refrescarXmlFactura(venta: Venta, uuidFiscal = ''): Promise<void> {
  const xml = await ApiFacturacion.xml(venta.idUuid).catch(() => '')
  await guardarXmlFacturaLocal(venta, xml, uuidFiscal).catch(() => {})
}

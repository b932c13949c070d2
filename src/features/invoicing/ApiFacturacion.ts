import type { ModoIva } from '#business/invoice/ModoIva'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { uuidDeNombre } from '#data/database/ids'
import { leerObjeto, leerTexto, textoONulo } from '#data/database/valores'
import { type ConfiguracionFacturacion, conLoDicho, unirConfiguracion } from './ConfiguracionFacturacion'

/** The body of a request to stamp: sent again, it must be the same to the letter. */
export interface PedidoTimbrado {
  readonly id: string
  readonly id_venta: string
  readonly forma_pago: string
  readonly uso_cfdi?: string
  readonly id_cliente?: string
  readonly global?: true
  readonly modo_iva?: ModoIva
}

/** What the cloud answers of an invoice. */
export interface ResultadoFactura {
  /** Empty while nothing is stamped. */
  readonly uuid: string
  readonly estado: string
  readonly serie: string
  readonly folio?: number
  /** What the tax authority said of it, if anything. */
  readonly detalle?: string
  /** Whom it names, where another till was first and may have asked for somebody else. */
  readonly receptor?: string
  /** "PUE" or "PPD", as it says itself. */
  readonly metodoPago?: string
}

export interface CancelacionCfdi {
  readonly motivo: string
  /** The invoice that takes its place; only with motive "01". */
  readonly folioSustitucion: string
}

export interface DatosFiscalesEmisor {
  readonly rfc: string
  readonly razonSocial: string
  readonly regimenFiscal: string
  readonly codigoPostal: string
}

interface ArchivosCsd {
  readonly cer: Uint8Array
  readonly key: Uint8Array
  readonly contrasena: string
}

function leerResultado(respuesta: unknown, estado = ''): ResultadoFactura {
  const cuerpo = leerObjeto(respuesta)
  const datos = leerObjeto(cuerpo.data)
  const folio = Math.trunc(Number(datos.folio))
  return {
    uuid: leerTexto(cuerpo.uuid_fiscal ?? cuerpo.uuid),
    estado: leerTexto(cuerpo.estado) || estado,
    serie: leerTexto(datos.serie),
    folio: folio > 0 ? folio : undefined,
    detalle: textoONulo(
      [...new Set([cuerpo.codigo, cuerpo.detalle, cuerpo.mensaje].map(leerTexto))]
        .filter(Boolean)
        .join(' · '),
    ),
  }
}

const cuerpoCancelacion = ({ motivo, folioSustitucion }: CancelacionCfdi) =>
  folioSustitucion ? { motivo, folioSustitucion, uuid_sustitucion: folioSustitucion } : { motivo }

function enBase64(bytes: Uint8Array): string {
  let binario = ''
  for (const byte of bytes) binario += String.fromCharCode(byte)
  return btoa(binario)
}

/** Stamping takes the tax authority a while. */
const cliente = () => new ClienteApi({ conexion: 20_000, recepcion: 60_000 })

const deVenta = (uuid: string, resto = '') => `/v1/ventas/${encodeURIComponent(uuid)}/factura${resto}`

/** Invoices as the cloud makes them. None of this ever waits in the queue. */
export const ApiFacturacion = {
  /** The same key makes one invoice, however often it is sent. */
  timbrar: async (pedido: PedidoTimbrado, clave: string): Promise<ResultadoFactura> =>
    leerResultado(await cliente().post('/v1/facturas', pedido, { idempotencia: clave }), 'timbrada'),

  consultar: async (idVenta: string): Promise<ResultadoFactura> =>
    leerResultado(await cliente().get(deVenta(idVenta))),

  xml: async (idVenta: string): Promise<string> =>
    leerTexto(leerObjeto(await cliente().get(deVenta(idVenta, '/xml'))).xml).trim(),

  recuperar: async (idVenta: string) => {
    const { mensaje, uuid } = leerObjeto(await cliente().post(deVenta(idVenta, '/recuperar')))
    return { mensaje: leerTexto(mensaje), uuid: leerTexto(uuid) }
  },

  cancelar: async (idVenta: string, cancelacion: CancelacionCfdi, clave: string) =>
    leerResultado(
      await cliente().post(deVenta(idVenta, '/cancelar'), cuerpoCancelacion(cancelacion), {
        idempotencia: clave,
      }),
      'cancelada',
    ),

  /** The answer is its fiscal folio. Sent again under the same key, the request is the same. */
  timbrarComplemento: async (idAbono: string, formaPago: string, clave: string): Promise<string> => {
    const { uuidCfdiPago, uuid } = leerObjeto(
      await cliente().post(
        `/v1/abonos/${encodeURIComponent(idAbono)}/complemento`,
        { id: uuidDeNombre(clave), forma_pago: formaPago },
        { idempotencia: clave },
      ),
    )
    return leerTexto(uuid ?? uuidCfdiPago)
  },

  cancelarComplemento: async (
    idAbono: string,
    cancelacion: CancelacionCfdi,
    clave: string,
  ): Promise<void> => {
    await cliente().post(
      `/v1/abonos/${encodeURIComponent(idAbono)}/complemento/cancelar`,
      cuerpoCancelacion(cancelacion),
      { idempotencia: clave },
    )
  },

  /** What one request doesn't answer stays as it was `antes`; nothing where neither did. */
  configuracion: async (antes?: ConfiguracionFacturacion): Promise<ConfiguracionFacturacion | undefined> => {
    const [facturacion, servicios] = await Promise.allSettled([
      cliente().get('/v1/facturacion'),
      cliente().get('/v1/servicios'),
    ])
    const dicho = (respuesta: PromiseSettledResult<unknown>) =>
      respuesta.status === 'fulfilled' ? respuesta.value : undefined
    if (facturacion.status === 'rejected' && servicios.status === 'rejected') return undefined
    const nueva = unirConfiguracion(dicho(facturacion), dicho(servicios))
    const entera = facturacion.status === servicios.status
    return entera || !antes ? nueva : conLoDicho(nueva, antes)
  },

  configurar: async (serie: string, datos: Partial<DatosFiscalesEmisor> = {}): Promise<void> => {
    await cliente().put('/v1/facturacion', {
      serie: serie.trim().toUpperCase() || 'A',
      rfc: textoONulo(datos.rfc)?.toUpperCase(),
      razon_social: textoONulo(datos.razonSocial),
      regimen_fiscal: textoONulo(datos.regimenFiscal),
      codigo_postal: textoONulo(datos.codigoPostal),
    })
  },

  /** Hands over the shop's certificate and key; the answer is how the service stands now. */
  enviarCsd: async (datos: DatosFiscalesEmisor, csd: ArchivosCsd): Promise<string> => {
    const respuesta = await cliente().post('/v1/facturacion/csd', {
      empresa: {
        rfc: datos.rfc.trim().toUpperCase(),
        razon_social: datos.razonSocial.trim(),
        regimen_fiscal: datos.regimenFiscal.trim(),
        codigo_postal: datos.codigoPostal.trim(),
      },
      csd: { cer: enBase64(csd.cer), key: enBase64(csd.key), contrasena: csd.contrasena },
    })
    return leerTexto(leerObjeto(respuesta).estado) || 'pendiente'
  },
}

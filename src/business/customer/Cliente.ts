import { uuidONulo } from '#data/database/ids'
import {
  leerEnteroFlexible,
  leerFechaFlexible,
  leerNumero,
  leerSiNoFlexible,
  leerTexto,
  redondear2,
} from '#data/database/valores'
import { type Campo, conCampos, type DeCampos } from '#data/records/campo'

/** The column of the cloud's table "clientes" by which other stations learn of it; nothing: it stays here. */
interface CampoCliente<V> extends Campo<V> {
  readonly columna: string | undefined
}

const enNube = <V>(columna: string, leer: (valor: unknown) => V): CampoCliente<V> => ({ columna, leer })
const soloAqui = <V>(leer: Campo<V>['leer'], mas?: Partial<Campo<V>>): CampoCliente<V> => ({
  columna: undefined,
  leer,
  ...mas,
})

const entero = (valor: unknown) => leerEnteroFlexible(valor) ?? 0
const correo = (valor: unknown) => leerTexto(valor).trim().toLowerCase()
const enTexto = (fecha?: Date) => fecha?.toISOString()

export const CAMPOS = {
  /** The number for life, see `asignarNumero('cliente', idUuid)`; 0 for one that isn't saved yet. */
  idCliente: soloAqui(entero),
  /** The identity here and in the cloud, and the key of its row. */
  idUuid: soloAqui((_, { idUuid, uuid, id }) => uuidONulo(idUuid) ?? uuidONulo(uuid) ?? uuidONulo(id) ?? '', {
    tambien: ['uuid', 'id'],
  }),
  /** Made here and not yet in the cloud. */
  soloEnEquipo: soloAqui(leerSiNoFlexible),
  nombreCliente: enNube('nombre', leerTexto),
  /** Short name, shown first. */
  aliasCliente: enNube('alias', leerTexto),
  /** Legal name, for invoices. */
  nombreFacturacion: enNube('nombre_facturacion', leerTexto),
  direccionCliente: enNube('direccion', leerTexto),
  telefonoCliente: enNube('telefono', leerTexto),
  /** How many open notes there are. */
  notasActivasCliente: soloAqui(entero),
  /** "S" hides the customer. */
  eliminadoCliente: enNube('eliminado', valor => leerTexto(valor) || 'N'),
  /** When somebody deleted him for good; "" for all others. */
  borradoEn: enNube('borrado_en', leerTexto),
  /** What the customer owes now, with everything that was sold or paid here. */
  deudaCliente: soloAqui(leerNumero, { guardar: false }),
  /** Credit limit. */
  creditoCliente: enNube('credito', leerNumero),
  saldoFavor: soloAqui(leerNumero, { guardar: false }),
  rfcCliente: enNube('rfc', leerTexto),
  regimenFiscalCliente: enNube('regimen_fiscal', leerTexto),
  codigoPostalFiscal: enNube('codigo_postal_fiscal', leerTexto),
  usoCfdiCliente: enNube('uso_cfdi', leerTexto),
  emailCliente: enNube('email', correo),
  enviarFacturaEmail: enNube('enviar_factura_email', leerSiNoFlexible),
  enviarCotizacionEmail: enNube('enviar_cotizacion_email', leerSiNoFlexible),
  enviarVentaEmail: enNube('enviar_venta_email', leerSiNoFlexible),
  /** What the tax authority's lists say of the RFC: "limpio", "advertencia" or "bloquea". */
  severidadListaSat: enNube('severidad_lista_sat', valor => leerTexto(valor) || 'limpio'),
  tipoListaSat: soloAqui(leerTexto),
  mensajeListaSat: soloAqui(leerTexto),
  fechaChequeoListaSat: soloAqui(leerFechaFlexible, { guardar: enTexto }),
  lastUpdate: soloAqui(leerFechaFlexible, { guardar: enTexto }),
}

/** A customer. A changed one is a new record: `{ ...cliente, creditoCliente }`. */
export interface Cliente extends DeCampos<typeof CAMPOS> {}

/** From JSON of this device or older data, and back. */
export const { leer: leerCliente, guardar: clienteAJson } = conCampos<Cliente>(CAMPOS)

const nombreFacturacionLimpio = (cliente: Cliente) => cliente.nombreFacturacion.trim()

/** The legal name where it tells more than the name already shown. */
export function nombreFacturacionVisible(cliente: Cliente): string | undefined {
  const legal = nombreFacturacionLimpio(cliente)
  const mostrado = cliente.aliasCliente.trim() || cliente.nombreCliente.trim()
  return legal && legal.toUpperCase() !== mostrado.toUpperCase() ? legal : undefined
}

export const bloqueadoPorListaSat = (cliente: Cliente) =>
  cliente.severidadListaSat.trim().toLowerCase() === 'bloquea'

export const estaOculto = ({ eliminadoCliente, borradoEn }: Cliente) =>
  eliminadoCliente.trim().toUpperCase() === 'S' || borradoEn !== ''

export const tieneSaldo = ({ deudaCliente, saldoFavor }: Cliente) => deudaCliente > 0 || saldoFavor > 0

type Cuenta = Pick<Cliente, 'creditoCliente' | 'deudaCliente' | 'saldoFavor' | 'borradoEn'>

/** What he may owe; money that he left here in advance pays for it. Who was deleted only has to pay what he owes. */
export const limiteCredito = ({ creditoCliente, saldoFavor, borradoEn }: Cuenta): number =>
  (borradoEn ? 0 : Math.max(creditoCliente, 0)) + saldoFavor

/** How much more he may buy on credit; below 0 he is above his limit by that. */
export const creditoRestante = (cliente: Cuenta): number =>
  redondear2(limiteCredito(cliente) - cliente.deudaCliente)

import { uuidONulo } from '#data/database/ids'
import {
  leerEnteroFlexible,
  leerFechaFlexible,
  leerRealFlexible,
  leerSiNoFlexible,
  leerTexto,
  redondear2,
} from '#data/database/valores'

/** A customer. A changed one is a new record: `{ ...cliente, creditoCliente }`. */
export interface Cliente {
  /** The number for life, see `asignarNumero('cliente', idUuid)`; 0 for one that isn't saved yet. */
  readonly idCliente: number
  /** The identity here and in the cloud, and the key of its row. */
  readonly idUuid: string
  /** Made here and not yet in the cloud. */
  readonly soloEnEquipo: boolean
  readonly nombreCliente: string
  /** Short name, shown first. */
  readonly aliasCliente: string
  /** Legal name, for invoices. */
  readonly nombreFacturacion: string
  readonly direccionCliente: string
  readonly telefonoCliente: string
  /** How many open notes there are. */
  readonly notasActivasCliente: number
  /** "S" hides the customer. */
  readonly eliminadoCliente: string
  /** When somebody deleted him for good; "" for all others. */
  readonly borradoEn: string
  /** What the customer owes now, with everything that was sold or paid here. */
  readonly deudaCliente: number
  /** Credit limit. */
  readonly creditoCliente: number
  readonly saldoFavor: number
  readonly rfcCliente: string
  readonly regimenFiscalCliente: string
  readonly codigoPostalFiscal: string
  readonly usoCfdiCliente: string
  readonly emailCliente: string
  readonly enviarFacturaEmail: boolean
  readonly enviarCotizacionEmail: boolean
  readonly enviarVentaEmail: boolean
  /** What the tax authority's lists say of the RFC: "limpio", "advertencia" or "bloquea". */
  readonly severidadListaSat: string
  readonly tipoListaSat: string
  readonly mensajeListaSat: string
  readonly fechaChequeoListaSat?: Date
  readonly lastUpdate?: Date
}

/** From JSON of the cloud, this device or older data. Odd values never fail. */
export function leerCliente(json: Record<string, unknown>): Cliente {
  return {
    idCliente: leerEnteroFlexible(json.idCliente) ?? 0,
    idUuid: uuidONulo(json.idUuid) ?? uuidONulo(json.uuid) ?? uuidONulo(json.id) ?? '',
    soloEnEquipo: leerSiNoFlexible(json.soloEnEquipo),
    nombreCliente: leerTexto(json.nombreCliente),
    aliasCliente: leerTexto(json.aliasCliente),
    nombreFacturacion: leerTexto(json.nombreFacturacion),
    direccionCliente: leerTexto(json.direccionCliente),
    telefonoCliente: leerTexto(json.telefonoCliente),
    notasActivasCliente: leerEnteroFlexible(json.notasActivasCliente) ?? 0,
    eliminadoCliente: leerTexto(json.eliminadoCliente) || 'N',
    borradoEn: leerTexto(json.borradoEn),
    deudaCliente: leerRealFlexible(json.deudaCliente) ?? 0,
    creditoCliente: leerRealFlexible(json.creditoCliente) ?? 0,
    saldoFavor: leerRealFlexible(json.saldoFavor) ?? 0,
    rfcCliente: leerTexto(json.rfcCliente),
    regimenFiscalCliente: leerTexto(json.regimenFiscalCliente),
    codigoPostalFiscal: leerTexto(json.codigoPostalFiscal),
    usoCfdiCliente: leerTexto(json.usoCfdiCliente),
    emailCliente: leerTexto(json.emailCliente).trim().toLowerCase(),
    enviarFacturaEmail: leerSiNoFlexible(json.enviarFacturaEmail),
    enviarCotizacionEmail: leerSiNoFlexible(json.enviarCotizacionEmail),
    enviarVentaEmail: leerSiNoFlexible(json.enviarVentaEmail),
    severidadListaSat: leerTexto(json.severidadListaSat) || 'limpio',
    tipoListaSat: leerTexto(json.tipoListaSat),
    mensajeListaSat: leerTexto(json.mensajeListaSat),
    fechaChequeoListaSat: leerFechaFlexible(json.fechaChequeoListaSat),
    lastUpdate: leerFechaFlexible(json.lastUpdate),
  }
}

const DE_FABRICA = leerCliente({})

/**
 * What this device keeps of a customer: all that differs from an empty one. What he owes and has in his favour is no part
 * of it: the ledger has it.
 */
export function clienteAJson(cliente: Cliente): Record<string, unknown> {
  const { deudaCliente, saldoFavor, fechaChequeoListaSat, lastUpdate, ...resto } = cliente
  const campos = Object.entries(resto).filter(
    ([campo, valor]) => valor !== DE_FABRICA[campo as keyof Cliente],
  )
  return {
    ...Object.fromEntries(campos.map(([campo, valor]) => [campo, valor === true ? 'S' : valor])),
    fechaChequeoListaSat: fechaChequeoListaSat?.toISOString(),
    lastUpdate: lastUpdate?.toISOString(),
  }
}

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

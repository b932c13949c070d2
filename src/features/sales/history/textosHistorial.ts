import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { formaDeCobro, pagadoConSaldo } from '#business/document/cobros'
import {
  esCredito,
  estaCancelada,
  estaTimbrada,
  esVenta,
  fiado,
  folioCfdiTexto,
  nombreComprador,
  type ResumenVenta,
  seDebe,
  sigueAbierta,
} from '#business/document/DocumentoVenta'
import { anticipoDe, nombrarAnticipo } from '#business/document/EncargoVenta'
import { claveInicialFormaPago, formaPagoPorClave } from '#business/document/FormaPagoElegida'
import { formaDePago } from '#business/document/formaDePago'
import { esEnEspera } from '#business/document/marcaEspera'
import { quedoAMedias } from '#business/invoice/tieneFactura'
import { redondear2 } from '#data/database/valores'
import { USUARIO_DUENO } from '#data/session/EstadoSesion'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { sigueEnCinta } from '#features/accounts/traspaso'
import { buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { sinAcentos } from '#ui/text/sinAcentos'

const ESTADOS: Readonly<Record<string, string>> = {
  ABIERTA: 'Abiertas',
  CERRADA: 'Cerradas',
  CANCELADA: 'Canceladas',
}

export const ESTADOS_FILTRADOS = Object.values(ESTADOS)

/** By which state it is filtered. A quote whose articles were sold with another document is open no longer. */
export function estadoFiltrado(venta: ResumenVenta): string {
  const estado = venta.estadoDocumento.trim().toUpperCase()
  return ESTADOS[estado === 'ABIERTA' && !sigueAbierta(venta) ? 'CERRADA' : estado] ?? ''
}

const numeroOFolio = (folio: string, numero: number | undefined) => folio.trim() || numero?.toString() || ''

/** Neither the address of an account names anybody, nor what the owner signs in with where he has none. */
const persona = (usuario: string, nombre: string) =>
  ((usuario.includes('@') || usuario === USUARIO_DUENO) && nombre.trim()) || usuario.trim() || nombre.trim()

/** Who sold it: of a quote that became a sale, the one who charged it. */
export const vendedor = (venta: ResumenVenta): string => {
  const cerro = persona(venta.usuarioCierre, venta.nombreUsuarioCierre)
  const creo = persona(venta.usuarioCreador, venta.nombreUsuarioCreador)
  return esVenta(venta) ? cerro || creo : creo || cerro
}

/** "Vendió Ana"; a quote is only made. */
export function vendio(venta: ResumenVenta): string {
  const quien = vendedor(venta)
  return quien && `${esVenta(venta) ? 'Vendió' : 'Generó'} ${quien}`
}

/** In which branch, and at which till of it; on that till itself nobody asks for it. */
export const cajaDe = ({ guardadaAqui, origenNombre, idSucursal }: ResumenVenta): string =>
  [lugarDe(idSucursal), guardadaAqui ? '' : origenNombre.trim()].filter(Boolean).join(' · ')

/** The cloud hasn't taken it yet; without an account it never will. */
export const esperaSubir = ({ pendienteSubir }: ResumenVenta): boolean =>
  pendienteSubir && Boolean(buscarOpcional('EstadoSesion')?.token)

/** Whether a sale has been paid. */
export const estadoCobro = (venta: ResumenVenta): string =>
  seDebe(venta) ? 'Pendiente' : sigueEnCinta(venta) ? 'En cinta' : 'Pagada'

const CREDITO_PAGADO = 'Crédito pagado'

/** How a document stands, in a word or two. */
export function estadoVenta(venta: ResumenVenta): string {
  const union = numeroOFolio(venta.folioUnion, venta.idVentaUnion)
  if (estaCancelada(venta)) return union ? `Unida en ${union}` : 'Cancelada'
  if (!esVenta(venta)) {
    const generada = numeroOFolio(venta.folioVentaGenerada, venta.idVentaGenerada)
    if (generada) return `Venta ${generada}`
    return esEnEspera(venta.descripcion) ? 'En espera' : 'Cotización'
  }
  if (seDebe(venta)) return `Debe ${formatearDinero(venta.saldoPendiente)}`
  if (sigueEnCinta(venta)) return 'Crédito en cinta'
  if (esCredito(venta)) return CREDITO_PAGADO
  const parte = pagadoConSaldo(venta)
  // After a deposit his balance paid only the rest, and yet nothing else.
  if (venta.formaPago === METODO_SALDO_FAVOR) return parte > 0.009 ? formaDePago(venta) : CREDITO_PAGADO
  return parte > 0.009 && parte < venta.total ? `${formaDePago(venta)} y saldo a favor` : formaDePago(venta)
}

/** By what people remember of a document a search finds it, wherever one looks for it. */
export const textosBuscables = (venta: ResumenVenta): readonly (string | number | undefined)[] => [
  ...[venta.folio, venta.nombreCliente, venta.nombreClienteVenta],
  ...[venta.nombreUsuarioCreador, venta.usuarioCreador, venta.descripcion, venta.tipoDocumento],
  ...[folioCfdiTexto(venta), venta.total, venta.saldoPendiente || undefined],
  // As its row names it: "cancelada", "tarjeta". One that is still owed says only how much.
  estadoVenta(venta),
  seDebe(venta) ? 'Crédito' : undefined,
]

const ESTADOS_FACTURA: Readonly<Record<string, string>> = {
  CANCELADA: 'cancelada',
  PENDIENTE: 'pendiente',
  ERROR: 'con error',
}

/** Of who walked in the invoice has nothing new to say. */
function esOtroNombre(venta: ResumenVenta): boolean {
  const nombres = [venta.nombreCliente || nombreComprador(venta), nombreComprador(venta)]
  return !nombres.every(esNombrePublicoGeneral) && new Set(nombres.map(sinAcentos)).size > 1
}

/** By which invoice it is covered, if by any, what is the matter with it, and whom it names where that is somebody else. */
export function facturaDe(venta: ResumenVenta): string {
  const estado = quedoAMedias(venta) ? 'a medias' : ESTADOS_FACTURA[venta.estadoFactura.trim().toUpperCase()]
  if (!estado && !estaTimbrada(venta)) return ''
  const factura = ['Factura', folioCfdiTexto(venta), estado].filter(Boolean).join(' ')
  return esOtroNombre(venta) ? `${factura} a ${venta.nombreCliente.trim()}` : factura
}

/** With what it was paid, part by part: what a customer asks when his statement says something else. */
export function pagosDe(venta: ResumenVenta): { forma: string; monto?: number }[] {
  if (!esVenta(venta)) return []
  const { encargo, partes, terminacionTarjeta, folioPago } = venta
  const nombrar = (claveSat: string, tipoCobro: string) =>
    formaPagoPorClave(claveInicialFormaPago(claveSat, tipoCobro))?.etiqueta.replace(/^\d+ — /, '')
  const aCuenta = esCredito(venta) ? 0 : fiado(venta)
  const saldo = pagadoConSaldo(venta)
  const antes = [
    ...(encargo?.anticipo ? [{ forma: nombrarAnticipo(encargo), monto: encargo.anticipo }] : []),
    ...(saldo > 0.009 ? [{ forma: 'De su saldo a favor', monto: saldo }] : []),
    ...(aCuenta - saldo > 0.009 ? [{ forma: 'A su cuenta', monto: redondear2(aCuenta - saldo) }] : []),
  ]
  const conReferencia = (forma: string) =>
    [forma, terminacionTarjeta && `terminación ${terminacionTarjeta}`, folioPago && `ref. ${folioPago}`]
      .filter(Boolean)
      .join(' · ')
  if (partes)
    return [
      ...antes,
      ...partes.map(({ formaPagoSat, tipoCobro, monto }) => {
        // Another till's sale only tells what came in by card, not by which.
        const forma =
          (formaPagoSat && nombrar(formaPagoSat, tipoCobro)) ||
          formaDePago({ ...venta, formaPago: tipoCobro })
        return { forma: formaDeCobro(tipoCobro) === 'EFECTIVO' ? forma : conReferencia(forma), monto }
      }),
    ]
  const forma = venta.formaPagoSat.trim() && nombrar(venta.formaPagoSat, venta.tipoCobro)
  const suya = conReferencia(forma || formaDePago(venta))
  if (!antes.length) return [{ forma: suya }]
  const monto = redondear2(venta.total - anticipoDe(venta) - aCuenta)
  return monto > 0 ? [...antes, { forma: suya, monto }] : antes
}

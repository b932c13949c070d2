import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { type DetalleVenta, type ResumenVenta, seDebe, seFio } from '#business/document/DocumentoVenta'
import { anotarEntrada } from '#business/drawer/anotarEnCaja'
import { columnasDeCaja, elegirCajaQueDevuelve } from '#business/drawer/cajaDeCobro'
import { importesDeVenta } from '#business/invoice/importesDeVenta'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { agregaIva } from '#business/invoice/ModoIva'
import { redondear2 } from '#data/database/valores'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import {
  ajustarSaldo,
  alDevolverIva,
  ivaCobrado,
  ivaDebido,
  perdonarIva,
  uuidDelIva,
} from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { avisoError, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import type { ResultadoFactura } from '../ApiFacturacion'
import { obtenerXmlFactura } from '../xmlFactura'
import { type EleccionFactura, esExento } from './ControladorFactura'

type PermisoSaldo = Permiso<'acc.ventas.ajustar_saldo'>
type ConModoIva = Pick<EleccionFactura, 'modoIva'>

/** What an invoice with VAT on top comes to beyond what was charged. */
function ivaAgregado(venta: DetalleVenta, { modoIva }: ConModoIva): number {
  if (!agregaIva(modoIva)) return 0
  const facturado = modoIva === 'AGREGAR_SALDO' ? venta.saldoPendiente : venta.total
  return redondear2(importesDeVenta(venta, { modoIva, esExento }).total - facturado)
}

const esDeuda = (venta: DetalleVenta) => seFio(venta) && seDebe(venta)

/** A debt that grows needs somebody's consent, and before the invoice is there. False where nobody gives it. */
export async function pedirPermisoDeIva(
  venta: DetalleVenta,
  eleccion: ConModoIva,
): Promise<PermisoSaldo | undefined | false> {
  const iva = ivaAgregado(venta, eleccion)
  if (!(iva > 0) || !esDeuda(venta)) return undefined
  const permiso = await pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Aumentar la deuda',
    lineas: [`Venta ${venta.folio}`, `IVA de su factura: ${formatearDinero(iva)}`],
  })
  return permiso ?? false
}

/**
 * What the invoice puts on top as it was stamped: another till may have asked for it at the same moment, with another choice, and books
 * what follows from that.
 */
async function ivaTimbrado(venta: DetalleVenta, eleccion: ConModoIva): Promise<number> {
  if (!agregaIva(eleccion.modoIva)) return 0
  const xml = await obtenerXmlFactura(venta).catch(() => '')
  if (!xml) return ivaAgregado(venta, eleccion)
  const { total, subTotal, descuento } = leerCfdiXml(xml)
  const sinIva = subTotal - descuento
  const es = (importe: number, otro: number) => Math.abs(importe - otro) < 0.05
  const encima =
    eleccion.modoIva === 'AGREGAR'
      ? es(sinIva, venta.total)
      : !es(total, venta.total) && !es(total, venta.saldoPendiente)
  return encima ? redondear2(total - sinIva) : 0
}

/** The VAT that was put on top is owed, or was paid just now; once, however often it is booked. */
export async function cobrarIvaAgregado(
  venta: DetalleVenta,
  eleccion: ConModoIva,
  { uuid: folioFiscal }: ResultadoFactura,
  permiso: PermisoSaldo | undefined | false,
): Promise<void> {
  if (!agregaIva(eleccion.modoIva)) return
  const monto = await ivaTimbrado(venta, eleccion)
  const uuid = uuidDelIva(folioFiscal)
  const motivo = `IVA de la factura de ${venta.folio}`
  try {
    if (permiso && monto > 0)
      await ajustarSaldo(venta, { monto, sube: true, motivo, neutro: true, uuid }, permiso)
    const cerrar = buscar('IntentosFactura').baja(venta)
    const deOtraCaja = (await ivaCobrado({ ...venta, uuidCfdi: folioFiscal }))?.guardadaAqui === false
    if (permiso || !(monto > 0) || deOtraCaja) await guardarEnEquipo(cerrar)
    else {
      await registrarOperacion({
        tipo: 'venta.ajustar_saldo',
        uuid,
        registro: venta.idUuid,
        descripcion: motivo,
        enEquipo(tx) {
          anotarEntrada(tx, uuid, monto, motivo)
          cerrar(tx)
        },
        // Its invoice may be cancelled from another device.
        filas: [
          {
            tabla: 'ventas',
            id: venta.idUuid,
            campos: { iva_cobrado: { uuid, monto, ...columnasDeCaja() } },
          },
        ],
      })
      // The sale itself was paid before: nobody would think of more money now.
      mostrarBannerAviso({
        titulo: 'IVA de la factura',
        mensaje: `Cobra al cliente ${formatearDinero(monto)}: ya cuentan en tu caja`,
        tono: 'aviso',
        segundos: 10,
      })
    }
  } catch (error) {
    await avisoError(
      `La factura está lista, pero falta anotar su IVA: ${formatearDinero(monto)}. Vuelve a elegir "Facturar" en la venta.`,
      {
        titulo: 'Facturar',
        error,
      },
    )
  }
}

export interface IvaDevuelto {
  /** To be given back out of this drawer. */
  readonly deCaja: number
  /** He had paid for it already, with what he owed: that money is his. */
  readonly aFavor: number
}

const NADA: IvaDevuelto = { deCaja: 0, aFavor: 0 }

/** Without its invoice that VAT is nobody's: it is no longer owed, or goes back to whoever paid it; once, whichever device does it. */
export async function devolverIvaAgregado(venta: ResumenVenta, constancia?: string): Promise<IvaDevuelto> {
  const { idUuid, folio } = venta
  const debido = ivaDebido(venta)
  if (debido) {
    const { saldoPendiente } = buscar('ListaVentas').porUuid(idUuid) ?? venta
    await registrarOperacion({
      tipo: 'venta.ajustar_saldo',
      descripcion: `IVA de la factura cancelada de ${folio}`,
      ...perdonarIva(debido, constancia),
    })
    return { ...NADA, aFavor: redondear2(Math.max(0, debido.montoAbono - saldoPendiente)) }
  }
  const cobrado = await ivaCobrado(venta)
  if (!cobrado) return NADA
  // Whoever doesn't say gives it back where it was paid.
  const otraCaja = (await elegirCajaQueDevuelve(cobrado, cobrado.monto)) ?? true
  const { enEquipo, campos } = alDevolverIva(cobrado, folio, otraCaja)
  await registrarOperacion({
    tipo: 'venta.ajustar_saldo',
    registro: idUuid,
    descripcion: `Devuelto: IVA de ${folio}`,
    enEquipo,
    filas: [{ tabla: 'ventas', id: idUuid, campos }],
  })
  return otraCaja ? NADA : { ...NADA, deCaja: cobrado.monto }
}

export function textoIvaDevuelto({ deCaja, aFavor }: IvaDevuelto): string {
  if (aFavor > 0) return `El cliente ya había pagado ${formatearDinero(aFavor)} de IVA: quedan a su favor`
  return deCaja > 0 ? `Devuelve al cliente ${formatearDinero(deCaja)} de IVA` : ''
}

/*
 * Builds the form that takes a payment, a discount or both on one sale. The fields stay text as
 * typed; revisar and guardar each parse them and look the sale up by its UUID, so they work with
 * the balance of that moment. guardar relies on the limits that revisar checks, settles what a
 * discount needs first, and then either charges the money now or records it as paid.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { type AbonoVenta, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { abonarConCobro } from '#features/card-terminal/puertas'
import { buscar } from '#registry'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { porCobrar } from '../porCobrar'
import { registrarAbono } from '../registrarAbono'
import { aceptaConFactura } from './aceptaConFactura'

/** What the shop keeps for whoever owes this sale. */
export const aFavorDe = ({ idCliente = 0 }: ResumenVenta): number =>
  buscar('ListaClientes').porNumero(idCliente)?.saldoFavor ?? 0

interface DatosAbono {
  monto: string
  descuento: string
  metodoPago: string
  nota: string
  /** Charged now, instead of paid already. */
  cobrarCon: '' | 'terminal' | 'link'
}

export const SIN_DATOS: DatosAbono = {
  monto: '',
  descuento: '',
  metodoPago: 'EFECTIVO',
  nota: '',
  cobrarCon: '',
}

/**
 * A sale that isn't in the list owes 0, which also keeps the form from being edited.
 */
const debeDe = (uuid: string) => buscar('ListaVentas').porUuid(uuid)?.saldoPendiente ?? 0

/** What he needn't pay any more is money that the shop gives away. */
const permisoDescuento = (venta: ResumenVenta, descuento: number) =>
  pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Descuento en un abono',
    lineas: [
      `Venta ${venta.folio} · ${nombreComprador(venta)}`,
      `Descontar ${formatearDinero(descuento)} de lo que debe`,
    ],
  })

export function formularioAbono(uuid: string): Formulario<DatosAbono, AbonoVenta> {
  const formulario = new Formulario<DatosAbono, AbonoVenta>(SIN_DATOS, {
    // Less than a cent left over from rounding counts as settled.
    puedeEditar: () => llevaCuentas() && debeDe(uuid) > 0.009,
    revisar({ monto, descuento, metodoPago, cobrarCon }) {
      // An empty field counts as 0, so either may be left blank; that not both are is checked
      // below.
      const [pago, rebaja] = [leerDinero(monto || '0'), leerDinero(descuento || '0')]
      const debe = debeDe(uuid)
      if (pago === undefined || pago < 0)
        return { campo: 'monto', mensaje: 'Escribe un importe, como 150.50' }
      if (rebaja === undefined || rebaja < 0) return { campo: 'descuento', mensaje: 'Escribe un importe' }
      if (pago + rebaja <= 0) return { campo: 'monto', mensaje: 'El monto del abono debe ser mayor a 0' }
      // The discount uses up the balance just as money does. The margin forgives rounding but not
      // a cent: on a debt of 100, 100.01 is refused.
      if (pago + rebaja > debe + 0.009)
        return { campo: 'monto', mensaje: `Esta venta sólo debe ${formatearDinero(debe)}` }
      const venta = buscar('ListaVentas').porUuid(uuid)!
      // Only the money is drawn from his credit, so the discount isn't held against it. When it is
      // charged now, metodoPago plays no part, and this check is skipped.
      if (!cobrarCon && metodoPago === METODO_SALDO_FAVOR) {
        const aFavor = aFavorDe(venta)
        return pago > aFavor + 0.005
          ? { campo: 'monto', mensaje: `Sólo tiene ${formatearDinero(aFavor)} a su favor` }
          : undefined
      }
      // The customer may owe less in all than this note says: with 300 on the note and 200 in all,
      // 250 passes the check above and is refused here.
      const enTotal = porCobrar([venta])
      if (pago + rebaja > enTotal + 0.009)
        return { campo: 'monto', mensaje: `En total sólo debe ${formatearDinero(enTotal)}` }
      return undefined
    },
    async guardar({ monto, descuento, metodoPago, nota, cobrarCon }, identidad) {
      const venta = buscar('ListaVentas').porUuid(uuid)!
      const pago = { monto: leerDinero(monto || '0')!, descuento: leerDinero(descuento || '0')! }
      // A discount has to pass two questions before anything is charged or recorded; a no to
      // either returns undefined, with no payment made.
      if (pago.descuento && !(await aceptaConFactura([venta]))) return undefined
      const permiso = pago.descuento ? await permisoDescuento(venta, pago.descuento) : undefined
      if (pago.descuento && !permiso) {
        formulario.marcar({ campo: 'descuento', mensaje: 'El descuento no se autorizó' })
        return undefined
      }
      // With a discount alone there is nothing to charge, so it is recorded below even if a
      // terminal or link was chosen.
      if (cobrarCon && pago.monto)
        return (
          await abonarConCobro(venta, { ...pago, permiso, nota: nota.trim(), conLink: cobrarCon === 'link' })
        )?.abono
      // The form's identidad becomes the UUID of the payment; permiso stays undefined when there
      // is no discount.
      const abono = { ...pago, permiso, metodoPago, nota: nota.trim(), uuid: identidad }
      return (await registrarAbono(venta, abono)).abono
    },
    alFallar: 'No se pudo registrar el abono. Lo que escribiste sigue aquí.',
  })
  return formulario
}

import type { Permiso } from '#business/consent/pedirPermiso'
import { conLoQueDejo, dineroDe, estaAnulado } from '#business/document/AbonoVenta'
import { COLUMNAS_PAGO, cobradoEn, type FormaCobro, formaDeCobro } from '#business/document/cobros'
import { fallaConVenta, partesConVenta } from '#business/document/conVentas'
import {
  type DetalleVenta,
  esCredito,
  estaCancelada,
  esVenta,
  seFio,
} from '#business/document/DocumentoVenta'
import { conUnidas } from '#business/document/notasUnidas'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { anotarCancelacion } from '#business/drawer/anotarEnCaja'
import { type CajaDeCobro, otraCajaDe } from '#business/drawer/cajaDeCobro'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { registrarOperacion } from '#data/sync/operaciones'
import { esTraspaso } from '#features/accounts/traspaso'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { filaCancelada } from '../filasVenta'
import { alAnular, complementoTimbrado } from './anularAbono'
import { efectivoPorCaja, encargarDevolucion } from './cajaQueDevuelve'
import { cambiarGuardada } from './cambiarGuardada'
import { cambioMientras } from './cambioMientras'
import { conCambio } from './conCambio'
import { cambioDeCotizacion } from './cotizacionAbierta'
import { alDevolverIva, type IvaCobrado, ivaCobrado } from './ivaDeFactura'

const vivos = ({ abonos }: DetalleVenta) => abonos.filter(abono => !estaAnulado(abono))

/** Why this sale can't be cancelled, in words. */
export async function fallaAlCancelar(venta: DetalleVenta): Promise<string | undefined> {
  if (!esVenta(venta)) return 'Solo se pueden cancelar ventas confirmadas'
  if (estaCancelada(venta)) return 'Solo se pueden cancelar ventas cerradas desde el historial'
  if (tieneFactura(venta)) return 'Cancele el CFDI antes de cancelar la venta'
  if (vivos(venta).some(complementoTimbrado))
    return 'Un abono de esta venta tiene complemento de pago timbrado: cancélelo primero'
  return fallaConVenta({ antes: venta })
}

/** How money goes back to a customer. */
export const DEVUELTO: Readonly<Record<FormaCobro, string>> = {
  EFECTIVO: 'en efectivo',
  TARJETA: 'a su tarjeta',
  TRANSFERENCIA: 'por transferencia',
}

/** "$300.00 a su tarjeta y $200.00 en efectivo": what was paid by card never lay in the drawer, and isn't given back out of it. */
export const porDevolver = (cobrado: (forma: FormaCobro) => number): string =>
  COLUMNAS_PAGO.map(([forma]) => ({ forma, monto: cobrado(forma) }))
    .filter(({ monto }) => monto > 0)
    .map(({ forma, monto }) => `${formatearDinero(monto)} ${DEVUELTO[forma]}`)
    .join(' y ')

const abonadoEn = (venta: DetalleVenta, forma: FormaCobro): number =>
  vivos(venta)
    .filter(({ metodoPago }) => formaDeCobro(metodoPago) === forma)
    .reduce((suma, abono) => suma + dineroDe(abono), 0)

/** What cancelling means for stock, debt and drawer. */
export function consecuencias(venta: DetalleVenta, ivaDeFactura?: IvaCobrado): string {
  const { folio, saldoPendiente: saldo } = venta
  const abonado = vivos(venta).reduce((suma, abono) => suma + dineroDe(abono), 0)
  const aFavor = vivos(venta)
    .filter(conLoQueDejo)
    .reduce((suma, { montoAbono, montoDescuento }) => suma + montoAbono + montoDescuento, 0)
  const pagado = porDevolver(forma => cobradoEn(venta, forma))
  // What his balance paid of a cash sale was on his account for a moment only.
  const deContado = !seFio(venta) || (!esCredito(venta) && saldo <= 0.009)
  // By itself it looks paid. What he had left pays the rest of a note there, and is told below.
  const enCinta = vivos(venta).some(abono => esTraspaso(abono) && !conLoQueDejo(abono))
  const deuda = deContado
    ? `En contado: no aplica deuda del cliente.${pagado && ` Devuelve ${pagado}.`}`
    : saldo > 0.009
      ? `En crédito: se restará ${formatearDinero(saldo)} de la deuda pendiente del cliente (lo que aún no se había pagado de esta venta).`
      : enCinta
        ? 'En crédito: su deuda pasó a la cinta del cliente y se quita de ahí; lo que ya haya pagado de ella queda a su favor.'
        : 'En crédito: la venta ya está pagada; la deuda del cliente no requiere ajuste adicional al cancelar.'
  const alComprar = !deContado && pagado ? `\n- Pagó una parte al comprar: devuelve ${pagado}.` : ''
  const devolver =
    abonado > 0.009
      ? `\n- Tiene ${formatearDinero(abonado)} en abonos, que se eliminarán: devuelve ${porDevolver(forma => abonadoEn(venta, forma))}.`
      : ''
  const aSuFavor = aFavor > 0.009 ? `\n- ${formatearDinero(aFavor)} regresan a su saldo a favor.` : ''
  const iva = ivaDeFactura
    ? `\n- Devuelve también ${formatearDinero(ivaDeFactura.monto)} en efectivo: el IVA que agregó su factura.`
    : ''
  const deAqui = efectivoPorCaja(venta, ivaDeFactura).find(({ cobro }) => !otraCajaDe(cobro))
  const falta = faltaEnCaja(deAqui?.efectivo ?? 0)
  const abiertos = conUnidas(venta)
    .flatMap(({ encargo }) => encargo ?? [])
    .map(({ titulo, anticipo }) => {
      const conAnticipo = anticipo
        ? `, con su anticipo de ${formatearDinero(anticipo)}, que no se devuelve aquí`
        : ''
      return `\n- ${titulo} sigue por cobrar${conAnticipo}.`
    })
    .join('')
  return `¿Cancelar la venta ${folio}? Esta acción no se puede deshacer.\n\n- Se devolverán al inventario las cantidades vendidas de cada artículo.\n- ${deuda}${alComprar}${devolver}${iva}${aSuFavor}${abiertos}${falta && `\n- ${falta}`}`
}

/** Takes a sale back: stock, debt and payments are as if it had never been; it stays in the history, marked. */
export const cancelarVenta = deUnoEnUno(
  async (
    vista: DetalleVenta,
    permiso: Permiso<'acc.ventas.cancelar'>,
    /** Other tills (UUID) that give back what they were paid; all other money comes out of this drawer. */
    devuelven: ReadonlySet<string> = new Set(),
    /** What he was told to give back besides, see `ivaCobrado`. */
    ivaDicho?: IvaCobrado,
  ): Promise<void> => {
    const venta = (await buscar('ServicioVentas').cargarVentaLocal(vista.idUuid)) ?? vista
    const falla = await fallaAlCancelar(venta)
    if (falla) throw new ErrorExplicado(falla)
    const cobrado = await ivaCobrado(venta)
    // Whoever agreed to it was told what goes back.
    if (consecuencias(venta, cobrado) !== consecuencias(vista, ivaDicho))
      throw new ErrorExplicado(cambioMientras(venta))
    const enOtra = (cobro: CajaDeCobro) => otraCajaDe(cobro) !== '' && devuelven.has(cobro.origenEquipoId!)
    const abonos = vivos(venta).map(abono =>
      alAnular(
        [abono],
        venta.folio,
        permiso,
        enOtra(abono) ? { enCaja: false, devuelve: encargarDevolucion(abono) } : {},
      ),
    )
    const devuelve = enOtra(venta) && encargarDevolucion(venta)
    const cambios = conCambio(venta, 'Cancelada', permiso)
    const conVenta = await partesConVenta({ antes: venta })
    const iva = cobrado && alDevolverIva(cobrado, venta.folio, enOtra(cobrado))
    const cotizaciones = await Promise.all(
      conUnidas(venta).flatMap(({ deCotizacion }) =>
        deCotizacion
          ? cambioDeCotizacion(deCotizacion, { idVentaGenerada: null, folioVentaGenerada: null })
          : [],
      ),
    )
    await registrarOperacion({
      tipo: 'venta.cancelar',
      descripcion: `Cancelar venta ${venta.folio}`,
      enEquipo: tx => {
        cambiarGuardada(tx, venta.idUuid, { estadoDocumento: 'CANCELADA', cambios })
        if (!devuelve) anotarCancelacion(tx, venta)
        for (const { enEquipo } of abonos) enEquipo(tx)
        iva?.enEquipo(tx)
        conVenta.enEquipo(tx)
        for (const { enEquipo } of cotizaciones) enEquipo(tx)
        // What it stood for was sold once, and is so no longer.
        for (const uuid of venta.unionDe ?? [])
          cambiarGuardada(tx, uuid, { folioUnion: '', idVentaUnion: null })
      },
      filas: [
        filaCancelada(venta.idUuid, { cambios, ...devuelve, ...iva?.campos }),
        ...(venta.unionDe ?? []).map(id => ({ tabla: 'ventas', id, campos: { folio_union: '' } })),
        ...abonos.flatMap(({ filas }) => filas),
        ...conVenta.filas,
        ...cotizaciones.flatMap(({ filas }) => filas),
      ],
    })
  },
)

import type { Permiso } from '#business/consent/pedirPermiso'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { COLUMNAS_PAGO, cobradoAlVender, sumarPartes, textoFormaPago } from '#business/document/cobros'
import {
  type DetalleVenta,
  esCredito,
  estaCancelada,
  esVenta,
  type ResumenVenta,
  sePagaDespues,
} from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { formaDePago } from '#business/document/formaDePago'
import { anotarCambio } from '#business/drawer/anotarEnCaja'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { nuevoUuid } from '#data/database/ids'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { filasDeVenta } from '../filasVenta'
import { listasLeidas } from '../listasLeidas'
import { armarDocumento } from '../ServicioVentas'
import { cambiarGuardada } from './cambiarGuardada'
import { conCambio } from './conCambio'

export function fallaAlCambiarPago(venta: ResumenVenta): string | undefined {
  if (tieneFactura(venta))
    return 'Cancele el CFDI, cancele la venta y cree una nueva para cambiar la forma de pago'
  // Where his balance paid a part, the rest was paid in some form.
  const sinCobro = esCredito(venta) || venta.formaPago === METODO_SALDO_FAVOR
  if (!esVenta(venta) || estaCancelada(venta) || sinCobro || sePagaDespues(venta))
    return 'No se puede cambiar la forma de pago de este documento'
  // The money is where the terminal put it, whatever anybody writes here.
  if (venta.idPagoTerminal)
    return 'Se cobró con Mercado Pago. Cancela la venta, reembolsa el cobro y véndela de nuevo'
  return undefined
}

/** What the payment window begins with: its cash was a part, so that nobody makes one form of two by a key too many. */
export function comoSePago(venta: ResumenVenta) {
  const efectivo = sumarPartes(venta.partes ?? [], 'EFECTIVO')
  return {
    total: cobradoAlVender(venta),
    recibido: efectivo,
    inicial: efectivo ? { ...venta, formaPagoSat: '01', tipoCobro: 'EFECTIVO' } : venta,
  }
}

const conPartes = (venta: ResumenVenta) => (venta.partes ? textoFormaPago(venta) : formaDePago(venta))

/**
 * Corrects how a sale was paid; what it cost stays. It changes what its seller has to hand over, so it takes the same right as
 * cancelling it.
 */
export const cambiarFormaPago = deUnoEnUno(
  async (
    vista: DetalleVenta,
    pago: FormaPagoElegida,
    permiso: Permiso<'acc.ventas.cancelar'>,
  ): Promise<void> => {
    await listasLeidas()
    const venta = (await buscar('ServicioVentas').cargarVentaLocal(vista.idUuid)) ?? vista
    const falla = fallaAlCambiarPago(venta)
    if (falla) throw new ErrorExplicado(falla)
    const { formaPago, formaPagoSat, terminacionTarjeta, folioPago, tipoCobro, partes } = armarDocumento(
      {
        uuid: venta.idUuid,
        lineas: [],
        totales: { subtotal: 0, tasaIva: 0, iva: 0, descuento: 0, total: 0 },
        nombreCliente: '',
        descripcion: '',
        notas: '',
        aCredito: false,
      },
      'VENTA',
      pago,
    )
    const { idPagoTerminal, comisionTerminal } = pago
    const campos = {
      formaPago,
      formaPagoSat,
      terminacionTarjeta,
      folioPago,
      tipoCobro,
      ...(idPagoTerminal && { idPagoTerminal, comisionTerminal }),
    }
    const ahora = { ...venta, ...campos, partes }
    const cambios = conCambio(venta, `Forma de pago: ${conPartes(venta)} → ${conPartes(ahora)}`, permiso)
    const [fila] = filasDeVenta({ ...ahora, items: [] })
    const { forma_pago, forma_pago_sat, importes_edicion } = fila!.campos
    // A sale that isn't mixed any more has no parts left, here or in the cloud.
    const pagos = Object.fromEntries(
      COLUMNAS_PAGO.map(([, columna]) => [columna, fila!.campos[columna] ?? 0]),
    )
    await registrarOperacion({
      tipo: 'venta.crear',
      descripcion: `Forma de pago de ${venta.folio}`,
      registro: venta.idUuid,
      enEquipo: tx => {
        // Nobody gives change for a card.
        const { recibido = null, cambio = null } = pago
        cambiarGuardada(tx, venta.idUuid, { ...campos, partes: partes ?? null, recibido, cambio, cambios })
        // The money of another till's sale lies there: it notes the change when it hears of it.
        if (venta.guardadaAqui) anotarCambio(tx, nuevoUuid(), venta, ahora)
      },
      filas: [
        {
          tabla: 'ventas',
          id: venta.idUuid,
          campos: {
            forma_pago,
            forma_pago_sat,
            ...(terminacionTarjeta !== venta.terminacionTarjeta && {
              terminacion_tarjeta: terminacionTarjeta || null,
            }),
            ...(folioPago !== venta.folioPago && { folio_pago: folioPago || null }),
            ...pagos,
            cambios,
            ...(importes_edicion ? { importes_edicion } : {}),
            ...(idPagoTerminal && { id_pago_terminal: idPagoTerminal }),
          },
        },
      ],
    })
  },
)

/*
 * Draws one payment of a sale as a row with a menu of what can be done with it, and hands out its
 * receipt. The row keeps no state of its own: its words, colour and menu follow from the payment,
 * the sale and the sale's invoice. Opening the receipt goes through `reimprimir`, which may turn
 * it into one for several payments, while sharing goes straight to `entregarComprobante`.
 * Stamping, cancelling and deleting are left to the modules that do them.
 */
import { type AbonoVenta, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { importeMovimiento, nombreMovimiento } from '#business/document/textosDocumento'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { entregarComprobanteAbono } from '#features/documents/puertas'
import {
  admiteComplemento,
  cancelarComplementoPago,
  seFactura,
  timbrarComplementoPago,
} from '#features/invoicing/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { FilaLista } from '#ui/lists/FilaLista'
import { fechaConHora } from '#ui/text/formato'
import { complementoTimbrado, conSuDescuento } from '../changes/anularAbono'
import { comprobanteDeTodo, elegirRecibo } from './elegirJuntos'
import { eliminarAbono } from './eliminarAbono'

/** A payment's receipt names the discount that came with it, too. */
export const entregarComprobante = async (
  venta: ResumenVenta,
  abono: AbonoVenta,
  forma: 'abrir' | 'compartir',
) => {
  // The row has a summary of the sale; the receipt needs the sale itself, read by its UUID. Where
  // nothing is found, a notice is shown and no receipt is made.
  const detalle = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
  // The second element is the discount that came with the payment. Where there is none, the
  // payment stands in for it and keeps its own `montoDescuento`.
  const [, { montoDescuento } = abono] = conSuDescuento(abono)
  if (!detalle) return mostrarAviso('Abonos', 'No se pudo cargar ticket')
  await entregarComprobanteAbono(detalle, { ...abono, montoDescuento }, forma)
}

/** Of what was paid with other notes he may want the receipt of it all. */
async function reimprimir(venta: ResumenVenta, abono: AbonoVenta): Promise<void> {
  // A payment that the list doesn't have gives an empty array, which is not the same as no answer:
  // it goes on to the receipt of this payment alone.
  const pago = buscar('ListaVentas').abono(abono.idUuid)
  const pagos = pago ? await elegirRecibo(pago) : []
  // Nothing was chosen, so nothing is opened.
  if (!pagos) return
  if (pagos.length > 1) return comprobanteDeTodo(nombreComprador(venta), pagos)
  await entregarComprobante(venta, abono, 'abrir')
}

interface PropsMovimiento {
  venta: ResumenVenta
  abono: AbonoVenta
  /**
   * Its place in the history, counted from 1; it is in the title and in the label of the menu.
   */
  numero: number
  /** Of its sale, where it is known. */
  cfdi?: CfdiLeido
}

export const MovimientoAbono = ({ venta, abono, numero, cfdi }: PropsMovimiento) => {
  const anulado = estaAnulado(abono)
  const timbrado = complementoTimbrado(abono)
  // Compared without outer spaces and in capitals, so " cancelada" counts too. It shows last of
  // the three states: a payment that was annulled says "Anulado" whatever became of its CFDI.
  const sinComplemento = abono.estadoFacturaPago.trim().toUpperCase() === 'CANCELADA'
  return (
    <FilaLista
      completa
      titulo={`#${numero} ${nombreMovimiento(abono)}`}
      datos={[
        fechaConHora(abono.fechaAbono),
        textoMetodoPago(abono),
        abono.motivoAjuste,
        abono.nota,
        abono.constancia,
        // It begins with a date, and there is another one before it.
        abono.anulacion && `Anulado ${abono.anulacion}`,
      ]}
      cifra={importeMovimiento(abono)}
      estado={anulado ? 'Anulado' : timbrado ? 'CFDI P timbrado' : sinComplemento && 'CFDI P cancelado'}
      tono={anulado ? 'error' : 'normal'}
      anulada={anulado}
      final={
        <MenuMasOpciones
          etiqueta={`Más del abono ${numero}`}
          opciones={[
            {
              icono: 'receipt_long_outlined',
              etiqueta: 'Abrir comprobante',
              alPresionar: () => reimprimir(venta, abono),
            },
            {
              icono: 'share_outlined',
              etiqueta: 'Compartir comprobante',
              // Shares this payment by itself, without asking about others that were paid together
              // with it.
              alPresionar: () => entregarComprobante(venta, abono, 'compartir'),
            },
            admiteComplemento(venta, abono, cfdi) && {
              icono: 'verified_outlined',
              etiqueta: 'Timbrar complemento de pago',
              separadorAntes: true,
              alPresionar: () => timbrarComplementoPago(abono.idUuid),
            },
            timbrado &&
              seFactura() && {
                icono: 'block',
                etiqueta: 'Cancelar complemento de pago',
                separadorAntes: true,
                // Takes both a stamped complement and `seFactura()`, whereas stamping one is
                // decided by `admiteComplemento` alone.
                alPresionar: () => cancelarComplementoPago(abono, venta.folio),
              },
            !anulado && {
              icono: 'delete_outline',
              destructiva: true,
              etiqueta: 'Eliminar',
              separadorAntes: true,
              // Not offered for a payment that is annulled already: `anularJuntos` refuses to take
              // back the same ones twice.
              alPresionar: () => eliminarAbono(venta, abono),
            },
          ]}
        />
      }
    />
  )
}

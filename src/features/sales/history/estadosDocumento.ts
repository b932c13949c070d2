/*
 * Sorts each sale or quote into one of five states and holds the menu of actions for it. The
 * registry gets summaries for the list, while an action that needs the lines gets the full
 * document, which cargar reads from this device. Each visible test decides from the document, the
 * permissions and the modules whether an action is offered; hacer then carries it out, mostly by
 * handing over to the till, printing, documents or invoicing. Changes to payment and cancellations
 * go through the functions in changes, so the rules for them stay there.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { formaDeCobro } from '#business/document/cobros'
import {
  type DetalleVenta,
  esCredito,
  estaCancelada,
  estaTimbrada,
  esVenta,
  type ResumenVenta,
  seDebe,
  seFio,
  sigueAbierta,
} from '#business/document/DocumentoVenta'
import { formaDePago } from '#business/document/formaDePago'
import { esEnEspera } from '#business/document/marcaEspera'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { elegirFormaPago } from '#features/card-terminal/puertas'
import {
  compartirDocumento,
  imprimirCartaVenta,
  mostrarCartaVenta,
  mostrarPdfDocumento,
} from '#features/documents/puertas'
import {
  abrirFactura,
  cancelarCfdiVenta,
  compartirFactura,
  facturarDocumento,
  imprimirFactura,
  previaFactura,
  recuperarCfdiVenta,
  seFactura,
  sePuedeFacturar,
  tieneCfdiDescargable,
  tieneEstadoCfdi,
  verEstadoCfdi,
} from '#features/invoicing/puertas'
import { abrirDocumentoEnVenta, fallaAlRetomar } from '#features/pos/abrirDocumento'
import {
  elegirSalidaImpresion,
  imprimeLetras,
  imprimirTicketTexto,
  imprimirTicketVenta,
} from '#features/printing/puertas'
import { pedirModulo } from '#features/settings/puertas'
import { entradasDeLineas } from '#features/suppliers/entradasPedido'
import { guardarTxtPedido } from '#features/suppliers/guardarTxtPedido'
import { perfilActual, tienePermiso } from '#nav/access/permisos'
import { paginaLista, rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { formatearDinero } from '#ui/text/formato'
import { cambiarFormaPago, comoSePago, fallaAlCambiarPago } from '../changes/cambiarFormaPago'
import { cancelarConPermiso } from '../changes/cancelarConPermiso'
import { cambiarEstadoCotizacion } from '../changes/cotizacionAbierta'
import { creditoEditable } from '../changes/guardarCredito'
import { estadoVenta } from './textosHistorial'

/**
 * A function and not a constant, so the permission is asked for each time a visible test runs and
 * not once when the module loads.
 */
const vende = () => tienePermiso('pag.ventas.crear')

async function imprimir(venta: DetalleVenta): Promise<void> {
  // Any answer but 'hoja' or 'ticket' prints nothing, so leaving the choice open ends here
  // quietly.
  const forma = await elegirSalidaImpresion(`Imprimir venta ${venta.folio}`)
  if (forma === 'hoja') await imprimirCartaVenta(venta)
  if (forma === 'ticket') await imprimirTicketVenta(venta, { pedido: true })
}

async function corregirPago(venta: DetalleVenta): Promise<void> {
  // The same test hides the action in the menu, but here it runs on the document at hand, and its
  // text tells the user why the payment can't be changed.
  const falla = fallaAlCambiarPago(venta)
  if (falla) return mostrarAviso('Ventas', falla)
  const pago = await elegirFormaPago(comoSePago(venta))
  if (!pago) return
  // A payment in parts has no single form, so it is shown as MIXTO; otherwise the name comes from
  // the kind of payment chosen.
  const sera = pago.partes ? 'MIXTO' : formaDeCobro(pago.tipoCobro)
  // Asked for after the new form is chosen, so whoever approves sees the folio, the total and both
  // forms. The new one is worked out on a copy, and the sale itself stays as it was.
  const permiso = await pedirPermiso('acc.ventas.cancelar', {
    titulo: 'Cambiar forma de pago',
    lineas: [
      `Venta ${venta.folio} · ${formatearDinero(venta.total)}`,
      `De ${formaDePago(venta)} a ${formaDePago({ ...venta, formaPago: sera })}`,
    ],
  })
  if (!permiso) return
  await cambiarFormaPago(venta, pago, permiso)
  // Reached once the change has been awaited; if that throws, nobody is told that it was done.
  mostrarAviso('Ventas', 'Forma de pago actualizada')
}

/** Neither stock nor money hangs on it: one way back is enough. */
async function cancelarCotizacion({ idUuid, folio }: DetalleVenta): Promise<void> {
  // Undoing writes ABIERTA and not a remembered state, which fits because the action is offered
  // just for documents that pass sigueAbierta.
  await cambiarEstadoCotizacion(idUuid, 'CANCELADA')
  mostrarAviso('Ventas', `${folio} cancelada`, {
    accion: { etiqueta: 'Deshacer', alPresionar: () => cambiarEstadoCotizacion(idUuid, 'ABIERTA') },
  })
}

async function guardarTxtProveedor({ items, folio }: DetalleVenta): Promise<void> {
  // Stops before a file name is made up, so a document without lines leaves no empty order behind.
  if (items.length === 0) return mostrarAviso('Proveedor', 'Este documento no tiene artículos')
  // The lines go over as a function, to be worked out when they are asked for. Folio ' C-15 '
  // gives pedido_proveedor_C-15.txt; a blank one passes undefined and leaves the name to
  // guardarTxtPedido.
  await guardarTxtPedido(
    () => entradasDeLineas(items),
    folio.trim() ? `pedido_proveedor_${folio.trim()}.txt` : undefined,
  )
}

type EstadoDocumento = 'cancelado' | 'cotizacion' | 'porCobrar' | 'fiado' | 'pagado'

function comoEsta(venta: ResumenVenta): EstadoDocumento {
  // The order decides: a cancelled document stops here whatever it owes or however it was to be
  // paid, and a quote stops before anything is asked about debt.
  if (estaCancelada(venta)) return 'cancelado'
  if (!esVenta(venta)) return 'cotizacion'
  if (seDebe(venta)) return 'porCobrar'
  // Credit that gets this far has nothing left that seDebe counts, so it loses the warning tone of
  // 'porCobrar' but keeps its icon.
  return esCredito(venta) ? 'fiado' : 'pagado'
}

/** How sales and quotes stand, and all that can be done with them. */
export const estadosDocumento = new EstadosRegistro<ResumenVenta, EstadoDocumento, DetalleVenta>({
  titulo: 'Ventas',
  de: comoEsta,
  estados: {
    cancelado: { etiqueta: estadoVenta, icono: 'block', tono: 'error', anulada: true },
    cotizacion: { etiqueta: estadoVenta, icono: 'request_quote_outlined' },
    porCobrar: { etiqueta: estadoVenta, icono: 'credit_score_outlined', tono: 'aviso' },
    fiado: { etiqueta: estadoVenta, icono: 'credit_score_outlined' },
    pagado: { etiqueta: estadoVenta, icono: 'receipt_long_outlined' },
  },
  // The list may be behind.
  cargar: async ({ idUuid, folio }) => {
    const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
    // Throwing keeps the actions from running on a document that isn't there; they can count on a
    // full one.
    if (!venta) throw new Error(`El documento ${folio} no está en este equipo.`)
    return venta
  },
  acciones: [
    {
      etiqueta: venta =>
        esEnEspera(venta.descripcion) ? 'Continuar en espera' : 'Retomar cotización (completa)',
      icono: 'edit_document',
      // fallaAlRetomar gives a reason when resuming is not possible, so an empty answer is what
      // shows the action. The history uses the same test when a document is opened.
      visible: venta => hayMostrador() && !fallaAlRetomar(venta, 'continuar'),
      hacer: venta => abrirDocumentoEnVenta(venta, 'continuar'),
    },
    {
      etiqueta: 'Editar artículos (crédito)',
      icono: 'edit_outlined',
      visible: venta => hayMostrador() && creditoEditable(venta),
      hacer: venta => abrirDocumentoEnVenta(venta, 'credito'),
    },
    {
      etiqueta: 'Retomar solo artículos',
      icono: 'playlist_add',
      // Tested for its own mode: a document that can't be continued as a whole may still lend its
      // articles to a new one.
      visible: venta => hayMostrador() && !fallaAlRetomar(venta, 'articulos'),
      hacer: venta => abrirDocumentoEnVenta(venta, 'articulos'),
    },
    {
      etiqueta: 'Abonos / Cobrar',
      icono: 'payments_outlined',
      // All four must hold: a sale, given on credit, with the payments page available and a user
      // whose profile may collect.
      visible: venta =>
        esVenta(venta) && seFio(venta) && paginaLista('/abonos-venta') && perfilActual().cobra,
      hacer: ({ idUuid }) => abrirRuta('/abonos-venta', { consulta: { id: idUuid } }),
    },
    {
      etiqueta: 'Cambio o devolución',
      icono: 'swap_horiz',
      // Who wants to give one piece back looks for it here, also where nobody has switched that on yet.
      visible: venta =>
        hayMostrador() &&
        esVenta(venta) &&
        !estaCancelada(venta) &&
        rutaPermitidaPorGuardas('/cambios-devoluciones/registrar'),
      hacer: async ({ idUuid }) => {
        // The module is asked for on pressing and not in visible; a refusal leaves the user where
        // he is.
        if (await pedirModulo('cambios'))
          await abrirRuta('/cambios-devoluciones/registrar', { consulta: { venta: idUuid } })
      },
    },
    {
      etiqueta: 'Imprimir venta…',
      icono: 'print_outlined',
      visible: esVenta,
      hacer: imprimir,
      separadorAntes: true,
    },
    // With the printer's own letters: the quickest.
    {
      etiqueta: 'Generar ticket',
      icono: 'receipt_outlined',
      visible: venta => esVenta(venta) && imprimeLetras(),
      hacer: imprimirTicketTexto,
    },
    {
      etiqueta: 'Crear PDF y abrir',
      icono: 'picture_as_pdf_outlined',
      hacer: mostrarPdfDocumento,
    },
    {
      etiqueta: 'Crear PDF carta',
      icono: 'description_outlined',
      visible: esVenta,
      hacer: mostrarCartaVenta,
    },
    {
      etiqueta: venta => `Enviar ${esVenta(venta) ? 'comprobante' : 'cotización'} por WhatsApp`,
      icono: 'share_outlined',
      hacer: compartirDocumento,
    },
    {
      etiqueta: 'Generar TXT proveedor',
      icono: 'local_shipping_outlined',
      hacer: guardarTxtProveedor,
    },
    {
      etiqueta: 'Facturar',
      icono: 'receipt_long_outlined',
      visible: sePuedeFacturar,
      hacer: ({ idUuid }) => facturarDocumento(idUuid),
      separadorAntes: true,
    },
    {
      etiqueta: 'Previa factura (PDF)',
      icono: 'preview_outlined',
      // An invoice id of nothing but spaces counts as none. Once there is a real one, the preview
      // gives way to the invoice itself.
      visible: venta => seFactura() && !estaCancelada(venta) && !venta.uuidCfdi.trim(),
      hacer: previaFactura,
    },
    {
      etiqueta: 'Ver PDF factura (SAT)',
      icono: 'verified_outlined',
      visible: tieneCfdiDescargable,
      hacer: abrirFactura,
      separadorAntes: true,
    },
    {
      etiqueta: 'Imprimir factura…',
      icono: 'print_outlined',
      visible: tieneCfdiDescargable,
      hacer: imprimirFactura,
    },
    {
      etiqueta: 'Compartir factura…',
      icono: 'share_outlined',
      visible: tieneCfdiDescargable,
      hacer: compartirFactura,
    },
    {
      etiqueta: 'Ver estado CFDI',
      icono: 'fact_check_outlined',
      visible: tieneEstadoCfdi,
      hacer: verEstadoCfdi,
    },
    {
      etiqueta: 'Recuperar CFDI',
      icono: 'restore_page_outlined',
      // Stricter than seeing, printing or sharing the invoice, which go by the downloadable CFDI
      // alone; this one needs invoicing in use as well.
      visible: venta => seFactura() && tieneCfdiDescargable(venta),
      hacer: recuperarCfdiVenta,
    },
    {
      etiqueta: 'Cancelar CFDI',
      icono: 'block',
      destructiva: true,
      visible: venta => seFactura() && estaTimbrada(venta),
      hacer: cancelarCfdiVenta,
    },
    {
      etiqueta: 'Cambiar forma de pago',
      icono: 'credit_card_outlined',
      visible: venta => vende() && !fallaAlCambiarPago(venta),
      hacer: corregirPago,
      separadorAntes: true,
    },
    {
      etiqueta: 'Cancelar venta',
      icono: 'block',
      destructiva: true,
      // A sale with an invoice isn't cancelled from here; cancelling the CFDI is an action of its
      // own, with its own test.
      visible: venta => vende() && esVenta(venta) && !estaCancelada(venta) && !tieneFactura(venta),
      // Wrapped so that cancelarConPermiso gets the sale and nothing else, whatever more the
      // registry may hand to hacer.
      hacer: venta => cancelarConPermiso(venta),
    },
    {
      etiqueta: venta => (esEnEspera(venta.descripcion) ? 'Quitar de espera' : 'Cancelar cotización'),
      icono: 'block',
      // No test for the kind of document is needed beside this one; the label tells a sale on hold
      // from a plain quote by its description.
      visible: venta => vende() && sigueAbierta(venta),
      hacer: cancelarCotizacion,
      separadorAntes: true,
    },
  ],
})

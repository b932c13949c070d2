/*
 * Draws the reading dialog of one stored sale or quote. DetalleVentaGuardada works out on each
 * render what kind of document it has, which buttons fit it and which payments still count, then
 * hands the document to small components that draw one section each. Nothing here keeps state: the
 * document, its returns and the way to close come in as props. Renglones first passes the document
 * through comoSeLee and takes lines, prices and amounts from that result, while Totales works on
 * the document as it was given.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVenNotas } from '#business/article/visibilidad'
import type { AbonoVenta } from '#business/document/AbonoVenta'
import { estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import type { CambioDocumento } from '#business/document/CambioDocumento'
import { cifrasVistas } from '#business/document/cifrasVistas'
import { pagosDespues } from '#business/document/cobros'
import { comoSeLee } from '#business/document/comoSeLee'
import type { RegresoVenta } from '#business/document/conVentas'
import { type DetalleVenta, esVenta, nombreComprador } from '#business/document/DocumentoVenta'
import { desgloseDocumento } from '#business/document/desglose'
import { codigoDeLinea, type LineaDocumento } from '#business/document/LineaDocumento'
import { esEnEspera, sinMarcaEspera } from '#business/document/marcaEspera'
import { notasParaLeer } from '#business/document/PieCotizacion'
import {
  importeMovimiento,
  nombreLineaConDetalle,
  nombreMovimiento,
} from '#business/document/textosDocumento'
import { precioPagado } from '#business/document/totales'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { abrirDetalleArticulo, accionesDeLinea, articuloVendido } from '#features/catalogue/puertas'
import { mostrarPdfDocumento } from '#features/documents/puertas'
import { FacturaDeVenta } from '#features/invoicing/puertas'
import { abrirDocumentoEnVenta, fallaAlRetomar } from '#features/pos/abrirDocumento'
import { hayImpresoraTickets, imprimirTicketVenta } from '#features/printing/puertas'
import { buscarOpcional } from '#registry'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { cantidadPesada, conCantidad, fechaConHora, formatearDinero } from '#ui/text/formato'
import { estadosDocumento } from './estadosDocumento'
import { cajaDe, esperaSubir, estadoVenta, facturaDe, pagosDe, vendio } from './textosHistorial'

/**
 * The class names are shared with the markup below: "total" and "debe" arrive as the third member
 * of a row in Totales, so renaming one here means renaming it there. The rules under .totales are
 * more specific than those for a plain td and so undo their border, padding and bold, while the
 * right alignment of the second cell stays. The pre-line on paragraphs keeps the line breaks
 * somebody typed in a note, and long words without spaces break instead of widening the dialog.
 */
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 14,
  fontSize: 14,
  '& .quien': { display: 'flex', flexWrap: 'wrap', justifyContent: 'space-between', gap: '2px 16px' },
  '& .quien strong': { fontSize: 16 },
  '& .tenue, & small': { color: palette.text.secondary },
  '& table': { width: '100%', borderCollapse: 'collapse' },
  '& td': { padding: '7px 0', borderTop: `1px solid ${palette.divider}`, verticalAlign: 'top' },
  '& td + td': {
    paddingLeft: 14,
    textAlign: 'right',
    whiteSpace: 'nowrap',
    fontWeight: 600,
    fontVariantNumeric: 'tabular-nums',
  },
  '& .partida': { display: 'flex', alignItems: 'start', gap: 10 },
  '& td small': { display: 'block', fontSize: 13 },
  '& td.menu': { width: 40, padding: '2px 0 0 4px' },
  '& .totales td': { padding: '3px 0', border: 0, fontWeight: 400 },
  '& .totales tr.total td': { paddingTop: 6, fontSize: 22, fontWeight: 800, letterSpacing: -0.4 },
  '& .totales tr.debe td': { color: palette.warning.main, fontWeight: 700 },
  '& h3': { margin: 0, fontSize: 14 },
  '& p': { margin: 0, lineHeight: 1.35, whiteSpace: 'pre-line', overflowWrap: 'anywhere' },
}))

/**
 * A code that already starts with # is shown as it is, another gets a prefix: "#A1" stays "#A1",
 * "A1" becomes "SKU A1". Without a code the result is falsy, and Renglones filters it out before
 * joining.
 */
const codigoDe = (linea: LineaDocumento) => {
  const codigo = codigoDeLinea(linea)
  // A part without one has its number and maker there.
  return codigo && (codigo.startsWith('#') ? codigo : `SKU ${codigo}`)
}

/** For the staff alone. */
const notaDe = (linea: LineaDocumento) =>
  linea.notasInternas?.trim() || articuloVendido(linea)?.notasInternas?.trim()

/**
 * The price of one unit that goes with the line to its product and its menu. Only when the
 * document has an ivaMonto other than zero is it worked out by precioPagado; otherwise the unit
 * price of the line is taken untouched. Pass the same document the line was taken from, as
 * Renglones does, or the choice may not fit the line.
 */
const pagadoPor = (linea: LineaDocumento, { ivaMonto }: DetalleVenta) =>
  ivaMonto ? precioPagado(linea) : linea.precioUnitario

/** A tap opens its product; the menu of the line does the same for the keyboard. */
function FotoDeLinea({ linea, pagado }: { linea: LineaDocumento; pagado: number }) {
  // Undefined when the line leads to no product; the photo is drawn all the same, from the picture
  // and name of the line.
  const articulo = articuloVendido(linea, pagado)
  // An empty catalogue name falls through to the name of the line too, because this is || and not
  // ??.
  const nombre = linea.nombreArticuloCatalogo || nombreLineaConDetalle(linea)
  // Built once, because it is used either bare or inside the button.
  const foto = (
    <RetratoArticulo articulo={articulo} url={linea.imagenUrl || undefined} nombre={nombre} lado={36} />
  )
  // With no product there is nothing to open, so no button is offered that would do nothing.
  if (!articulo) return foto
  // The button is left out of the tab order, so that going through a long document by keyboard
  // stops once a line, at its menu, and not twice.
  return (
    <ButtonBase
      tabIndex={-1}
      aria-label={`Ver detalle de ${nombre}`}
      onClick={() => void abrirDetalleArticulo(articulo)}
    >
      {foto}
    </ButtonBase>
  )
}

function Renglones({ venta: guardada }: { venta: DetalleVenta }) {
  // From here on only the converted document is used. The arrays below are matched to its lines by
  // position, so mixing in lines of the stored one could put an amount beside the wrong article.
  const venta = comoSeLee(guardada)
  // Both run parallel to venta.items: importes[n] and precios[n] belong to line n. Where an entry
  // is missing, the ?? 0 further down prints a zero amount.
  const { importes, precios } = cifrasVistas(venta.items, venta)
  // Of another till the sale may be here before them.
  if (venta.items.length === 0) return <span className="tenue">Sin líneas en el documento</span>
  // Each row has the photo and texts, the amount, and the menu. Quantity and price are joined with
  // the code only if there is one, so no separator is left hanging. The internal note needs both
  // seVenNotas() and a text that is not blank; the note of the line itself goes before that of its
  // product.
  return (
    <table>
      <tbody>
        {venta.items.map((linea, n) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a finished document stay as they are
          <tr key={n}>
            <td>
              <div className="partida">
                <FotoDeLinea linea={linea} pagado={pagadoPor(linea, venta)} />
                <span>
                  {nombreLineaConDetalle(linea)}
                  <small>
                    {[
                      `${cantidadPesada(linea.cantidad)} × ${formatearDinero(precios[n] ?? 0)}`,
                      codigoDe(linea),
                    ]
                      .filter(Boolean)
                      .join(' · ')}
                  </small>
                  {seVenNotas() && notaDe(linea) && <small>{notaDe(linea)}</small>}
                </span>
              </div>
            </td>
            <td>{formatearDinero(importes[n] ?? 0)}</td>
            <td className="menu">
              <MenuMasOpciones
                etiqueta={`Más de ${nombreLineaConDetalle(linea)}`}
                opciones={accionesDeLinea(linea, pagadoPor(linea, venta))}
              />
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/**
 * Each row is a label, an amount and perhaps a class. The class does two jobs: it styles the row,
 * and "total" also spares it from the filter that drops rows without an amount.
 */
function Totales({ venta, cotizada }: { venta: DetalleVenta; cotizada: boolean }) {
  // The order here is the order on screen: the breakdown, the total, what is still owed. A
  // subtotal equal to the total is set to 0 so that the filter below removes it: with 100 and 100
  // only the total is left, with 100 and 116 both are shown.
  const totales: [string, number, string?][] = [
    ...desgloseDocumento(venta).map(([etiqueta, monto]): [string, number] => {
      // Where it is all there is, the total says it.
      if (etiqueta === 'Subtotal' && monto === venta.total) return [etiqueta, 0]
      // Discounts are turned round to read as something taken off: 50 is shown as -50. The label
      // is compared as text, so it has to match what desgloseDocumento writes, letter for letter.
      return [etiqueta, etiqueta === 'Descuento' ? -monto : monto]
    }),
    [cotizada ? 'Monto cotizado' : 'Total', venta.total, 'total'],
    ['Saldo pendiente', venta.saldoPendiente, 'debe'],
  ]
  // Amounts of up to 0.009 either way count as nothing, which hides remainders of decimal
  // arithmetic: 0.004 is dropped, 0.01 stays. The total is shown even when it is zero. The
  // comparison uses the absolute value because a discount is negative by now.
  return (
    <table className="totales">
      <tbody>
        {totales
          .filter(([, monto, clase]) => clase === 'total' || Math.abs(monto) > 0.009)
          .map(([nombre, monto, clase]) => (
            <tr key={nombre} className={clase}>
              <td>{nombre}</td>
              <td>{formatearDinero(monto)}</td>
            </tr>
          ))}
      </tbody>
    </table>
  )
}

/**
 * The date and the text together tell the rows apart for React. An entry without constancia shows
 * its date alone.
 */
const Cambios = ({ cambios }: { cambios: readonly CambioDocumento[] }) => (
  <div>
    <h3>Cambios y autorizaciones</h3>
    <table>
      <tbody>
        {cambios.map(({ fecha, que, constancia }) => (
          <tr key={fecha + que}>
            <td>
              {que}
              <small>{[fechaConHora(fecha), constancia].filter(Boolean).join(' · ')}</small>
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)

interface PropsDetalle {
  venta: DetalleVenta
  /**
   * May be empty; the section about returns is then left out altogether.
   */
  regresos: readonly RegresoVenta[]
  /**
   * Called by the dialog itself, and also before the document is taken to the till.
   */
  cerrar: () => void
}

/** What came back of it since, and what was given for that: its own lines still tell of it as sold. */
function Devueltos({ regresos }: Pick<PropsDetalle, 'regresos'>) {
  // Makes one phrase of several lines, separated by commas; used both for what came in and for
  // what went out.
  const nombrar = (lineas: readonly { cantidad: number; nombre: string }[]) =>
    lineas.map(({ cantidad, nombre }) => conCantidad(cantidad, nombre)).join(', ')
  // Drawing nothing here lets the dialog place this section without asking first. Pagos has no
  // such check, so there the dialog asks.
  if (regresos.length === 0) return null
  // With nothing in salio the sentence ends after what was returned; otherwise it goes on with
  // what was taken instead. Folio and date are each left out if missing. The amount is printed
  // with whatever sign diferencia has.
  return (
    <div>
      <h3>Cambios y devoluciones</h3>
      <table>
        <tbody>
          {regresos.map(({ idUuid, folio, fecha, entro, salio, diferencia }) => (
            <tr key={idUuid}>
              <td>
                Devolvió {nombrar(entro)}
                {salio.length > 0 && ` y se llevó ${nombrar(salio)}`}
                <small>{[folio, fecha && fechaConHora(fecha)].filter(Boolean).join(' · ')}</small>
              </td>
              <td>{formatearDinero(diferencia)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

/**
 * The number in the heading is that of the rows received. Cancelled payments have to be taken out
 * before, as the dialog does, or they would be counted and listed.
 */
const Pagos = ({ pagos }: { pagos: readonly AbonoVenta[] }) => (
  <div>
    <h3>Abonos ({pagos.length})</h3>
    <table>
      <tbody>
        {pagos.map(abono => (
          <tr key={abono.idUuid}>
            <td>
              {nombreMovimiento(abono)}
              <small>
                {[textoMetodoPago(abono), fechaConHora(abono.fechaAbono), abono.motivoAjuste, abono.nota]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
            </td>
            <td>{importeMovimiento(abono)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)

/** What was sold, for how much and how it stands; from here the ticket is seen and printed again. */
export function DetalleVentaGuardada({ venta, regresos, cerrar }: PropsDetalle) {
  // Shared by the main button and the additional one, so both open the same PDF.
  const ver = () => mostrarPdfDocumento(venta)
  // What waits at the till was never offered to anybody as a quote.
  const cotizada = !esVenta(venta) && !esEnEspera(venta.descripcion)
  // Settles two buttons at once. A sale with a ticket printer at hand gets "Imprimir" as its main
  // button and "Ver ticket" among the others; in any other case looking at the document becomes
  // the main button and the additional one disappears.
  const imprimible = esVenta(venta) && hayImpresoraTickets()
  // Cancelled payments go out here, once, so that the check for an empty list, the heading count
  // and the rows agree.
  const pagos = pagosDespues(venta).filter(abono => !estaAnulado(abono))
  // Pairs of title and text. Those with an empty text are skipped when drawn, so nothing has to be
  // removed here; the title is also the React key and should not repeat.
  const escrito = [
    ['Descripción / nota', sinMarcaEspera(venta.descripcion)] as const,
    ...notasParaLeer(venta.notas, { deVenta: esVenta(venta) }),
  ]
  // Stays empty if the sale came from no quote, if no ListaVentas is registered, or if the quote
  // is not found in it. In each case the line naming the quote is left out and the rest of the
  // dialog is unaffected.
  const cotizacion = venta.deCotizacion && buscarOpcional('ListaVentas')?.porUuid(venta.deCotizacion)
  // Buttons that do not apply are false in otras instead of being removed. "Cobrar" needs a
  // counter and a document that fallaAlRetomar has no objection to. Further down, a form of
  // payment with an amount is shown as its name and the sum; one without an amount moves to the
  // right, beside the label "Forma de pago".
  return (
    <MarcoDialogo
      titulo={`${cotizada ? 'Cotización' : 'Venta'} ${venta.folio}`}
      subtitulo={[fechaConHora(venta.fechaDocumento), estadoVenta(venta), facturaDe(venta)]
        .filter(Boolean)
        .join(' · ')}
      icono="receipt_long_outlined"
      cerrar={cerrar}
      cancelar="Cerrar"
      seLee
      ancho={600}
      menu={estadosDocumento.acciones(venta)}
      otras={[
        imprimible && { etiqueta: 'Ver ticket', icono: 'visibility_outlined', alPresionar: ver },
        // Whoever opens a quote has its customer before him.
        hayMostrador() &&
          !fallaAlRetomar(venta, 'continuar') && {
            etiqueta: 'Cobrar',
            icono: 'point_of_sale',
            // The dialog closes first, so that it does not stay open over the sale the document is
            // loaded into.
            alPresionar: () => {
              cerrar()
              return abrirDocumentoEnVenta(venta, 'continuar')
            },
          },
      ]}
      principal={
        imprimible
          ? {
              etiqueta: 'Imprimir',
              icono: 'print_outlined',
              alPresionar: () => imprimirTicketVenta(venta, { pedido: true }),
            }
          : {
              etiqueta: esVenta(venta) ? 'Ver ticket' : 'Ver cotización',
              icono: 'receipt_long_outlined',
              alPresionar: ver,
            }
      }
    >
      <Cuerpo>
        <div className="quien">
          <strong>{nombreComprador(venta)}</strong>
          <span className="tenue">{[vendio(venta), cajaDe(venta)].filter(Boolean).join(' · ')}</span>
        </div>
        {esperaSubir(venta) && <span className="tenue">Pendiente de subir a la nube</span>}
        {cotizacion && <span className="tenue">De la cotización {cotizacion.folio}</span>}
        {escrito.map(
          ([titulo, texto]) =>
            texto && (
              <div key={titulo}>
                <h3>{titulo}</h3>
                <p>{texto}</p>
              </div>
            ),
        )}
        <div>
          <h3>Artículos</h3>
          <Renglones venta={venta} />
        </div>
        <Totales venta={venta} cotizada={cotizada} />
        {pagosDe(venta).map(({ forma, monto }) => (
          <div key={forma} className="quien">
            <span className="tenue">{monto === undefined ? 'Forma de pago' : forma}</span>
            <span>{monto === undefined ? forma : formatearDinero(monto)}</span>
          </div>
        ))}
        <FacturaDeVenta venta={venta} />
        {venta.cambios && <Cambios cambios={venta.cambios} />}
        <Devueltos regresos={regresos} />
        {pagos.length > 0 && <Pagos pagos={pagos} />}
      </Cuerpo>
    </MarcoDialogo>
  )
}

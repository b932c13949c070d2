/*
 * Lets somebody invoice the lines of a customer's tape and deal with those invoices afterwards. A
 * dialog returns the ids of the chosen lines; these are first set aside under a fresh document id
 * and then stamped under that same id. The options for locked lines and for payments are lists of
 * actions that menus can show, and each action loads the full document only when it is pressed.
 * Failures on the way to an invoice, to its PDF or to a release go through one helper that shows
 * them instead of throwing.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import type { AbonoVenta } from '#business/document/AbonoVenta'
import { esDeCinta, folioCfdiTexto, type ResumenVenta } from '#business/document/DocumentoVenta'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { mensajeDeError } from '#data/cloud/errores'
import { nuevoUuid } from '#data/database/ids'
import {
  abrirFactura,
  admiteComplemento,
  cancelarCfdiVenta,
  cancelarComplementoPago,
  compartirFactura,
  previaFactura,
  seFactura,
  tieneCfdiDescargable,
  timbrarComplementoPago,
} from '#features/invoicing/puertas'
import { complementoTimbrado } from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Casilla } from '#ui/fields/Casilla'
import { type Acciones, accionesDe } from '#ui/pages/accionesEncabezado'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { textoRenglon } from './CintaCliente'
import { type Candado, nombreCandado, textoCandado } from './candado'
import { apartarEnTodas, esFacturable, liberarRenglones, timbrarRenglones } from './facturarCinta'
import { type RenglonCinta, sumarRenglones } from './RenglonCinta'
import type { Subgrupo } from './subgrupos'

const TITULO = 'Facturar'

interface PropsFactura {
  cliente: Cliente
  grupo: string
  renglones: readonly RenglonCinta[]
  cerrar: (elegidos?: readonly string[]) => void
}

/**
 * Which lines of a subgroup stand on the invoice: all of them, unless somebody leaves some out. What was paid and put away may be of
 * years: of that somebody says which.
 */
const DialogoRenglones = observer(({ cliente, grupo, renglones, cerrar }: PropsFactura) => {
  // Keeps what is left out, not what is chosen, so a line that turns up while the dialog is open
  // counts as chosen. Lines marked `guardado` start left out.
  const [fuera, setFuera] = useState<ReadonlySet<string>>(
    () => new Set(renglones.flatMap(({ id, guardado }) => (guardado ? id : []))),
  )
  const [falla, setFalla] = useState('')
  const elegidos = renglones.filter(({ id }) => !fuera.has(id))
  const total = sumarRenglones(elegidos)
  // Works from the previous set and builds a new one, because React would not redraw for a set
  // changed in place. The old warning goes away with any tick.
  const marcar = (id: string, si: boolean) => {
    setFalla('')
    setFuera(antes => new Set(si ? [...antes].filter(uno => uno !== id) : [...antes, id]))
  }
  // With nothing chosen the dialog stays open. That keeps an empty list from ever reaching the
  // caller, for whom only undefined means that somebody backed out.
  const continuar = () =>
    elegidos.length ? cerrar(elegidos.map(({ id }) => id)) : setFalla('Selecciona al menos un renglón')
  return (
    <MarcoDialogo
      titulo={`Facturar «${grupo}»`}
      subtitulo={nombreVisible(cliente)}
      icono="verified_user_outlined"
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Continuar', alPresionar: continuar }}
    >
      <fieldset aria-label="Renglones" style={{ border: 0, margin: 0, padding: 0 }}>
        {renglones.map(renglon => (
          <Casilla
            key={renglon.id}
            etiqueta={`${textoRenglon(renglon)} · ${formatearDinero(renglon.monto)}`}
            valor={!fuera.has(renglon.id)}
            alCambiar={si => marcar(renglon.id, si)}
          />
        ))}
      </fieldset>
      <strong role="status">
        {falla ||
          `Facturar ${elegidos.length} ${elegidos.length === 1 ? 'renglón' : 'renglones'} · ${formatearDinero(total)}`}
      </strong>
    </MarcoDialogo>
  )
})

/** What goes wrong is told; `hacer` runs as long as it takes. */
async function conAviso(hacer: () => Promise<unknown>): Promise<void> {
  // The error ends here, so callers can't tell success from failure. Whatever must follow a
  // success belongs inside `hacer`, as in `liberar`.
  try {
    await hacer()
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: TITULO, error })
  }
}

/** Invoices what stands in a subgroup. */
export async function abrirFacturaCinta(cliente: Cliente, { nombre, renglones }: Subgrupo): Promise<void> {
  // Only lines that can be invoiced are offered, so payments and lines already on an invoice don't
  // appear among the ticks.
  const elegidos = await abrirDialogo<readonly string[]>(cerrar => (
    <DialogoRenglones
      cliente={cliente}
      grupo={nombre}
      renglones={renglones.filter(esFacturable)}
      cerrar={cerrar}
    />
  ))
  if (!elegidos) return
  // Made once and before both steps: setting aside writes the document under this id, and stamping
  // finds it by the same one.
  const uuid = nuevoUuid()
  await conAviso(async () => {
    // The lines are held before anything is stamped, so that two tills can't invoice the same
    // ones. If this fails, stamping is never tried. If stamping fails, nothing here lets the lines
    // go; their lock then offers to stamp again or to release them.
    await ejecutarConProgreso('Preparando factura…', () => apartarEnTodas(cliente, nombre, elegidos, uuid))
    await timbrarRenglones(uuid)
  })
}

const conDocumento = ({ idUuid }: ResumenVenta, abrir: typeof abrirFactura) =>
  conAviso(async () => {
    // Lists carry only a summary, while the invoice actions take the whole document, so it is read
    // from the device at the moment of the press.
    const documento = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
    if (documento) await abrir(documento)
  })

/**
 * Undoes the setting aside of a document that was not stamped. It asks first, since afterwards the
 * lines can be edited or put on another invoice; the notice of success comes only if the release
 * did not throw.
 */
async function liberar({ idUuid, folio }: ResumenVenta): Promise<void> {
  const acepta = await confirmar(
    'Liberar renglones',
    `El documento ${folio} no se timbró. ¿Liberar sus renglones para editarlos o facturarlos de nuevo?`,
    { confirmar: 'Liberar' },
  )
  if (!acepta) return
  await conAviso(async () => {
    await liberarRenglones(idUuid)
    avisarHecho('Renglones liberados', 'Cinta')
  })
}

/** What is done with a line that nobody can change. */
export function opcionesCandado(candado: Candado): Acciones {
  // Three cases, tested in this order: a lock without its sale gets one disabled row that only
  // explains; an invoiced one gets PDF, share and cancel; one set aside but not stamped gets
  // preview, stamp and release. The last two depend on `llevaCuentas` and give false where it says
  // no, which `accionesDe` is left to sort out.
  const { facturado, venta } = candado
  if (!venta)
    return [{ icono: 'lock_outlined', etiqueta: textoCandado(candado), habilitado: false, alPresionar() {} }]
  if (facturado)
    return [
      {
        icono: 'picture_as_pdf_outlined',
        etiqueta: 'Ver PDF de la factura',
        alPresionar: () => conDocumento(venta, abrirFactura),
      },
      {
        icono: 'share_outlined',
        etiqueta: 'Compartir factura',
        alPresionar: () => conDocumento(venta, compartirFactura),
      },
      {
        icono: 'cancel_outlined',
        etiqueta: 'Cancelar CFDI',
        alPresionar: () => conDocumento(venta, cancelarCfdiVenta),
      },
    ]
  return [
    {
      icono: 'picture_as_pdf_outlined',
      etiqueta: 'Previa factura (PDF)',
      alPresionar: () => conDocumento(venta, previaFactura),
    },
    llevaCuentas() && {
      icono: 'verified_user_outlined',
      etiqueta: 'Timbrar ahora',
      // Stamps under the id the lines are already held by, so they are not set aside a second
      // time.
      alPresionar: () => conAviso(() => timbrarRenglones(venta.idUuid)),
    },
    // Its answer was lost: there may be an invoice.
    llevaCuentas() &&
      !tieneFactura(venta) && {
        icono: 'lock_open',
        etiqueta: 'Liberar renglones',
        alPresionar: () => liberar(venta),
      },
  ]
}

/** Whoever taps such a line reads why it stays as it is, and what can be done. */
export async function abrirCandado(candado: Candado): Promise<void> {
  if (!candado.venta) return mostrarAviso('Cinta', textoCandado(candado))
  // The value of each option is its action itself, so the answer can be run directly. Backing out
  // gives undefined, and nothing runs.
  const hacer = await elegirOpcion(
    nombreCandado(candado),
    accionesDe(opcionesCandado(candado)).map(({ alPresionar, ...opcion }) => ({
      ...opcion,
      valor: alPresionar,
    })),
    undefined,
    { mensaje: textoCandado(candado) },
  )
  await hacer?.()
}

/** Of a payment on lines whose invoice is paid later. */
export function opcionesComplemento({ id, paga }: RenglonCinta, abono: AbonoVenta): Acciones {
  // `paga` is the id of the invoice that the payment went to. When the list doesn't have that sale
  // there is nothing to offer, neither stamping nor cancelling.
  const factura = buscar('ListaVentas').porUuid(paga)
  if (!factura || !seFactura()) return []
  return [
    admiteComplemento(factura, abono) && {
      icono: 'verified_outlined',
      etiqueta: 'Timbrar complemento de pago',
      // Stamping needs only the id of the payment's line; cancelling takes the payment itself and
      // the folio of its invoice.
      alPresionar: () => timbrarComplementoPago(id),
    },
    complementoTimbrado(abono) && {
      icono: 'block',
      etiqueta: 'Cancelar complemento de pago',
      alPresionar: () => cancelarComplementoPago(abono, factura.folio),
    },
  ]
}

/** The invoices that were made of a customer's tape, the newest first. */
export const facturasDeCinta = ({ idCliente }: Cliente): readonly ResumenVenta[] =>
  buscar('ListaVentas')
    .deCliente(idCliente)
    .filter(venta => esDeCinta(venta) && tieneCfdiDescargable(venta))
    .sort((una, otra) => Number(otra.fechaDocumento) - Number(una.fechaDocumento))

/**
 * Fetches the customer's older sales, lists those that are tape invoices, and opens the PDF of the
 * chosen one. Cancelled ones that can still be downloaded stay in the list, marked as such.
 */
export async function elegirFacturaCinta(cliente: Cliente): Promise<void> {
  // One of years ago isn't in memory yet.
  await buscar('ListaVentas').traerDeCliente(cliente.idCliente)
  // Read only after the fetch above has ended; read earlier, old invoices would be missing and the
  // notice of none could be wrong.
  const facturas = facturasDeCinta(cliente)
  if (!facturas.length)
    return mostrarAviso('Factura', `La cinta de ${nombreVisible(cliente)} no tiene facturas timbradas`)
  // Compared in capitals, so it doesn't matter how the state was written.
  const cancelada = ({ estadoFactura }: ResumenVenta) => estadoFactura.toUpperCase() === 'CANCELADA'
  const elegida = await elegirOpcion(
    `Facturas de cinta · ${nombreVisible(cliente)}`,
    facturas.map(venta => ({
      valor: venta.idUuid,
      etiqueta: folioCfdiTexto(venta)
        ? `F ${folioCfdiTexto(venta)} · documento ${venta.folio}`
        : `Documento ${venta.folio}`,
      detalle: [
        fechaCorta(venta.fechaDocumento),
        formatearDinero(venta.total),
        cancelada(venta) && 'CANCELADA',
      ]
        .filter(Boolean)
        .join(' · '),
      icono: 'receipt_long_outlined',
    })),
  )
  // Backing out leaves no id to match, so nothing is found and nothing opens.
  const factura = facturas.find(({ idUuid }) => idUuid === elegida)
  if (factura) await conDocumento(factura, abrirFactura)
}

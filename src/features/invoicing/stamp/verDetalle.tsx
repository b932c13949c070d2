/*
 * Turns a stamping request into one plain text, block by block, and shows it in a dialog whose
 * extra button copies that same text.
 */
import type { SolicitudTimbrado } from '#business/invoice/SolicitudTimbrado'
import { copiarCampo } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { ControladorFactura } from './ControladorFactura'

const TITULO = 'Detalle del timbrado'

const persona = (titulo: string, { rfc, nombre, regimenFiscal, codigoPostal }: SolicitudTimbrado['emisor']) =>
  `${titulo}: ${nombre}\n${rfc} · Régimen ${regimenFiscal} · C.P. ${codigoPostal}`

/**
 * Amounts are printed as the request carries them; nothing is recalculated here. A discount of 0
 * yields `false`, which the filter drops, so no blank line is left. A missing `iva` on a taxed
 * line prints as zero.
 */
const concepto = (uno: SolicitudTimbrado['conceptos'][number]) =>
  [
    uno.descripcion,
    `Clave ${uno.claveProdServ} · Unidad ${uno.claveUnidad} · Objeto ${uno.objetoImp}`,
    `${formatearCantidad(uno.cantidad)} × ${formatearDinero(uno.precioUnitario)} = ${formatearDinero(uno.importe)}`,
    uno.descuento > 0 && `Descuento ${formatearDinero(uno.descuento)}`,
    uno.tasa === 'exento'
      ? 'Exento de IVA'
      : `IVA ${uno.tasa}% sobre ${formatearDinero(uno.base)} = ${formatearDinero(uno.iva ?? 0)}`,
  ]
    .filter(Boolean)
    .join('\n')

/**
 * `persona` ends without a line break, so the receiver's `Uso` continues its second line. Blank
 * lines part the blocks.
 */
const textoDetalle = (solicitud: SolicitudTimbrado): string =>
  [
    persona('Emisor', solicitud.emisor),
    `${persona('Receptor', solicitud.receptor)} · Uso ${solicitud.receptor.usoCfdi}`,
    `Método ${solicitud.metodoPago} · Forma ${solicitud.formaPago} · Expedida en ${solicitud.lugarExpedicion}`,
    ...solicitud.conceptos.map(concepto),
    `Total ${formatearDinero(solicitud.total)}`,
  ].join('\n\n')

/** All that goes to the tax authority, key by key: for whoever keeps the books. */
export function verDetalle({ solicitud }: ControladorFactura): Promise<void> {
  // Built once, before the dialog opens: what is copied is exactly what is shown.
  const texto = textoDetalle(solicitud)
  // Without `pre-wrap` the line breaks in the text would collapse into spaces.
  return abrirDialogo<void>(cerrar => (
    <MarcoDialogo
      titulo={TITULO}
      icono="data_object"
      cerrar={() => cerrar()}
      cancelar="Cerrar"
      otras={[{ etiqueta: 'Copiar', icono: 'content_copy', alPresionar: () => copiarCampo(TITULO, texto) }]}
    >
      <div style={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere', fontSize: 13.5 }}>{texto}</div>
    </MarcoDialogo>
  ))
}

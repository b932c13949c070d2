/*
 * Prints the same cut on a single page as wide as the ticket roll. Fields and summary rows come
 * from the letter version, so both papers agree; only the part by user is built here, as a short
 * block for each person instead of a wide table. The roll's format is read first, since its scale
 * also goes into the company heading.
 */
import { nombreDePersona } from '#business/drawer/PersonaCaja'
import { formatoRollo, logoNegocioPdf, temaTicket } from '#business/paper/base'
import { type Pieza, paginaUnica } from '#business/paper/motor'
import { centrado, espacio, renglon } from '#business/paper/piezas'
import { dato, divisor, empresa } from '#business/paper/rollo'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'
import type { CorteCaja } from './CorteCaja'
import { camposCorte, renglonesCorte } from './pdfCorte'
import type { RenglonCaja } from './renglonesCaja'

const titulo = (text: string): Pieza => ({ text, fontSize: 9, bold: true, margin: [0, 0, 0, 3] })
/**
 * One amount line for both the summary and the user blocks; the latter pass no fuerte and so stay
 * at the small size.
 */
const cifra = ({ etiqueta, monto, fuerte }: RenglonCaja): Pieza => ({
  stack: [renglon(etiqueta, formatearDinero(monto), { fontSize: fuerte ? 9.5 : 8, bold: fuerte })],
  margin: [0, 0, 0, 2],
})

/** The cut on the roll of the ticket printer: many shops have no other one. */
export async function pdfTicketCorte(corte: CorteCaja): Promise<Uint8Array> {
  const rollo = formatoRollo(buscar('PreferenciasApp').impresoraAnchoMm)
  const logo = await logoNegocioPdf()
  // The heading of the user part is added only if somebody is listed; the blocks after it need no
  // such test, because an empty list yields none.
  const cuerpo: Pieza[] = [
    ...empresa(logo, rollo.escala),
    centrado('CORTE DE DINERO', 13, true),
    centrado(`C-${corte.folio}`, 10, true),
    espacio(6),
    ...camposCorte(corte).map(({ etiqueta, valor }) => dato(etiqueta, valor)),
    divisor(),
    ...renglonesCorte(corte).map(cifra),
    ...(corte.porUsuario.length ? [divisor(), titulo('CAJA POR USUARIO')] : []),
    ...corte.porUsuario.flatMap(caja => [
      titulo(`${nombreDePersona(caja)} · ${contar(caja.documentos, ['documento', 'documentos'])}`),
      ...[
        { etiqueta: 'Cobrado', monto: caja.cobrado },
        { etiqueta: 'Entregado', monto: caja.entregado },
        { etiqueta: 'Pendiente', monto: caja.pendiente },
      ].map(cifra),
    ]),
    ...(corte.observaciones
      ? [divisor(), titulo('OBSERVACIONES'), { text: corte.observaciones, fontSize: 8 }]
      : []),
  ]
  // The title comes after the spread theme, so it wins over one that the theme might bring.
  return paginaUnica(rollo, cuerpo, { ...temaTicket(), titulo: `Corte de dinero ${corte.folio}` })
}

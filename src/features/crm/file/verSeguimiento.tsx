/*
 * Puts a noted follow-up into words and shows it in a dialog. The opening function gathers the
 * kind, date, person and any linked sale, and uses the sentence about the next step as the last
 * paragraph. The promise it returns is the dialog's own.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { nacimientoDe } from '#data/database/ids'
import { botonVerVenta } from '#features/sales/puertas'
import { buscar } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { fechaCorta } from '#ui/text/formato'
import type { Seguimiento } from '../ListaSeguimientos'
import { TIPOS_SEGUIMIENTO } from './DialogoSeguimiento'

/** What was agreed to do next, and when. */
export function queSigue({ proximaAccion, fechaProxima }: Seguimiento): string {
  // Either part may be missing: an action alone gives “Sigue: Llamar”, without a separator.
  const partes = [proximaAccion, fechaProxima && fechaCorta(fechaProxima)].filter(Boolean)
  // With neither part the result is empty, which the dialog's own filter then drops.
  return partes.length ? `Sigue: ${partes.join(' · ')}` : ''
}

/** All that was noted: its row shows no more than the beginning. */
export function verSeguimiento(seguimiento: Seguimiento): Promise<void> {
  const { idUuid, titulo, tipo, detalle, documento, persona } = seguimiento
  const venta = documento ? buscar('ListaVentas').porUuid(documento) : undefined
  // The day shown is derived from the identifier, not from a date field.
  const datos = [
    TIPOS_SEGUIMIENTO[tipo],
    fechaCorta(nacimientoDe(idUuid)),
    persona && obtenerListaUsuarios().nombreDe(persona),
  ]
  return abrirDialogo<void>(cerrar => (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={datos.filter(Boolean).join(' · ')}
      icono="timeline"
      cerrar={() => cerrar()}
      cancelar="Cerrar"
      otras={[botonVerVenta(venta, cerrar)]}
    >
      <div style={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>
        {[detalle, queSigue(seguimiento)].filter(Boolean).join('\n\n')}
      </div>
    </MarcoDialogo>
  ))
}

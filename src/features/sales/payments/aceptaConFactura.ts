import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { confirmar } from '#ui/dialogs/dialogos'

const AL_AJUSTAR = {
  mensaje:
    'La factura seguirá diciendo el importe de antes. Si era otro, cancélala y factura de nuevo; ajusta aquí solo lo que ya no se va a cobrar.',
  confirmar: 'Ajustar de todos modos',
}

/** Asks before less, or more, is owed than an invoice says. True at once where none of these sales has one. */
export async function aceptaConFactura(
  ventas: readonly ResumenVenta[],
  { mensaje, confirmar: acepta } = AL_AJUSTAR,
): Promise<boolean> {
  const [facturada, ...otras] = ventas.filter(tieneFactura)
  if (!facturada) return true
  return confirmar(
    otras.length ? 'Algunas notas ya tienen factura' : `${facturada.folio} ya tiene factura`,
    mensaje,
    { confirmar: acepta },
  )
}

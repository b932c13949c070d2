import type { ResumenVenta } from '#features/sales/DocumentoVenta'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogos/dialogos'
import { fechaCorta, formatearHora } from '#ui/textos/formato'

/** A clock that is put right by the network moves this much. */
const TOLERANCIA_MS = 5 * 60_000

/** The sale that the user was asked about and that he says is wrong, not the clock. */
let aclarada = ''

/** The newest sale of this device, where the clock hasn't come to it yet. */
function ventaDelFuturo(ahora = new Date()): ResumenVenta | undefined {
  const limite = ahora.getTime() + TOLERANCIA_MS
  let ultima: ResumenVenta | undefined
  let hora = limite
  for (const venta of buscar('ListaVentas').todos) {
    const suya = venta.guardadaAqui ? venta.fechaDocumento?.getTime() : undefined
    if (suya === undefined || suya <= hora) continue
    hora = suya
    ultima = venta
  }
  return ultima
}

/**
 * What is sold by a clock that was set back falls into a day that was cut already. True when the clock is right, or the
 * user says so.
 */
export async function revisarReloj(): Promise<boolean> {
  const ahora = new Date()
  const ultima = ventaDelFuturo(ahora)
  if (!ultima || ultima.idUuid === aclarada) return true
  const momento = (fecha: Date | undefined) => `${fechaCorta(fecha)}, ${formatearHora(fecha)}`
  const correcta = await confirmar(
    '¿Es correcta la hora de este equipo?',
    `La última venta (${ultima.folio}) se cobró el ${momento(ultima.fechaDocumento)}, pero el reloj marca apenas ${momento(ahora)}\n\nSi el reloj está atrasado, lo que vendas no aparecerá en la caja de hoy: corrige primero la fecha y la hora del equipo.`,
    { confirmar: 'La hora es correcta', cancelar: 'La voy a corregir', icono: 'schedule' },
  )
  if (correcta) aclarada = ultima.idUuid
  return correcta
}

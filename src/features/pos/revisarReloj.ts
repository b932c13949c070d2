import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { leerLista } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { fechaCorta, formatearHora } from '#ui/text/formato'

/** A clock that is put right by the network moves this much. */
const TOLERANCIA_MS = 5 * 60_000

/** Sales that are wrong about their time, and not the clock: the user has said so. */
const CLAVE_ACLARADAS = 'caja.ventas_adelantadas'

const leerAclaradas = () => leerLista(plataforma().preferencias.leer(CLAVE_ACLARADAS))

/** The sales of this device that the clock hasn't come to yet, the newest last. */
function ventasDelFuturo(ahora: Date): ResumenVenta[] {
  const limite = ahora.getTime() + TOLERANCIA_MS
  const hora = ({ fechaDocumento }: ResumenVenta) => fechaDocumento?.getTime() ?? 0
  return buscar('ListaVentas')
    .todos.filter(venta => venta.guardadaAqui && hora(venta) > limite)
    .sort((a, b) => hora(a) - hora(b))
}

/**
 * What is sold by a clock that was set back falls into a day that was cut already. True when the clock is right, or the
 * user says so.
 */
export async function revisarReloj(): Promise<boolean> {
  const ahora = new Date()
  const futuras = ventasDelFuturo(ahora)
  const aclaradas = leerAclaradas()
  const ultima = futuras.findLast(({ idUuid }) => !aclaradas.includes(idUuid))
  if (!ultima) return true
  const momento = (fecha: Date | undefined) => `${fechaCorta(fecha)}, ${formatearHora(fecha)}`
  const correcta = await confirmar(
    '¿Es correcta la hora de este equipo?',
    `La última venta (${ultima.folio}) se cobró el ${momento(ultima.fechaDocumento)}, pero el reloj marca apenas ${momento(ahora)}\n\nSi el reloj está atrasado, lo que vendas no aparecerá en la caja de hoy: corrige primero la fecha y la hora del equipo.`,
    { confirmar: 'La hora es correcta', cancelar: 'La voy a corregir', icono: 'schedule' },
  )
  if (correcta)
    void plataforma()
      .preferencias.guardar(
        CLAVE_ACLARADAS,
        futuras.map(({ idUuid }) => idUuid),
      )
      .catch(() => {})
  return correcta
}

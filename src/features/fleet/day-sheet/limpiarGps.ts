/*
 * Clears a vehicle's day turn by turn, after a confirmation and then a permission; nothing is
 * touched before both are given. Each turn is cut to the day, its points are counted, and its span
 * is cleared for that driver. The sum decides which notice closes the work.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaCorta } from '#ui/text/formato'
import { ajustesMonitoreo, derechoLimpiarGps, seLimpio } from '../AjustesMonitoreo'
import { horaComun } from '../horaComun'
import { obtenerListaBitacoras } from '../ListaBitacoras'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import type { Unidad } from '../ListaUnidades'
import type { PuntoGps } from '../PuntoGps'
import { diarioGps } from '../tracking/DiarioGps'
import { turnosDe } from '../turnosUnidad'

/** Takes away where a vehicle was on a day, so that its way begins anew. What its drivers did with others stays. */
export async function limpiarGpsDelDia({ idUuid, nombre }: Unidad, dia: string): Promise<void> {
  const turnos = turnosDe(idUuid, dia)
  if (!turnos.length) return mostrarAviso('Flota', 'Nadie tuvo esa unidad ese día.')
  const si = await confirmar(
    'Limpiar GPS del día',
    `Se borrarán los puntos GPS y la bitácora de ${nombre} del ${fechaCorta(dia)}. El mapa y los km quedarán en cero hasta que el chofer vuelva a reportar ubicación. ¿Continuar?`,
    { confirmar: 'Borrar GPS', destructiva: true },
  )
  // A refused confirmation makes this false without asking for the permission, and the function
  // then ends with no notice.
  const permiso =
    si &&
    (await pedirPermiso(derechoLimpiarGps() ?? 'acc.flota.limpiar_gps', {
      titulo: 'Limpiar GPS del día',
      lineas: [nombre, fechaCorta(dia)],
    }))
  if (!permiso) return
  const ahora = horaComun()
  // Without a zone these are read as local time, so the day is that of the device.
  const [principio, fin] = [new Date(`${dia}T00:00:00`).getTime(), new Date(`${dia}T23:59:59.999`).getTime()]
  let puntos = 0
  for (const { chofer, desde, hasta } of turnos) {
    // A driver's own phone knows of his way what nobody else has told it.
    const conocidos = [await diarioGps.puntos(chofer, dia), obtenerListaUbicaciones().recorrido(chofer, dia)]
    // Read before limpiar below, so that the count covers what this run takes away and leaves out
    // what was cleared earlier.
    const ajuste = ajustesMonitoreo().ajusteDe(chofer)
    const quedan = ({ ms }: PuntoGps) => ms >= desde && ms < hasta && !seLimpio(ajuste, ms)
    // Both sources can hold the same points, so the larger count is taken and not the sum: 5 on
    // the phone and 3 in the list make 5.
    puntos += Math.max(...conocidos.map(suyos => suyos.filter(quedan).length))
    // A turn from 08:00 to 10:00 is cleared up to 09:59:59.999. One that began the day before
    // starts at midnight, and one still running ends now, so later points stay.
    await ajustesMonitoreo().limpiar(
      chofer,
      // The first moment of the next turn belongs to that one.
      { dia, desde: Math.max(desde, principio), hasta: Math.min(hasta - 1, fin, ahora) },
      permiso,
    )
    await obtenerListaBitacoras().olvidar(chofer, dia)
  }
  avisarHecho(
    puntos
      ? `GPS del día limpiado (${contar(puntos, ['punto', 'puntos'])}). Listo para rehacer el recorrido.`
      : 'No había puntos GPS ese día (bitácora limpiada si existía).',
    'Flota',
  )
}

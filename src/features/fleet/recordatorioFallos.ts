/*
 * Turns each failure noted on a vehicle's day sheet during the last 24 hours into a reminder for
 * whoever runs the fleet, naming the vehicle, the severity and the driver.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import type { FuenteRecordatorios } from '#features/notifications/Recordatorio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { administraFlota, obtenerListaFallos, obtenerListaHojasDia, SEVERIDADES } from './ListaHojasDia'
import { obtenerListaUnidades } from './ListaUnidades'

const UN_DIA_MS = 86_400_000

/** Who runs the fleet hears of what broke on the road as soon as it arrives. */
export const recordatorioFallos: FuenteRecordatorios = async ahora => {
  if (!moduloEnUso('flota') || !administraFlota()) return []
  const [fallos, hojas, unidades] = [obtenerListaFallos(), obtenerListaHojasDia(), obtenerListaUnidades()]
  // The lookups below don't wait: a failure whose sheet has not loaded yet would be dropped like
  // one without a sheet.
  await Promise.all([fallos.carga, hojas.carga, unidades.carga])
  return fallos.todos.flatMap(({ idUuid, hoja: idHoja, titulo, severidad, registrado, reporto }) => {
    const hoja = hojas.porUuid(idHoja)
    // Nobody needs to be told what he has reported himself.
    if (
      !registrado ||
      !hoja ||
      obtenerListaUsuarios().esMio(reporto || hoja.chofer) ||
      ahora.getTime() - registrado.getTime() > UN_DIA_MS
    )
      return []
    // A vehicle that is not found costs the reminder its name, but doesn't suppress it.
    const unidad = unidades.porUuid(hoja.unidad)?.nombre ?? 'Unidad'
    // The key rests on the failure's UUID, so a later run yields the same key for the same
    // failure.
    return {
      clave: `flota.fallo.${idUuid}`,
      momento: registrado,
      hasta: new Date(registrado.getTime() + UN_DIA_MS),
      titulo: `Fallo en ${unidad}`,
      cuerpo: `${titulo} · ${SEVERIDADES[severidad]} · ${obtenerListaUsuarios().nombreDe(hoja.chofer)}`,
      ruta: `/flota?pestana=hoja&hoja=${idHoja}`,
    }
  })
}

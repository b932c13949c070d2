import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { mensajeDeError } from '#data/cloud/errores'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { elegirFecha } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaCorta } from '#ui/text/formato'
import { ajustesMonitoreo, seLimpio } from '../AjustesMonitoreo'
import { diaLocal } from '../diaLocal'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import type { PuntoGps } from '../PuntoGps'
import { diarioGps } from '../tracking/DiarioGps'
import { traerRecorridoPropio, traerUbicaciones } from '../traerUbicaciones'

/** Where whoever works here was on a day, a point a line: as this device noted it, or else as the cloud has it. */
export async function textoRecorrido(dia: string): Promise<string[]> {
  const { yo } = obtenerListaUsuarios()
  const [ajustes, ubicaciones] = [ajustesMonitoreo(), obtenerListaUbicaciones()]
  await Promise.all([ajustes.carga, ubicaciones.carga])
  const queda = ({ ms }: PuntoGps) => !seLimpio(ajustes.ajusteDe(yo), ms)
  const propios = (await diarioGps.puntos(yo, dia)).filter(queda)
  const llegados = () => ubicaciones.recorrido(yo, dia)
  let puntos = propios.length < llegados().length ? llegados() : propios
  // It was another phone, or so long ago that this one has forgotten it.
  if (!puntos.length)
    puntos = (await traerUbicaciones()) ? llegados() : (await traerRecorridoPropio(yo, dia)).filter(queda)
  return puntos.map(({ latitud, longitud }) => `${latitud},${longitud}`)
}

/** Gives the user his way of a day as a text file. */
export async function descargarRecorrido(): Promise<void> {
  const hasta = new Date()
  const desde = new Date(hasta.getFullYear() - 2, 0, 1)
  const fecha = await elegirFecha({ titulo: 'Día del recorrido GPS', inicial: hasta, desde, hasta })
  if (!fecha) return
  const dia = diaLocal(fecha.getTime())
  let lineas: string[]
  try {
    lineas = await textoRecorrido(dia)
  } catch (error) {
    return mostrarAviso('GPS', `No se pudo pedir el recorrido a la nube: ${mensajeDeError(error)}`)
  }
  if (!lineas.length) return mostrarAviso('GPS', `Sin coordenadas para el ${fechaCorta(dia)}`)
  const bytes = new TextEncoder().encode(`${lineas.join('\n')}\n`)
  if (await entregarArchivo({ nombre: `gps_recorrido_${dia}.txt`, tipo: 'text/plain', bytes }))
    avisarHecho(contar(lineas.length, ['punto descargado', 'puntos descargados']), 'GPS')
}

import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { elegirFecha } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { ajustesMonitoreo, seLimpio } from '../AjustesMonitoreo'
import { diaLocal } from '../diaLocal'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { diarioGps } from '../tracking/DiarioGps'

/** Where whoever works here was on a day, a point a line: as this device noted it, or as another one of his told. */
export async function textoRecorrido(dia: string): Promise<string[]> {
  const { yo } = obtenerListaUsuarios()
  const [ajustes, ubicaciones] = [ajustesMonitoreo(), obtenerListaUbicaciones()]
  await Promise.all([ajustes.carga, ubicaciones.carga])
  const ajuste = ajustes.ajusteDe(yo)
  const propios = (await diarioGps.puntos(yo, dia)).filter(({ ms }) => !seLimpio(ajuste, ms))
  const llegados = ubicaciones.recorrido(yo, dia)
  const puntos = propios.length < llegados.length ? llegados : propios
  return puntos.map(({ latitud, longitud }) => `${latitud},${longitud}`)
}

/** Gives the user his way of a day as a text file. */
export async function descargarRecorrido(): Promise<void> {
  const hasta = new Date()
  const desde = new Date(hasta.getFullYear() - 2, 0, 1)
  const fecha = await elegirFecha({ titulo: 'Día del recorrido GPS', inicial: hasta, desde, hasta })
  if (!fecha) return
  const dia = diaLocal(fecha.getTime())
  const lineas = await textoRecorrido(dia)
  if (!lineas.length) return mostrarAviso('GPS', `Sin coordenadas para ${dia}`)
  const bytes = new TextEncoder().encode(`${lineas.join('\n')}\n`)
  if (await entregarArchivo({ nombre: `gps_recorrido_${dia}.txt`, tipo: 'text/plain', bytes }))
    avisarHecho(`${lineas.length} puntos descargados`, 'GPS')
}

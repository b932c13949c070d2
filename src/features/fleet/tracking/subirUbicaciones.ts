import { idDispositivo } from '#data/cloud/idDispositivo'
import { uuidDerivado } from '#data/database/ids'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { NubeSync } from '#data/sync/NubeSync'
import { TABLA_UBICACIONES } from '#data/sync/tablas'
import { plataforma } from '#platform/Plataforma'
import { diaLocal } from '../diaLocal'
import { empacarPuntos } from '../empacarPuntos'
import { agruparParadas, kmRecorridos } from '../recorrido'
import { columnasUbicacion, type Ubicacion } from '../Ubicacion'
import { diarioGps, type PuntoGuardado } from './DiarioGps'

/** A day's row is written anew after so many more points. */
const PUNTOS_POR_DIA = 200

interface Quien {
  persona: string
  idCuenta: string
  intervalo: number
  compartiendo: boolean
}

/** Why the cloud didn't take it, in its own word. */
type Rechazo = string | undefined

/**
 * Takes to the cloud where somebody was. The row of a day holds all of it; the live one where he is, and every point
 * that no row of a day has taken there: whichever of the two is refused, none is missing.
 */
export async function subirUbicaciones(nube: NubeSync, quien: Quien): Promise<Rechazo> {
  const { persona } = quien
  const comun = {
    persona,
    idCuenta: quien.idCuenta,
    dispositivo: await idDispositivo(),
    equipo: plataforma().equipo ?? '',
    intervalo: quien.intervalo,
    compartiendo: quien.compartiendo,
  }
  const enviar = async (fila: Omit<Ubicacion, 'idUuid'>, ...clave: string[]): Promise<Rechazo> => {
    const id = uuidDerivado('ubicacion', persona, comun.dispositivo, ...clave)
    const campos = columnasUbicacion.escribir({ ...fila, idUuid: id }) as CambioFila['campos']
    const [resultado] = await nube.subir([{ tabla: TABLA_UBICACIONES, id, campos }])
    return resultado && resultado.estado !== 'rechazado' ? undefined : resultado?.codigo || 'sin_respuesta'
  }

  let rechazo: Rechazo
  const hoy = diaLocal()
  const pendientes = await diarioGps.sueltos(persona)
  for (const dia of new Set(pendientes.map(punto => punto.dia))) {
    if (dia === hoy && pendientes.filter(punto => punto.dia === dia).length < PUNTOS_POR_DIA) continue
    const puntos = await diarioGps.puntos(persona, dia)
    const fila = { ...comun, clase: 'dia' as const, dia, ...contenido(puntos), km: kmRecorridos(puntos) }
    const suyo = await enviar(fila, dia)
    if (suyo) rechazo = suyo
    else await diarioGps.confirmar(puntos, { enDia: true })
  }

  // From now on the cloud alone has them, with as much of them as a map draws.
  for (const dia of await diarioGps.vencidos(persona)) {
    const puntos = await diarioGps.puntos(persona, dia)
    const fila = { ...comun, clase: 'dia' as const, dia, km: kmRecorridos(puntos) }
    const suyo = puntos.length && (await enviar({ ...fila, ...contenido(agruparParadas(puntos)) }, dia))
    if (suyo) rechazo = suyo
    else await diarioGps.borrar(persona, dia)
  }

  const sueltos = await diarioGps.sueltos(persona)
  const ultimo = sueltos.at(-1) ?? (await diarioGps.puntos(persona, hoy)).at(-1)
  if (!ultimo) return rechazo
  const vivo = { ...comun, clase: 'vivo' as const, dia: hoy, ...contenido(sueltos, ultimo), km: 0 }
  const suyo = await enviar(vivo, 'vivo')
  if (!suyo) await diarioGps.confirmar(sueltos)
  return suyo ?? rechazo
}

const contenido = (puntos: readonly PuntoGuardado[], ultimo = puntos.at(-1)!) => ({
  puntos: empacarPuntos(puntos),
  latitud: ultimo.latitud,
  longitud: ultimo.longitud,
  precision: ultimo.exactitud,
  kmh: ultimo.kmh,
  ms: ultimo.ms,
})

import { leerFechaFlexible, leerJson, leerObjeto, leerRealFlexible, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { almacenTeselas } from './AlmacenTeselas'
import { teselasDe } from './teselas'

const CLAVE = 'osm_region_meta'
const KM_POR_GRADO = 111
const MS_VIGENTE = 18 * 3_600_000
const CERCA_KM = 10.5
const ZONA = { radioKm: 25, minZ: 11, maxZ: 14 }
/** Whoever left the Wi-Fi half-way has no map of half his way: some parts of the sea and the hills never come. */
const PUEDEN_FALTAR = 0.05

interface Centro {
  latitud: number
  longitud: number
}

/** The part of the world that this device has, seen or not. */
interface ZonaMapas extends Centro {
  radioKm: number
  minZ: number
  maxZ: number
  fecha: Date
  /** Which share of it could not be fetched. */
  faltan: number
}

interface ResultadoZona {
  nuevas: number
  yaEstaban: number
  errores: number
  sinEspacio: boolean
}

interface OpcionesZona {
  /** Between two requests: it is other people's service. */
  pausa?: number
  avanzar?: (hechas: number, total: number) => void
  /** What is left when this ends stays out. */
  mientras?: () => boolean
  zona?: typeof ZONA
}

export function zonaGuardada(): ZonaMapas | undefined {
  const { lat, lng, radioKm, minZ, maxZ, fecha, faltan } = leerObjeto(
    leerJson(leerTexto(plataforma().preferencias.leer(CLAVE))),
  )
  const [latitud, longitud] = [leerRealFlexible(lat), leerRealFlexible(lng)]
  if (latitud === undefined || longitud === undefined) return undefined
  return {
    latitud,
    longitud,
    radioKm: leerRealFlexible(radioKm) ?? 8,
    minZ: leerRealFlexible(minZ) ?? 12,
    maxZ: leerRealFlexible(maxZ) ?? 15,
    fecha: leerFechaFlexible(fecha) ?? new Date(),
    faltan: leerRealFlexible(faltan) ?? 0,
  }
}

const kmPorGradoDeLongitud = (latitud: number) =>
  Math.max(0.2, Math.cos((latitud * Math.PI) / 180)) * KM_POR_GRADO

export const estaIncompleta = ({ faltan }: ZonaMapas): boolean => faltan > PUEDEN_FALTAR

/** Whether who is here has his streets already, and not from last year. */
export function zonaCubre({ latitud, longitud }: Centro): boolean {
  const zona = zonaGuardada()
  if (!zona || zona.radioKm < ZONA.radioKm - 0.5 || zona.maxZ < ZONA.maxZ) return false
  if (!(Date.now() - zona.fecha.getTime() <= MS_VIGENTE) || estaIncompleta(zona)) return false
  const norte = (zona.latitud - latitud) * KM_POR_GRADO
  const este = (zona.longitud - longitud) * kmPorGradoDeLongitud(latitud)
  return Math.hypot(norte, este) < CERCA_KM
}

/** Raised whenever the store is emptied: what is being fetched then is no longer wanted. */
let vaciados = 0

const hayRed = () => plataforma().red.tipos.some(tipo => tipo !== 'ninguna')

/** Fetches all streets around a place. One that fails holds up no other. Nothing where they were thrown away meanwhile. */
export async function descargarZona(
  { latitud, longitud }: Centro,
  { pausa = 550, avanzar, mientras = hayRed, zona = ZONA }: OpcionesZona = {},
): Promise<ResultadoZona | undefined> {
  const { radioKm, minZ, maxZ } = zona
  const [alto, ancho] = [radioKm / KM_POR_GRADO, radioKm / kmPorGradoDeLongitud(latitud)]
  const limites = {
    norte: latitud + alto,
    sur: latitud - alto,
    este: longitud + ancho,
    oeste: longitud - ancho,
  }
  const teselas = Array.from({ length: maxZ - minZ + 1 }, (_, i) => teselasDe(limites, minZ + i)).flat()
  const almacen = almacenTeselas()
  const turno = vaciados
  const resultado = { nuevas: 0, yaEstaban: 0, errores: 0, sinEspacio: false }
  for (const [hechas, tesela] of teselas.entries()) {
    if (turno !== vaciados) return undefined
    avanzar?.(hechas, teselas.length)
    if (!mientras()) {
      resultado.errores += teselas.length - hechas
      break
    }
    if (await almacen.lleno()) {
      resultado.sinEspacio = true
      break
    }
    if (await almacen.tiene(tesela)) {
      resultado.yaEstaban++
      continue
    }
    const bytes = await almacen.leer(tesela).catch(() => undefined)
    if (bytes) resultado.nuevas++
    else resultado.errores++
    if (pausa) await new Promise(seguir => setTimeout(seguir, pausa))
  }
  if (turno !== vaciados) return undefined
  avanzar?.(teselas.length, teselas.length)
  // Without a single street there is no zone.
  if (resultado.nuevas + resultado.yaEstaban) {
    const [fecha, faltan] = [new Date().toISOString(), resultado.errores / teselas.length]
    const guardada = { lat: latitud, lng: longitud, radioKm, minZ, maxZ, fecha, faltan }
    await plataforma().preferencias.guardar(CLAVE, JSON.stringify(guardada))
  }
  return resultado
}

export async function vaciarMapas(): Promise<void> {
  vaciados++
  await almacenTeselas().vaciar()
  await plataforma().preferencias.quitar(CLAVE)
}

let enCurso = false

/** Whoever is on the road tomorrow has his streets today: by itself, and never on mobile data. */
export async function descargarZonaSola(): Promise<void> {
  const { red, ubicacion, permisos, nube } = plataforma()
  const esBarata = () => red.tipos.some(tipo => tipo === 'wifi' || tipo === 'ethernet')
  if (enCurso || !esBarata() || !nube.direcciones.mapa) return
  enCurso = true
  try {
    // Nobody is asked for his location to fill a store.
    if ((await permisos.estado('ubicacion')) !== 'concedido') return
    const aqui = (await ubicacion.ultima(3_600_000)) ?? (await ubicacion.actual(8000))
    if (!zonaCubre(aqui)) await descargarZona(aqui, { pausa: 180, mientras: esBarata })
  } catch {
    // The next start tries again.
  } finally {
    enCurso = false
  }
}

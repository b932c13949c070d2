/*
 * Finds a product key and a unit for something by its name and offers them to the user.
 * `clavesPara` does the finding: part families first where that module is in use, then the
 * catalogue search. `sugerirClaves` wraps it with the messages and the question, and returns keys
 * only after a yes. It saves them nowhere itself; that is left to its caller.
 */
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { mensajeDeError } from '#data/cloud/errores'
import { sinConexion } from '#data/sync/MonitorConexion'
import { mostrarInsigniaMotor } from '#features/assistant/insigniaMotor'
import { sugerirFamiliaSat } from '#features/autoparts/familiasSat'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { NO_SE_BUSCARON, textoClaveSat } from './ClavesSat'

/** What is sold, as far as it tells the unit. */
export interface CosaVendida {
  readonly nombre: string
  readonly esServicio?: boolean
  /** The unit that it has now: a metre of cable is no piece, whatever cables are called. */
  readonly claveUnidad?: string
}

export interface ClavesSugeridas {
  readonly claveProdServ: string
  readonly claveUnidad: string
}

const PIEZA = 'H87'
const UNIDADES: Readonly<Record<string, string>> = {
  [PIEZA]: 'Pieza',
  KGM: 'Kilogramo',
  GRM: 'Gramo',
  MTR: 'Metro',
  LTR: 'Litro',
  E48: 'Unidad de servicio',
  ACT: 'Actividad',
}
/**
 * A unit outside the table keeps its code and gets an empty description.
 */
const unidadDe = (clave: string): ClaveSat => ({ clave, descripcion: UNIDADES[clave] ?? '' })

/** The keys that fit its name best; nothing where no key has its words. */
export async function clavesPara({
  nombre,
  esServicio,
  claveUnidad = '',
}: CosaVendida): Promise<{ producto: ClaveSat; unidad: ClaveSat } | undefined> {
  // A service is E48 whatever unit it came with.
  const suya = esServicio ? 'E48' : claveUnidad.trim().toUpperCase()
  // H87 counts as nothing said, since it is also the default. With a family in metres, "" and H87
  // both give MTR, while KGM stays KGM; without a family they give H87.
  const unidad = (deSuClase = PIEZA) => unidadDe(suya && suya !== PIEZA ? suya : deSuClase)
  const familia = moduloEnUso('compatibilidad') ? sugerirFamiliaSat(nombre) : undefined
  if (familia)
    return {
      producto: { clave: familia.claveProdServ, descripcion: familia.etiqueta },
      unidad: unidad(familia.claveUnidad),
    }
  // Only the first hit counts; an empty answer leaves `producto` undefined, and so the result.
  const [producto] = await buscar('ClavesSat').buscar('prodServ', nombre)
  return producto && { producto, unidad: unidad() }
}

/** Proposes the tax authority's keys for a product by its name; nothing is taken without a yes. */
export async function sugerirClaves(cosa: CosaVendida): Promise<ClavesSugeridas | undefined> {
  const nombre = cosa.nombre.trim()
  if (!nombre) {
    mostrarAviso('SAT', 'Escribe el título del producto primero')
    return undefined
  }
  // Stands for a search that went well and found nothing; a failure replaces it below.
  let falla = 'Ninguna clave tiene las palabras de este título. Búscala con otras.'
  // The catch returns nothing, so a failed search and an empty one both arrive as undefined, and
  // `falla` alone tells them apart.
  const halladas = await clavesPara({ ...cosa, nombre }).catch(error => {
    falla = sinConexion()
      ? 'Sin conexión con la nube no hay sugerencias para este producto.'
      : mensajeDeError(error, NO_SE_BUSCARON)
  })
  if (!halladas) {
    mostrarAviso('SAT', falla)
    return undefined
  }
  const { producto, unidad } = halladas
  const si = await confirmar(
    'Sugerencia clave SAT',
    `Según el título del producto:\n«${nombre}»\n\n¿Usar esta sugerencia?\n\nClaveProdServ: ${textoClaveSat(producto)}\nClaveUnidad: ${textoClaveSat(unidad)}`,
    { confirmar: 'Usar sugerencia' },
  )
  if (!si) return undefined
  // Reached only after the yes, so refused proposals are not remembered.
  await buscar('ClavesSat').recordar('prodServ', [producto])
  mostrarInsigniaMotor('SAT con', 'heuristica')
  return { claveProdServ: producto.clave, claveUnidad: unidad.clave }
}

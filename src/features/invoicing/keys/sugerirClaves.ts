import type { ClaveSat } from '#business/sat/CatalogosSat'
import { sinConexion } from '#data/sync/MonitorConexion'
import { sugerirFamiliaSat } from '#features/autoparts/familiasSat'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { textoClaveSat } from './ClavesSat'

/** What is sold, as far as it tells the unit. */
export interface CosaVendida {
  readonly nombre: string
  readonly esServicio?: boolean
  /** By the kilo. */
  readonly aGranel?: boolean
}

export interface ClavesSugeridas {
  readonly claveProdServ: string
  readonly claveUnidad: string
}

const PIEZA: ClaveSat = { clave: 'H87', descripcion: 'Pieza' }
const KILO: ClaveSat = { clave: 'KGM', descripcion: 'Kilogramo' }
const SERVICIO: ClaveSat = { clave: 'E48', descripcion: 'Unidad de servicio' }

/** The keys that fit its name best; nothing where no key has its words. */
export async function clavesPara({
  nombre,
  esServicio,
  aGranel,
}: CosaVendida): Promise<{ producto: ClaveSat; unidad: ClaveSat } | undefined> {
  const familia = moduloEnUso('compatibilidad') ? sugerirFamiliaSat(nombre) : undefined
  if (familia)
    return {
      producto: { clave: familia.claveProdServ, descripcion: familia.etiqueta },
      unidad: familia.claveUnidad === PIEZA.clave ? PIEZA : { clave: familia.claveUnidad, descripcion: '' },
    }
  const [producto] = await buscar('ClavesSat').buscar('prodServ', nombre)
  return producto && { producto, unidad: esServicio ? SERVICIO : aGranel ? KILO : PIEZA }
}

/** Proposes the tax authority's keys for a product by its name; nothing is taken without a yes. */
export async function sugerirClaves(cosa: CosaVendida): Promise<ClavesSugeridas | undefined> {
  const nombre = cosa.nombre.trim()
  if (!nombre) {
    mostrarAviso('SAT', 'Escribe el título del producto primero')
    return undefined
  }
  const halladas = await clavesPara({ ...cosa, nombre })
  if (!halladas) {
    mostrarAviso(
      'SAT',
      sinConexion()
        ? 'Sin conexión con la nube no hay sugerencias para este producto.'
        : 'Ninguna clave tiene las palabras de este título. Búscala con otras.',
    )
    return undefined
  }
  const { producto, unidad } = halladas
  const si = await confirmar(
    'Sugerencia clave SAT',
    `Según el título del producto:\n«${nombre}»\n\n¿Usar esta sugerencia?\n\nClaveProdServ: ${textoClaveSat(producto)}\nClaveUnidad: ${textoClaveSat(unidad)}`,
    { confirmar: 'Usar sugerencia' },
  )
  if (!si) return undefined
  await buscar('ClavesSat').recordar('prodServ', [producto])
  return { claveProdServ: producto.clave, claveUnidad: unidad.clave }
}

import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import type { Archivos } from '#platform/Archivos'
import { plataforma } from '#platform/Plataforma'

type ArchivosNegocio = Pick<Archivos, 'leer' | 'guardar' | 'listar' | 'existe' | 'mover' | 'borrar'>

const RAIZ = 'negocios'
const carpetaDe = (clave: string) => `${RAIZ}/${clave}`

/**
 * Photos, papers and copies of a business. They lie in a folder of its own, and the paths that its records know lead nowhere
 * else. Without `clave` it is the one in use now: whoever takes longer asks once, and goes on with that.
 */
export function archivosNegocio(clave = negocioEnUso()): ArchivosNegocio {
  const { archivos } = plataforma()
  const en = (ruta: string) => `${carpetaDe(clave)}/${ruta}`
  return {
    leer: ruta => archivos.leer(en(ruta)),
    guardar: (ruta, contenido) => archivos.guardar(en(ruta), contenido),
    listar: carpeta => archivos.listar(en(carpeta)),
    existe: ruta => archivos.existe(en(ruta)),
    mover: (origen, destino) => archivos.mover(en(origen), en(destino)),
    borrar: ruta => archivos.borrar(en(ruta)),
  }
}

/** What is left of a business without data. */
export const borrarArchivosNegocio = (clave: string): Promise<void> =>
  plataforma().archivos.borrar(carpetaDe(clave))

/** The business has another name from now on. Done twice, or after it was cut off, it comes to the same. */
export async function renombrarArchivosNegocio(de: string, a: string): Promise<void> {
  const { archivos } = plataforma()
  if ((await archivos.existe(carpetaDe(de))) && !(await archivos.existe(carpetaDe(a))))
    await archivos.mover(carpetaDe(de), carpetaDe(a))
}

/** Those of businesses whose data are gone from this device. */
export async function borrarArchivosDeOtros(conservar: readonly string[]): Promise<void> {
  const { archivos } = plataforma()
  for (const { nombre } of await archivos.listar(RAIZ))
    if (!conservar.includes(nombre)) await borrarArchivosNegocio(nombre)
}

const DE_ANTES = 'media'

/** Early versions had one folder for all. The first business that opens takes it over, as it does with their data. */
export async function tomarArchivosDeAntes(): Promise<void> {
  const { archivos } = plataforma()
  const suya = `${carpetaDe(negocioEnUso())}/${DE_ANTES}`
  if ((await archivos.existe(DE_ANTES)) && !(await archivos.existe(suya)))
    await archivos.mover(DE_ANTES, suya)
}

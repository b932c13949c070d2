/*
 * Keeps files in two stores under the same key, the checked path: `archivos` has the contents and
 * `fichas` their size and time. Folders aren't stored; one exists while some key begins with its
 * path and a slash. Reads go straight to the stores, while changes wait their turn in `enOrden`,
 * which also puts a full disk into words for the user.
 */
import type { Archivos, EntradaArchivo } from '../Archivos'
import { ErrorDisco } from '../BaseSqlite'
import { crearTurno } from '../crearTurno'
import { partesDeRuta } from '../rutaValida'
import { conAlmacenes } from './almacenes'

/**
 * Kept apart from the contents so that listing a folder loads no file.
 */
interface Ficha {
  bytes: number
  modificadoMs: number
}

const revisar = (ruta: string) => partesDeRuta(ruta).join('/')
/** What lies in a folder. */
const dentro = (carpeta: string) => IDBKeyRange.bound(`${carpeta}/`, `${carpeta}0`, false, true)

/** Files as records of the browser's own store: one is there whole or not at all, and hundreds cost nothing. */
export class ArchivosNavegador implements Archivos {
  private turno = crearTurno()

  async leer(ruta: string) {
    const clave = revisar(ruta)
    return conAlmacenes<Uint8Array>('readonly', ({ archivos }) => archivos.get(clave))
  }

  async leerTexto(ruta: string) {
    const bytes = await this.leer(ruta)
    // A missing file stays undefined, while an empty one gives '', as an empty array is still
    // truthy.
    return bytes && new TextDecoder().decode(bytes)
  }

  async guardar(ruta: string, contenido: Uint8Array | string) {
    const clave = revisar(ruta)
    await this.enOrden(() => escribir(clave, contenido))
  }

  async agregar(ruta: string, texto: string) {
    const clave = revisar(ruta)
    // Reading and writing share one turn, or two appends could start from the same old text and
    // one would be lost. `guardar` in here would wait for a turn behind this very one.
    await this.enOrden(async () => escribir(clave, ((await this.leerTexto(clave)) ?? '') + texto))
  }

  async listar(carpeta: string): Promise<EntradaArchivo[]> {
    const inicio = carpeta ? `${revisar(carpeta)}/` : ''
    const entradas = new Map<string, EntradaArchivo>()
    for (const [ruta, { bytes, modificadoMs }] of await fichasEn(carpeta)) {
      // Only the first part below the folder counts: listing "a" with "a/b/c.txt" and "a/d.txt"
      // gives the folder "b", with 0 bytes, and the file "d.txt". The map merges all files under
      // "b" into one entry.
      const [nombre = '', ...resto] = ruta.slice(inicio.length).split('/')
      const esCarpeta = resto.length > 0
      entradas.set(nombre, { nombre, carpeta: esCarpeta, bytes: esCarpeta ? 0 : bytes, modificadoMs })
    }
    return [...entradas.values()].sort((a, b) => (a.nombre < b.nombre ? -1 : 1))
  }

  async existe(ruta: string) {
    const clave = revisar(ruta)
    const ficha = await conAlmacenes('readonly', ({ fichas }) => fichas.get(clave))
    return ficha !== undefined || (await fichasEn(clave)).length > 0
  }

  async mover(origen: string, destino: string) {
    const [de, a] = [revisar(origen), revisar(destino)]
    await this.enOrden(async () => {
      const movidas = await rutasDe(de)
      if (!movidas.length) throw new Error(`No existe: ${origen}`)
      for (const ruta of movidas) {
        const bytes = await conAlmacenes('readonly', ({ archivos }) => archivos.get(ruta))
        const ficha = await conAlmacenes('readonly', ({ fichas }) => fichas.get(ruta))
        // Moving "x" to "y/z" turns "x/1.txt" into "y/z/1.txt"; for a single file the slice is
        // empty and the key is the destination itself.
        const nueva = a + ruta.slice(de.length)
        await conAlmacenes('readwrite', ({ archivos, fichas }) => {
          archivos.put(bytes, nueva)
          fichas.put(ficha, nueva)
          // Moved onto itself, a file would be deleted right after being written.
          if (nueva === ruta) return undefined
          archivos.delete(ruta)
          return void fichas.delete(ruta)
        })
      }
    })
  }

  async borrar(ruta: string) {
    const clave = revisar(ruta)
    await this.enOrden(() =>
      conAlmacenes('readwrite', ({ archivos, fichas }) => {
        for (const almacen of [archivos, fichas]) {
          // The path may be a file or a folder, so both the key and the range go; deleting what
          // isn't there is no error.
          almacen.delete(clave)
          almacen.delete(dentro(clave))
        }
        return undefined
      }),
    )
  }

  /** Changes happen one after the other, as they were asked for. */
  private enOrden<T>(paso: () => Promise<T>): Promise<T> {
    return this.turno(paso).catch(error => {
      if (error?.name !== 'QuotaExceededError') throw error
      throw new ErrorDisco(
        'Este equipo ya no tiene espacio: no se pudo guardar. Libera espacio y vuelve a intentarlo.',
      )
    })
  }
}

async function escribir(ruta: string, contenido: Uint8Array | string) {
  // `slice` leaves just the bytes in view: storing a view clones its whole buffer, however small
  // the view.
  const bytes = typeof contenido === 'string' ? new TextEncoder().encode(contenido) : contenido.slice()
  const ficha: Ficha = { bytes: bytes.length, modificadoMs: Date.now() }
  await conAlmacenes('readwrite', ({ archivos, fichas }) => {
    archivos.put(bytes, ruta)
    return void fichas.put(ficha, ruta)
  })
}

async function fichasEn(carpeta: string): Promise<[string, Ficha][]> {
  // No folder means the whole store. For "fotos" the range goes from "fotos/" up to "fotos0",
  // itself left out, as "0" is the character right after "/": "fotos/a.png" is in, "fotos2/a.png"
  // isn't.
  const donde = carpeta ? dentro(carpeta) : undefined
  const [rutas = [], fichas = []] = await Promise.all([
    conAlmacenes('readonly', ({ fichas }) => fichas.getAllKeys(donde)),
    conAlmacenes<Ficha[]>('readonly', ({ fichas }) => fichas.getAll(donde)),
  ])
  // Both lists come in key order, so the same index belongs to the same file.
  return rutas.map((ruta, i) => [String(ruta), fichas[i]!])
}

/** That file, or all that the folder holds. */
async function rutasDe(ruta: string): Promise<string[]> {
  const propia = await conAlmacenes('readonly', ({ fichas }) => fichas.getKey(ruta))
  return [...(propia === undefined ? [] : [ruta]), ...(await fichasEn(ruta)).map(([otra]) => otra)]
}

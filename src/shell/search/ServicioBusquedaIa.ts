/*
 * Posts a text and a list of candidate places to the cloud and returns the routes it picked, with
 * an explanation. A small memory in each instance is looked up first, and only an answer that was
 * read successfully goes into it, so a failed question can be asked again.
 */
import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { normalizarBusqueda } from './palabras'

/** A place that can be the answer. */
interface OpcionIa {
  readonly ruta: string
  readonly titulo: string
  readonly modulo: string
}

interface RespuestaIa {
  /** The best first. */
  readonly rutas: readonly string[]
  readonly explicacion: string
}

const ESPERA_MS = 5000
const OPCIONES = 120
const RECORDADAS = 100

/** Asks the cloud which places fit what somebody wants, and asks the same only once. */
export class ServicioBusquedaIa {
  /** What was used last stands last. */
  private readonly recordadas = new Map<string, RespuestaIa>()

  async preguntar(consulta: string, todas: readonly OpcionIa[]): Promise<RespuestaIa> {
    // The caller's order decides what is left out beyond the first 120.
    const opciones = todas.slice(0, OPCIONES)
    const ofrecidas = new Set(opciones.map(({ ruta }) => ruta))
    // "¿Voy bien?" and "voy bien" share an answer, but only while the same routes are offered;
    // sorting makes their order irrelevant.
    const clave = `${normalizarBusqueda(consulta)}::${[...ofrecidas].sort().join(',')}`
    const conocida = this.recordadas.get(clave)
    if (conocida) {
      // A Map keeps insertion order, so taking the entry out and putting it back moves it to the
      // end.
      this.recordadas.delete(clave)
      this.recordadas.set(clave, conocida)
      return conocida
    }
    const cliente = new ClienteApi({ conexion: ESPERA_MS, recepcion: ESPERA_MS, renovarEn401: false })
    const respuesta = leerObjeto(
      await cliente.post('/v1/busqueda-ia/opciones', { consulta: consulta.trim(), opciones }),
    )
    if (respuesta.ok !== true) throw new Error('La IA no contestó.')
    const rutas = leerLista(respuesta.rutas).map(ruta => leerTexto(ruta).trim())
    // Repeats and routes that were never offered fall out: '/nada', '/a', '/a' with only '/a'
    // offered leaves '/a'.
    const leida = {
      rutas: [...new Set(rutas)].filter(ruta => ofrecidas.has(ruta)),
      explicacion: leerTexto(respuesta.explicacion).trim(),
    }
    this.recordadas.set(clave, leida)
    // The first key is the one unused for longest; the 101st answer pushes it out.
    if (this.recordadas.size > RECORDADAS) this.recordadas.delete(this.recordadas.keys().next().value!)
    return leida
  }
}

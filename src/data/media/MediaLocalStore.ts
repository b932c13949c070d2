import { computed, makeAutoObservable, observableRef } from 'mobx'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import { plataforma } from '#platform/Plataforma'
import { archivosNegocio } from './archivosNegocio'
import { huellaBytes } from './huellaBytes'

declare module '#registry' {
  interface Servicios {
    MediaLocalStore: MediaLocalStore
  }
}

/** Also the names of their folders. */
const CATEGORIAS = ['perfil', 'productos', 'informes', 'logo'] as const
/** Only here; waiting for the cloud; in both. */
const ESTADOS = ['local', 'pendiente_nube', 'en_nube'] as const

type MediaCategoria = (typeof CATEGORIAS)[number]
type MediaEstadoNube = (typeof ESTADOS)[number]

/** A picture that this device keeps. */
export interface EntradaMedia {
  readonly categoria: MediaCategoria
  /** Its name within the category: "negocio" for the logo. */
  readonly idRecurso: string
  /** Below the folder of all pictures: "logo/negocio.png". */
  readonly rutaRelativa: string
  readonly hash: string
  readonly estado: MediaEstadoNube
  readonly urlNube?: string
  readonly actualizadoEn: string
}

interface MedioNuevo {
  readonly idRecurso: string
  readonly extension: string
  readonly bytes: Uint8Array
}

export const CARPETA_MEDIOS = 'media'
const CLAVE = 'media.indice_v1'

/** Where the files of the business hold it. */
export const rutaMedia = ({ rutaRelativa }: EntradaMedia): string => `${CARPETA_MEDIOS}/${rutaRelativa}`

const nombreArchivo = (categoria: MediaCategoria, idRecurso: string, extension: string) =>
  `${categoria === 'logo' ? 'negocio' : idRecurso}.${extension}`.replace(/[^\w.-]/g, '_')

function leerEntrada(guardada: unknown): EntradaMedia | [] {
  const json = leerObjeto(guardada)
  const texto = (clave: string) => leerTexto(json[clave]).trim()
  const categoria = CATEGORIAS.find(una => una === texto('categoria').toLowerCase())
  const [idRecurso, rutaRelativa] = [texto('id_recurso'), texto('ruta_relativa')]
  if (!categoria || !idRecurso || !rutaRelativa) return []
  return {
    categoria,
    idRecurso,
    rutaRelativa,
    hash: texto('hash'),
    estado: ESTADOS.find(uno => uno === texto('estado')) ?? 'local',
    urlNube: typeof json.url_nube === 'string' ? json.url_nube : undefined,
    actualizadoEn: texto('actualizado_en') || isoLocal(),
  }
}

const leerIndice = (indice: unknown): EntradaMedia[] => leerLista(indice).flatMap(leerEntrada)

const entradaAJson = (entrada: EntradaMedia) => ({
  categoria: entrada.categoria,
  id_recurso: entrada.idRecurso,
  ruta_relativa: entrada.rutaRelativa,
  ruta_absoluta: rutaMedia(entrada),
  hash: entrada.hash,
  estado: entrada.estado,
  url_nube: entrada.urlNube ?? null,
  actualizado_en: entrada.actualizadoEn,
})

/** The pictures of the business that this device keeps, and what the cloud has of them. */
export class MediaLocalStore {
  private entradas: readonly EntradaMedia[] = []

  constructor() {
    makeAutoObservable<this, 'entradas' | 'porUrl'>(
      this,
      // A long list asks for each of its photos, and nobody watches.
      { entradas: observableRef, porUrl: computed({ keepAlive: true }) },
      { autoBind: true },
    )
    this.recargar()
  }

  /** Another business has come in: it has pictures of its own. */
  recargar() {
    this.entradas = leerIndice(leerJson(plataforma().preferencias.leer(CLAVE)))
  }

  /** What there is to know of them, as it is stored. */
  get indice(): readonly object[] {
    return this.entradas.map(entradaAJson)
  }

  /** Those of a backup have come to their places. */
  async adoptar(indice: unknown): Promise<void> {
    const nuevas = leerIndice(indice)
    const quedan = this.entradas.filter(
      una => !nuevas.some(otra => otra.categoria === una.categoria && otra.idRecurso === una.idRecurso),
    )
    await this.fijar([...quedan, ...nuevas])
  }

  private get porUrl(): ReadonlyMap<string, EntradaMedia> {
    return new Map(this.entradas.flatMap(una => (una.urlNube ? [[una.urlNube, una] as const] : [])))
  }

  /** Observable: whoever shows the picture follows its changes. */
  entrada(categoria: MediaCategoria, idRecurso: string): EntradaMedia | undefined {
    return this.entradas.findLast(una => una.categoria === categoria && una.idRecurso === idRecurso)
  }

  /** What the cloud doesn't have yet. */
  pendientes(categoria: MediaCategoria): EntradaMedia[] {
    return this.entradas.filter(una => una.categoria === categoria && una.estado === 'pendiente_nube')
  }

  /** The copy on this device of a picture that the cloud has under that address. */
  copiaDe(urlNube: string): EntradaMedia | undefined {
    return this.porUrl.get(urlNube)
  }

  /** What a record names it by: a form that was opened before it was sent still knows only its path on this device. */
  nombreDe(ruta: string): string {
    const entrada = this.entradas.find(una => una.estado === 'en_nube' && rutaMedia(una) === ruta)
    return entrada?.urlNube ?? ruta
  }

  /** The cloud has lost them: those that are here go there again. */
  async volverASubir(): Promise<void> {
    await this.fijar(
      this.entradas.map(una =>
        una.estado === 'en_nube' ? { ...una, estado: 'pendiente_nube' as const } : una,
      ),
    )
  }

  anotarEnNube(entrada: EntradaMedia, urlNube: string): Promise<void> {
    return this.cambiar(entrada, { urlNube, estado: 'en_nube' })
  }

  /** It isn't to go to the cloud. */
  dejarAqui(entrada: EntradaMedia): Promise<void> {
    return this.cambiar(entrada, { estado: 'local' })
  }

  /** Another picture may have taken its place meanwhile. */
  private cambiar(entrada: EntradaMedia, cambio: Partial<EntradaMedia>): Promise<void> {
    const esEsta = (una: EntradaMedia) =>
      una.hash === entrada.hash && una.rutaRelativa === entrada.rutaRelativa
    return this.fijar(this.entradas.map(una => (esEsta(una) ? { ...una, ...cambio } : una)))
  }

  /** In place of the one that had this name. Ends when it is on disk. */
  guardarMedioLocal(
    categoria: MediaCategoria,
    idRecurso: string,
    extension: string,
    bytes: Uint8Array,
  ): Promise<void> {
    return this.guardarMediosLocales(categoria, [{ idRecurso, extension, bytes }])
  }

  async guardarMediosLocales(categoria: MediaCategoria, medios: readonly MedioNuevo[]): Promise<void> {
    const negocio = negocioEnUso()
    const archivos = archivosNegocio(negocio)
    const anteriores = medios.map(({ idRecurso }) => this.entrada(categoria, idRecurso))
    const nuevas = medios.map(
      ({ idRecurso, extension, bytes }, i): EntradaMedia => ({
        categoria,
        idRecurso,
        rutaRelativa: `${categoria}/${nombreArchivo(categoria, idRecurso, extension)}`,
        hash: huellaBytes(bytes),
        estado: 'pendiente_nube',
        urlNube: anteriores[i]?.urlNube,
        actualizadoEn: isoLocal(),
      }),
    )
    for (const [i, nueva] of nuevas.entries()) await archivos.guardar(rutaMedia(nueva), medios[i]!.bytes)
    // Another business came in meanwhile: they are nothing to it.
    if (negocio !== negocioEnUso()) return
    await this.fijar([...this.entradas.filter(una => !anteriores.includes(una)), ...nuevas])
    for (const [i, anterior] of anteriores.entries())
      if (anterior && anterior.rutaRelativa !== nuevas[i]!.rutaRelativa)
        await archivos.borrar(rutaMedia(anterior))
  }

  private fijar(entradas: readonly EntradaMedia[]): Promise<void> {
    this.entradas = entradas
    return plataforma().preferencias.guardar(CLAVE, JSON.stringify(this.indice))
  }
}

import { ErrorApi } from '#data/cloud/errores'
import { urlAdjunto } from '#data/cloud/urls'
import { nuevoUuid } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscarOpcional, obtener } from '#registry'
import type { AdjuntoComun, AdjuntosComunes } from './AdjuntoComun'
import { archivosNegocio } from './archivosNegocio'
import type { MedioPorSubir } from './SincronizadorMedia'
import { subirMedio } from './subirMedio'

declare module '#registry' {
  interface Servicios {
    ListaAdjuntos: ListaAdjuntos
  }
}

const COLUMNAS = {
  /** The kind of record, and its UUID. */
  de: columna.texto(),
  idRegistro: columna.texto(),
  nombre: columna.texto(),
  /** Media type: "image/jpeg". */
  tipo: columna.texto(),
  /** Where the files of the business hold it. */
  ruta: columna.texto(),
  leyenda: columna.texto(),
  /** What the other devices were last told that it is: where that differs there, somebody else has described it. */
  leyendaDicha: columna.texto(),
  /** One of its owner's `clases`; empty where those tell none apart. */
  clase: columna.texto(),
  orden: columna.numero(),
  creadoEn: columna.fecha(),
  /** Under which the cloud has its present contents; empty while it waits. */
  tokenNube: columna.texto(),
  /** It isn't to go there. */
  soloAqui: columna.siNo(),
}

/** A photo or a paper that belongs to a record. */
export type Adjunto = RegistroDe<typeof COLUMNAS>

interface Duenio {
  /** "crm_servicio" */
  de: string
  /** UUID of the record; a new one has it from birth. */
  id: string
  /** Where all devices learn of them; without it they stay on this one. */
  comunes?: () => AdjuntosComunes
  /** What each can be, by name: whoever adds one says so, and what it is about. */
  clases?: Readonly<Record<string, string>>
  /** What one might say of a photo: then it is asked for as soon as one is added. */
  ejemplo?: string
  /** What they are taken off again, in words: "la hoja del día". */
  donde?: string
}

export const esImagen = ({ tipo }: Adjunto): boolean => tipo.startsWith('image/')
const claveDe = (de: string, id: string) => `${de} ${id}`

/** The photos and papers of all records, as this device keeps them. */
export class ListaAdjuntos extends RegistrosEquipo<Adjunto> {
  constructor() {
    super({
      tipo: 'adjunto',
      titulo: 'Foto o documento',
      nombre: ({ leyenda, nombre }) => leyenda || nombre,
      ...describir(COLUMNAS),
      claves: { registro: ({ de, idRegistro }) => [claveDe(de, idRegistro)] },
    })
  }
}

/** Neither its form nor its kind is right for the server. */
const NO_LO_TOMA: readonly number[] = [400, 415, 422]

const almacen = () => obtener('ListaAdjuntos', () => new ListaAdjuntos())
const extension = (nombre: string) => /\.[a-z0-9]{1,5}$/i.exec(nombre)?.[0].toLowerCase() ?? ''

const subir = () => void buscarOpcional('SincronizadorMedia')?.subir()

/** Those that wait for the cloud. */
export async function adjuntosPorSubir(): Promise<MedioPorSubir[]> {
  const lista = almacen()
  await lista.carga
  return lista.todos
    .filter(({ tokenNube, soloAqui }) => !tokenNube && !soloAqui)
    .map(adjunto => {
      const { idUuid, ruta, nombre, tipo, leyenda } = adjunto
      /** Drawn on meanwhile: then the new one waits. */
      const anotar = async (cambio: Partial<Adjunto>) => {
        const actual = lista.porUuid(idUuid)
        if (actual?.ruta === ruta) await lista.guardar({ ...actual, ...cambio }, actual)
      }
      const dejarAqui = () => anotar({ soloAqui: true })
      return {
        clave: ruta,
        titulo: esImagen(adjunto) ? 'Foto' : 'Documento',
        descripcion: leyenda || nombre,
        dejarAqui,
        async subir() {
          try {
            const tokenNube = await subirMedio({ ruta, nombre, tipo })
            await (tokenNube ? anotar({ tokenNube }) : dejarAqui())
          } catch (error) {
            // A cloud that has room for pictures alone takes no other paper, however often it is asked.
            if (esImagen(adjunto) || !(error instanceof ErrorApi) || !NO_LO_TOMA.includes(error.estado ?? 0))
              throw error
            await dejarAqui()
          }
        },
      }
    })
}

/** On a disk that is full a file that nobody knows of would take the room of the next try. */
async function oBorrar<T>(ruta: string, guardado: Promise<T>): Promise<T> {
  try {
    return await guardado
  } catch (error) {
    await archivosNegocio()
      .borrar(ruta)
      .catch(() => {})
    throw error
  }
}

/** Those of all records of a kind. */
export async function adjuntosDeTipo(de: string): Promise<readonly Adjunto[]> {
  await almacen().carga
  return almacen().todos.filter(adjunto => adjunto.de === de)
}

/** Those of a kind that the cloud has. */
export const adjuntosSubidos = async (de: string): Promise<readonly Adjunto[]> =>
  (await adjuntosDeTipo(de)).filter(({ tokenNube }) => tokenNube !== '')

/** What it is called here, and what the others know. */
export async function anotarLeyenda(
  adjunto: Adjunto,
  datos: Pick<Adjunto, 'leyenda' | 'leyendaDicha'> & Partial<Pick<Adjunto, 'clase'>>,
): Promise<void> {
  await almacen().guardar({ ...adjunto, ...datos }, adjunto)
}

export const tieneAdjunto = (uuid: string): boolean => almacen().porUuid(uuid) !== undefined

export async function borrarAdjunto(adjunto: Adjunto): Promise<void> {
  await almacen().borrar([adjunto])
  await archivosNegocio().borrar(adjunto.ruta)
}

/** The photos and papers of one record: `new Adjuntos({ de: 'crm_servicio', id })`. */
export class Adjuntos {
  constructor(private readonly duenio: Duenio) {}

  get clases(): Readonly<Record<string, string>> | undefined {
    return this.duenio.clases
  }

  get ejemplo(): string | undefined {
    return this.duenio.ejemplo
  }

  get donde(): string | undefined {
    return this.duenio.donde
  }

  /** Ends once all of them are known. */
  async cargar(): Promise<void> {
    await Promise.all([almacen().carga, this.duenio.comunes?.().carga])
  }

  /** In the order in which they came. */
  get todos(): readonly Adjunto[] {
    const { de, id } = this.duenio
    return almacen().cargada
      ? almacen()
          .por('registro', claveDe(de, id))
          .sort((a, b) => a.orden - b.orden)
      : []
  }

  /** Those that other devices hold. */
  get deOtros(): readonly AdjuntoComun[] {
    const { comunes, id } = this.duenio
    if (!comunes || !almacen().cargada) return []
    const propios = new Set(this.todos.map(({ idUuid }) => idUuid))
    return comunes()
      .por('registro', id)
      .filter(({ idUuid }) => !propios.has(idUuid))
  }

  /** Where the first picture is, on whichever device; empty where there is none. */
  get portada(): string {
    const propia = this.todos.find(esImagen)
    if (propia) return propia.ruta
    const ajena = this.deOtros.find(({ imagen, papel }) => imagen && !papel)
    return ajena ? urlAdjunto(ajena.imagen) : ''
  }

  async agregar(archivo: ArchivoElegido, leyenda = '', clase = ''): Promise<Adjunto> {
    const { de, id } = this.duenio
    await almacen().carga
    const idUuid = nuevoUuid()
    const { nombre, tipo, bytes } = archivo
    const ruta = `media/adjuntos/${idUuid}${extension(nombre)}`
    await archivosNegocio().guardar(ruta, bytes)
    const orden = (this.todos.at(-1)?.orden ?? 0) + 1
    const nuevo = {
      idUuid,
      de,
      idRegistro: id,
      nombre,
      tipo,
      ruta,
      leyenda,
      leyendaDicha: '',
      clase,
      orden,
      tokenNube: '',
      soloAqui: false,
    }
    const guardado = await oBorrar(ruta, almacen().guardar({ ...nuevo, creadoEn: new Date() }))
    subir()
    return guardado
  }

  /** Other contents under the same caption: a photo that was drawn on. */
  async reemplazar(adjunto: Adjunto, bytes: Uint8Array): Promise<Adjunto> {
    const ruta = `media/adjuntos/${nuevoUuid()}.jpg`
    await archivosNegocio().guardar(ruta, bytes)
    // While somebody drew on it, it may have gone up as it was.
    const actual = almacen().porUuid(adjunto.idUuid) ?? adjunto
    const guardado = await oBorrar(
      ruta,
      almacen().guardar({ ...actual, ruta, tipo: 'image/jpeg', tokenNube: '', soloAqui: false }, actual),
    )
    await archivosNegocio().borrar(actual.ruta)
    subir()
    return guardado
  }

  describir(adjunto: Adjunto, leyenda: string, clase = adjunto.clase): Promise<Adjunto> {
    return almacen().guardar({ ...adjunto, leyenda: leyenda.trim(), clase }, adjunto)
  }

  /** They belong to another record from now on: to the one that was made of this. */
  async pasarA({ de, id }: Duenio): Promise<void> {
    await almacen().carga
    await almacen().guardarVarios(this.todos.map(adjunto => ({ ...adjunto, de, idRegistro: id })))
  }

  quitar(adjunto: Adjunto): Promise<void> {
    return borrarAdjunto(adjunto)
  }

  /** The device that holds it follows as soon as it hears of it. */
  async describirDeOtro(comun: AdjuntoComun, leyenda: string, clase = comun.clase): Promise<void> {
    await this.duenio.comunes?.().guardar({ ...comun, leyenda: leyenda.trim(), clase }, comun)
  }

  /** The device that holds it takes it away, too, as soon as it hears of it. */
  async quitarDeOtro(comun: AdjuntoComun): Promise<void> {
    await this.duenio.comunes?.().borrar([comun])
  }

  async vaciar(): Promise<void> {
    await almacen().carga
    for (const adjunto of this.todos) await this.quitar(adjunto)
  }
}

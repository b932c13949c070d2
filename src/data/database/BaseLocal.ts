import { makeAutoObservable, observableRef } from 'mobx'
import {
  type BaseAbierta,
  ErrorBaseDanada,
  ErrorFaltanPasos,
  type Recuperacion,
  type Sentencia,
} from '#platform/BaseSqlite'
import { crearTurno } from '#platform/crearTurno'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import {
  ARCHIVO_HEREDADO,
  archivosDerivados,
  CLAVE_SIN_CUENTA,
  esArchivoBase,
  nombreArchivoBase,
  sanearClaveEmpresa,
} from './archivosBase'
import { repararDuplicados, yaReparada } from './duplicados'
import { enCuentas } from './enCuentas'
import { enTurno } from './enTurno'
import { vaciarNumeros } from './ids'
import { indices } from './indices'
import { sumarLibro } from './sumarLibro'
import { reanudarEnvios } from './turnoSync'
import { VERSION } from './VERSION'

declare module '#registry' {
  interface Servicios {
    BaseLocal: BaseLocal
  }
}

export class BaseLocalNoDisponible extends Error {
  override name = 'BaseLocalNoDisponible'
  constructor() {
    super('No hay base local disponible en este equipo.')
  }
}

/** The data of that business are damaged or gone: its file stays closed until `recuperar`. */
export class ErrorNegocioDanado extends ErrorBaseDanada {
  constructor(
    mensaje: string,
    readonly clave: string,
  ) {
    super(mensaje)
  }
}

const anotar = (mensaje: string, traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logError({ fuente: 'BaseLocal', mensaje, traza })

const SUMAS = ['libro_sumas', 'libro_sucursales']

/** A copy of other days bears their marks: what follows from it is made anew, see `ArchivoDerivado`. */
const olvidarDerivados: Sentencia = {
  sql: 'DELETE FROM sync_estado WHERE clave IN (SELECT value FROM json_each(?))',
  args: [JSON.stringify(archivosDerivados('marca'))],
}

/** Set where the data have gone back to an older copy: the cloud brings much of what is missing, but not the money in the drawer. */
export const DE_COPIA = 'datos.de_copia'
const anotarDeCopia: Sentencia = {
  sql: 'INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)',
  args: [DE_COPIA, '1'],
}

/** How tables came to be as they are takes a lot of words, which only a new file and one of an older version need. */
async function abrirConTablas(archivo: string): Promise<BaseAbierta> {
  const { bases } = plataforma()
  try {
    return await bases.abrir(archivo, { version: VERSION })
  } catch (error) {
    if (!(error instanceof ErrorFaltanPasos)) throw error
    return bases.abrir(archivo, (await import('./esquema')).esquema)
  }
}

/**
 * The open database: one file for each business, one for work without an account. Whoever keeps rows in memory
 * follows `base`: it changes as a whole when another business comes in.
 */
export class BaseLocal {
  base: BaseAbierta | undefined
  /** The business of the open file, as its file name has it. */
  claveEmpresa: string | undefined
  /** One change of file at a time. */
  #cambiar = crearTurno()

  constructor() {
    makeAutoObservable(this, { base: observableRef }, { autoBind: true })
  }

  /** Opens a business's file, or the one without an account. When that fails, what was open stays open. */
  abrir(clave?: string): Promise<void> {
    return this.#cambiar(() => this.abrirAhora(sanearClaveEmpresa(clave)))
  }

  cerrar(): Promise<void> {
    return this.#cambiar(() => this.cambiarPor(undefined, undefined))
  }

  /**
   * Hands the open file's data over to a business that has none yet, and opens it under its new name. False when
   * that business already has data: then both stay as they were.
   */
  pasarA(clave: string): Promise<boolean> {
    return this.#cambiar(async () => {
      const destino = sanearClaveEmpresa(clave)
      const origen = this.claveEmpresa
      if (!origen || origen === destino || (await this.tieneArchivo(destino))) return false
      await this.cambiarPor(undefined, undefined)
      let movida = false
      try {
        movida = await plataforma().bases.mover(nombreArchivoBase(origen), nombreArchivoBase(destino))
      } finally {
        await this.abrirAhora(movida ? destino : origen)
      }
      return movida
    })
  }

  /** Makes damaged or lost data whole, as far as file and copies go, and opens them. */
  recuperar(clave = this.claveEmpresa ?? CLAVE_SIN_CUENTA): Promise<Recuperacion> {
    return this.#cambiar(async () => {
      const { ponerUniones } = await import('./esquemaUniones')
      const abierta = this.claveEmpresa
      await this.cambiarPor(undefined, undefined)
      const hecho = await plataforma()
        .bases.recuperar(nombreArchivoBase(clave))
        .catch(async error => {
          // On a full disk, say: the till goes on selling with what could be read until now.
          if (abierta !== undefined) await this.abrirAhora(abierta).catch(() => {})
          throw error
        })
      // Those of the copy are sums of what was there then.
      const sinSumas = hecho.ultimoDudoso || hecho.incompletas.some(tabla => SUMAS.includes(tabla))
      const sumas = sinSumas ? sumarLibro : []
      // The mark may be among what was lost: without it the shop's own equal products would go.
      await this.abrirAhora(clave, [...ponerUniones, ...sumas, yaReparada, olvidarDerivados, anotarDeCopia])
      return hecho
    })
  }

  /** Another whole file takes the place of the open one. */
  sustituir(archivo: string): Promise<void> {
    return this.#cambiar(async () => {
      const clave = this.claveEmpresa ?? CLAVE_SIN_CUENTA
      await this.cambiarPor(undefined, undefined)
      try {
        await plataforma().bases.reemplazar(archivo, nombreArchivoBase(clave))
      } finally {
        await this.abrirAhora(clave, [olvidarDerivados, anotarDeCopia])
      }
    })
  }

  /** Deletes the files of all other businesses; work without an account stays. */
  purgarOtrasEmpresas(clave: string): Promise<void> {
    return this.#cambiar(async () => {
      const { bases } = plataforma()
      const conservar = [nombreArchivoBase(), nombreArchivoBase(clave)]
      const sobran = (await bases.listar())
        .map(({ archivo }) => archivo)
        .filter(archivo => esArchivoBase(archivo) && !conservar.includes(archivo))
      if (this.base && sobran.includes(this.base.archivo)) await this.cambiarPor(undefined, undefined)
      for (const archivo of sobran) {
        try {
          await bases.borrar(archivo)
          for (const derivado of archivosDerivados(archivo)) await bases.borrar(derivado)
        } catch (traza) {
          anotar(`No se pudo borrar ${archivo}`, traza)
        }
      }
    })
  }

  /** Whether this device holds data of that business. */
  async tieneArchivo(clave: string): Promise<boolean> {
    const archivo = nombreArchivoBase(clave)
    return (await plataforma().bases.listar()).some(b => b.archivo === archivo && b.bytes > 0)
  }

  private async abrirAhora(clave: string, despues: readonly Sentencia[] = []) {
    if (this.base && this.claveEmpresa === clave) return
    try {
      await this.cambiarPor(await this.abrirArchivo(nombreArchivoBase(clave), despues), clave)
    } catch (error) {
      throw error instanceof ErrorBaseDanada ? new ErrorNegocioDanado(error.message, clave) : error
    }
  }

  private async abrirArchivo(archivo: string, despues: readonly Sentencia[]): Promise<BaseAbierta> {
    const { bases } = plataforma()
    if ((await bases.listar()).some(b => b.archivo === ARCHIVO_HEREDADO))
      await bases.mover(ARCHIVO_HEREDADO, archivo)
    const base = await abrirConTablas(archivo)
    try {
      await base.transaccion([...indices, ...reanudarEnvios(), ...despues])
      await repararDuplicados(base).catch(traza =>
        anotar('No se pudieron quitar productos duplicados', traza),
      )
      return base
    } catch (error) {
      await base.cerrar()
      throw error
    }
  }

  /** What was begun in the former file is still saved there. */
  private async cambiarPor(base: BaseAbierta | undefined, clave: string | undefined) {
    const anterior = this.base
    await enCuentas(async () => this.fijar(base, clave))
    if (anterior) await enTurno(() => anterior.cerrar())
  }

  private fijar(base: BaseAbierta | undefined, clave: string | undefined) {
    vaciarNumeros()
    this.base = base
    this.claveEmpresa = clave
  }
}

/** The open database, or nothing. */
export const baseLocalAbierta = (): BaseAbierta | undefined => buscarOpcional('BaseLocal')?.base

/** The open database; without one the failure tells the user so. */
export function exigirBase(): BaseAbierta {
  const base = baseLocalAbierta()
  if (!base) throw new BaseLocalNoDisponible()
  return base
}

import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { leerEnteroFlexible, leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import type { PerfilUsuario } from './EstadoSesion'

declare module '#registry' {
  interface Servicios {
    EstadoBloqueo: EstadoBloqueo
  }
}

const CLAVE = 'bloqueo_identidad'

/** Somebody whom the lock screen asks for his PIN only. */
export interface IdentidadBloqueo {
  readonly idUsuario: number
  /** The name that goes with his PIN. */
  readonly usuario: string
  readonly nombre: string
  /** A second line, where it says something else. */
  readonly detalle: string
}

function leerIdentidad(): IdentidadBloqueo | undefined {
  const guardada = leerObjeto(leerJson(plataforma().preferencias.leer(CLAVE)))
  const usuario = leerTexto(guardada.usuario)
  if (!usuario) return undefined
  const [nombre, detalle] = [leerTexto(guardada.nombre) || usuario, leerTexto(guardada.detalle)]
  return { idUsuario: leerEnteroFlexible(guardada.idUsuario) ?? 0, usuario, nombre, detalle }
}

export function identidadDe({ idUsuario, usuario, nombreCompleto = '', email = '' }: PerfilUsuario) {
  // Some accounts have their address for a name.
  const nombre = nombreCompleto.includes('@') ? '' : nombreCompleto.trim()
  return { idUsuario, usuario, nombre: nombre || usuario, detalle: nombre ? email : '' }
}

/** Whom the lock screen greets: whoever worked here last. */
export class EstadoBloqueo {
  identidad = leerIdentidad()
  foto: Uint8Array | undefined
  /** Everybody who can come in with a PIN, whoever came in last first; nothing while that isn't known. */
  personas: readonly IdentidadBloqueo[] | undefined
  /** Where each was when he locked the till. */
  readonly #dejadas = new Map<number, string>()

  constructor() {
    makeAutoObservable(
      this,
      { identidad: observableRef, foto: observableRef, personas: observableRef },
      { autoBind: true },
    )
  }

  async recordar(identidad: IdentidadBloqueo): Promise<void> {
    runInAction(() => {
      this.identidad = identidad
    })
    await plataforma().preferencias.guardar(CLAVE, JSON.stringify(identidad))
  }

  fijarPersonas(personas: readonly IdentidadBloqueo[]) {
    this.personas = personas
  }

  fijarFoto(foto?: Uint8Array) {
    this.foto = foto?.length ? foto : undefined
  }

  dejarPagina(idUsuario: number, ruta: string) {
    this.#dejadas.set(idUsuario, ruta)
  }

  /** Once, and for nobody else. */
  tomarPagina(idUsuario: number): string | undefined {
    const ruta = this.#dejadas.get(idUsuario)
    this.#dejadas.delete(idUsuario)
    return ruta
  }

  /** On screen and in the store. */
  async olvidar(): Promise<void> {
    runInAction(() => {
      this.identidad = undefined
      this.foto = undefined
    })
    await plataforma().preferencias.quitar(CLAVE)
  }
}

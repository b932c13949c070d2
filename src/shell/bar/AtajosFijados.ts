import { makeAutoObservable, observableRef, reaction } from 'mobx'
import { sanearClaveEmpresa } from '#data/database/archivosBase'
import { leerJson } from '#data/database/valores'
import { perfilActual } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, obtener } from '#registry'
import { type AtajoBarra, atajosOfrecidos, limpiarAtajos, MAXIMO_ATAJOS } from './catalogoAtajos'

declare module '#registry' {
  interface Servicios {
    AtajosFijados: AtajosFijados
  }
}

/** The shortcuts that a user has pinned to the bottom bar in one business. */
export class AtajosFijados {
  private fijados: readonly string[] = []
  readonly #soltar: () => void

  constructor() {
    makeAutoObservable<this, 'fijados'>(this, { fijados: observableRef }, { autoBind: true })
    this.#soltar = reaction(() => this.clave, this.cargar, { fireImmediately: true })
  }

  private get ofrecidos(): readonly AtajoBarra[] {
    return atajosOfrecidos(perfilActual(), buscar('ServicioModulos').interruptores)
  }

  get visibles(): readonly AtajoBarra[] {
    return this.fijados.flatMap(clave => this.ofrecidos.find(atajo => atajo.clave === clave) ?? [])
  }

  get disponibles(): readonly AtajoBarra[] {
    return this.ofrecidos.filter(({ clave }) => !this.fijados.includes(clave))
  }

  get lleno(): boolean {
    return this.visibles.length >= MAXIMO_ATAJOS
  }

  /** False when there is no room. One that the user can't see now, and so can't take away, makes room for one that he can. */
  fijar(clave: string): boolean {
    if (this.lleno || this.fijados.includes(clave)) return false
    const cede =
      this.fijados.length >= MAXIMO_ATAJOS &&
      this.fijados.findLast(otra => this.visibles.every(atajo => atajo.clave !== otra))
    this.guardar([...this.fijados.filter(otra => otra !== cede), clave])
    return true
  }

  quitar(clave: string) {
    this.guardar(this.fijados.filter(otra => otra !== clave))
  }

  /** Takes the place of another one; both are counted among those that show. */
  mover(desde: number, hasta: number) {
    const [movida, meta] = [this.visibles[desde]?.clave, this.visibles[hasta]?.clave]
    if (!movida || !meta) return
    const lugar = this.fijados.indexOf(meta)
    this.guardar(this.fijados.filter(otra => otra !== movida).toSpliced(lugar, 0, movida))
  }

  alCerrar() {
    this.#soltar()
  }

  private get claveNegocio() {
    return `app.shell.atajos_barra.${sanearClaveEmpresa(buscarOpcional('BaseLocal')?.claveEmpresa)}`
  }

  private get clave() {
    return `${this.claveNegocio}.u${buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario ?? 0}`
  }

  /** Until a user pins something himself, what was once pinned for everybody. */
  private cargar() {
    const { preferencias } = plataforma()
    const guardado = preferencias.leer(this.clave) ?? preferencias.leer(this.claveNegocio)
    this.fijados = limpiarAtajos(leerJson(guardado))
  }

  private guardar(fijados: readonly string[]) {
    this.fijados = limpiarAtajos(fijados)
    void plataforma()
      .preferencias.guardar(this.clave, JSON.stringify(this.fijados))
      .catch(traza =>
        buscar('ConsolaSistema').logWarn({ fuente: 'Barra', mensaje: 'No se guardaron los accesos', traza }),
      )
  }
}

export const obtenerAtajosFijados = (): AtajosFijados => obtener('AtajosFijados', () => new AtajosFijados())

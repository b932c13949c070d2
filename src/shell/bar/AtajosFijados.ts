import { compareShallow, makeAutoObservable, observableRef, reaction } from 'mobx'
import { CLAVE_SIN_CUENTA, sanearClaveEmpresa } from '#data/database/archivosBase'
import { leerJson } from '#data/database/valores'
import { esAdministrador, perfilActual } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, obtener } from '#registry'
import { type AtajoBarra, atajosOfrecidos, limpiarAtajos, MAXIMO_ATAJOS } from './catalogoAtajos'

declare module '#registry' {
  interface Servicios {
    AtajosFijados: AtajosFijados
  }
}

const BASE = 'app.shell.atajos_barra.'

/** The shortcuts that a user has pinned to the bottom bar in one business. */
export class AtajosFijados {
  private fijados: readonly string[] = []
  readonly #soltar: () => void

  constructor() {
    makeAutoObservable<this, 'fijados'>(this, { fijados: observableRef }, { autoBind: true })
    this.#soltar = reaction(() => this.claves, this.cargar, {
      fireImmediately: true,
      equals: compareShallow,
    })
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

  /** Where they may be: the user's own first, and until he pins something himself what was once pinned for everybody. */
  private get claves(): readonly [string, ...string[]] {
    const { idUsuario = 0 } = buscarOpcional('EstadoSesion')?.usuarioActual ?? {}
    const negocio = sanearClaveEmpresa(buscarOpcional('BaseLocal')?.claveEmpresa)
    const suya = `${BASE}${negocio}.u${idUsuario}`
    if (negocio === CLAVE_SIN_CUENTA) return [suya, BASE + negocio]
    // What was pinned before the shop had an account came into it with the work.
    const deAntes = esAdministrador() ? 0 : idUsuario
    return [suya, `${BASE}${CLAVE_SIN_CUENTA}.u${deAntes}`, BASE + negocio]
  }

  private cargar() {
    const { preferencias } = plataforma()
    const guardado = this.claves.map(clave => preferencias.leer(clave)).find(texto => texto !== undefined)
    this.fijados = limpiarAtajos(leerJson(guardado))
  }

  private guardar(fijados: readonly string[]) {
    this.fijados = limpiarAtajos(fijados)
    void plataforma()
      .preferencias.guardar(this.claves[0], JSON.stringify(this.fijados))
      .catch(traza =>
        buscar('ConsolaSistema').logWarn({ fuente: 'Barra', mensaje: 'No se guardaron los accesos', traza }),
      )
  }
}

export const obtenerAtajosFijados = (): AtajosFijados => obtener('AtajosFijados', () => new AtajosFijados())

/*
 * Keeps the staff, the branches and who serves where, as last read from the cloud. Every change is
 * posted first and then followed by a full read, so the observable state is never altered on a
 * guess. Reads are numbered, and one that has been overtaken leaves the state alone.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { mensajeDeError } from '#data/cloud/errores'
import { leerObjeto, leerObjetos, leerSinBlancos } from '#data/database/valores'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'

declare module '#registry' {
  interface Servicios {
    PersonalSucursales: PersonalSucursales
  }
}

/** Somebody who serves in some of the branches. */
export interface EmpleadoSucursales {
  readonly id: string
  readonly nombre: string
  readonly rol: string
  /** UUIDs. */
  readonly sucursales: ReadonlySet<string>
}

interface SucursalNube {
  readonly id: string
  readonly nombre: string
}

/**
 * Turns a loose cloud record into one the screen can use: without a name the mail address stands
 * in, and without a role 'cajero'. A missing id becomes an empty text, which `asignar` turns away.
 */
const leerEmpleado = ({ id_usuario, nombre, correo, rol_negocio, sucursales }: Record<string, unknown>) => ({
  id: leerSinBlancos(id_usuario),
  nombre: leerSinBlancos(nombre) || leerSinBlancos(correo),
  rol: leerSinBlancos(rol_negocio) || 'cajero',
  sucursales: new Set(leerObjetos(sucursales).map(suya => leerSinBlancos(suya.id_sucursal))),
})

/** Which branches each manager and cashier serves. The cloud knows it, and nobody is kept out by it. */
export class PersonalSucursales {
  empleados: readonly EmpleadoSucursales[] = []
  sucursales: readonly SucursalNube[] = []
  cargando = true
  falla: string | undefined
  readonly #api = new ClienteApi({ conexion: 15_000, recepcion: 30_000 })
  /** Two boxes were changed one after the other: what was read before the second may arrive last. */
  #lecturas = 0

  constructor() {
    // The lists are replaced whole, so only the reference is observed. Binding lets `cargar` be
    // handed to buttons as it is.
    makeAutoObservable(this, { empleados: observableRef, sucursales: observableRef }, { autoBind: true })
    if (this.conCuenta) void this.cargar()
  }

  get conCuenta(): boolean {
    return buscar('EstadoSesion').token !== undefined
  }

  async cargar(): Promise<void> {
    // With two reads under way the counter stands at 2: the first holds 1 and no longer matches,
    // so neither its data, its error nor its end has any effect.
    const lectura = ++this.#lecturas
    const esLaUltima = () => lectura === this.#lecturas
    this.cargando = true
    this.falla = undefined
    try {
      const leido = leerObjeto(await this.#api.get('/v1/personal/sucursales'))
      if (!esLaUltima()) return
      runInAction(() => {
        this.empleados = leerObjetos(leido.empleados).map(leerEmpleado)
        this.sucursales = leerObjetos(leido.sucursales).map(({ id, nombre }) => ({
          id: leerSinBlancos(id),
          nombre: leerSinBlancos(nombre),
        }))
      })
    } catch (error) {
      runInAction(() => {
        if (esLaUltima()) this.falla = mensajeDeError(error)
      })
    } finally {
      // An overtaken read must not end the loading state, as the newer one is still waiting.
      runInAction(() => {
        if (esLaUltima()) this.cargando = false
      })
    }
  }

  /** The box shows what the cloud has: it changes when that is read again. */
  async asignar({ id, rol }: EmpleadoSucursales, sucursal: SucursalNube, sirve: boolean): Promise<void> {
    // Without both ids the cloud couldn't be told whom or what is meant.
    if (!id || !sucursal.id) return
    try {
      // Any role but 'encargado' is sent as 'cajero'. Unticking uses the same call with `quitar`
      // set.
      await this.#api.post('/v1/personal/asignar', {
        id_usuario: id,
        id_sucursal: sucursal.id,
        rol: rol === 'encargado' ? 'encargado' : 'cajero',
        quitar: !sirve,
      })
    } catch (error) {
      // Ends without a new read, so the list stays as it was.
      mostrarAviso('Personal', `No se pudo actualizar: ${mensajeDeError(error)}`, { error })
      return
    }
    await this.cargar()
  }
}

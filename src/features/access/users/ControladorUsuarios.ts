import { makeAutoObservable, observableRef, runInAction, when } from 'mobx'
import { type Colega, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { acceso } from '#data/access/acceso'
import { revisarClavePorBaja } from '#features/sync-status/puertas'
import { buscar } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { permisosDeEmpleados } from '../rights/PermisosEmpleado'
import {
  cambiarPinEmpleado,
  crearEmpleado,
  darDeBajaEmpleado,
  type EmpleadoNuevo,
  listarEmpleados,
  mensajeErrorEmpleados,
  type UsuarioNube,
} from './ServicioUsuarios'
import { Vendedores } from './vendedores'

const aColega = ({ idEmpleado, correo, nombre, activo, rol }: UsuarioNube): Colega => ({
  idCuenta: idEmpleado,
  usuario: correo,
  nombre,
  activo,
  dueno: rol === 'DUEÑO',
})

/** Whoever is hired again begins with the rights of his role, and not with all that he was once trusted with. */
async function olvidarPermisos(idEmpleado: string) {
  const permisos = permisosDeEmpleados()
  await permisos.carga
  if (permisos.clavesDe(idEmpleado).length) await permisos.conceder(idEmpleado, [])
}

/** Who works here: employees of the account where there is one, else the sellers of this device. */
export class ControladorUsuarios {
  todos: readonly UsuarioNube[] = []
  cargada = false
  falla: string | undefined
  readonly vendedores = new Vendedores()
  readonly lista: ListaFiltrada<UsuarioNube>
  readonly alCerrar: () => void

  constructor() {
    makeAutoObservable(
      this,
      { todos: observableRef, vendedores: false, lista: false, alCerrar: false },
      { autoBind: true },
    )
    this.lista = new ListaFiltrada<UsuarioNube>({
      fuente: () => this,
      clave: ({ idEmpleado }) => idEmpleado,
      texto: ({ nombre, correo, rol }) => [nombre, correo, rol],
    })
    // The session may come back while the page is open.
    this.alCerrar = when(
      () => this.conCuenta,
      () => void this.cargar(),
    )
  }

  /** The cloud speaks of employees only with whoever runs the business. Others see to the sellers of this till. */
  get conCuenta() {
    const { token, usuarioActual } = buscar('EstadoSesion')
    return Boolean(token) && usuarioActual.rol === 'ADMINISTRADOR'
  }

  /** By this name lists know the way out of a failure. */
  get reintentar() {
    return this.cargar
  }

  async cargar() {
    try {
      const todos = await listarEmpleados()
      runInAction(() => {
        this.todos = todos
        this.cargada = true
        this.falla = undefined
      })
      await obtenerListaUsuarios().anotarCuentas(todos.map(aColega))
      if (todos.length > 1) await buscar('EstadoAcceso').fijar({ tieneUsuarios: true })
    } catch (error) {
      runInAction(() => {
        this.falla = mensajeErrorEmpleados(error)
      })
    }
  }

  /** What is wrong, in words; nothing when it was done. */
  async crear(nuevo: EmpleadoNuevo): Promise<string | undefined> {
    try {
      await crearEmpleado(nuevo)
    } catch (error) {
      // The answer to a first try may have been lost: then he is there, and isn't listed yet.
      void this.cargar()
      return mensajeErrorEmpleados(error)
    }
    await this.cargar()
    const correo = nuevo.correo.trim().toLowerCase()
    mostrarBannerAviso({
      titulo: 'Usuario creado',
      mensaje: nuevo.contrasena.trim()
        ? `Empleado ${nuevo.nombre.trim()} creado con correo ${correo}.`
        : `Invitación enviada a ${correo} para definir su contraseña.`,
      segundos: 6,
    })
  }

  async cambiarPin({ idEmpleado, correo }: UsuarioNube, pin: string): Promise<string | undefined> {
    try {
      await cambiarPinEmpleado(idEmpleado, pin)
      await acceso()
        .desbloquearEmpleado(correo)
        .catch(() => {})
      mostrarBannerAviso({ titulo: 'OK', mensaje: 'PIN actualizado y desbloqueado' })
    } catch (error) {
      return mensajeErrorEmpleados(error)
    }
  }

  async darDeBaja({ idEmpleado, nombre }: UsuarioNube) {
    const si = await confirmar(
      'Dar de baja y liberar correo',
      `¿Dar de baja a "${nombre}"?\n\nPerderá el acceso a tu negocio y su correo quedará libre para que pueda ser invitado en otro negocio.`,
      { confirmar: 'Dar de baja', destructiva: true, icono: 'person_remove_outlined' },
    )
    if (!si) return
    try {
      const libre = await darDeBajaEmpleado(idEmpleado)
      await this.cargar()
      mostrarAviso('Usuario', libre ? 'Dado de baja y correo liberado' : 'Dado de baja de tu negocio')
    } catch (error) {
      return mostrarAviso('Error', mensajeErrorEmpleados(error), { error })
    }
    await olvidarPermisos(idEmpleado).catch(() => {})
    await revisarClavePorBaja(nombre)
  }
}

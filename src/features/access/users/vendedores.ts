/** The sellers of this device: what its owner does with them. */

import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { normalizarUsuario, validarNombreUsuarioLocal, validarPin } from '#data/access/reglasVendedor'
import { mensajeDeError } from '#data/cloud/errores'
import type { PerfilUsuario } from '#data/session/EstadoSesion'
import type { PoliticaAutorizaciones } from '#data/session/PoliticaAutorizaciones'
import {
  activarUsuarioLocal,
  agregarVendedorLocal,
  guardarPinUsuarioLocal,
  guardarPoliticaUsuarioLocal,
  leerUsuariosLocales,
  type UsuarioLocal,
} from '#data/session/UsuariosLocales'
import { tienePermiso } from '#nav/access/permisos'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { ErrorValidacion } from '#platform/ErrorValidacion'
import { buscar } from '#registry'
import { avisoValidacion, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { soporte } from '../pin/soporte'

/** Whoever works here came in with a name and a PIN of this device. */
export const sesionDeVendedor = () => buscar('EstadoSesion').usuarioActual.idUsuario < 0

/** A seller administers nobody, whether he has an account or not. */
export const administraVendedores = () => tienePermiso('acc.usuarios.admin')

const CON_CUENTA = 'Si lo olvidas, entra con tu cuenta y elige otro.'

/**
 * The first way that exists wins: a support key comes before a linked account, and the warning to
 * write the PIN down is left for a device with neither. With both a key and an account, only the
 * support sentence shows.
 */
function recuperacion(): string {
  if (soporte.llave)
    return `Si lo olvidas: en la pantalla de acceso toca «¿Olvidaste tu PIN?», envía el código a ${soporte.aDonde} y soporte te responderá con un código para crear otro.`
  return buscar('EstadoAcceso').cuentaLigada
    ? CON_CUENTA
    : 'Anótalo en un lugar seguro: sin él no se abre este equipo.'
}

/** An employee has a name of his own, and the way back by his account. */
const detallesPinNuevo = ({ rol, email }: PerfilUsuario) =>
  rol === 'ADMINISTRADOR'
    ? [
        'Tu usuario será «administrador» (el dueño de este equipo).',
        'Cada vez que abras la app o cierres sesión te pedirá este PIN, aunque no haya internet.',
        'El botón «Seguir sin cuenta» ya no estará disponible.',
        'Es distinto de la contraseña de tu cuenta. Si tienes cuenta, abre también tus otros equipos.',
        recuperacion(),
      ]
    : [
        `Tu usuario será «${email}».`,
        'Con él y este PIN entras a este equipo, aunque no haya internet.',
        'Es distinto de la contraseña de tu cuenta, y abre también tus otros equipos.',
        CON_CUENTA,
      ]

/**
 * Two things choose the text: whether a PIN is being replaced, and whether the user is the
 * administrator. On a change only the administrator reads the way back again; with a first PIN
 * everybody reads one.
 */
function confirmarPin(yaTienePin: boolean) {
  const { usuarioActual } = buscar('EstadoSesion')
  const delDueno = usuarioActual.rol === 'ADMINISTRADOR'
  const nuevo = delDueno ? 'Guardar PIN del administrador' : 'Guardar tu PIN'
  return confirmar(yaTienePin ? 'Cambiar PIN' : nuevo, 'Esto es lo que pasará a partir de ahora:', {
    icono: 'pin_outlined',
    confirmar: 'Entendido, guardar',
    detalles: yaTienePin
      ? [
          'El nuevo PIN reemplaza al anterior.',
          'Desde ahora usa el nuevo al abrir la app o al cerrar sesión.',
          ...(delDueno ? [recuperacion()] : []),
        ]
      : detallesPinNuevo(usuarioActual),
  })
}

/** From now on this device opens with it. False when the user thought better of it. */
export async function guardarPinAdministrador(
  pin: string,
  actual?: string,
  soloAqui = false,
): Promise<boolean> {
  // What counts is that actual was given, not what it holds: an empty string still asks about a
  // change, and leaving it out asks about a first PIN.
  if (!(await confirmarPin(actual !== undefined))) return false
  // The service answers with something truthy when the PIN was not changed, hence the negation.
  return !(await buscar('ServicioSesion').cambiarPin(pin, actual, { soloAqui }))
}

/**
 * Gets the normalized name, so the owner reads the very one the seller will type.
 */
const confirmarCrearVendedor = (nombre: string) =>
  confirmar(`Crear vendedor «${nombre}»`, 'Esto es lo que pasará a partir de ahora:', {
    icono: 'badge_outlined',
    confirmar: 'Entendido, crear',
    detalles: [
      `Entrará con el usuario «${nombre}» y el PIN que le des.`,
      'Solo verá lo que permite el rol vendedor: no administra usuarios, no cambia el catálogo ni ve costos.',
      'Sus pantallas en segundo plano y su venta en curso son solo suyas; las recupera al volver a entrar.',
      'Los artículos, ventas y clientes son de este equipo y los comparten el dueño y los vendedores.',
      // Through the owner's session his sales reach the account.
      buscar('EstadoAcceso').cuentaLigada
        ? 'Su usuario y su PIN son solo de este equipo. Lo que venda sube a tu cuenta; sin internet, cuando vuelva.'
        : 'Todo se guarda solo en este equipo, no en la nube, y funciona sin internet.',
      'Si olvida su PIN, tú lo cambias en Administración de usuarios (o en Perfil > Usuarios de este equipo).',
      `Para cambiar de usuario: ${teclado.hayTeclado ? 'Ctrl+Shift+L' : '«Salir»'} cierra sesión y guarda lo que estaba haciendo.`,
    ],
  })

/** What is wrong, in words; nothing when it was done. */
type Resultado = Promise<string | undefined>

/**
 * Holds the sellers for the screens and changes them. Each change runs through intentar, which
 * checks the right, does the work, reads the list anew and turns errors into a Resultado:
 * undefined is success, a sentence is a refusal to show, and an empty string is a failure that
 * needs no more words. Callers must compare with undefined, since both of the others mean that it
 * wasn't done.
 */
export class Vendedores {
  lista: readonly UsuarioLocal[] = []
  /** Why they can't be shown. */
  falla: string | undefined

  constructor() {
    // The list is observed by reference: it has to be replaced as a whole, as a change inside it
    // would go unnoticed. Bound methods can be passed as handlers without losing this.
    makeAutoObservable(this, { lista: observableRef }, { autoBind: true })
    // Nobody waits for it, which works because cargar catches its own errors. Until it ends, the
    // list is empty and falla is undefined.
    void this.cargar()
  }

  async cargar() {
    try {
      const lista = await leerUsuariosLocales()
      // After an await the code is no longer inside a MobX action, so the writes need one of their
      // own. Both stand in the same one, so observers don't see the new list beside an old
      // failure.
      runInAction(() => {
        this.lista = lista
        this.falla = undefined
      })
    } catch (error) {
      runInAction(() => {
        // The list read before stays as it was; only the message is added.
        this.falla = mensajeDeError(error)
      })
    }
  }

  /** What keeps a new one from being called so. */
  fallaDeNombre(nombre: string): string | undefined {
    // Compared in the normalized form, the one that crear stores, so another spelling of the same
    // name counts as taken.
    const usuario = normalizarUsuario(nombre)
    if (this.lista.some(v => v.usuario === usuario)) return 'Ese usuario ya existe en este equipo'
    try {
      validarNombreUsuarioLocal(usuario)
    } catch (error) {
      // The validator throws; its message is handed back so that the dialog can show it at the
      // field. A name that passes returns nothing.
      return mensajeDeError(error)
    }
  }

  /**
   * All refusals come before the question, and the question before the first write, so a wrong
   * entry or a no leaves nothing stored.
   */
  crear(nombre: string, pin: string, confirmacion: string): Resultado {
    return this.intentar(async () => {
      if (!buscar('EstadoAcceso').tieneClaveLocal)
        throw new ErrorValidacion(
          'Crea primero el PIN del administrador (dueño) en tu perfil; sin él la app no pediría usuario y PIN al abrir.',
        )
      if (pin !== confirmacion) throw new ErrorValidacion('La confirmación no coincide')
      // The dialog has asked this already; asking again keeps the rule for other callers and for a
      // list that changed meanwhile.
      const falla = this.fallaDeNombre(nombre)
      if (falla) throw new ErrorValidacion(falla)
      const usuario = normalizarUsuario(nombre)
      validarPin(pin)
      // The empty message stands for a no: intentar returns it as an empty string, on which the
      // dialog neither closes nor shows an error.
      if (!(await confirmarCrearVendedor(usuario))) throw new ErrorValidacion('')
      await agregarVendedorLocal(usuario, pin)
      // A seller of this device has no separate name, so his user name serves as both.
      await obtenerListaUsuarios().anotar([{ usuario, nombre: usuario, activo: true }])
      // Comes after the seller is stored, so the state doesn't speak of users when adding him
      // failed.
      await buscar('EstadoAcceso').fijar({ tieneUsuarios: true })
      mostrarBannerAviso({ titulo: 'OK', mensaje: `Vendedor «${usuario}» creado en este equipo` })
    })
  }

  /**
   * The old PIN isn't asked for: the right that intentar checks is enough to replace it.
   */
  cambiarPin({ id }: UsuarioLocal, pin: string, confirmacion: string): Resultado {
    return this.intentar(async () => {
      if (pin !== confirmacion) throw new ErrorValidacion('La confirmación no coincide')
      await guardarPinUsuarioLocal(id, pin)
      mostrarBannerAviso({ titulo: 'OK', mensaje: 'PIN del vendedor actualizado' })
    })
  }

  activar({ id, usuario }: UsuarioLocal, activo: boolean): Resultado {
    return this.avisando(async () => {
      await activarUsuarioLocal(id, activo)
      // The user list is told too, so that it has him in the same state as the local record.
      await obtenerListaUsuarios().anotar([{ usuario, nombre: usuario, activo }])
    })
  }

  guardarPolitica({ id }: UsuarioLocal, politica: PoliticaAutorizaciones): Resultado {
    return this.avisando(async () => {
      await guardarPoliticaUsuarioLocal(id, politica)
      mostrarBannerAviso({ titulo: 'OK', mensaje: 'Autorizaciones del vendedor actualizadas' })
    })
  }

  /** Where no field stands to say it at. */
  private async avisando(accion: () => Promise<void>): Resultado {
    const falla = await this.intentar(accion)
    // An empty string is skipped, because intentar has already shown that error or there was
    // nothing to say. It is still returned, so the caller can tell it from success.
    if (falla) void avisoValidacion(falla)
    return falla
  }

  private async intentar(accion: () => Promise<void>): Resultado {
    // Checked at each call and not when the screen opened, so a session that changed meanwhile is
    // refused before anything runs.
    if (!administraVendedores()) return 'Solo el dueño administra a los vendedores'
    try {
      await accion()
      // Waited for, so whoever closes a dialog on success finds the new list. If only this reading
      // fails, falla says so and the change still counts as done.
      await this.cargar()
      return undefined
    } catch (error) {
      // A validation error is an expected refusal, and its words go back to the field. Anything
      // else is shown here at once, and the empty string keeps the caller from showing it twice.
      if (error instanceof ErrorValidacion) return error.message
      mostrarAviso('Error', mensajeDeError(error), { error })
      return ''
    }
  }
}

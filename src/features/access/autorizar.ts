/** The owner's consent to what a seller may not do alone. */
import { createElement } from 'react'
import {
  type FacultadAutorizacion,
  politicaDesdeClaves,
  politicaDesdeJson,
  type TipoAutorizacionOperacion,
} from '#data/session/PoliticaAutorizaciones'
import { leerUsuariosLocales } from '#data/session/UsuariosLocales'
import { sinConexion } from '#data/sync/MonitorConexion'
import { perfilActual, tienePermiso } from '#nav/access/permisos'
import { buscarOpcional } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'

export type { TipoAutorizacionOperacion }

type ResultadoAutorizacion = 'permitido' | 'bloqueado' | 'cancelado'

interface Facultad {
  titulo: string
  bloqueada: string
}

const FACULTADES: Record<TipoAutorizacionOperacion, Facultad> = {
  precioBajoCatalogo: {
    titulo: 'Autorizar precio bajo lista',
    bloqueada:
      'No tienes facultad para bajar el precio bajo el establecido. Pide al dueño que la active en Perfil → Autorizaciones del vendedor.',
  },
  creditoEspecial: {
    titulo: 'Autorizar crédito especial',
    bloqueada:
      'No tienes facultad para crédito especial. Pide al dueño que la active en Autorizaciones del vendedor.',
  },
  cambioCosto: {
    titulo: 'Autorizar cambio de costo',
    bloqueada:
      'No tienes facultad para cambiar costos o vender bajo costo. Pide al dueño que la active en Autorizaciones del vendedor.',
  },
}

const DialogoCodigoLocal = vistaPerezosa(
  async () => (await import('./DialogoCodigoLocal')).DialogoCodigoLocal,
)

const DialogoCodigoEnviado = vistaPerezosa(
  async () => (await import('./DialogoCodigoEnviado')).DialogoCodigoEnviado,
)

/** Administrators ask nobody. */
export const puedeSinAutorizacion = () => perfilActual().rol === 'ADMINISTRADOR'

export interface SolicitudCodigo {
  titulo: string
  /** What is asked for. */
  lineas: readonly string[]
  mensaje: string
}

/** Of a seller of this device his own, which may have been changed a moment ago; of everybody else by his keys. */
async function facultadActual(tipo: TipoAutorizacionOperacion): Promise<FacultadAutorizacion> {
  const sesion = buscarOpcional('EstadoSesion')
  const { idUsuario = 0 } = sesion?.usuarioActual ?? {}
  if (sesion?.sinCuenta && idUsuario < 0) {
    // What can't be read grants nothing.
    const vendedores = await leerUsuariosLocales().catch(() => [])
    const vendedor = vendedores.find(({ id }) => id === idUsuario)
    return (vendedor?.politica ?? politicaDesdeJson({}))[tipo]
  }
  return politicaDesdeClaves({ has: tienePermiso })[tipo]
}

const entre = (menor: number, mayor: number) =>
  menor + (crypto.getRandomValues(new Uint32Array(1))[0]! % (mayor - menor + 1))

/** Sends a code to whoever the business has named for that; he passes it on. */
async function autorizarPorMensaje(solicitud: SolicitudCodigo): Promise<boolean> {
  const codigo = entre(1000, 9999)
  const dado = await abrirDialogo<boolean>(
    cerrar => createElement(DialogoCodigoEnviado, { ...solicitud, codigo, cerrar }),
    'autorizacion',
  )
  return dado === true
}

/** Shows a code that the owner or manager reads out to whoever types it. */
export async function autorizarConCodigo(solicitud: SolicitudCodigo): Promise<boolean> {
  const codigo = entre(21, 98)
  const dado = await abrirDialogo<boolean>(
    cerrar => createElement(DialogoCodigoLocal, { ...solicitud, codigo, cerrar }),
    'autorizacion',
  )
  return dado === true
}

export async function solicitarAutorizacion(
  lineas: readonly string[],
  tipo: TipoAutorizacionOperacion,
  mensaje = 'Autorización con código local visible en pantalla. El dueño o encargado lo lee y te lo confirma.',
): Promise<ResultadoAutorizacion> {
  if (puedeSinAutorizacion()) return 'permitido'
  const { titulo, bloqueada } = FACULTADES[tipo]
  const { puede, porMensaje } = await facultadActual(tipo)
  if (!puede) {
    await avisoError(bloqueada)
    return 'bloqueado'
  }
  const dado =
    porMensaje && !sinConexion()
      ? await autorizarPorMensaje({ titulo, lineas, mensaje: 'El dueño recibe un código y te lo da.' })
      : await autorizarConCodigo({ titulo, lineas, mensaje })
  return dado ? 'permitido' : 'cancelado'
}

export const estaAutorizado = async (
  lineas: readonly string[],
  tipo: TipoAutorizacionOperacion,
  mensaje?: string,
): Promise<boolean> => (await solicitarAutorizacion(lineas, tipo, mensaje)) === 'permitido'

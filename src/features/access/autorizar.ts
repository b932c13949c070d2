/** The owner's consent to what a seller may not do alone. */
import { createElement } from 'react'
import { perfilActual, tienePermiso } from '#nav/access/permisos'
import { avisoError } from '#ui/dialogos/avisos'
import { abrirDialogo } from '#ui/dialogos/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'

export type TipoAutorizacionOperacion = 'precioBajoCatalogo' | 'creditoEspecial' | 'cambioCosto'
type ResultadoAutorizacion = 'permitido' | 'bloqueado' | 'cancelado'

interface Facultad {
  titulo: string
  clave: string
  bloqueada: string
}

const FACULTADES: Record<TipoAutorizacionOperacion, Facultad> = {
  precioBajoCatalogo: {
    titulo: 'Autorizar precio bajo lista',
    clave: 'acc.ventas.precio_bajo_catalogo',
    bloqueada:
      'No tienes facultad para bajar el precio bajo el establecido. Pide al dueño que la active en Perfil → Autorizaciones del vendedor.',
  },
  creditoEspecial: {
    titulo: 'Autorizar crédito especial',
    clave: 'acc.ventas.credito_especial',
    bloqueada:
      'No tienes facultad para crédito especial. Pide al dueño que la active en Autorizaciones del vendedor.',
  },
  cambioCosto: {
    titulo: 'Autorizar cambio de costo',
    clave: 'acc.inventario.cambio_costo',
    bloqueada:
      'No tienes facultad para cambiar costos o vender bajo costo. Pide al dueño que la active en Autorizaciones del vendedor.',
  },
}

const DialogoCodigoLocal = vistaPerezosa(
  async () => (await import('./DialogoCodigoLocal')).DialogoCodigoLocal,
)

/** Administrators ask nobody. */
export const puedeSinAutorizacion = () => perfilActual().rol === 'ADMINISTRADOR'

export interface SolicitudCodigo {
  titulo: string
  /** What is asked for. */
  lineas: readonly string[]
  mensaje: string
}

/** Shows a code that the owner or manager reads out to whoever types it. */
export async function autorizarConCodigo(solicitud: SolicitudCodigo): Promise<boolean> {
  const codigo = 21 + Math.floor(Math.random() * 78)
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
  const { titulo, clave, bloqueada } = FACULTADES[tipo]
  if (!tienePermiso(clave)) {
    await avisoError(bloqueada)
    return 'bloqueado'
  }
  return (await autorizarConCodigo({ titulo, lineas, mensaje })) ? 'permitido' : 'cancelado'
}

export const estaAutorizado = async (
  lineas: readonly string[],
  tipo: TipoAutorizacionOperacion,
  mensaje?: string,
): Promise<boolean> => (await solicitarAutorizacion(lineas, tipo, mensaje)) === 'permitido'

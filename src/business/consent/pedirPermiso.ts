import { createElement } from 'react'
import { codigoAlAzar } from '#data/access/codigoAlAzar'
import { isoUtc } from '#data/database/tiempo'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { tienePermiso } from '#nav/access/permisos'
import { avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { CodigoEnviado } from './CodigoEnviado'
import {
  FACULTADES,
  facultadActual,
  facultadDeClave,
  puedeSinAutorizacion,
  textoBloqueada,
} from './facultades'
import { type QuienAutoriza, quienesAutorizan } from './quienesAutorizan'

/**
 * How it was given: by the right of whoever did it, by a code that the owner got as a message, by the PIN of somebody who may, or
 * by a code that stood on the till's own screen.
 */
type ViaPermiso = 'derecho' | 'mensaje' | 'pin' | 'pantalla'

const COMO: Readonly<Record<Exclude<ViaPermiso, 'derecho'>, (quien: string) => string>> = {
  mensaje: destino => `código enviado a ${destino}`,
  pin: nombre => `el PIN de ${nombre}`,
  pantalla: () => 'código local en pantalla',
}

class PermisoDado<C extends string> {
  /** Nothing else passes for one. */
  declare protected readonly dado: true
  /** When, in UTC. */
  readonly fecha = isoUtc()
  /** Who wanted to do it. */
  readonly pidio = nombreActual()

  constructor(
    readonly clave: C,
    readonly via: ViaPermiso,
    /** Who agreed: himself by his right, or where the code went. Nobody can be named for one on the screen. */
    readonly autorizo: string,
  ) {}

  /** All of it in words, for a record. */
  get constancia(): string {
    if (this.via === 'derecho') return `Autorizó ${this.autorizo}`
    return `${this.pidio}, autorizado con ${COMO[this.via](this.autorizo)}`
  }
}

/**
 * Proof that somebody who may has agreed to this act. Operations that need a right take one as an argument, and may
 * keep its `constancia` on the record: `pedirPermiso` is the only one who can make it.
 */
export type Permiso<C extends string = string> = PermisoDado<C>

export interface SolicitudPermiso {
  /** What is to be done: "Eliminar clientes". The three faculties of a seller have titles of their own. */
  titulo?: string
  /** To whom or what, for whoever gives out the code. */
  lineas: readonly string[]
  /** Why somebody must agree. */
  mensaje?: string
}

const MENSAJE = 'No tienes permiso para hacerlo solo.'

const DialogoCodigoLocal = vistaPerezosa(
  async () => (await import('./DialogoCodigoLocal')).DialogoCodigoLocal,
)
const DialogoCodigoEnviado = vistaPerezosa(
  async () => (await import('./DialogoCodigoEnviado')).DialogoCodigoEnviado,
)

const DialogoPinAutoriza = vistaPerezosa(
  async () => (await import('./DialogoPinAutoriza')).DialogoPinAutoriza,
)

const nombreActual = () => nombreUsuario() || 'Dueño'

/**
 * The only way to somebody's consent; nothing when it isn't given. Who has the right himself is asked nothing. To lower
 * a price, to give credit and to change a cost the owner has chosen for each seller whether he may ask, and how the
 * code comes. For all else it goes to the owner. Where no message can reach him, or he stands at the till, whoever may
 * do it types his PIN; a code stands on the screen only of a till that nobody opens with one.
 */
export async function pedirPermiso<C extends string>(
  clave: C,
  solicitud: SolicitudPermiso,
): Promise<Permiso<C> | undefined> {
  const tipo = facultadDeClave(clave)
  if (tipo ? puedeSinAutorizacion() : tienePermiso(clave))
    return new PermisoDado(clave, 'derecho', nombreActual())
  const { puede, porMensaje } = tipo ? await facultadActual(tipo) : { puede: true, porMensaje: true }
  const { titulo = tipo ? FACULTADES[tipo].titulo : '', lineas, mensaje = MENSAJE } = solicitud
  if (!puede) {
    // Of twelve lines on a ticket she must find the one, or see that it is the VAT.
    await avisoError([...lineas, '', textoBloqueada(tipo!)].join('\n'))
    return undefined
  }
  const pregunta = { titulo, lineas, mensaje }
  const personas = await quienesAutorizan(clave)
  const codigo = porMensaje ? await CodigoEnviado.preparar() : undefined
  const respuesta = codigo && (await preguntarCodigoEnviado(pregunta, codigo, personas.length > 0))
  if (codigo && respuesta !== 'sinCamino')
    return respuesta ? new PermisoDado(clave, 'mensaje', codigo.destino) : undefined
  // Where nobody else can read it out, a code on the screen is no question.
  if (personas.length) {
    const autorizo = await preguntarPin(pregunta, personas)
    return autorizo ? new PermisoDado(clave, 'pin', autorizo) : undefined
  }
  return (await preguntarCodigoLocal(pregunta, porMensaje))
    ? new PermisoDado(clave, 'pantalla', '')
    : undefined
}

const preguntarCodigoEnviado = (
  solicitud: Required<SolicitudPermiso>,
  codigo: CodigoEnviado,
  conPin: boolean,
) =>
  abrirDialogo<boolean | 'sinCamino'>(
    cerrar => createElement(DialogoCodigoEnviado, { ...solicitud, codigo, conPin, cerrar }),
    'codigo-enviado',
  )

const preguntarPin = (solicitud: Required<SolicitudPermiso>, personas: readonly QuienAutoriza[]) =>
  abrirDialogo<string>(
    cerrar => createElement(DialogoPinAutoriza, { ...solicitud, personas, cerrar }),
    'pin-autoriza',
  )

const preguntarCodigoLocal = (solicitud: Required<SolicitudPermiso>, sinCamino: boolean) => {
  const codigo = codigoAlAzar(21, 98)
  return abrirDialogo<boolean>(
    cerrar => createElement(DialogoCodigoLocal, { ...solicitud, sinCamino, codigo, cerrar }),
    'autorizacion',
  )
}

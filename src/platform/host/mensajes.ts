import { Packr } from 'msgpackr/index-no-eval'
import { ErrorBaseDanada, ErrorBaseNueva, ErrorDisco, ErrorFaltanPasos } from '../BaseSqlite'
import { ErrorLogin } from '../ErrorLogin'
import { ErrorSellado } from '../ErrorSellado'
import { ErrorValidacion } from '../ErrorValidacion'
import { ErrorRed, type FallaHttp } from '../Http'

// Strings travel together, which a page reads several times faster than one by one. What is read keeps nothing of
// the message's memory.
const empaquetador = new Packr({ bundleStrings: true, copyBuffers: true })

export const empaquetar = (valor: unknown): Uint8Array<ArrayBuffer> =>
  new Uint8Array(empaquetador.pack(valor))

export const desempaquetar = (datos: Uint8Array): unknown => empaquetador.unpack(datos)

/** What the other side learns of a failure: its kind and its text, never where it happened. */
export interface ErrorPlano {
  nombre: string
  mensaje: string
  falla?: FallaHttp
  /** Of the login server. */
  login?: Pick<ErrorLogin, 'codigo' | 'correo' | 'datos' | 'estado'>
}

export function aplanarError(error: unknown): ErrorPlano {
  if (!(error instanceof Error)) return { nombre: 'Error', mensaje: String(error) }
  const { name: nombre, message: mensaje } = error
  if (error instanceof ErrorRed) return { nombre, mensaje, falla: error.falla }
  if (!(error instanceof ErrorLogin)) return { nombre, mensaje }
  const { codigo, correo, datos, estado } = error
  return { nombre, mensaje, login: { codigo, correo, datos, estado } }
}

/** Failures that callers tell apart. */
const conocidos: Record<string, new (mensaje: string) => Error> = {
  ErrorBaseNueva,
  ErrorBaseDanada,
  ErrorDisco,
  ErrorFaltanPasos,
  ErrorSellado,
  ErrorValidacion,
}

export function revivirError({ nombre, mensaje, falla, login }: ErrorPlano): Error {
  if (login) return new ErrorLogin(login.codigo, mensaje, login.correo, login.datos, login.estado)
  if (falla) return new ErrorRed(falla, mensaje)
  const error = new (conocidos[nombre] ?? Error)(mensaje)
  error.name = nombre
  return error
}

/** A call or an answer, as `birpc` makes them. */
export interface Mensaje {
  t: 'q' | 's'
  e?: unknown
}

export const empaquetarMensaje = (mensaje: Mensaje) =>
  empaquetar(mensaje.e === undefined ? mensaje : { ...mensaje, e: aplanarError(mensaje.e) })

export const revivirMensaje = (mensaje: Mensaje): Mensaje =>
  mensaje.e === undefined ? mensaje : { ...mensaje, e: revivirError(mensaje.e as ErrorPlano) }

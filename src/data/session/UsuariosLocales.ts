import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { leerJson, leerObjetos } from '#data/database/valores'
import { borrarSeguro, guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { esPin, hashPin, verificarHashPin } from '#data/secure/pin'
import { crearTurno } from '#platform/crearTurno'
import { buscar, buscarOpcional } from '#registry'
import { type PoliticaAutorizaciones, politicaAJson, politicaDesdeJson } from './PoliticaAutorizaciones'

const CLAVE = 'usuarios_locales_v1'

/** A seller who opens this device with a name and a PIN, without an account. */
export interface UsuarioLocal {
  /** Negative, so that it is never an account's. */
  readonly id: number
  readonly usuario: string
  readonly rol: string
  readonly activo: boolean
  readonly politica: PoliticaAutorizaciones
}

/** In words for the user: nothing was changed. */
export class ErrorValidacion extends Error {
  override name = 'ErrorValidacion'
}

export const normalizarUsuario = (texto: string) => texto.trim().toLowerCase()

export const ADMINISTRADOR = 'administrador'

export function validarNombreUsuarioLocal(nombre: string) {
  if (nombre.length < 3 || nombre.length > 30)
    throw new ErrorValidacion('El usuario debe tener entre 3 y 30 caracteres')
  if (!/^[a-z0-9._-]+$/.test(nombre))
    throw new ErrorValidacion(
      'El usuario solo puede llevar letras sin acento, números, punto, guion y guion bajo',
    )
  if (nombre === ADMINISTRADOR) throw new ErrorValidacion('Ese usuario está reservado para el dueño')
}

export function validarPin(pin: string) {
  if (!esPin(pin)) throw new ErrorValidacion('El PIN debe tener de 4 a 6 dígitos')
}

type Ficha = Record<string, unknown>

const leerFicha = (ficha: Ficha): UsuarioLocal => ({
  id: Number(ficha.id),
  usuario: String(ficha.usuario),
  rol: String(ficha.rol ?? 'VENDEDOR'),
  activo: ficha.activo === true,
  politica: politicaDesdeJson(ficha),
})

const enTurno = crearTurno()

/** Fails where they can't be opened: taken for nobody, they would be written over. */
async function leerFichas(): Promise<Ficha[]> {
  const fichas = leerObjetos(leerJson(await leerSeguro(CLAVE)))
  return fichas.filter(f => Number.isInteger(f.id) && typeof f.usuario === 'string')
}

export const leerUsuariosLocales = async (): Promise<UsuarioLocal[]> => (await leerFichas()).map(leerFicha)

/** The business that they worked for has left this device. Nobody noted whose the oldest are. */
export const olvidarUsuariosDe = (negocio: string): Promise<void> =>
  enTurno(async () => {
    const quedan = (await leerFichas()).filter(
      ficha => typeof ficha.negocio === 'string' && !mismaClaveEmpresa(ficha.negocio, negocio),
    )
    await (quedan.length ? guardarSeguro(CLAVE, JSON.stringify(quedan)) : borrarSeguro(CLAVE))
    await buscar('EstadoAcceso').fijar({ tieneUsuarios: quedan.length > 0 })
  })

/** The storing step: name and PIN follow the rules, and nobody has that name yet. */
export const agregarVendedorLocal = (nombre: string, pin: string): Promise<UsuarioLocal> =>
  enTurno(async () => {
    const usuario = normalizarUsuario(nombre)
    validarNombreUsuarioLocal(usuario)
    validarPin(pin)
    const fichas = await leerFichas()
    if (fichas.some(f => f.usuario === usuario))
      throw new ErrorValidacion('Ese usuario ya existe en este equipo')
    const ficha = {
      id: Math.min(0, ...fichas.map(f => Number(f.id))) - 1,
      usuario,
      rol: 'VENDEDOR',
      activo: true,
      hash: await hashPin(pin),
      es_pin: true,
      negocio: buscarOpcional('BaseLocal')?.claveEmpresa ?? '',
      ...politicaAJson(politicaDesdeJson({})),
    }
    await guardarSeguro(CLAVE, JSON.stringify([...fichas, ficha]))
    return leerFicha(ficha)
  })

const cambiarFicha = (id: number, cambios: Ficha) =>
  enTurno(async () => {
    const fichas = await leerFichas()
    if (!fichas.some(f => f.id === id)) throw new ErrorValidacion('Usuario no encontrado')
    await guardarSeguro(CLAVE, JSON.stringify(fichas.map(f => (f.id === id ? { ...f, ...cambios } : f))))
  })

export async function guardarPinUsuarioLocal(id: number, pin: string) {
  validarPin(pin)
  await cambiarFicha(id, { hash: await hashPin(pin), es_pin: true })
}

export const activarUsuarioLocal = (id: number, activo: boolean) => cambiarFicha(id, { activo })

export const guardarPoliticaUsuarioLocal = (id: number, politica: PoliticaAutorizaciones) =>
  cambiarFicha(id, politicaAJson(politica))

/** Whoever that name and PIN belong to, if he may still come in. An unknown name takes as long as a wrong PIN. */
export async function verificarUsuarioLocal(nombre: string, pin: string): Promise<UsuarioLocal | undefined> {
  const ficha = (await leerFichas()).find(f => f.usuario === normalizarUsuario(nombre))
  const coincide = await verificarHashPin(pin, ficha && String(ficha.hash ?? ''))
  return coincide && ficha?.activo === true ? leerFicha(ficha) : undefined
}

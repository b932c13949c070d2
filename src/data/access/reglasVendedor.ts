/*
 * Brings user names into one spelling, and refuses names and PINs that break the rules by throwing
 * an ErrorValidacion with a text for the user.
 */
import { esPin } from '#data/secure/pin'
import { ErrorValidacion } from '#platform/ErrorValidacion'

export const normalizarUsuario = (texto: string) => texto.trim().toLowerCase()

/** By this name whoever runs the shop opens it. */
export const ADMINISTRADOR = 'administrador'

/**
 * Expects what normalizarUsuario returns: nothing is trimmed or lowered here, so 'Ana' fails at
 * the pattern.
 */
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

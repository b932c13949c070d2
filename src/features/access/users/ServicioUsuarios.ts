/*
 * Asks the cloud about employees who have accounts: it lists them, creates one, changes a PIN,
 * dismisses one, and words the failures. Requests go through pedirConSesion, and what the list
 * answers is read into UsuarioNube, so callers don't handle raw data. Errors pass through these
 * functions; whoever catches one can hand it to mensajeErrorEmpleados.
 */
import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { normalizarRol } from '#data/session/jwt'
import { pedirConSesion } from '#data/session/pedirConSesion'
import { ErrorLogin } from '#platform/ErrorLogin'
import { ErrorRed } from '#platform/Http'

/** Somebody who works in the business with an account of his own. */
export interface UsuarioNube {
  readonly idEmpleado: string
  readonly nombre: string
  readonly correo: string
  readonly rol: 'DUEÑO' | 'ENCARGADO' | 'CAJERO'
  /** This program's own name of the role. */
  readonly rolAcceso: string
  readonly activo: boolean
}

export interface EmpleadoNuevo {
  nombre: string
  correo: string
  rol: 'CAJERO' | 'ENCARGADO'
  pin: string
  /** Empty: he gets an invitation and chooses his own. */
  contrasena: string
}

/**
 * The role is compared in lower case, so «Dueno» gives DUEÑO; whatever is neither dueno nor
 * encargado, an empty one included, becomes CAJERO. Somebody without a state counts as active, and
 * somebody without a name goes by his address, then by his id.
 */
function leerUsuarioNube(valor: unknown): UsuarioNube {
  const datos = leerObjeto(valor)
  const texto = (clave: string) => leerTexto(datos[clave]).trim()
  const rol = texto('rol').toLowerCase()
  return {
    idEmpleado: texto('id_usuario'),
    nombre: texto('nombre') || texto('correo') || texto('id_usuario'),
    correo: texto('correo'),
    rol: rol === 'dueno' ? 'DUEÑO' : rol === 'encargado' ? 'ENCARGADO' : 'CAJERO',
    rolAcceso: normalizarRol(rol),
    activo: (texto('estado') || 'activo').toLowerCase() === 'activo',
  }
}

export async function listarEmpleados(): Promise<UsuarioNube[]> {
  const { empleados } = await pedirConSesion('GET', '/v1/empleados')
  // Who isn't in it counts as gone, on every till: what somebody else answers in the cloud's place has no list at all.
  if (!Array.isArray(empleados)) throw new ErrorRed('sin-red', 'Respuesta ilegible')
  return leerObjetos(empleados).map(leerUsuarioNube)
}

/**
 * A blank password spreads to nothing, so the key contrasena is absent from the body instead of
 * empty.
 */
export const crearEmpleado = ({ nombre, correo, rol, pin, contrasena }: EmpleadoNuevo) =>
  pedirConSesion('POST', '/v1/empleados', {
    nombre: nombre.trim(),
    correo: correo.trim().toLowerCase(),
    rol: rol === 'ENCARGADO' ? 'encargado' : 'cajero',
    pin: pin.trim(),
    ...(contrasena.trim() && { contrasena: contrasena.trim() }),
  })

/**
 * The id is encoded so that a slash in it can't turn the request to another path.
 */
export const cambiarPinEmpleado = (idEmpleado: string, pin: string) =>
  pedirConSesion('PUT', `/v1/empleados/${encodeURIComponent(idEmpleado)}/pin`, { pin })

/** Whether his address is free for another business. */
export async function darDeBajaEmpleado(idEmpleado: string): Promise<boolean> {
  const { resultado } = await pedirConSesion('DELETE', `/v1/empleados/${encodeURIComponent(idEmpleado)}`)
  // Whatever else is answered, a missing result too, reads as false.
  return resultado === 'correo_liberado'
}

const TEXTOS: Record<string, string> = {
  datos_invalidos: 'Revisa los datos capturados.',
  correo_ya_empleado:
    'Ese correo ya pertenece a un empleado activo en otro negocio. Debe ser dado de baja primero para liberarlo.',
  correo_es_dueno: 'Ese correo pertenece al dueño de un negocio y no puede agregarse como empleado.',
  ya_miembro: 'Ese correo ya forma parte de tu negocio.',
  correo_invalido: 'El correo no tiene un formato válido.',
  correo_temporal_no_permitido: 'No se permiten correos temporales.',
  sin_permiso: 'Solo el dueño o encargado puede administrar usuarios.',
  no_encontrado: 'El usuario ya no está activo en este negocio.',
}

/**
 * Order matters: what isn't an ErrorLogin reads as a lack of connection, and a named field goes
 * before the table, which has datos_invalidos too. With campo «pin» that code gives «Dato
 * inválido: pin.», without it the general sentence. A code outside the table, such as http_502,
 * ends at the last line.
 */
export function mensajeErrorEmpleados(error: unknown): string {
  if (!(error instanceof ErrorLogin)) return 'Sin conexión. Revisa internet e intenta de nuevo.'
  const { codigo, datos } = error
  const campo = leerTexto(datos.campo).trim()
  if (codigo === 'datos_invalidos' && campo) return `Dato inválido: ${campo}.`
  if (codigo === 'sin_sesion') return 'Sesión requerida para administrar usuarios.'
  return TEXTOS[codigo] ?? 'No se pudo completar la operación. Inténtalo más tarde.'
}

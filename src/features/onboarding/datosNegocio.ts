import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import { nombreDelNegocio } from '#data/settings/nombreDelNegocio'
import {
  anotarDueno,
  leerDueno,
  normalizarCorreo,
  normalizarTelefono10,
} from '#features/notifications/puertas'
import { buscar } from '#registry'

/** What the wizard asks about the business, as it is typed. */
export interface DatosNegocio {
  nombre: string
  direccion: string
  telefono: string
  /** The owner's, for notices. */
  telefonoDueno: string
  correoDueno: string
}

export interface ErrorDatosNegocio {
  campo: keyof DatosNegocio
  mensaje: string
}

const cabe = (texto: string, maximo: number) => texto.trim().length > 0 && texto.trim().length <= maximo

/** The first thing that is wrong. */
export function revisarDatosNegocio(datos: DatosNegocio): ErrorDatosNegocio | undefined {
  const revisiones: [bien: unknown, campo: keyof DatosNegocio, mensaje: string][] = [
    [cabe(datos.nombre, 80), 'nombre', 'Escribe el nombre comercial de tu negocio.'],
    [cabe(datos.direccion, 200), 'direccion', 'Escribe la dirección del negocio.'],
    [normalizarTelefono10(datos.telefono), 'telefono', 'El teléfono de la empresa debe tener 10 dígitos.'],
    [
      normalizarTelefono10(datos.telefonoDueno),
      'telefonoDueno',
      'El teléfono del dueño debe tener 10 dígitos.',
    ],
    [normalizarCorreo(datos.correoDueno), 'correoDueno', 'Escribe un correo válido del dueño para avisos.'],
  ]
  const falla = revisiones.find(([bien]) => !bien)
  return falla && { campo: falla[1], mensaje: falla[2] }
}

const sinEjemplo = (nombre: string) => (nombre.trim() === NOMBRE_NEGOCIO ? '' : nombre.trim())

/** What this device knows already. */
export function leerDatosNegocio(): DatosNegocio {
  const { empresaDireccion, empresaTelefono } = buscar('PreferenciasApp')
  const dueno = leerDueno()
  return {
    nombre: sinEjemplo(nombreDelNegocio()),
    direccion: empresaDireccion,
    telefono: empresaTelefono,
    telefonoDueno: dueno.telefono,
    correoDueno: dueno.correo,
  }
}

/**
 * Keeps what is sound of them; what isn't leaves the former value in place. The owner's address is for notices: customers read the one
 * that the company has under its own data.
 */
export async function guardarDatosNegocio(datos: DatosNegocio): Promise<void> {
  const nombre = datos.nombre.trim()
  const telefono = normalizarTelefono10(datos.telefono)
  await anotarDueno({ telefono: datos.telefonoDueno, correo: datos.correoDueno })
  if (!nombre) return
  // What writes records needn't be there when the first day begins.
  const { guardarEmpresaEnEquipo } = await import('#data/settings/guardarEmpresaEnEquipo')
  await guardarEmpresaEnEquipo({
    nombreEmpresa: nombre,
    direccionEmpresa: datos.direccion.trim() || undefined,
    telefonoEmpresa: telefono,
  })
}

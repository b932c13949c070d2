import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'

/** Under it lie the half-filled forms of all who work on this device. */
export const FORMULARIOS = 'app.formulario.'
const prefijo = () => `${FORMULARIOS}${claveUsuarioEmpresa()}.`

/** Where the form at that address keeps what was typed and not saved. */
export const claveBorrador = (direccion: string) => `${prefijo()}${direccion}`

/** The addresses of this user's half-filled forms. */
export const formulariosGuardados = (): string[] =>
  plataforma()
    .preferencias.claves(prefijo())
    .map(clave => clave.slice(prefijo().length))

/** What it was about is gone. */
export function olvidarFormulario(direccion: string): void {
  if (plataforma().preferencias.leer(claveBorrador(direccion)) === undefined) return
  void plataforma().preferencias.quitar(claveBorrador(direccion))
  buscarOpcional('ServicioPendientes')?.terminarFormulario(direccion)
}

export const NOMBRE = '#nombre'

/** What the draft's form was about. */
export const nombreDeBorrador = (texto: unknown): string => leerTexto(leerObjeto(leerJson(texto))[NOMBRE])

import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'

const prefijo = () => `app.formulario.${claveUsuarioEmpresa()}.`

/** Where the form at that address keeps what was typed and not saved. */
export const claveBorrador = (direccion: string) => `${prefijo()}${direccion}`

/** The addresses of this user's half-filled forms. */
export const formulariosGuardados = (): string[] =>
  plataforma()
    .preferencias.claves(prefijo())
    .map(clave => clave.slice(prefijo().length))

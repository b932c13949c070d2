import { CLAVE_SIN_CUENTA } from '#data/database/archivosBase'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'

function claveDe(idUsuario: number): string {
  const negocio = buscarOpcional('BaseLocal')?.claveEmpresa ?? CLAVE_SIN_CUENTA
  const clave = `${idUsuario}.0`
  return negocio === CLAVE_SIN_CUENTA ? clave : `${clave}.${negocio}`
}

/**
 * Tail of the keys under which drafts and lists of one user in one business are kept: "3.12". Sellers of this device
 * have numbers of their own, so nobody sees another one's half-done work.
 */
export const claveUsuarioEmpresa = (): string =>
  claveDe(buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario ?? 0)

/** "app.tareas_pendientes.0.0", "app.formulario.0.0./agregar-cliente" */
const SIN_CUENTA = /^(app\.[a-z_.]+\.)0\.0(?=$|\.\/)/

/** What the owner had begun before he made his account is his. To be called with its business open, before he is in. */
export async function heredarLoEmpezado(idUsuario: number): Promise<void> {
  const { preferencias } = plataforma()
  const suya = (clave: string) => clave.replace(SIN_CUENTA, `$1${claveDe(idUsuario)}`)
  const claves = preferencias.claves('app.').filter(clave => suya(clave) !== clave)
  for (const clave of claves) {
    const valor = preferencias.leer(clave)!
    // The list of what waits names some drafts by their keys.
    const nuevo =
      typeof valor === 'string'
        ? claves.reduce((texto, otra) => texto.replaceAll(`"${otra}"`, `"${suya(otra)}"`), valor)
        : valor
    await preferencias.guardar(suya(clave), nuevo)
    await preferencias.quitar(clave)
  }
}

import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { reducirImagen } from '#ui/images/reducirImagen'
import { puedeEditarEmpresa } from './formularioEmpresa'

/** As large as it is ever shown or printed. */
const LADO_LOGO = 600
const TIPOS_LOGO = ['image/png', 'image/jpeg', 'image/webp']

/** Lets the user pick a logo, kept on this device at once, whatever else is being typed. */
export async function cargarLogo(): Promise<void> {
  if (!puedeEditarEmpresa())
    return mostrarAviso('Sin permiso', 'Solo administradores y vendedores pueden modificar el logotipo')
  const [elegido] = await plataforma().sistema.elegirArchivos({ tipos: TIPOS_LOGO })
  if (!elegido) return
  const logo = await reducirImagen(elegido.bytes, LADO_LOGO, 'image/png')
  if (!logo) return avisoError('No se pudo leer la imagen. Si pesa más de 1 MB, elige otra.')
  const preferencias = buscar('PreferenciasApp')
  await buscar('MediaLocalStore').guardarMedioLocal('logo', 'negocio', 'png', logo)
  if (!/^https?:/i.test(preferencias.empresaLogoUrl))
    await preferencias.cambiar({ empresaLogoUrl: 'local:logo' })
  const subira = buscar('EstadoSesion').token ? ' Con internet también queda en la nube.' : ''
  mostrarAviso('Logo', `Logotipo guardado en este equipo.${subira}`)
  void buscarOpcional('SincronizadorMedia')?.subir()
}

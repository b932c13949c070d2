/*
 * Keeps an editable copy of the company texts and writes it to this device on request. The
 * constructor fills the copy from the preferences, cambiar alters one text at a time, and guardar
 * checks, trims and stores them all together. The logo takes a path of its own: it is picked,
 * reduced and stored in one go, without touching the texts. Both ways of writing ask for the same
 * permission first.
 */
import { makeAutoObservable, runInAction } from 'mobx'
import { ajusteDeEmpresa, type TextosEmpresa } from '#data/settings/Empresa'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { normalizarTelefono10 } from '#features/notifications/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogos/avisos'
import { reducirImagen } from '#ui/imagenes/reducirImagen'

declare module '#registry' {
  interface Servicios {
    ControladorDatosEmpresa: ControladorDatosEmpresa
  }
}

export type CampoEmpresa = Exclude<keyof TextosEmpresa, 'logoUrl'>
type Textos = Record<CampoEmpresa, string>

/** As large as it is ever shown or printed. */
const LADO_LOGO = 600
const TIPOS_LOGO = ['image/png', 'image/jpeg', 'image/webp']

/** The name, address and accounts that stand on tickets and quotes, as they are typed, and the logo. */
export class ControladorDatosEmpresa {
  textos: Textos
  error: { campo: CampoEmpresa; mensaje: string } | undefined

  constructor() {
    // Each remaining entry pairs a field with the name of its preference, by which the value is
    // looked up below. Taking logoUrl out here keeps it from being trimmed and saved as a text.
    const { logoUrl, ...campos } = ajusteDeEmpresa
    const preferencias = buscar('PreferenciasApp')
    const leidos = Object.entries(campos).map(([campo, ajuste]) => [campo, preferencias[ajuste]])
    this.textos = Object.fromEntries(leidos)
    // Comes after textos is filled, since MobX only makes observable what the object already has
    // at this call. With autoBind the methods can be handed over as plain callbacks.
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get puedeEditar(): boolean {
    return tienePermiso('pag.empresa.datos')
  }

  cambiar(campo: CampoEmpresa, texto: string) {
    this.textos[campo] = texto
    // Typing in another field leaves the message standing, because what it complains of is still
    // there.
    if (this.error?.campo === campo) this.error = undefined
  }

  private revisar(): ControladorDatosEmpresa['error'] {
    const { nombreEmpresa, telefonoEmpresa } = this.textos
    if (!nombreEmpresa.trim())
      return { campo: 'nombreEmpresa', mensaje: 'El nombre de empresa es obligatorio' }
    // A phone without a single digit passes and is stored as empty, while nine digits such as
    // 331234567 are refused.
    if (/\d/.test(telefonoEmpresa) && !normalizarTelefono10(telefonoEmpresa))
      return { campo: 'telefonoEmpresa', mensaje: 'El teléfono debe estar vacío o tener 10 dígitos' }
  }

  async guardar(): Promise<void> {
    if (!this.puedeEditar)
      return mostrarAviso('Sin permiso', 'Solo administradores pueden modificar los datos de empresa')
    this.error = this.revisar()
    if (this.error) return
    const recortados = Object.entries(this.textos).map(([campo, texto]) => [campo, texto.trim()])
    const datos: Textos = Object.fromEntries(recortados)
    datos.telefonoEmpresa = normalizarTelefono10(datos.telefonoEmpresa) ?? ''
    try {
      await guardarEmpresaEnEquipo(datos)
      // What follows an await no longer runs inside the action, so the new texts need one of their
      // own. The form then shows what was stored, trimmed.
      runInAction(() => {
        this.textos = datos
      })
      mostrarAviso('Datos empresa', 'Datos guardados correctamente')
    } catch (error) {
      await avisoError('No se pudieron guardar los datos. Siguen en el formulario.', { error })
    }
  }

  /** Kept on this device at once, whatever else is being typed. */
  async cargarLogo(): Promise<void> {
    if (!this.puedeEditar)
      return mostrarAviso('Sin permiso', 'Solo administradores y vendedores pueden modificar el logotipo')
    const [elegido] = await plataforma().sistema.elegirArchivos({ tipos: TIPOS_LOGO })
    if (!elegido) return
    const logo = await reducirImagen(elegido.bytes, LADO_LOGO, 'image/png')
    if (!logo) return avisoError('No se pudo leer la imagen. Si pesa más de 1 MB, elige otra.')
    const preferencias = buscar('PreferenciasApp')
    await buscar('MediaLocalStore').guardarMedioLocal('logo', 'negocio', 'png', logo)
    // A web address stays in place; anything else, empty included, gives way to the local mark.
    // The picture is stored before this, so the mark doesn't come ahead of it.
    if (!/^https?:/i.test(preferencias.empresaLogoUrl))
      await preferencias.cambiar({ empresaLogoUrl: 'local:logo' })
    mostrarAviso('Logo', 'Logotipo guardado en este equipo.')
  }
}

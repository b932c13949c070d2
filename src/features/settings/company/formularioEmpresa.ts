import { empresaDeAjustes, type TextosEmpresa } from '#data/settings/Empresa'
import { guardarEmpresaEnEquipo } from '#data/settings/guardarEmpresaEnEquipo'
import { normalizarTelefono10 } from '#features/notifications/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { buscar, buscarOpcional } from '#registry'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { avisarSiSoloAqui } from '../avisarSiSoloAqui'

type DatosFormularioEmpresa = Omit<TextosEmpresa, 'logoUrl'>
export type FormularioEmpresa = Formulario<DatosFormularioEmpresa, DatosFormularioEmpresa>

/** As this device has them. */
function empresaDeAqui(): DatosFormularioEmpresa {
  const { logoUrl, ...campos } = empresaDeAjustes(buscar('PreferenciasApp'))
  return campos
}

export const puedeEditarEmpresa = () => tienePermiso('pag.empresa.datos')

function revisar({
  nombreEmpresa,
  telefonoEmpresa,
}: DatosFormularioEmpresa): Falla<DatosFormularioEmpresa> | undefined {
  if (!nombreEmpresa.trim()) return { campo: 'nombreEmpresa', mensaje: 'El nombre de empresa es obligatorio' }
  if (/\d/.test(telefonoEmpresa) && !normalizarTelefono10(telefonoEmpresa))
    return { campo: 'telefonoEmpresa', mensaje: 'El teléfono debe estar vacío o tener 10 dígitos' }
}

/** Another device may have told something else since the form was opened: only what was typed here takes its place. */
async function guardar(escritos: Partial<DatosFormularioEmpresa>): Promise<DatosFormularioEmpresa> {
  const textos = { ...empresaDeAqui(), ...escritos }
  const recortados = Object.entries(textos).map(([campo, texto]) => [campo, texto.trim()])
  const datos: DatosFormularioEmpresa = {
    ...Object.fromEntries(recortados),
    telefonoEmpresa: normalizarTelefono10(textos.telefonoEmpresa) ?? '',
  }
  await guardarEmpresaEnEquipo(datos)
  avisarSiSoloAqui()
  buscarOpcional('ControladorRecorridos')?.notificar('datos_empresa_guardados')
  return datos
}

/** The name, address and accounts that stand on tickets and quotes, as they are typed. */
export function nuevoFormularioEmpresa(): FormularioEmpresa {
  const de: FormularioEmpresa = new Formulario(empresaDeAqui(), {
    revisar,
    guardar: () => guardar(de.cambios),
    alFallar: 'No se pudieron guardar los datos. Siguen en el formulario.',
    puedeEditar: puedeEditarEmpresa,
  })
  return de
}

/** On a new device they may arrive while the form is open already: they show wherever nobody has typed. */
export const seguirEmpresa = (de: FormularioEmpresa): (() => void) => de.seguir(empresaDeAqui)

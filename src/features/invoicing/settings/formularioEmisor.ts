/*
 * Holds the issuer's tax data and certificate in a form, checks them and sends them to the cloud.
 * The registered `EmisorFacturas` is the shared state: its `configuracion` gives the first values,
 * `completarEmisor` refreshes it and fills the form, and `enviar` refuses to save while it is
 * missing. A certificate goes out before the settings, and a last reading brings back what the
 * cloud made of them. After that the caller is expected to drop the secrets with `olvidarSecretos`
 * and can wait with `esperarActivacion`.
 */
import { datosEmpresaDocumento } from '#business/paper/base'
import { llevaRegimenSocietario } from '#business/sat/regimenSocietario'
import { ErrorApi } from '#data/cloud/errores'
import { esAdministrador } from '#nav/access/permisos'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { ApiFacturacion, type DatosFiscalesEmisor } from '../ApiFacturacion'
import type { ConfiguracionFacturacion } from '../ConfiguracionFacturacion'
import { mensajeFalla } from '../mensajeErrorFacturacion'

export interface DatosEmisor extends DatosFiscalesEmisor {
  /**
   * Travels apart from the tax data: `enviar` splits it off and passes it to `configurar` on its
   * own.
   */
  readonly serie: string
  readonly cer?: ArchivoElegido
  readonly key?: ArchivoElegido
  readonly contrasena: string
}

/** Only until they are sent: nothing of them stays on this device. */
const SIN_SECRETOS = { cer: undefined, key: undefined, contrasena: '' } as const

/**
 * One of the three is enough to mean that a certificate is to be sent. With only a password typed,
 * `revisar` goes on to the files and answers "Elige también el archivo .cer".
 */
const conSecretos = ({ cer, key, contrasena }: DatosEmisor) => Boolean(cer || key || contrasena)

/** What a certificate or key of the tax authority can be. */
const TAMANO = { minimo: 73, maximo: 15_000 }

/**
 * Gives the first thing wrong with a file, or undefined. The field's name doubles as the ending,
 * so `cer` wants ".cer", in upper or lower case.
 */
function revisarArchivo(campo: 'cer' | 'key', archivo: ArchivoElegido | undefined) {
  const falla = (mensaje: string): Falla<DatosEmisor> => ({ campo, mensaje })
  if (!archivo) return falla(`Elige también el archivo .${campo}`)
  if (!archivo.nombre.toLowerCase().endsWith(`.${campo}`)) return falla(`Elige un archivo .${campo}`)
  const { length } = archivo.bytes
  // Both limits are allowed themselves: 73 and 15,000 bytes pass, 72 and 15,001 don't.
  return length < TAMANO.minimo || length > TAMANO.maximo
    ? falla(`${archivo.nombre} no tiene el tamaño de un archivo del SAT (${length} bytes)`)
    : undefined
}

/**
 * Covers what the field options can't express: rules across fields, the regime and the files. It
 * stops at the first failure, so the order here decides which field the user is sent to.
 */
function revisar(datos: DatosEmisor): Falla<DatosEmisor> | undefined {
  if (llevaRegimenSocietario(datos.razonSocial, datos.rfc))
    return { campo: 'razonSocial', mensaje: 'Quita "S.A. de C.V.": va como en tu constancia del SAT' }
  if (!datos.regimenFiscal)
    return { campo: 'regimenFiscal', mensaje: 'Selecciona el régimen fiscal del emisor' }
  // The field's own options only cap the length at five, so "7200" is caught here.
  if (!/^\d{5}$/.test(datos.codigoPostal))
    return { campo: 'codigoPostal', mensaje: 'Escribe el código postal del domicilio fiscal (5 dígitos)' }
  // Without any secret this is a change of the settings alone, and the certificate in the cloud
  // isn't touched.
  if (!conSecretos(datos)) return undefined
  const falla = revisarArchivo('cer', datos.cer) ?? revisarArchivo('key', datos.key)
  if (falla) return falla
  return datos.contrasena
    ? undefined
    : { campo: 'contrasena', mensaje: 'Escribe la contraseña de la llave privada' }
}

/**
 * An empty RFC falls back to the printed one as well, hence `||`; the other fields have no such
 * substitute and just become empty text.
 */
const leidos = (leida?: ConfiguracionFacturacion): DatosEmisor => ({
  // Until the cloud knows one, it is what the shop prints on its papers.
  rfc: leida?.rfc || datosEmpresaDocumento().rfc,
  razonSocial: leida?.razonSocial ?? '',
  regimenFiscal: leida?.regimenFiscal ?? '',
  codigoPostal: leida?.codigoPostal ?? '',
  serie: leida?.serie ?? '',
  ...SIN_SECRETOS,
})

/** What the cloud said of it; nothing where it refused, or can't be asked. */
async function enviar(
  { serie, cer, key, contrasena, ...fiscales }: DatosEmisor,
  marcar: FormularioEmisor['marcar'],
): Promise<{ conCsd: boolean } | undefined> {
  // Without knowing what stands there, the series would be overwritten.
  if (!buscar('EmisorFacturas').configuracion) {
    await avisoError('Para guardar estos datos se necesita internet. Siguen en el formulario.')
    return undefined
  }
  // Checked here and not in `revisar`, because by now the cloud's answer is known: an empty series
  // means that the cloud has none or that the user cleared it.
  if (!serie) {
    marcar({ campo: 'serie', mensaje: 'Escribe la serie, como A' })
    return undefined
  }
  try {
    // `revisar` has already insisted on both files and the password where one of them was given,
    // so without both there is no secret at all.
    const conCsd = cer !== undefined && key !== undefined
    // Goes first, because a refusal throws and leaves the series and tax data in the cloud
    // unchanged.
    if (conCsd) await ApiFacturacion.enviarCsd(fiscales, { cer: cer.bytes, key: key.bytes, contrasena })
    await ApiFacturacion.configurar(serie, fiscales)
    // Refreshes the shared `configuracion`, so the screens show what was stored: a series typed as
    // "b" is known as "B" afterwards.
    await buscar('EmisorFacturas').leer()
    return { conCsd }
  } catch (error) {
    // Only a wrong password can be pinned to a field; other errors get a dialog. Either way the
    // result is undefined, which means not saved, and `alGuardar` has no `conCsd` to go on.
    if (error instanceof ErrorApi && error.codigo === 'csd_password_invalid')
      marcar({ campo: 'contrasena', mensaje: 'No es la contraseña de esa llave' })
    else await avisoError(mensajeFalla(error), { titulo: 'Facturación', error })
    return undefined
  }
}

export type FormularioEmisor = Formulario<DatosEmisor, { conCsd: boolean }>

/** Who issues the shop's invoices, and the certificate that signs them. */
export function nuevoFormularioEmisor(): FormularioEmisor {
  // The type has to be written out, because the callbacks below refer to `formulario` inside its
  // own initializer. They may do so since they run only after it is assigned.
  const formulario: FormularioEmisor = new Formulario(leidos(buscar('EmisorFacturas').configuracion), {
    campos: {
      rfc: {
        etiqueta: 'RFC emisor',
        pista: 'XAXX010101000',
        tipo: 'rfc',
        obligatorio: 'Escribe el RFC emisor (12 o 13 caracteres)',
        invalido: 'El RFC emisor no tiene un formato válido del SAT',
      },
      razonSocial: {
        etiqueta: 'Razón social',
        pista: 'MI TIENDA',
        mayusculas: 'todas',
        maximo: 300,
        obligatorio: 'Escribe la razón social del emisor',
      },
      codigoPostal: {
        etiqueta: 'Código postal fiscal',
        pista: '72000',
        tipo: 'cifras',
        maximo: 5,
        obligatorio: 'Escribe el código postal del domicilio fiscal (5 dígitos)',
      },
      serie: {
        etiqueta: 'Serie de factura',
        pista: 'Ej. A',
        mayusculas: 'todas',
        maximo: 10,
      },
    },
    revisar,
    // Somebody may be faster than the cloud's answer.
    completar: async () => {
      // Asks only if nothing was read so far. It returns true even when the cloud gave no answer,
      // since `enviar` then tells the user that internet is needed.
      if (!buscar('EmisorFacturas').configuracion) await completarEmisor(formulario)
      return true
    },
    guardar: datos => enviar(datos, formulario.marcar),
    puedeEditar: () => esAdministrador(),
  })
  return formulario
}

/** Asks the cloud. What somebody types meanwhile stays as he types it. */
export async function completarEmisor(formulario: FormularioEmisor): Promise<void> {
  const leida = await buscar('EmisorFacturas').leer()
  // With no answer the form stays as it is.
  if (!leida) return
  // Empty values are skipped, so a cloud that knows only the series doesn't wipe the RFC taken
  // from the shop's papers. The secrets aren't in the list, as they are never read back.
  for (const campo of ['rfc', 'razonSocial', 'regimenFiscal', 'codigoPostal', 'serie'] as const)
    if (leida[campo]) formulario.completar(campo, leida[campo])
}

/**
 * Starts again from the current data and not from the last reading, so only the two files and the
 * password go.
 */
export const olvidarSecretos = (formulario: FormularioEmisor): void =>
  formulario.reiniciar({ ...formulario.datos, ...SIN_SECRETOS })

/**
 * Six readings with two seconds after each make about twelve seconds, plus the time of the
 * requests.
 */
const REVISIONES = 6
const ENTRE_REVISIONES = 2000

/** A certificate takes the cloud a few seconds. False where it takes longer. */
export async function esperarActivacion(): Promise<boolean> {
  // The first reading comes at once, so a shop that is already active doesn't wait.
  for (let vez = 0; vez < REVISIONES; vez++) {
    if ((await buscar('EmisorFacturas').leer())?.configurada) return true
    await new Promise(seguir => setTimeout(seguir, ENTRE_REVISIONES))
  }
  return false
}

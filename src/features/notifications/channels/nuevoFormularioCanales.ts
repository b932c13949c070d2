/*
 * Builds the form behind the channels page: it fills it from the stored destinations, checks it,
 * writes it back and keeps it in step with later changes. Notices and authorisation codes are
 * stored apart, so reading joins two sources and saving writes to both. What is typed stays raw in
 * the form and is normalised only for the checks and on saving.
 */
import { destinoCodigos, fijarDestinoCodigos, numeroDeChat } from '#business/consent/destinoCodigos'
import type { Soltar } from '#platform/Sistema'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import {
  anotarPreguntado,
  conPrimero,
  destinosDelNegocio,
  guardarDestinos,
  leerDueno,
} from '../destinosAviso'
import { normalizarCorreo, normalizarTelefono10 } from '../normalizar'

interface CanalesNegocio {
  whatsappAvisos: string
  correoAvisos: string
  /** To be written to by WhatsApp. Nobody can give it for next time. */
  consentimiento: boolean
  telefonoAutorizar: string
  correoAutorizar: string
}

/**
 * bien may return the normalised value itself; only whether it is truthy counts.
 */
type Revision = readonly [
  campo: keyof CanalesNegocio,
  bien: (datos: CanalesNegocio) => unknown,
  mensaje: string,
]

/**
 * Order matters, as only the first failure is reported: with no consent and an empty WhatsApp, the
 * message is about consent.
 */
const REVISIONES: readonly Revision[] = [
  ['consentimiento', d => d.consentimiento, 'Marca el consentimiento para recibir avisos por WhatsApp.'],
  [
    'whatsappAvisos',
    d => normalizarTelefono10(d.whatsappAvisos),
    'Escribe el WhatsApp de avisos (10 dígitos).',
  ],
  [
    'correoAvisos',
    d => normalizarCorreo(d.correoAvisos),
    'Escribe un correo válido para avisos (ejemplo: dueno@ejemplo.mx).',
  ],
  [
    'telefonoAutorizar',
    d => numeroDeChat(d.telefonoAutorizar),
    'Escribe el teléfono de autorización (10 dígitos).',
  ],
  [
    'correoAutorizar',
    d => !d.correoAutorizar.trim() || normalizarCorreo(d.correoAutorizar),
    'El correo de autorización no es válido (ejemplo: admin@ejemplo.mx).',
  ],
]

/** The first thing that is wrong. */
export function revisarCanales(datos: CanalesNegocio): Falla<CanalesNegocio> | undefined {
  const falla = REVISIONES.find(([, bien]) => !bien(datos))
  return falla && { campo: falla[0], mensaje: falla[2] }
}

const leerCanales = (): CanalesNegocio => {
  const [dueno, codigos] = [leerDueno(), destinoCodigos()]
  return {
    whatsappAvisos: dueno.telefono,
    correoAvisos: dueno.correo,
    consentimiento: false,
    telefonoAutorizar: codigos.telefono,
    correoAutorizar: codigos.correo,
  }
}

/** Where notices go, and where the codes by which the owner agrees to something. Others who get notices go on getting them. */
export const nuevoFormularioCanales = () =>
  new Formulario<CanalesNegocio, true>(leerCanales(), {
    revisar: revisarCanales,
    guardar: async datos => {
      const { whatsapp, correos } = destinosDelNegocio()
      // Only the first of each list is replaced: 5577778888, 5533334444 becomes 2221234567,
      // 5533334444. The "!" relies on revisar having passed.
      await guardarDestinos({
        whatsapp: conPrimero(whatsapp, normalizarTelefono10(datos.whatsappAvisos)!),
        correos: conPrimero(correos, normalizarCorreo(datos.correoAvisos)!),
      })
      // Without an email the codes can only go by WhatsApp, whatever channel was chosen before.
      const correo = normalizarCorreo(datos.correoAutorizar) ?? ''
      const { canal } = destinoCodigos()
      await fijarDestinoCodigos({
        telefono: numeroDeChat(datos.telefonoAutorizar)!,
        correo,
        canal: correo ? canal : 'whatsapp',
      })
      // Comes last, so a save that fails earlier doesn't count as asked.
      await anotarPreguntado()
      return true
    },
    alFallar: 'No se pudieron guardar los destinos.',
  })

/** What another device has set meanwhile shows, unless somebody is typing here. */
export const seguirCanales = (formulario: ReturnType<typeof nuevoFormularioCanales>): Soltar =>
  formulario.seguir(() => {
    // leerCanales gives consent as false each time; passing that on would untick a box already
    // ticked.
    const { consentimiento: _, ...canales } = leerCanales()
    return canales
  })

import { MAXIMO_DESTINOS } from '../destinosAviso'
import { normalizarCorreo, normalizarTelefono10 } from '../normalizar'

interface Clase {
  readonly leer: (renglon: string) => string | undefined
  readonly vacio: string
  readonly malo: (renglon: string) => string
  readonly varios: string
}

/** What each list of recipients is made of, and how it is said what is wrong with one. */
export const CLASES = {
  whatsapp: {
    leer: normalizarTelefono10,
    vacio: 'Ingrese los destinatarios.',
    malo: renglon => `«${renglon}» no es un número de 10 dígitos.`,
    varios: 'números',
  },
  correos: {
    leer: normalizarCorreo,
    vacio: 'Ingresa al menos un correo destinatario',
    malo: renglon => `«${renglon}» no es un correo válido.`,
    varios: 'correos',
  },
} as const satisfies Record<string, Clase>

export type ClaseDestino = keyof typeof CLASES

/** One recipient a line, each once. Nothing is left out in silence: `falla` names what can't be kept. */
export function leerRenglones(clase: ClaseDestino, texto: string): { lista: string[]; falla?: string } {
  const { leer, vacio, malo, varios }: Clase = CLASES[clase]
  const renglones = texto
    .split(/[\n,;]+/)
    .map(renglon => renglon.trim())
    .filter(Boolean)
  const lista = [...new Set(renglones.flatMap(renglon => leer(renglon) ?? []))]
  const mal = renglones.find(renglon => !leer(renglon))
  if (!renglones.length) return { lista, falla: vacio }
  if (mal !== undefined) return { lista, falla: malo(mal) }
  if (lista.length <= MAXIMO_DESTINOS) return { lista }
  return { lista, falla: `Son ${lista.length} ${varios}, y caben ${MAXIMO_DESTINOS}.` }
}

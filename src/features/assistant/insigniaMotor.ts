/*
 * Turns the key of an engine into a readable label and shows it in a short banner. Label, colour
 * and icon are all looked up by the family of the key, so capitals, spaces and a model suffix make
 * no difference.
 */
import { mostrarBannerAviso } from '#ui/dialogs/avisos'

interface Motor {
  readonly nombre: string
  readonly color?: string
  readonly icono?: string
}

const MOTORES: Readonly<Record<string, Motor>> = {
  gemini: { nombre: 'Gemini', color: '#4285F4' },
  groq: { nombre: 'Groq', color: '#F55036' },
  openai: { nombre: 'OpenAI', color: '#10A37F' },
  local: { nombre: 'OCR local', color: '#64748B', icono: 'document_scanner_outlined' },
  cfdi_xml: { nombre: 'XML CFDI', color: '#7C3AED', icono: 'description_outlined' },
  heuristica: { nombre: 'Heurística', color: '#0E8FA8', icono: 'auto_fix_high' },
  ia: { nombre: 'IA' },
}

/** "gemini:flash" is a model of "gemini". */
const familiaDe = (motor: string) => motor.trim().toLowerCase().split(':')[0]!.trim()

/**
 * Looks at own keys only. A plain lookup of "constructor" would return the function inherited from
 * Object.prototype instead of undefined.
 */
const conocido = (familia: string): Motor | undefined =>
  Object.hasOwn(MOTORES, familia) ? MOTORES[familia] : undefined

/** What people call an engine: its given name, or what its key says. */
export function etiquetaMotor(motor: string, nombre = ''): string {
  // For ":x" the family is empty, so the name falls through to the whole trimmed key.
  const familia = familiaDe(motor)
  return (
    nombre.trim() ||
    conocido(familia)?.nombre ||
    familia.charAt(0).toUpperCase() + familia.slice(1) ||
    motor.trim()
  )
}

/** Says for a moment which engine filled something in. */
export function mostrarInsigniaMotor(titulo: string, motor: string, nombre?: string): void {
  // Can be empty when both key and name are blank, and then no banner appears.
  const mensaje = etiquetaMotor(motor, nombre)
  const { color, icono = 'auto_awesome' } = conocido(familiaDe(motor)) ?? {}
  if (mensaje) mostrarBannerAviso({ titulo, mensaje, tono: 'info', color, icono, segundos: 2.4 })
}

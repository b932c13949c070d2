import { mostrarBannerAviso } from '#ui/dialogs/avisos'

const MOTORES: Readonly<Record<string, readonly [nombre: string, color?: string]>> = {
  gemini: ['Gemini', '#4285F4'],
  groq: ['Groq', '#F55036'],
  openai: ['OpenAI', '#10A37F'],
  local: ['OCR local'],
  cfdi_xml: ['XML CFDI'],
  heuristica: ['Heurística'],
  ia: ['IA'],
}

/** "gemini:flash" is a model of "gemini". */
const familiaDe = (motor: string) => motor.trim().toLowerCase().split(':')[0]!.trim()

/** What people call an engine: its given name, or what its key says. */
export function etiquetaMotor(motor: string, nombre = ''): string {
  const familia = familiaDe(motor)
  const conocido = Object.hasOwn(MOTORES, familia) ? MOTORES[familia]?.[0] : undefined
  return nombre.trim() || conocido || familia.charAt(0).toUpperCase() + familia.slice(1) || motor.trim()
}

/** Says for a moment which engine filled something in. */
export function mostrarInsigniaMotor(titulo: string, motor: string, nombre?: string): void {
  const mensaje = etiquetaMotor(motor, nombre)
  const [, color] = MOTORES[familiaDe(motor)] ?? []
  if (mensaje) mostrarBannerAviso({ titulo, mensaje, tono: 'info', color, segundos: 2.4 })
}

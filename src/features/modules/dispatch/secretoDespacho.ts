import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'

const NOMBRE = 'wkeo.whmoytjh.zpopgsb_w0'
const MINIMO = 32
const MAXIMO = 128

export const esSecreto = (texto: string): boolean => {
  const { length } = texto.trim()
  return length >= MINIMO && length <= MAXIMO
}

/** What counter and till share, so that nobody else's code is taken for a note. Made when it is first asked for. */
export async function secretoDespacho(): Promise<string> {
  const guardado = (await leerCifrado(NOMBRE))?.trim() ?? ''
  if (guardado.length >= MINIMO) return guardado
  const bytes = crypto.getRandomValues(new Uint8Array(32))
  const nuevo = Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('')
  await guardarCifrado(NOMBRE, nuevo)
  return nuevo
}

export async function guardarSecretoDespacho(secreto: string): Promise<void> {
  if (!esSecreto(secreto)) throw new Error('El secreto de despacho debe tener al menos 32 letras')
  await guardarCifrado(NOMBRE, secreto.trim())
}

import { leerJson, leerLista, leerTexto } from '#data/database/valores'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'

const NOMBRE = 'wkeo.whmoytjh.zpopgsb_w0'
const NOMBRE_OTROS = `${NOMBRE}.otros`
const MAXIMO_OTROS = 20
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

/** Those whose codes count here, the last one first: each counter makes its own, and one till may serve several. */
export async function secretosConocidos(): Promise<readonly string[]> {
  const otros = leerLista(leerJson((await leerCifrado(NOMBRE_OTROS)) ?? '')).map(leerTexto)
  return [await secretoDespacho(), ...otros.filter(esSecreto)]
}

export async function guardarSecretoDespacho(secreto: string): Promise<void> {
  if (!esSecreto(secreto)) throw new Error('El secreto de despacho debe tener al menos 32 letras')
  const nuevo = secreto.trim()
  const otros = (await secretosConocidos()).filter(uno => uno !== nuevo)
  await guardarCifrado(NOMBRE_OTROS, JSON.stringify(otros.slice(0, MAXIMO_OTROS)))
  await guardarCifrado(NOMBRE, nuevo)
}

export type PaisTelefonoCliente = 'mexico' | 'usa'

/**
 * The ten digits dialled in a country, out of what was typed or pasted: "+52 33 1234 5678". The country is known where
 * the text brought its prefix along. What is no telephone keeps all its digits, so that somebody sees it.
 */
export function leerTelefono(texto: string): { local: string; pais?: PaisTelefonoCliente } {
  const digitos = texto.replace(/\D/g, '')
  const [, prefijo, local] = /^(0{0,2}521?|0{0,2}1|01|04[45])(\d{10})$/.exec(digitos) ?? []
  if (!prefijo || !local) return { local: digitos }
  return { local, pais: /^(00)?1$/.test(prefijo) ? 'usa' : 'mexico' }
}

/** For a field that takes numbers of this country alone. */
export const telefonoLocal = (texto: string): string => leerTelefono(texto).local

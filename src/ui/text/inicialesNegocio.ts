/** "Abarrotes la Esquina" is AE; a shop without a name has an E. */
export function inicialesNegocio(nombre: string): string {
  const palabras = nombre.split(/\s+/).filter(Boolean)
  const [primera = 'E'] = palabras
  const letras = palabras.length > 1 ? [primera, palabras.at(-1)!] : [primera]
  return letras.map(palabra => [...palabra][0]!.toUpperCase()).join('')
}

// Made when first used: it takes a slow machine a while.
let formato: Intl.ListFormat | undefined

/** "Encargos, cascos y cambios": what there is of a list, as a sentence begins. */
export function enUnaFrase(partes: readonly (string | false | undefined)[]): string {
  formato ??= new Intl.ListFormat('es-MX')
  const texto = formato.format(partes.filter(parte => typeof parte === 'string'))
  return texto.charAt(0).toUpperCase() + texto.slice(1)
}

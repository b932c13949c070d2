/** "cliente", "clientes". */
export type NombreRegistros = readonly [uno: string, varios: string]

const enMiles = new Intl.NumberFormat('es-MX')

/** "1 cliente", "1,250 clientes". */
export const contar = (cuantos: number, [uno, varios]: NombreRegistros) =>
  `${enMiles.format(cuantos)} ${cuantos === 1 ? uno : varios}`

/** "a" where one says "la licencia", else "o": "ocultada", "ocultado". */
export const generoDe = (uno: string): 'a' | 'o' => (/^\S*(a|ión|dad)(\s|$)/.test(uno) ? 'a' : 'o')

/** What the switch is called that lists the hidden ones, too. */
export const mostrarOcultos = (uno: string): string => `Mostrar ocult${generoDe(uno)}s`

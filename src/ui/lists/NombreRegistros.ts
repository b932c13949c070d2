/** "cliente", "clientes". */
export type NombreRegistros = readonly [uno: string, varios: string]

const enMiles = new Intl.NumberFormat('es-MX')

/** "1 cliente", "1,250 clientes". */
export const contar = (cuantos: number, [uno, varios]: NombreRegistros) =>
  `${enMiles.format(cuantos)} ${cuantos === 1 ? uno : varios}`

const FEMENINO = /^(\S*(as?|[cs]i(ón|ones)|dad|claves?)|orden|terminal|sucursal)(\s|$)/i

/** "a" where one says "la licencia" or "las notas", else "o": "ocultada", "copiadas", "ocultado". */
export const generoDe = (nombre: string): 'a' | 'o' => (FEMENINO.test(nombre) ? 'a' : 'o')

/** What the switch is called that lists the hidden ones, too. */
export const mostrarOcultos = (uno: string): string => `Mostrar ocult${generoDe(uno)}s`

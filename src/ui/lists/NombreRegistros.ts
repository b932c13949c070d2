/** "cliente", "clientes". */
export type NombreRegistros = readonly [uno: string, varios: string]

const enMiles = new Intl.NumberFormat('es-MX')

/** "1 cliente", "1,250 clientes". */
export const contar = (cuantos: number, [uno, varios]: NombreRegistros) =>
  `${enMiles.format(cuantos)} ${cuantos === 1 ? uno : varios}`

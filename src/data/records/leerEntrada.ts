import { leerJson, leerObjeto } from '#data/database/valores'

type Json = Record<string, unknown>

/**
 * What a row of the configuration says. Some writers put everything into one column, as an object or its text, others a column for
 * each value, so that two tills may each change one.
 */
export function leerEntrada({ valor, ...columnas }: Json): Json {
  const dice = leerObjeto(typeof valor === 'string' ? leerJson(valor) : valor)
  const esOtraCosa = valor !== undefined && !Object.keys(dice).length
  return { ...dice, ...columnas, ...(esOtraCosa && { valor }) }
}

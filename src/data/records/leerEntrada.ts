import { leerJson, leerObjeto } from '#data/database/valores'
import { seConoce } from '#data/sync/door/columnasNube'

type Json = Record<string, unknown>

/**
 * What a row of the configuration says. Some writers put everything into one column, as an object or its text, others a column for
 * each value, so that two tills may each change one.
 */
export function leerEntrada({ valor, ...columnas }: Json): Json {
  const dice = leerObjeto(typeof valor === 'string' ? leerJson(valor) : valor)
  const esOtraCosa = valor !== undefined && !Object.keys(dice).length
  // Before all was written into one value, other columns were sent, too: where the cloud has kept them, they are old.
  const deLaNube = Object.entries(columnas).filter(([columna]) => seConoce('configuracion', columna))
  return { ...columnas, ...dice, ...Object.fromEntries(deLaNube), ...(esOtraCosa && { valor }) }
}

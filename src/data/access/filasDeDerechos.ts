import { esObjeto, leerObjeto, leerTexto } from '#data/database/valores'

/** What the owner lets one employee do. */
export const clavePermisos = (idEmpleado: string) => `permisos_empleado.${idEmpleado}`
/** Where the codes go by which he agrees to something. */
export const CLAVE_DESTINO_CODIGOS = 'autorizaciones'

/** Settings by which somebody gets rights. */
export const daDerechos = (clave: unknown): boolean =>
  clave === CLAVE_DESTINO_CODIGOS || leerTexto(clave).startsWith(clavePermisos(''))

/** What such a setting says. */
const DICEN = ['permisos', 'id_empleado', 'telefono', 'correo', 'canal_preferido']

export const loQueDice = (fila: Readonly<Record<string, unknown>>): Record<string, unknown> =>
  Object.fromEntries(DICEN.flatMap(columna => (columna in fila ? [[columna, fila[columna]]] : [])))

const igual = (a: unknown, b: unknown) => JSON.stringify(a ?? null) === JSON.stringify(b ?? null)

/**
 * Whether this change says just what somebody who may has had saved here under that key. A change names only some of the
 * columns.
 */
export function estaAvalado(campos: unknown, clave: string, aval: unknown): boolean {
  const dice = leerObjeto(campos)
  if (!esObjeto(aval) || leerTexto(dice.borrado_en) || (dice.clave ?? clave) !== clave) return false
  return DICEN.every(columna => !(columna in dice) || igual(dice[columna], aval[columna]))
}

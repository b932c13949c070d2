import { esObjeto, leerObjeto, leerTexto } from '#data/database/valores'

/** What the owner lets one employee do. */
export const clavePermisos = (idEmpleado: string) => `permisos_empleado.${idEmpleado}`
/** Where the codes go by which he agrees to something. */
export const CLAVE_DESTINO_CODIGOS = 'autorizaciones'

/** Settings by which somebody gets rights. */
export const daDerechos = (clave: unknown): boolean =>
  clave === CLAVE_DESTINO_CODIGOS || leerTexto(clave).startsWith(clavePermisos(''))

/** The data of the business: tickets and quotes tell customers from it to which account they pay. */
export const CLAVE_EMPRESA = 'negocio'

/** Settings that nobody but whoever decides them has told to other tills. */
export const estaGuardada = (clave: unknown): boolean => clave === CLAVE_EMPRESA || daDerechos(clave)

/** What such a setting says. */
const DICEN = ['permisos', 'id_empleado', 'telefono', 'correo', 'canal_preferido']
const CUENTAS = ['banco', 'titular', 'clabe', 'cuenta'].flatMap(dato => [`${dato}_normal`, `${dato}_fiscal`])

export function loQueDice(fila: Readonly<Record<string, unknown>>, clave = leerTexto(fila.clave)) {
  const columnas = clave === CLAVE_EMPRESA ? CUENTAS : DICEN
  return Object.fromEntries(columnas.flatMap(columna => (columna in fila ? [[columna, fila[columna]]] : [])))
}

const igual = (a: unknown, b: unknown) => JSON.stringify(a ?? null) === JSON.stringify(b ?? null)

/**
 * Whether this change says just what somebody who may has had saved here under that key. A change names only some of the
 * columns.
 */
export function estaAvalado(campos: unknown, clave: string, aval: unknown): boolean {
  const fila = leerObjeto(campos)
  if (leerTexto(fila.borrado_en) || (fila.clave ?? clave) !== clave) return false
  const dicho = Object.entries(loQueDice(fila, clave))
  if (clave === CLAVE_EMPRESA && !dicho.length) return true
  return esObjeto(aval) && dicho.every(([columna, valor]) => igual(valor, aval[columna]))
}

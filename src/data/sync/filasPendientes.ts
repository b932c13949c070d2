import { diferencias } from './diferencias'

/** Columns of one row of a cloud table; the others stay as they are there. Records are named by UUID. */
export interface CambioFila {
  tabla: string
  id: string
  campos: Record<string, unknown>
  /** What those columns held before, where somebody changed them: it tells whether others have changed them, too. */
  antes?: Record<string, unknown>
  /** What was written in them here meanwhile, the latest first: an upload may have left it there, though its answer got lost. */
  entretanto?: Record<string, unknown[]>
  /**
   * The first that is told of the row. Where it is known already, this comes late, or a second time: then it tells nothing
   * but the columns that `antes` names, which were changed before it left.
   */
  nueva?: true
  /** One of thousands that belong to a record and change one by one: it waits by itself, not with the record. */
  sola?: true
  /** Only what the row's own table has no place for, come by itself: where the row isn't, this is nothing. */
  soloResto?: true
}

/** What is changed where the row is known already. */
export const soloCambios = ({ campos, antes = {}, nueva }: CambioFila): CambioFila['campos'] =>
  nueva ? Object.fromEntries(Object.entries(campos).filter(([campo]) => campo in antes)) : campos

/** The columns in which two versions of a row differ; nothing when there are none. */
export function cambioDeFila(
  { tabla, id }: Pick<CambioFila, 'tabla' | 'id'>,
  antes: CambioFila['campos'],
  ahora: CambioFila['campos'],
): CambioFila[] {
  const campos = diferencias(antes, ahora)
  const columnas = Object.keys(campos)
  const previos = Object.fromEntries(columnas.map(columna => [columna, antes[columna] ?? null]))
  return columnas.length ? [{ tabla, id, campos, antes: previos }] : []
}

/** By it a row is known among those of all tables. */
export const claveDeFila = ({ tabla, id }: Pick<CambioFila, 'tabla' | 'id'>): string => `${tabla} ${id}`

/** Rows that are written once, together with the record that the operation speaks of. */
const RENGLONES = ['venta_detalle', 'compra_detalle', 'movimientos_inventario', 'historial_precios']

/** The records with which a row may wait in the queue. */
export const registrosDe = ({ id, campos }: CambioFila): string[] =>
  [id, campos.id_venta, campos.id_compra].filter(uuid => typeof uuid === 'string')

/** The rows of each record that an operation changes; those of `registro` first. */
export function repartirFilas(registro: string, filas: readonly CambioFila[]) {
  const porRegistro = new Map<string, CambioFila[]>([[registro, []]])
  for (const fila of filas) {
    const localId = RENGLONES.includes(fila.tabla) && !fila.sola ? registro : fila.id
    const suyas = porRegistro.get(localId)
    if (suyas) suyas.push(fila)
    else porRegistro.set(localId, [fila])
  }
  return [...porRegistro].flatMap(([localId, suyas]) => (suyas.length ? { localId, filas: suyas } : []))
}

/** More uploads than these don't get lost one after the other. */
const VALORES_ENTRETANTO = 5

function pisar({ campos, entretanto }: CambioFila, cambios: CambioFila['campos']) {
  const pisados = Object.keys(cambios).filter(
    c => c in campos && JSON.stringify(campos[c]) !== JSON.stringify(cambios[c]),
  )
  const valores = (c: string) => [campos[c], ...(entretanto?.[c] ?? [])].slice(0, VALORES_ENTRETANTO)
  return pisados.length
    ? { ...entretanto, ...Object.fromEntries(pisados.map(c => [c, valores(c)])) }
    : entretanto
}

/** Both changes as one: of each column the newest value, and no column lost. */
export function unirFilas(previas: readonly CambioFila[], nuevas: readonly CambioFila[]): CambioFila[] {
  const unidas = new Map<string, CambioFila>()
  for (const nueva of [...previas, ...nuevas]) {
    const previa = unidas.get(claveDeFila(nueva))
    if (!previa) {
      unidas.set(claveDeFila(nueva), { ...nueva, campos: { ...nueva.campos } })
      continue
    }
    const cambios = soloCambios(nueva)
    const antes = previa.nueva
      ? Object.fromEntries(Object.keys(cambios).map(c => [c, nueva.antes?.[c] ?? previa.campos[c] ?? null]))
      : nueva.antes
    if (previa.antes || antes) previa.antes = { ...antes, ...previa.antes }
    const entretanto = pisar(previa, cambios)
    if (entretanto) previa.entretanto = entretanto
    previa.campos = { ...nueva.campos, ...previa.campos, ...cambios }
  }
  return [...unidas.values()]
}

/**
 * An older change may be sent after the newer one, so what both write takes the newer value. Nothing when they
 * have no column in common.
 */
export function ponerAlDia(
  previas: readonly CambioFila[],
  nuevas: readonly CambioFila[],
): CambioFila[] | undefined {
  let cambio = false
  const porClave = new Map(unirFilas([], nuevas).map(fila => [claveDeFila(fila), fila]))
  const filas = previas.map(fila => {
    const nueva = porClave.get(claveDeFila(fila))
    const cambios = nueva ? soloCambios(nueva) : {}
    const comunes = Object.keys(fila.campos).filter(campo => campo in cambios)
    if (!comunes.length) return fila
    cambio = true
    return {
      ...fila,
      campos: { ...fila.campos, ...Object.fromEntries(comunes.map(c => [c, cambios[c]])) },
    }
  })
  return cambio ? filas : undefined
}

const SECRETO =
  /(^|_)(pin|nip|hash|contrasena|password|token|secret|secreto|api_?key|clave_?api|llave_privada|clave_privada|csd|cer|key|certificado|refresh)(_|\d*$)/

/** "accessToken" and "PIN de caja" as "access_token" and "pin_de_caja". */
const enPalabras = (clave: string) =>
  clave
    .replace(/([a-z0-9])([A-Z])/g, '$1_$2')
    .replace(/[^A-Za-z0-9]+/g, '_')
    .toLowerCase()

/** Secrets don't wait in the clear: whoever must send one does so at once. */
export function sinSecretos(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.map(sinSecretos)
  if (typeof valor !== 'object' || valor === null || valor instanceof Date) return valor
  return Object.fromEntries(
    Object.entries(valor)
      .filter(([clave]) => !SECRETO.test(enPalabras(clave)))
      .map(([clave, contenido]) => [clave, sinSecretos(contenido)]),
  )
}

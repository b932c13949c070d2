import { uuidDerivado, uuidONulo } from '#data/database/ids'
import { esObjeto, leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { COMUNES, columnasNube } from './columnasNube'
import { leerEspejo } from './espejo'
import { type CambioFila, claveDeFila } from './filasPendientes'

/**
 * What the cloud's table has no column for travels beside the row, in an entry of the business's configuration: one for a document
 * with all its lines. Here it is one row again before anybody reads it. An entry holds a column for each row that it speaks of:
 *
 *     { id, clave: 'resto.ID', 'ventas 0190…': { pago_efectivo: 40 }, 'venta_detalle 0190…': { nombre_usuario: 'Ana' } }
 */
type Campos = CambioFila['campos']

const ENTRADA = 'resto.'
export const CONFIGURACION = 'configuracion'

export const esResto = ({ tabla, campos }: Pick<CambioFila, 'tabla' | 'campos'>): boolean =>
  tabla === CONFIGURACION && leerTexto(campos.clave).startsWith(ENTRADA)

/** Lines go with their document. */
const DOCUMENTO: Readonly<Record<string, string>> = { venta_detalle: 'id_venta', compra_detalle: 'id_compra' }

export const seConoce = (tabla: string, columna: string): boolean =>
  COMUNES.has(columna) || (columnasNube[tabla]?.columnas.has(columna) ?? true)

export const estaVacio = (valor: unknown): boolean =>
  valor === null || valor === undefined || valor === '' || (Array.isArray(valor) && valor.length === 0)

/** The entry in which a row's rest lies. */
function entradaDe({ tabla, id, campos }: CambioFila): string {
  const columna = DOCUMENTO[tabla]
  return uuidDerivado('resto', (columna && uuidONulo(campos[columna])) || id)
}

/** A changed line may not name its document; the row that is here does. */
async function conDocumento(base: BaseAbierta, filas: readonly CambioFila[]): Promise<CambioFila[]> {
  const sueltas = filas.filter(
    ({ tabla, campos }) => DOCUMENTO[tabla] && !uuidONulo(campos[DOCUMENTO[tabla]]),
  )
  const guardadas = await leerEspejo(base, sueltas)
  return filas.map(fila => {
    const columna = DOCUMENTO[fila.tabla]
    const documento = columna && guardadas.get(claveDeFila(fila))?.[columna]
    return documento ? { ...fila, campos: { [columna]: documento, ...fila.campos } } : fila
  })
}

const leerEntradas = (base: BaseAbierta, ids: Iterable<string>) =>
  leerEspejo(
    base,
    [...new Set(ids)].map(id => ({ tabla: CONFIGURACION, id })),
  )

const sinNombre = ({ id: _, clave, actualizado_en, borrado_en, ...filas }: Campos): Campos => filas

/** A row, and what of it its table has no column for. */
export interface Partida {
  fila: CambioFila
  resto: Campos
}

/** The entry that must follow each row when its rest is told, whole; none where all of that is told already. */
export async function entradasDeRestos(
  base: BaseAbierta,
  partidas: readonly Partida[],
): Promise<(CambioFila | undefined)[]> {
  const filas = await conDocumento(
    base,
    partidas.map(({ fila }) => fila),
  )
  const ids = filas.map(entradaDe)
  const guardadas = await leerEntradas(base, ids)
  const entradas = new Map<string, CambioFila>()
  const cambiadas = new Set<string>()
  for (const [i, { fila, resto }] of partidas.entries()) {
    const id = ids[i]!
    const guardada = guardadas.get(claveDeFila({ tabla: CONFIGURACION, id }))
    const entrada = entradas.get(id) ?? {
      tabla: CONFIGURACION,
      id,
      campos: { ...sinNombre(guardada ?? {}), clave: `${ENTRADA}${id}` },
    }
    entradas.set(id, entrada)
    const previo = leerObjeto(entrada.campos[claveDeFila(fila)])
    // What is empty needn't be told, unless it was something before.
    const nuevos = Object.entries(resto).filter(
      ([columna, valor]) =>
        !(estaVacio(valor) && estaVacio(previo[columna])) &&
        JSON.stringify(valor) !== JSON.stringify(previo[columna]),
    )
    if (!nuevos.length) continue
    entrada.campos[claveDeFila(fila)] = { ...previo, ...Object.fromEntries(nuevos) }
    cambiadas.add(id)
  }
  return ids.map(id => (cambiadas.has(id) ? entradas.get(id) : undefined))
}

/** Settings come as columns, or all in one: here they are columns. */
export function desplegar(campos: Campos): Campos {
  const valor = typeof campos.valor === 'string' ? leerJson(campos.valor) : campos.valor
  if (!esObjeto(valor)) return campos
  const { valor: _, ...resto } = campos
  return { ...valor, ...resto }
}

/** Rows that came, with what travels beside them; where that came alone, the rows that it speaks of. */
export async function unirRestos(
  base: BaseAbierta,
  filas: readonly CambioFila[],
): Promise<readonly CambioFila[]> {
  if (filas.some(({ tabla }) => tabla === CONFIGURACION)) return [...filas, ...filas.flatMap(filasDeResto)]
  const donde = filas.map(entradaDe)
  const entradas = await leerEntradas(base, donde)
  if (!entradas.size) return filas
  return filas.map((fila, i) => {
    const entrada = entradas.get(claveDeFila({ tabla: CONFIGURACION, id: donde[i]! }))
    const resto = entrada?.[claveDeFila(fila)]
    return esObjeto(resto) ? { ...fila, campos: { ...fila.campos, ...resto } } : fila
  })
}

/** What an entry tells of rows, each by itself. */
export function filasDeResto(entrada: CambioFila): CambioFila[] {
  if (!esResto(entrada)) return []
  const { actualizado_en } = entrada.campos
  return Object.entries(sinNombre(entrada.campos)).flatMap(([clave, resto]) => {
    const [tabla = '', id] = clave.split(' ')
    return id && Object.hasOwn(columnasNube, tabla) && tabla !== CONFIGURACION && esObjeto(resto)
      ? { tabla, id, campos: { ...resto, actualizado_en }, soloResto: true as const }
      : []
  })
}

/** The whole row, where the cloud tells a part of it: what it doesn't speak of stays as it is here. */
export function conLoDeAqui(fila: CambioFila, deAqui: Campos | undefined): CambioFila | [] {
  if (!deAqui) return fila.soloResto ? [] : fila
  const campos = fila.tabla === CONFIGURACION ? desplegar(deAqui) : { ...deAqui }
  // A row that lives may come without a word of its end.
  if (campos.borrado_en && !fila.soloResto) campos.borrado_en = null
  return { ...fila, campos: { ...campos, ...fila.campos } }
}

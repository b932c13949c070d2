import { uuidDerivado, uuidONulo } from '#data/database/ids'
import { esObjeto, leerObjeto, leerTexto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { EDICION } from '../disputas'
import { leerEspejo } from '../espejo'
import { type CambioFila, claveDeFila } from '../filasPendientes'
import { columnasNube, seConoce } from './columnasNube'
import { CONFIGURACION, estaVacio, hayDobladas, leerDobladas } from './entradasDobladas'

/**
 * What the cloud's table has no column for travels beside the row, in an entry of the business's configuration: one for a document
 * with all its lines. Here it is one row again before anybody reads it. An entry holds a column for each row that it speaks of:
 *
 *     { id, clave: 'resto.ID', 'ventas 0190…': { pago_efectivo: 40 }, 'venta_detalle 0190…': { nombre_usuario: 'Ana' } }
 */
type Campos = CambioFila['campos']

const ENTRADA = 'resto.'

export const esResto = ({ tabla, campos }: Pick<CambioFila, 'tabla' | 'campos'>): boolean =>
  tabla === CONFIGURACION && leerTexto(campos.clave).startsWith(ENTRADA)

/** Lines go with their document. */
const DOCUMENTO: Readonly<Record<string, string>> = { venta_detalle: 'id_venta', compra_detalle: 'id_compra' }

/** The entry in which a row's rest lies. */
function entradaDe({ tabla, id, campos }: CambioFila): string {
  const columna = DOCUMENTO[tabla]
  return uuidDerivado('resto', (columna && uuidONulo(campos[columna])) || id)
}

/** As much of a row as it takes to tell these columns of it beside the row. */
export function soloResto({ tabla, id, campos, antes }: CambioFila, columnas: readonly string[]): CambioFila {
  const deEstas = (de: Campos) =>
    Object.fromEntries(
      [DOCUMENTO[tabla] ?? '', ...columnas].flatMap(columna =>
        columna in de ? [[columna, de[columna]]] : [],
      ),
    )
  return { tabla, id, campos: deEstas(campos), ...(antes && { antes: deEstas(antes) }) }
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

const igual = (uno: unknown, otro: unknown) => JSON.stringify(uno) === JSON.stringify(otro)

/** A row, and what of it its table has no column for. */
interface Partida {
  fila: CambioFila
  resto: Campos
}

/**
 * The entry that must follow each row when its rest is told; none where all of that is told already. With `soloFaltan` it is told late:
 * whatever others have said of it by now holds.
 */
export async function entradasDeRestos(
  base: BaseAbierta,
  partidas: readonly Partida[],
  { soloFaltan = false } = {},
): Promise<(CambioFila | undefined)[]> {
  const filas = await conDocumento(
    base,
    partidas.map(({ fila }) => fila),
  )
  const ids = filas.map(entradaDe)
  const dobladas = await leerDobladas(base, ids)
  const entradas = new Map<string, CambioFila>()
  for (const [i, { fila, resto }] of partidas.entries()) {
    const id = ids[i]!
    const clave = claveDeFila(fila)
    const entrada = entradas.get(id) ?? { tabla: CONFIGURACION, id, campos: { clave: `${ENTRADA}${id}` } }
    const enNube = leerObjeto(dobladas.get(id)?.[clave])
    const dichos = leerObjeto(entrada.campos[clave])
    const previo = { ...enNube, ...dichos }
    // A version that takes the place of the one told there brings all that it says.
    const sigue =
      EDICION in resto && EDICION in (fila.antes ?? {}) && igual(fila.antes?.[EDICION], previo[EDICION])
    // One that another has taken the place of meanwhile fills no gap of that.
    const esOtra = EDICION in resto && EDICION in previo && !igual(resto[EDICION], previo[EDICION])
    const esDeOtros = (columna: string) =>
      soloFaltan &&
      !sigue &&
      (esOtra || (columna in previo && !igual(fila.antes?.[columna], previo[columna])))
    // What is empty needn't be told, unless it was something before: here, or at a till whose own word was overruled.
    const sobra = (columna: string) => estaVacio(previo[columna]) && (columna in previo || !fila.antes)
    const nuevos = Object.entries(resto).filter(
      ([columna, valor]) =>
        !(estaVacio(valor) && sobra(columna)) && !igual(valor, previo[columna]) && !esDeOtros(columna),
    )
    if (!nuevos.length) continue
    entrada.campos[clave] = { ...dichos, ...Object.fromEntries(nuevos) }
    entradas.set(id, entrada)
  }
  return ids.map(id => entradas.get(id))
}

/** Rows that came, with what travels beside them. */
export async function unirRestos(
  base: BaseAbierta,
  filas: readonly CambioFila[],
): Promise<readonly CambioFila[]> {
  if (!(await hayDobladas(base))) return filas
  const ids = filas.map(entradaDe)
  const dobladas = await leerDobladas(base, ids)
  return filas.map((fila, i) => {
    const resto = dobladas.get(ids[i]!)?.[claveDeFila(fila)]
    return esObjeto(resto) ? { ...fila, campos: { ...fila.campos, ...resto } } : fila
  })
}

/** What came beside rows alone: all that an entry tells of each. */
export function filasDeResto({ campos }: Pick<CambioFila, 'campos'>): CambioFila[] {
  const { actualizado_en } = campos
  return Object.entries(campos).flatMap(([clave, resto]) => {
    const [tabla = '', id] = clave.split(' ')
    return id && Object.hasOwn(columnasNube, tabla) && tabla !== CONFIGURACION && esObjeto(resto)
      ? { tabla, id, campos: { ...resto, actualizado_en }, soloResto: true as const }
      : []
  })
}

/** Another version of a sale tells all that it has beside the named columns: what a former one said there was that one's. */
function loQueQueda({ tabla, campos }: CambioFila, deAqui: Campos): Campos {
  if (tabla !== 'ventas' || !campos[EDICION] || igual(campos[EDICION], deAqui[EDICION])) return deAqui
  return Object.fromEntries(Object.entries(deAqui).filter(([columna]) => seConoce(tabla, columna)))
}

/** The whole row, where the cloud tells a part of it: what it doesn't speak of stays as it is here. */
export function conLoDeAqui(fila: CambioFila, deAqui: Campos | undefined): CambioFila | [] {
  if (!deAqui) return fila.soloResto ? [] : fila
  if (fila.nueva) return []
  const campos = { ...loQueQueda(fila, deAqui), ...fila.campos }
  // A row that lives may come without a word of its end.
  if (deAqui.borrado_en && !fila.soloResto && !('borrado_en' in fila.campos)) campos.borrado_en = null
  return { ...fila, campos }
}

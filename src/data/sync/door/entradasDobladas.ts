import { isoLocal } from '#data/database/tiempo'
import { esObjeto, leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { leerEntrada } from '#data/records/leerEntrada'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import type { Cambios } from '../Cambios'
import { leerEspejo } from '../espejo'
import type { CambioFila } from '../filasPendientes'
import { columnasNube } from './columnasNube'

/**
 * The cloud surely keeps two columns of an entry of the configuration: "clave" and "valor". So where it keeps no others, all else is
 * folded into "valor". That goes and comes whole: what two tills write at once into one entry is joined here, and what got lost in
 * the cloud by it is sent once more.
 */
type Campos = CambioFila['campos']

export const CONFIGURACION = 'configuracion'
/** Under these names stands what the cloud has in "valor" of an entry, and which of them lack something there. */
const DOBLADAS = 'entrada_nube'
const INCOMPLETAS = 'entrada_incompleta'

export const estaVacio = (valor: unknown): boolean =>
  valor === null || valor === undefined || valor === '' || (Array.isArray(valor) && valor.length === 0)

/** For a cloud that has none of them, or none any more. */
export const olvidarDobladas: Sentencia = {
  sql: 'DELETE FROM sync_hecho WHERE tabla IN (?, ?)',
  args: [DOBLADAS, INCOMPLETAS],
}

const conocidas = columnasNube[CONFIGURACION]!.columnas
const DE_LA_FILA = ['id', 'borrado_en', 'actualizado_en']
const SOLO_COLUMNA = [...DE_LA_FILA, 'clave', 'valor']
const tieneColumna = (columna: string) => conocidas.has(columna) || DE_LA_FILA.includes(columna)

const leerValor = ({ valor }: Campos): Campos | undefined => {
  const leido = typeof valor === 'string' ? leerJson(valor) : valor
  return esObjeto(leido) ? leido : undefined
}

/** What an entry tells of a row of another table, under that row's name, is joined column by column. */
const esDeFila = (clave: string) => clave.includes(' ')

export const juntar = (previo: Campos, nuevo: Campos): Campos => ({
  ...previo,
  ...Object.fromEntries(
    Object.entries(nuevo).map(([clave, valor]) => [
      clave,
      esDeFila(clave) ? { ...leerObjeto(previo[clave]), ...leerObjeto(valor) } : valor,
    ]),
  ),
})

const leFalta = (tiene: Campos, debia: Campos): boolean =>
  Object.entries(debia).some(([clave, valor]) =>
    esDeFila(clave)
      ? leFalta(leerObjeto(tiene[clave]), leerObjeto(valor))
      : !estaVacio(valor) && !(clave in tiene),
  )

/** What the cloud has in "valor" of these entries. */
export async function leerDobladas(base: BaseAbierta, ids: Iterable<string>): Promise<Map<string, Campos>> {
  const leidas = await leerEspejo(
    base,
    [...new Set(ids)].map(id => ({ tabla: DOBLADAS, id })),
  )
  return new Map([...leidas].map(([clave, valor]) => [clave.slice(DOBLADAS.length + 1), valor]))
}

/** Where the cloud keeps all columns there are none. */
export const hayDobladas = async (base: BaseAbierta): Promise<boolean> =>
  (await base.consultar('SELECT 1 FROM sync_hecho WHERE tabla = ? LIMIT 1', [DOBLADAS])).length > 0

const guardarEn = (tx: Cambios, tabla: string, id: string, json: Campos) =>
  tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify(json), updatedAt: isoLocal() })

/** The entry as the cloud keeps it in any case, and what each value was there; `dobladas` learns what it will have then. */
export function doblar(fila: CambioFila, dobladas: Map<string, Campos>): CambioFila {
  const columnas = Object.entries(leerEntrada(fila.campos))
  const caben = columnas.filter(([columna]) => tieneColumna(columna))
  if (caben.length === columnas.length && !dobladas.has(fila.id)) return fila
  // Others read "valor" alone where there is one: it has all.
  const otras = Object.fromEntries(columnas.filter(([columna]) => !SOLO_COLUMNA.includes(columna)))
  const previo = dobladas.get(fila.id)
  const valor = juntar(previo ?? {}, otras)
  dobladas.set(fila.id, valor)
  const antes = previo && Object.fromEntries(Object.keys(valor).map(clave => [clave, previo[clave] ?? null]))
  return { ...fila, campos: { ...Object.fromEntries(caben), valor }, ...(antes && { antes }) }
}

/** Entries that the cloud has taken. */
export function guardarDobladas(tx: Cambios, filas: readonly CambioFila[]): void {
  for (const { id, campos } of filas) {
    const valor = leerValor(campos)
    if (valor) guardarEn(tx, DOBLADAS, id, valor)
  }
}

/** Entries that came, each with a column for everything that was ever in it. `anotar` keeps that for the next time. */
export async function recibirDobladas(
  base: BaseAbierta,
  filas: readonly CambioFila[],
): Promise<{ filas: CambioFila[]; anotar: (tx: Cambios) => void }> {
  const dobladas = await leerDobladas(
    base,
    filas.flatMap(({ id, campos }) => (leerValor(campos) ? id : [])),
  )
  const anotaciones: ((tx: Cambios) => void)[] = []
  const abiertas = filas.map(fila => {
    const { id, campos } = fila
    const valor = leerValor(campos)
    if (!valor) return fila
    const previo = dobladas.get(id) ?? {}
    const todo = juntar(previo, valor)
    const incompleta = !campos.borrado_en && leFalta(valor, previo)
    anotaciones.push(tx => {
      guardarEn(tx, DOBLADAS, id, todo)
      if (incompleta) guardarEn(tx, INCOMPLETAS, id, { clave: leerTexto(campos.clave) })
    })
    return { ...fila, campos: leerEntrada({ ...campos, valor: todo }) }
  })
  return {
    filas: abiertas,
    anotar: tx => {
      for (const anotar of anotaciones) anotar(tx)
    },
  }
}

/** Entries of which the cloud has lost something. */
export async function leerIncompletas(base: BaseAbierta): Promise<CambioFila[]> {
  const filas = await base.consultar<{ id: string; clave: string }>(
    "SELECT id, json ->> '$.clave' clave FROM sync_hecho WHERE tabla = ?",
    [INCOMPLETAS],
  )
  const dobladas = await leerDobladas(
    base,
    filas.map(({ id }) => id),
  )
  return filas.map(({ id, clave }) => ({
    tabla: CONFIGURACION,
    id,
    campos: { clave, valor: dobladas.get(id) ?? {} },
  }))
}

export function olvidarIncompletas(tx: Cambios, filas: readonly CambioFila[]): void {
  for (const { id } of filas) tx.borrar('sync_hecho', { tabla: INCOMPLETAS, id })
}

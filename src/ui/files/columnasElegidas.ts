import { leerJson, leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import type { ColumnasElegidas, LecturaImportacion } from './importacion'

/** What the user has said of columns, by the headers of the whole file: next month's list has the same. */
const CLAVE = 'importar.columnas'
const LISTAS_RECORDADAS = 20

type Columnas = Pick<LecturaImportacion<unknown>, 'columnas'>

const recordadas = () => Object.entries(leerObjeto(leerJson(plataforma().preferencias.leer(CLAVE))))

const comoSeRecuerda = (lista: string, { columnas = [] }: Columnas) =>
  [lista, ...columnas.map(({ encabezado }) => encabezado)].join('|')

/** What he said of a file with these very headers; `lista` is what such files are read for. */
export function columnasRecordadas(lista: string, lectura: Columnas): ColumnasElegidas | undefined {
  const clave = comoSeRecuerda(lista, lectura)
  const dichas = recordadas().find(([otra]) => otra === clave)?.[1]
  if (!dichas) return undefined
  const pares = leerLista(dichas).map(leerLista)
  return new Map(pares.map(([lugar, campo]) => [Number(lugar), leerTexto(campo)]))
}

/** The column in that place is this; empty: nothing of use. It is remembered. */
export function elegirColumna(
  lista: string,
  lectura: Columnas,
  elegidas: ColumnasElegidas,
  lugar: number,
  campo: string,
): ColumnasElegidas {
  // Another one that he called so himself gives way.
  const otras = [...elegidas].filter(([, suyo]) => !campo || suyo !== campo)
  const nuevas = new Map(otras).set(lugar, campo)
  const clave = comoSeRecuerda(lista, lectura)
  const todas = [...recordadas().filter(([otra]) => otra !== clave), [clave, [...nuevas]]]
  void plataforma().preferencias.guardar(
    CLAVE,
    JSON.stringify(Object.fromEntries(todas.slice(-LISTAS_RECORDADAS))),
  )
  return nuevas
}

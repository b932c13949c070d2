import {
  diceNo,
  leerBandera,
  leerFechaFlexible,
  leerJson,
  leerObjetos,
  leerRealFlexible,
  leerSinBlancos,
  leerTexto,
} from '#data/database/valores'
import type { Registro } from '#data/sync/Coleccion'
import type { Json, OpcionesRegistros } from './Registros'

/** One thing that a record holds, and how its row has it. */
interface Columna<V> {
  /** In the row; where missing, it is called as in the record. */
  readonly nombre?: string
  /** `numero` is the record's own. Odd values never fail. */
  readonly leer: (valor: unknown, numero: number) => V
  /** Missing: it is only read. */
  readonly escribir?: (valor: V) => unknown
  /** It is the sum of this account of the ledger. */
  readonly cuenta?: string
  /** Its table has no such column: it stands in an entry beside the row. */
  readonly aparte?: true
}

const igual = (valor: unknown) => valor

const de =
  <V>(leer: (valor: unknown) => V, escribir: (valor: V) => unknown = igual) =>
  (nombre?: string): Columna<V> => ({ nombre, leer, escribir })

const enMayusculas = (valor: unknown) => leerSinBlancos(valor).toUpperCase()

/** What records are made of: `telefono: columna.texto()`, `creadoEn: columna.fecha('fecha_compra')`. */
export const columna = {
  texto: de(leerSinBlancos, leerSinBlancos),
  mayusculas: de(enMayusculas, enMayusculas),
  /** One of many words; this one where the row has none. */
  clave: (usual: string, nombre?: string): Columna<string> => ({
    nombre,
    leer: valor => leerSinBlancos(valor) || usual,
    escribir: leerSinBlancos,
  }),
  /** UUID of another record, or empty. */
  referencia: de(leerTexto, uuid => uuid || null),
  /** 0 where nothing is known … */
  numero: de(valor => leerRealFlexible(valor) ?? 0),
  /** … or nothing. */
  numeroOpcional: de(leerRealFlexible),
  /** This one where the row has none. */
  numeroUsual: (usual: number, nombre?: string): Columna<number> => ({
    nombre,
    leer: valor => leerRealFlexible(valor) ?? usual,
    escribir: igual,
  }),
  siNo: de(leerBandera),
  /** Yes, unless the row says no. */
  siUsual: de(valor => !diceNo(valor)),
  /** A day of the calendar, "2026-03-05": whatever comes with a time counts for that day, and what is no such day for none. */
  dia: de(valor => /^\d{4}-\d\d-\d\d/.exec(leerSinBlancos(valor))?.[0] ?? '', leerSinBlancos),
  fecha: de(leerFechaFlexible, fecha => fecha?.toISOString()),
  /** One of these, in any case of letters; the first where it is none. */
  opcion: <const O extends string>(opciones: readonly [O, ...O[]], nombre?: string): Columna<O> => ({
    nombre,
    leer: valor =>
      opciones.find(opcion => opcion.toUpperCase() === leerSinBlancos(valor).toUpperCase()) ?? opciones[0],
    escribir: igual,
  }),
  /** Lines that are kept in the row itself: `lineas: columna.lista(COLUMNAS_LINEA)`. */
  lista: <C extends Columnas>(columnas: C, nombre?: string): Columna<readonly Valores<C>[]> => {
    const { leer, escribir } = describir(columnas)
    return {
      nombre,
      leer: valor =>
        leerObjetos(typeof valor === 'string' ? leerJson(valor) : valor).map(linea => {
          const { idUuid: _, ...valores } = leer(linea, 0)
          return valores as unknown as Valores<C>
        }),
      escribir: lineas => lineas.map(linea => escribir(linea as unknown as RegistroDe<C>)),
    }
  },
  /** Its row says that it isn't "activo". */
  oculto: (nombre = 'activo'): Columna<boolean> => ({
    nombre,
    leer: diceNo,
    escribir: oculto => !oculto,
  }),
  /** The record's number for life. */
  numeroPropio: (): Columna<number> => ({ leer: (_, numero) => numero }),
  /** A debt: the sum of all that changed it. Nobody writes it. */
  saldo: (cuenta: string): Columna<number> => ({ cuenta, leer: () => 0 }),
}

// biome-ignore lint/suspicious/noExplicitAny: each column has a type of its own
type Columnas = Readonly<Record<string, Columna<any>>>

type Valores<C> = { readonly [campo in keyof C]: C[campo] extends Columna<infer V> ? V : never }
type Opcionales<V> = { [campo in keyof V]: undefined extends V[campo] ? campo : never }[keyof V]

/** The record that these columns make; what may be unknown may be missing. */
export type RegistroDe<C extends Columnas, V = Valores<C>> = Registro &
  Pick<V, Exclude<keyof V, Opcionales<V>>> &
  Partial<Pick<V, Opcionales<V>>>

/** Columns that the table lacks: `{ titulo: columna.texto(), ...enEntrada({ persona: columna.referencia() }) }`. */
export const enEntrada = <C extends Columnas>(columnas: C): C =>
  Object.fromEntries(
    Object.entries(columnas).map(([campo, columna]) => [campo, { ...columna, aparte: true }]),
  ) as unknown as C

/** For a store of such records: `new RegistrosNube<Proveedor>({ …, ...describir(COLUMNAS) })`. */
export function describir<C extends Columnas>(
  columnas: C,
): Pick<OpcionesRegistros<RegistroDe<C>>, 'leer' | 'escribir' | 'saldos' | 'camposAparte'> {
  const campos = Object.entries(columnas)
  const escritos = campos.flatMap(([campo, { nombre = campo, escribir }]) =>
    escribir ? [{ campo, nombre, escribir }] : [],
  )
  // Filled in one by one, an object of many fields takes ten times the memory: tens of thousands of them are copies of this one.
  const modelo: Json = JSON.parse(
    JSON.stringify(Object.fromEntries([['idUuid', ''], ...campos.map(([campo]) => [campo, ''])])),
  )
  return {
    leer: (fila, numero) => {
      const registro: Json = { ...modelo, idUuid: leerTexto(fila.id) }
      for (const [campo, { nombre = campo, leer }] of campos) registro[campo] = leer(fila[nombre], numero)
      return registro as RegistroDe<C>
    },
    escribir: registro =>
      Object.fromEntries(
        escritos.map(({ campo, nombre, escribir }) => [nombre, escribir((registro as Json)[campo])]),
      ),
    camposAparte: Object.fromEntries(
      campos.flatMap(([campo, { nombre = campo, aparte }]) => (aparte ? [[campo, nombre]] : [])),
    ),
    saldos: Object.fromEntries(campos.flatMap(([campo, { cuenta }]) => (cuenta ? [[campo, cuenta]] : []))),
  }
}

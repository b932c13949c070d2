import type { Json } from './Registros'

/**
 * One thing that a record holds, where its kind has a table of its own on this device. The JSON in there names it as the
 * record does.
 */
export interface Campo<V> {
  /** From that JSON, whatever somebody has put there: odd values never fail. */
  readonly leer: (valor: unknown, json: Json) => V
  /** Other names that it may have there. */
  readonly tambien?: readonly string[]
  /** As the JSON keeps it, where not as it is. False: something else knows it, as the ledger knows a debt. */
  readonly guardar?: false | ((valor: V) => unknown)
  /** Few records have it: in the others it takes no room. */
  readonly raro?: true
}

// biome-ignore lint/suspicious/noExplicitAny: each field has a type of its own
export type Campos = Readonly<Record<string, Campo<any>>>

type Valores<C> = {
  readonly [campo in keyof C]: C[campo] extends { leer(...de: never): infer V } ? V : never
}
type Opcionales<V> = { [campo in keyof V]: undefined extends V[campo] ? campo : never }[keyof V]

/** The record that these fields make; what may be unknown may be missing. */
export type DeCampos<C, V = Valores<C>> = Pick<V, Exclude<keyof V, Opcionales<V>>> &
  Partial<Pick<V, Opcionales<V>>>

/** An empty text says no more than none. */
const dice = (valor: unknown) => valor != null && (typeof valor !== 'string' || valor.trim() !== '')

/** How such records are read and kept: only what differs from an empty one, so that very many load fast. */
export function conCampos<R extends object>(campos: Campos) {
  const porNombre = new Map<string, (Campo<unknown> & { campo: string })[]>()
  for (const [campo, de] of Object.entries(campos))
    for (const nombre of [campo, ...(de.tambien ?? [])])
      porNombre.set(nombre, [...(porNombre.get(nombre) ?? []), { campo, ...de }])
  // Filled in one by one, an object of many fields takes ten times the memory: tens of thousands of them are copies of this one.
  const todos = Object.entries(campos).filter(([, { raro }]) => !raro)
  const vacio: Json = JSON.parse(JSON.stringify(Object.fromEntries(todos.map(([campo]) => [campo, '']))))
  for (const [campo, { leer }] of todos) vacio[campo] = leer(undefined, {})

  return {
    leer(json: Json): R {
      const registro = { ...vacio }
      for (const nombre in json) {
        const suyos = porNombre.get(nombre)
        if (suyos)
          for (const { campo, leer, tambien, raro } of suyos) {
            const dicho = tambien && !dice(json[campo]) ? tambien.find(otro => dice(json[otro])) : undefined
            const valor = leer(json[dicho ?? campo], json)
            if (!raro || valor !== undefined) registro[campo] = valor
          }
      }
      return registro as R
    },
    guardar(registro: R): Json {
      const json: Json = {}
      for (const [campo, { guardar }] of Object.entries(campos)) {
        const valor = (registro as Json)[campo]
        const nada = Array.isArray(valor) ? !valor.length : valor === vacio[campo]
        if (!nada && guardar !== false) json[campo] = guardar ? guardar(valor) : valor
      }
      return json
    },
  }
}

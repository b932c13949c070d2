import { COMUNES, columnasNube } from '#data/sync/door/columnasNube'
import { TABLA_UBICACIONES } from '#data/sync/tablas'

/** What this cloud does with columns that none is known to have: it keeps them, drops them, or refuses the whole row. */
const TEMPLES = ['guarda', 'tira', 'rechaza'] as const
type Temple = (typeof TEMPLES)[number]

/**
 * Ways of answering that are as good as the usual ones. `valor`: settings come as one value, an object or its text. `textos`:
 * numbers as text. `horas`: a day with a time. `nulos`: a row has all columns of its table, also those that nobody filled.
 * `callada`: only refused rows get a result. `direccion`: a business has an address of its own, and is nowhere else.
 */
const RAREZAS = ['valor', 'textos', 'horas', 'nulos', 'callada', 'direccion'] as const
type Rareza = (typeof RAREZAS)[number]

export interface Caracter {
  readonly temple: Temple
  readonly rarezas: ReadonlySet<Rareza>
}

export interface OpcionesCaracter {
  temple?: Temple
  /** "rara" is all of them but an address of its own: this program follows a business only to one that is encrypted. */
  rarezas?: readonly (Rareza | 'rara')[]
}

const DE_COSTUMBRE: Temple = 'tira'

/** What isn't said here is said by the environment, for a whole run: TIENDORA_NUBE=rechaza,rara. */
export function leerCaracter({ temple, rarezas }: OpcionesCaracter = {}): Caracter {
  const dichas = (process.env.TIENDORA_NUBE ?? '').split(/[\s,]+/).filter(Boolean)
  const conocidas: readonly string[] = [...TEMPLES, ...RAREZAS, 'rara']
  const rara = dichas.find(palabra => !conocidas.includes(palabra))
  if (rara) throw new Error(`TIENDORA_NUBE: ${rara} no es ${conocidas.join(', ')}`)
  const pedidas: readonly string[] = rarezas ?? dichas
  return {
    temple: temple ?? TEMPLES.find(uno => dichas.includes(uno)) ?? DE_COSTUMBRE,
    rarezas: new Set(
      RAREZAS.filter(una => (una !== 'direccion' && pedidas.includes('rara')) || pedidas.includes(una)),
    ),
  }
}

type Campos = Record<string, unknown>

/** Where people are concerns nobody but this table, whose columns nobody has named. */
const conoce = (tabla: string, columna: string) =>
  tabla === TABLA_UBICACIONES || COMUNES.has(columna) || (columnasNube[tabla]?.columnas.has(columna) ?? false)

/** What the table takes of a change; nothing where it takes none of it. */
export function admitir({ temple }: Caracter, tabla: string, campos: Campos): Campos | undefined {
  const columnas = Object.entries(campos)
  const conocidas = columnas.filter(([columna]) => conoce(tabla, columna))
  if (temple === 'guarda' || conocidas.length === columnas.length) return campos
  return temple === 'tira' ? Object.fromEntries(conocidas) : undefined
}

const DEL_RENGLON = [
  'id',
  'clave',
  'borrado_en',
  'actualizado_en',
  'id_tenant',
  'version',
  'id_dispositivo_origen',
]
const DIA = /^\d{4}-\d\d-\d\d$/

/** Settings as one value: every other one as text. */
function enValor(fila: Campos): Campos {
  const columnas = Object.entries(fila)
  const suyas = columnas.filter(([columna]) => !DEL_RENGLON.includes(columna) && columna !== 'valor')
  const valor = { ...objetoDe(fila.valor), ...Object.fromEntries(suyas) }
  return {
    ...Object.fromEntries(columnas.filter(([columna]) => DEL_RENGLON.includes(columna))),
    valor: Number.parseInt(String(fila.id).at(-1)!, 16) % 2 ? JSON.stringify(valor) : valor,
  }
}

/** A row as this cloud tells it. */
export function contar({ rarezas }: Caracter, tabla: string, fila: Campos): Campos {
  if (!rarezas.size) return fila
  const { columnas = [], soloVienen = [] } = columnasNube[tabla] ?? {}
  const vacias = rarezas.has('nulos') ? [...columnas, ...soloVienen, 'borrado_en'] : []
  const entera = { ...Object.fromEntries(vacias.map(columna => [columna, null])), ...fila }
  if (tabla === 'configuracion') return rarezas.has('valor') ? enValor(fila) : entera
  return Object.fromEntries(
    Object.entries(entera).map(([columna, valor]) => {
      if (rarezas.has('textos') && typeof valor === 'number') return [columna, String(valor)]
      const conHora = rarezas.has('horas') && typeof valor === 'string' && DIA.test(valor)
      return [columna, conHora ? `${valor}T00:00:00.000Z` : valor]
    }),
  )
}

function objetoDe(valor: unknown): Campos {
  const leido = typeof valor === 'string' ? JSON.parse(valor || '{}') : valor
  return leido && typeof leido === 'object' && !Array.isArray(leido) ? leido : {}
}

/** What a setting says, however it came. */
export const ajusteDe = (fila: Campos): Campos => ({ ...objetoDe(fila.valor), ...fila })

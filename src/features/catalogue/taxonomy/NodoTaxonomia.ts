import { uuidONulo } from '#data/database/ids'
import { diceNo, leerEnteroFlexible, leerObjeto, leerTexto } from '#data/database/valores'

/** The levels of the catalogue's order, from the top: where a product lives, and the tags that it carries. */
export const NIVELES = ['departamento', 'categoria', 'subcategoria', 'grupo', 'subgrupo', 'etiqueta'] as const
export type NivelArbol = (typeof NIVELES)[number]

/** The places above a record, each by its UUID. */
type Lugar = { readonly [N in Exclude<NivelArbol, 'etiqueta'>]?: string }

/** A department, category, subcategory, group of tags, subgroup or tag: they differ in where they may hang. */
export interface NodoTaxonomia {
  readonly idUuid: string
  readonly nivel: NivelArbol
  readonly nombre: string
  readonly en: Lugar
  readonly orden: number
  readonly oculto: boolean
  /** Of a group: one product may have several of its tags. */
  readonly permiteMultiples: boolean
}

type Fila = Record<string, unknown>

/** What each level may hang in, the nearest first. A group may also hang in nothing: then it is for all departments. */
export const LUGARES: Record<NivelArbol, readonly Exclude<NivelArbol, 'etiqueta'>[]> = {
  departamento: [],
  categoria: ['departamento'],
  subcategoria: ['categoria', 'departamento'],
  grupo: ['subcategoria', 'categoria', 'departamento'],
  subgrupo: ['grupo'],
  etiqueta: ['subgrupo', 'grupo'],
}

/** The cloud's table of each level. It has none for the others: they are entries of the business's configuration. */
const TABLAS: Partial<Record<NivelArbol, string>> = {
  departamento: 'departamentos',
  grupo: 'grupos_etiquetas',
  etiqueta: 'etiquetas',
}
const CONFIGURACION = 'configuracion'
const CLAVE = /^catalogo\.(categoria|subcategoria|subgrupo)\./

export const TABLAS_TAXONOMIA = [...Object.values(TABLAS), CONFIGURACION]
export const tablaDe = (nivel: NivelArbol): string => TABLAS[nivel] ?? CONFIGURACION

/** The place that a record gets by hanging in another one. */
export function lugarEn(nivel: NivelArbol, padre: NodoTaxonomia | undefined): Lugar {
  if (!padre) return {}
  const lugares: Lugar = { ...padre.en, [padre.nivel]: padre.idUuid }
  return Object.fromEntries(LUGARES[nivel].flatMap(n => (lugares[n] ? [[n, lugares[n]]] : [])))
}

function nivelDeFila(tabla: string, fila: Fila): NivelArbol | undefined {
  if (tabla === CONFIGURACION) return CLAVE.exec(leerTexto(fila.clave))?.[1] as NivelArbol | undefined
  return NIVELES.find(nivel => TABLAS[nivel] === tabla)
}

/** From a row of the cloud; nothing where it is none of these records. */
export function leerNodo(tabla: string, fila: Fila): NodoTaxonomia | undefined {
  const nivel = nivelDeFila(tabla, fila)
  const idUuid = uuidONulo(fila.id)
  if (!nivel || !idUuid) return undefined
  const campos = tabla === CONFIGURACION ? leerObjeto(fila.valor) : fila
  const nombre = leerTexto(campos.nombre).trim()
  if (!nombre) return undefined
  return {
    idUuid,
    nivel,
    nombre,
    en: Object.fromEntries(
      LUGARES[nivel].flatMap(lugar => {
        const uuid = uuidONulo(campos[`id_${lugar}`])
        return uuid ? [[lugar, uuid]] : []
      }),
    ),
    orden: leerEnteroFlexible(campos.orden) ?? 0,
    oculto: diceNo(campos.activo),
    permiteMultiples: campos.permite_multiples === true,
  }
}

/** All columns of its row. */
export function nodoAFila({
  idUuid,
  nivel,
  nombre,
  en,
  orden,
  oculto,
  permiteMultiples,
}: NodoTaxonomia): Fila {
  const campos: Fila = {
    nombre,
    ...Object.fromEntries(LUGARES[nivel].map(lugar => [`id_${lugar}`, en[lugar] ?? null])),
    ...(nivel !== 'departamento' && nivel !== 'etiqueta' && { orden }),
    ...(nivel === 'grupo' && { permite_multiples: permiteMultiples }),
    activo: !oculto,
  }
  return TABLAS[nivel] ? campos : { clave: `catalogo.${nivel}.${idUuid}`, valor: campos }
}

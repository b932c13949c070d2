import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { obtenerGruposCompatibilidad, obtenerListaRelaciones } from '#features/autoparts/ListaRelaciones'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'

/** Products that go with one, under the heading that tells why. */
export interface PestanaCompatibles {
  readonly etiqueta: string
  readonly articulos: readonly Articulo[]
}

export const SIN_RELACION = 'Sin relación'

/** How much it says that two products share a tag of this group … */
const PESOS_COMPATIBILIDAD: Readonly<Record<string, number>> = {
  marca: 40,
  'tipo senal': 35,
  interfaz: 30,
  'compatible dvr': 25,
  fibra: 20,
  resolucion: 15,
}
const pesoDe = (grupo: string) => PESOS_COMPATIBILIDAD[normalizarTexto(grupo)] ?? 10
/** … and how much it takes for them to go together. */
const PESO_MINIMO = 50

const ETIQUETAS: Readonly<Record<string, string>> = {
  marca: 'Misma marca',
  'tipo senal': 'Mismo tipo señal',
  'compatible dvr': 'Compatible DVR',
  resolucion: 'Misma resolución',
  interfaz: 'Misma interfaz',
  fibra: 'Misma fibra',
}

const MAXIMO_POR_PESTANA = 8
const MAXIMO_DE_ETIQUETAS = 3

const grupoDe = ({ nombreGrupo, idGrupoEtiqueta }: EtiquetaArticulo) =>
  nombreGrupo?.trim().toLowerCase() ?? `grupo-${idGrupoEtiqueta}`

function etiquetaPestana(grupo: string): string {
  const propio = ETIQUETAS[normalizarTexto(grupo)]
  return propio ?? (grupo ? grupo[0]!.toUpperCase() + grupo.slice(1) : 'Compatibles')
}

/** What somebody has linked, under the groups that he chose. */
function vinculados(articulo: Articulo): PestanaCompatibles[] {
  const grupos = new Map<string, Articulo[]>()
  for (const { idProducto, idGrupo } of obtenerListaRelaciones().relacionesDe(articulo.idUuid)) {
    const otro = buscar('ListaArticulos').porUuid(idProducto)
    if (!otro) continue
    const grupo = obtenerGruposCompatibilidad().porUuid(idGrupo)?.nombre || SIN_RELACION
    grupos.set(grupo, [...(grupos.get(grupo) ?? []), otro])
  }
  return [...grupos]
    .map(([etiqueta, articulos]) => ({
      etiqueta,
      articulos: articulos.sort((a, b) => compararNombres(a.nombre, b.nombre)),
    }))
    .sort(
      (a, b) =>
        Number(a.etiqueta === SIN_RELACION) - Number(b.etiqueta === SIN_RELACION) ||
        compararNombres(a.etiqueta, b.etiqueta),
    )
}

/** What shares enough tags with it, in the same department. */
function porEtiquetas(articulo: Articulo, vistos: ReadonlySet<Articulo>): PestanaCompatibles[] {
  const { idDepartamento } = articulo
  /** The group of each of its tags: a tag belongs to one only. */
  const propias = new Map(
    articulo.etiquetas
      .filter(una => !una.oculta && grupoDe(una) !== 'tipo producto')
      .map(una => [una.idEtiqueta, grupoDe(una)]),
  )
  if (idDepartamento === undefined || propias.size === 0) return []
  const enOrden = [...new Set(propias.values())].sort((a, b) => pesoDe(b) - pesoDe(a))
  const hallados = buscar('ListaArticulos').todos.flatMap(otro => {
    if (otro.idDepartamento !== idDepartamento || otro === articulo || vistos.has(otro)) return []
    if (!otro.etiquetas.some(({ idEtiqueta }) => propias.has(idEtiqueta))) return []
    const suyos = new Set(otro.etiquetas.map(({ idEtiqueta }) => propias.get(idEtiqueta)))
    const comunes = enOrden.filter(grupo => suyos.has(grupo))
    const peso = comunes.reduce((suma, grupo) => suma + pesoDe(grupo), 0)
    return peso < PESO_MINIMO ? [] : [{ otro, peso, grupo: comunes[0]! }]
  })
  hallados.sort((a, b) => b.peso - a.peso || compararNombres(a.otro.nombre, b.otro.nombre))
  return enOrden
    .map(grupo => ({
      etiqueta: etiquetaPestana(grupo),
      articulos: hallados.flatMap(uno => (uno.grupo === grupo ? uno.otro : [])).slice(0, MAXIMO_POR_PESTANA),
    }))
    .filter(({ articulos }) => articulos.length > 0)
    .slice(0, MAXIMO_DE_ETIQUETAS)
}

/** What goes with a product: first what somebody has linked to it, then what its tags tell. */
export function seccionesCompatibles(articulo: Articulo): PestanaCompatibles[] {
  const deMano = vinculados(articulo)
  const vistos = new Set(deMano.flatMap(({ articulos }) => articulos))
  return [...deMano, ...porEtiquetas(articulo, vistos)]
}

/** Why nothing goes with it. */
export function mensajeSinCompatibles({ etiquetas }: Articulo): string {
  if (etiquetas.length === 0) return 'Etiqueta los productos para ver compatibles.'
  const grupos = etiquetas.map(una => una.nombreGrupo?.trim().toLowerCase()).filter(Boolean)
  return grupos.length > 0 && grupos.every(grupo => grupo === 'interfaz' || grupo === 'fibra')
    ? 'Solo Interfaz/Fibra no alcanza. Agrega Marca (ej. Hikvision) en ambos productos, o vincúlalos en Editar → Productos relacionados.'
    : 'Sin compatibles con las etiquetas actuales. Revisa Marca, Tipo señal e Interfaz.'
}

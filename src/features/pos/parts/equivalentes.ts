import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto, raizDe } from '#business/article/textosBusqueda'
import { precioHoy } from '#business/price/precioHoy'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { NOMBRES_DE_PIEZAS } from '#features/autoparts/textos'
import { CALIDADES, POSICIONES } from '#features/autoparts/vocabulario'
import { buscar } from '#registry'

/** Another part that can take the place of one, and why. */
interface AlternativaCompatible {
  readonly articulo: Articulo
  /** "Cruce equivalente (D1060-50Y90)" */
  readonly motivo: string
}

/** Many words mean one part. */
const porNombre = new Map(
  NOMBRES_DE_PIEZAS.flatMap(([primero = '', ...otros]) =>
    [primero, ...otros].map(nombre => [raizDe(nombre), raizDe(primero)] as const),
  ),
)
const palabrasDe = (texto: string) =>
  normalizarTexto(texto)
    .split(/[^a-z0-9]+/)
    .filter(palabra => /^[a-z]{3,}$/.test(palabra))
/** Names are made of few words. */
const llamadas = new Map<string, string>()
function llamada(palabra: string): string {
  let pieza = llamadas.get(palabra)
  if (pieza === undefined) {
    const raiz = raizDe(palabra)
    pieza = porNombre.get(raiz) ?? raiz
    llamadas.set(palabra, pieza)
  }
  return pieza
}
const palabras = (texto: string) => palabrasDe(texto).map(llamada)

/** Words that tell parts of one kind from one another, and not what they are. */
const SENAS = new Set(
  palabras(
    `para del con sin kit juego par lado izquierdo izquierda derecho derecha delantero delantera trasero trasera genuino
    ${[...CALIDADES, ...POSICIONES].map(({ etiqueta }) => etiqueta).join(' ')}`,
  ),
)
const nombres = new WeakMap<Articulo, ReadonlySet<string>>()

/** What kind of part its name says that it is: without its side, its maker and the vehicles that it fits. */
function piezaDe(articulo: Articulo): ReadonlySet<string> {
  let nombre = nombres.get(articulo)
  if (!nombre) {
    const refacciones = obtenerRefacciones()
    const ajenas = refacciones.aplicacionesDe(articulo).flatMap(({ idVehiculo }) => {
      const vehiculo = refacciones.vehiculos.porUuid(idVehiculo)
      return vehiculo ? palabras(`${vehiculo.marca} ${vehiculo.modelo}`) : []
    })
    const sobran = new Set([
      ...SENAS,
      ...ajenas,
      ...palabras(refacciones.fichaDe(articulo)?.marca_pieza ?? ''),
    ])
    nombre = new Set(palabras(articulo.nombre).filter(palabra => !sobran.has(palabra)))
    nombres.set(articulo, nombre)
  }
  return nombre
}

/** "Filtro de aceite" and "filtro aceite sintético", but no air filter, and no alternator for the same car. */
function mismaPieza(uno: Articulo, otro: Articulo): boolean {
  const [menos, mas] = [piezaDe(uno), piezaDe(otro)].sort((a, b) => a.size - b.size)
  return menos!.size > 0 && [...menos!].every(palabra => mas!.has(palabra))
}

/** Tells at a glance most of what can't be the same part: a car has thousands. */
function puedeSer(articulo: Articulo): (otro: Articulo) => boolean {
  const pieza = piezaDe(articulo)
  const escritas = palabrasDe(articulo.nombre).filter(palabra => pieza.has(llamada(palabra)))
  const otrosNombres = NOMBRES_DE_PIEZAS.filter(grupo => grupo.some(una => escritas.includes(una))).flat()
  const inicios = [...new Set([...escritas, ...otrosNombres].map(palabra => palabra.slice(0, 4)))]
  return otro => {
    const texto = normalizarTexto(otro.nombre)
    return inicios.some(inicio => texto.includes(inicio))
  }
}

/**
 * What is on the shelf comes first, the cheapest before the others. A code in common says more than a vehicle in common.
 * `esAjena` knows what doesn't fit the customer's vehicle.
 */
export function equivalentesDe(
  articulo: Articulo,
  esAjena: (otro: Articulo) => boolean = () => false,
): readonly AlternativaCompatible[] {
  const refacciones = obtenerRefacciones()
  const articulos = buscar('ListaArticulos')
  const hallados = new Map<string, AlternativaCompatible>()
  const agregar = (idProducto: string, motivo: string, sirve: (otro: Articulo) => boolean = () => true) => {
    const otro = idProducto === articulo.idUuid ? undefined : articulos.porUuid(idProducto)
    if (otro && !hallados.has(idProducto) && sirve(otro)) hallados.set(idProducto, { articulo: otro, motivo })
  }
  for (const codigo of refacciones.codigosEscritosDe(articulo))
    for (const idProducto of refacciones.conCodigo(codigo))
      agregar(idProducto, `Cruce equivalente (${codigo.trim().toUpperCase()})`)
  const seLeParece = puedeSer(articulo)
  for (const { idVehiculo, posicion } of refacciones.aplicacionesDe(articulo)) {
    const { marca = '', modelo = '' } = refacciones.vehiculos.porUuid(idVehiculo) ?? {}
    for (const otra of refacciones.aplicaciones.por('vehiculo', idVehiculo)) {
      const lados = new Set([posicion, otra.posicion].filter(lado => lado && lado !== 'unica'))
      if (lados.size > 1) continue
      agregar(
        otra.idProducto,
        `Misma aplicación (${marca} ${modelo})`,
        otro => seLeParece(otro) && !esAjena(otro) && mismaPieza(articulo, otro),
      )
    }
  }
  return [...hallados.values()]
    .map(equivalente => ({
      equivalente,
      precio: precioHoy(equivalente.articulo).pagado,
      // Whose list of vehicles lacks this one may fit all the same, but nobody knows.
      reparo: Number(esAjena(equivalente.articulo)) * 2 + Number(!enExistencia(equivalente)),
    }))
    .sort((a, b) => a.reparo - b.reparo || a.precio - b.precio)
    .map(({ equivalente }) => equivalente)
}

export const enExistencia = ({ articulo: { esServicio, stock } }: AlternativaCompatible) =>
  esServicio || stock > 0

export const GAMAS = { economica: 'Económica', intermedia: 'Intermedia', original: 'Original' } as const
export type Gama = keyof typeof GAMAS

const DE_CALIDAD: Record<string, Gama> = {
  economica: 'economica',
  reconstruida: 'economica',
  usada: 'economica',
  original_oem: 'original',
  premium: 'original',
}

const gamaDe = (articulo: Articulo): Gama =>
  DE_CALIDAD[obtenerRefacciones().fichaDe(articulo)?.origen_calidad.toLowerCase() ?? ''] ?? 'intermedia'

/** Of each quality the part itself, else its cheapest equivalent. */
export function gamasDe(
  articulo: Articulo,
  equivalentes: readonly AlternativaCompatible[],
): { readonly [gama in Gama]?: Articulo } {
  const gamas: { [gama in Gama]?: Articulo } = {}
  for (const uno of [articulo, ...equivalentes.map(otro => otro.articulo)]) gamas[gamaDe(uno)] ??= uno
  return gamas
}

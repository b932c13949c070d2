/**
 * Services by name. Whoever owns a service adds it to `Servicios` by declaration merging, so that a look-up
 * needs no import of the service's code:
 *
 *     declare module '#registry' { interface Servicios { ServicioVentas: ServicioVentas } }
 *     const ventas = buscar('ServicioVentas')
 */
// biome-ignore lint/suspicious/noEmptyInterface: every service adds its own line by declaration merging
export interface Servicios {}

export type NombreServicio = keyof Servicios & string

interface OpcionesRegistro {
  /** Tells several objects of one kind apart, for instance two open tills. */
  etiqueta?: string
  /** The page that made the entry; it goes when that page closes. Without one it stays for the whole run. */
  ruta?: string
  /** Nothing takes its place while the program runs. */
  fijo?: true
}

interface Entrada {
  nombre: string
  fijo?: true
  ruta?: string
  valor: unknown
}

/** The entries of one name. Two open pages may each have an object of the same name: the newest one answers. */
const entradas = new Map<string, Entrada[]>()
const clave = (nombre: string, etiqueta?: string) => (etiqueta ? `${nombre}#${etiqueta}` : nombre)

function cerrar(entrada: Entrada) {
  const valor = entrada.valor as { alCerrar?: () => void } | undefined
  try {
    valor?.alCerrar?.()
  } catch (error) {
    console.error(`${entrada.nombre} failed to close`, error)
  }
}

/** Registers an object and gives it back; one of the same page (or, as here, of none) is closed and replaced. */
export function registrar<N extends NombreServicio>(
  nombre: N,
  valor: Servicios[N],
  { etiqueta, ruta, fijo }: OpcionesRegistro = {},
): Servicios[N] {
  const id = clave(nombre, etiqueta)
  const todas = entradas.get(id) ?? []
  if (todas[0]?.fijo) throw new Error(`${nombre} no se sustituye`)
  const anterior = todas.find(entrada => entrada.ruta === ruta)
  const nueva = { nombre, valor, ruta, fijo }
  const resto = todas.filter(entrada => entrada !== anterior)
  entradas.set(id, ruta ? [...resto, nueva] : [nueva, ...resto])
  if (anterior && anterior.valor !== valor) cerrar(anterior)
  return valor
}

export function estaRegistrado(nombre: NombreServicio, etiqueta?: string): boolean {
  return entradas.has(clave(nombre, etiqueta))
}

/** The object of that name. A missing one is a fault of the program, not of its user. */
export function buscar<N extends NombreServicio>(nombre: N, etiqueta?: string): Servicios[N] {
  const valor = buscarOpcional(nombre, etiqueta)
  if (valor === undefined) throw new Error(`Servicio no registrado: ${clave(nombre, etiqueta)}`)
  return valor
}

export const buscarOpcional = <N extends NombreServicio>(
  nombre: N,
  etiqueta?: string,
): Servicios[N] | undefined =>
  entradas.get(clave(nombre, etiqueta))?.at(-1)?.valor as Servicios[N] | undefined

/** For what is only there once somebody wants it: the first one who asks makes it. */
export const obtener = <N extends NombreServicio>(nombre: N, hacer: () => Servicios[N]): Servicios[N] =>
  buscarOpcional(nombre) ?? registrar(nombre, hacer())

function quitarDonde(id: string, sobra: (entrada: Entrada) => boolean) {
  const todas = entradas.get(id) ?? []
  const sobran = todas.filter(entrada => !entrada.fijo && sobra(entrada))
  const quedan = todas.filter(entrada => !sobran.includes(entrada))
  if (quedan.length > 0) entradas.set(id, quedan)
  else entradas.delete(id)
  sobran.forEach(cerrar)
}

export function quitar(nombre: NombreServicio, etiqueta?: string): void {
  const id = clave(nombre, etiqueta)
  const ultima = entradas.get(id)?.at(-1)
  quitarDonde(id, entrada => entrada === ultima)
}

/** Removes everything that a page registered; its objects' `alCerrar` runs. */
export function quitarDeRuta(ruta: string): void {
  for (const id of [...entradas.keys()]) quitarDonde(id, entrada => entrada.ruta === ruta)
}

/** For tests: how many entries there are, and an empty registry. */
export const cuantosRegistrados = () => [...entradas.values()].reduce((suma, todas) => suma + todas.length, 0)
export function vaciarRegistro(): void {
  const todas = [...entradas.values()].flat()
  entradas.clear()
  todas.forEach(cerrar)
}

import { type Articulo, LARGO_NOMBRE } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { mismoMonto, redondear3, sinHuecos } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { moverVariantes } from '../editor/partesVariantes'
import { obtenerListaVariantes } from '../ListaVariantes'
import { tocayoDe } from '../search/leerCodigo'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import type { FilaProducto } from './leerProductos'

type Suyo = Pick<VarianteProducto, 'codigoBarras' | 'sku' | 'costo' | 'precio'>

/** What a list tells of one size and colour. */
export interface TallaImportada extends Partial<Suyo> {
  readonly talla: string
  readonly color: string
  readonly existencia?: number
}

/** A row as it stands in the file: of a shirt there is one for each size and colour. */
export interface FilaConTalla extends FilaProducto {
  readonly talla?: string
  readonly color?: string
}

export const claveDe = ({ talla = '', color = '' }: Pick<FilaConTalla, 'talla' | 'color'>) =>
  normalizar(detalleVariante(talla, color))

const lugar = (titulo: string, una: Pick<FilaConTalla, 'talla' | 'color'>) => `${titulo}\n${claveDe(una)}`

/** What a row tells of: a product, one of its sizes, or what that is called where the business keeps none. */
export function nombresDe({ datos, talla, color }: FilaConTalla): string[] {
  const titulo = normalizar(datos.nombre ?? '')
  return [
    titulo,
    lugar(titulo, { talla, color }),
    normalizar([titulo, talla, color].filter(Boolean).join(' ')),
  ]
}

/** What all of them have: the product's own. */
const comun = <T>([uno, ...otros]: readonly T[]): T | undefined =>
  otros.every(otro => otro === uno) ? uno : undefined

/** The product in sizes that has a code of these rows, where it is called otherwise by now. */
function conSuCodigo(filas: readonly FilaConTalla[]): Articulo | undefined {
  const [articulo] = filas
    .flatMap(({ datos }) => [datos.codigoBarras, datos.sku])
    .flatMap(codigo => (codigo && buscar('ListaArticulos').porCodigo(codigo)) || [])
  return articulo && obtenerListaVariantes().guardadas(articulo.idUuid).length ? articulo : undefined
}

/**
 * Rows that differ only in size and colour are one product. One that stands alone keeps them in its name, unless the product is
 * there with others, as do all where the business doesn't keep sizes.
 */
export function juntarTallas(filas: readonly FilaConTalla[]): FilaProducto[] {
  const grupos = new Map<unknown, FilaConTalla[]>()
  for (const fila of filas) {
    const clave = claveDe(fila) ? normalizar(fila.datos.nombre ?? '') : fila
    grupos.set(clave, [...(grupos.get(clave) ?? []), fila])
  }
  if (!moduloEnUso('variantes')) return [...grupos.values()].flat().map(conTallaEnNombre)
  const conTallas = new Map(
    [...new Set(obtenerListaVariantes().todos.map(({ idProducto }) => idProducto))].flatMap(uuid => {
      const articulo = buscar('ListaArticulos').porUuid(uuid)
      return articulo ? [[normalizar(articulo.nombre), articulo]] : []
    }),
  )
  return [...grupos].flatMap(([clave, suyas]) => {
    const conocido = typeof clave === 'string' ? (conTallas.get(clave) ?? conSuCodigo(suyas)) : undefined
    return suyas.length > 1 || conocido ? [unaConTallas(suyas, conocido)] : suyas.map(conTallaEnNombre)
  })
}

function conTallaEnNombre({ talla, color, ...fila }: FilaConTalla): FilaProducto {
  const { nombre = '' } = fila.datos
  const faltan = [talla, color].filter(
    parte => parte && !` ${normalizar(nombre)} `.includes(` ${normalizar(parte)} `),
  )
  return faltan.length
    ? { ...fila, datos: { ...fila.datos, nombre: [nombre, ...faltan].join(' ').slice(0, LARGO_NOMBRE) } }
    : fila
}

const conNombre = (fila: FilaConTalla, nombre: string): FilaConTalla => ({
  ...fila,
  datos: { ...fila.datos, nombre },
})

/** The size that has a code of this row as its own, with its product. */
function tallaConSuCodigo({ datos: { codigoBarras, sku } }: FilaConTalla) {
  const lista = obtenerListaVariantes()
  const codigos = [codigoBarras, sku].flatMap(codigo => codigo || [])
  // Other programs write that of the product on each of its sizes, too.
  if (codigos.some(codigo => buscar('ListaArticulos').porCodigo(codigo))) return undefined
  const [una] = codigos.flatMap(codigo => lista.conBarras(codigo) ?? lista.conSku(codigo) ?? [])
  const articulo = una && buscar('ListaArticulos').porUuid(una.idProducto)
  return articulo && { una, articulo }
}

/**
 * Whoever brings the code of one size of a shirt means that size, whatever the list calls it: by itself, or as another size, it would
 * answer to the same scan. The other sizes that the list has under that name are of the same shirt, which got another one here.
 */
export function conTallasDeSusCodigos(
  filas: readonly FilaConTalla[],
  dichos: ReadonlySet<string>,
): readonly FilaConTalla[] {
  if (!moduloEnUso('variantes')) return filas
  const { todos } = buscar('ListaArticulos')
  const nombres = new Map<string, string>()
  const tituloDe = ({ datos }: FilaConTalla) => normalizar(datos.nombre ?? '')
  const halladas = filas.map(fila => {
    const { una, articulo } = tallaConSuCodigo(fila) ?? {}
    if (!una || !articulo) return fila
    const titulo = tituloDe(fila)
    const suyo = normalizar(articulo.nombre)
    if (claveDe(fila)) {
      const tocayo = tocayoDe(titulo, todos)
      // By name and size it is another one: only its code has slipped.
      if (tocayo && conocidas(tocayo).has(claveDe(fila))) return fila
      // The list tells of that size, too: its code is meant for a new one.
      const aparte = claveDe(fila) !== claveDe(una) || titulo !== suyo
      if (aparte && dichos.has(lugar(suyo, una))) return fila
      const renombrado = !tocayo && !dichos.has(suyo)
      if (renombrado) {
        nombres.set(titulo, articulo.nombre)
        const esNueva = claveDe(fila) !== claveDe(una) && dichos.has(lugar(titulo, una))
        if (esNueva || conocidas(articulo).has(claveDe(fila))) return conNombre(fila, articulo.nombre)
      }
    } else if (titulo !== suyo && tocayoDe(titulo, todos) && dichos.has(lugar(suyo, una)))
      return { ...fila, porNombre: true }
    return { ...conNombre(fila, articulo.nombre), talla: una.talla, color: una.color }
  })
  return halladas.map(fila => {
    const nombre = claveDe(fila) && nombres.get(tituloDe(fila))
    return nombre ? conNombre(fila, nombre) : fila
  })
}

/** What the list says of only some sizes of a product isn't so for the others. */
function faltanTallas(suyas: readonly FilaConTalla[], { idUuid }: Articulo): boolean {
  const dichas = new Set(suyas.map(claveDe))
  return obtenerListaVariantes()
    .guardadas(idUuid)
    .some(una => !dichas.has(claveDe(una)))
}

const deUnaSola = ({ idUuid }: Articulo, codigo: string): boolean => {
  const suyas = obtenerListaVariantes().guardadas(idUuid)
  return suyas.length > 1 && suyas.filter(una => tieneCodigo(una, codigo)).length === 1
}

/** Rows that mean the same size are one change of it, or its pieces would be counted for each. */
function sinRepetidas(filas: readonly FilaConTalla[]): readonly FilaConTalla[] {
  const suyas = new Map<string, FilaConTalla>()
  for (const fila of filas) {
    const antes = suyas.get(claveDe(fila))
    suyas.set(claveDe(fila), { ...antes, ...fila, datos: { ...antes?.datos, ...fila.datos } })
  }
  return [...suyas.values()]
}

function unaConTallas(filas: readonly FilaConTalla[], conocido?: Articulo): FilaProducto {
  const suyas = sinRepetidas(filas)
  const [primera] = suyas as readonly [FilaConTalla]
  const { talla: _, color: __, ...fila } = primera
  const deTodas = (campo: 'codigoBarras' | 'sku') => {
    const uno = comun(suyas.map(({ datos }) => datos[campo]))
    // Here it is that of one size alone.
    if (uno && conocido && deUnaSola(conocido, uno)) return undefined
    // A single row may have that of the product, too.
    return suyas.length > 1 || (uno && uno === conocido?.[campo]) ? uno : undefined
  }
  const [codigoBarras, sku] = [deTodas('codigoBarras'), deTodas('sku')]
  const otras = conocido && faltanTallas(suyas, conocido) ? conocido : undefined
  const { precioVenta, precioCompra } = otras ?? primera.datos
  const existencias = suyas.flatMap(({ existencia }) => existencia ?? [])
  const tallas = suyas.map(({ datos, existencia, talla = '', color = '' }): TallaImportada => {
    const propio = <C extends keyof typeof datos>(campo: C, deTodas: unknown) =>
      iguales(datos[campo], deTodas) ? undefined : (datos[campo] ?? undefined)
    return {
      ...sinHuecos({
        talla: talla.toUpperCase(),
        color,
        existencia,
        codigoBarras: propio('codigoBarras', codigoBarras),
        sku: propio('sku', sku),
      }),
      // One that had a price of its own may have that of all now.
      ...(datos.precioVenta != null && { precio: propio('precioVenta', precioVenta) }),
      ...(datos.precioCompra != null && { costo: propio('precioCompra', precioCompra) }),
    }
  })
  const { codigoBarras: ___, sku: ____, ...datos } = primera.datos
  return {
    ...fila,
    datos: {
      ...datos,
      ...sinHuecos({ codigoBarras, sku }),
      ...(otras && { precioVenta: undefined, precioCompra: undefined }),
    },
    ...(existencias.length && { existencia: redondear3(existencias.reduce((suma, una) => suma + una, 0)) }),
    tallas,
  }
}

/** What an import did to one size, as its diary keeps it. */
export interface TallaHecha {
  readonly id: string
  readonly delta: number
  /** Missing: it was made. */
  readonly antes?: Partial<Suyo>
  readonly despues?: Partial<Suyo>
}

const iguales = (uno: unknown, otro: unknown) =>
  typeof uno === 'number' && typeof otro === 'number' ? mismoMonto(uno, otro) : (uno ?? '') === (otro ?? '')

const conocidas = ({ idUuid }: Articulo) =>
  new Map(
    obtenerListaVariantes()
      .guardadas(idUuid)
      .map(una => [claveDe(una), una]),
  )

/** Whether the list tells another cost of a size that is there. */
export function cambiaCostoDeTalla(articulo: Articulo, { tallas = [], datos }: FilaProducto): boolean {
  const { precioCompra } = articulo
  const suyas = conocidas(articulo)
  return tallas.some(una => {
    const vista = suyas.get(claveDe(una))
    const ahora = una.costo ?? datos.precioCompra ?? precioCompra
    return vista !== undefined && 'costo' in una && !mismoMonto(vista.costo ?? precioCompra, ahora)
  })
}

/** The row without what it tells of the costs of sizes that are there. A new one costs what it cost. */
export function sinCostoDeTallas<F extends FilaProducto>(fila: F, articulo: Articulo): F {
  if (!fila.tallas) return fila
  const suyas = conocidas(articulo)
  const tallas = fila.tallas.map(una => {
    const { costo: _, ...sinCosto } = una
    return suyas.has(claveDe(una)) ? sinCosto : una
  })
  return { ...fila, tallas }
}

/** A code of a list that stays with whom it belongs to here: scanned, it would mean both. */
export interface CodigoAjeno {
  readonly codigo: string
  readonly de: Pick<Articulo, 'nombre'>
  /** For whom the list has it. */
  readonly quien: string
}

const CODIGOS = ['codigoBarras', 'sku'] as const

export type Codigos = { readonly [C in (typeof CODIGOS)[number]]?: string | null }

export const tieneCodigo = (uno: Codigos, codigo: string): boolean =>
  CODIGOS.some(campo => normalizarCodigo(uno[campo] ?? '') === normalizarCodigo(codigo))

/**
 * The sizes of a row without the codes that another size keeps, or, by `duenoAparte`, anything else: be it as barcode or as SKU.
 * Whoever keeps his own after all leaves it to none that asked for it.
 */
export function sinCodigosAjenos(
  { datos: { nombre = '' }, tallas = [] }: FilaProducto,
  visto: Articulo | undefined,
  duenoAparte: (codigo: string) => Pick<Articulo, 'nombre'> | undefined,
) {
  const suyas = visto ? conocidas(visto) : new Map<string, VarianteProducto>()
  const nombrar = ({ talla, color }: Pick<VarianteProducto, 'talla' | 'color'>) =>
    `${visto?.nombre ?? nombre} ${detalleVariante(talla, color)}`
  const quedan = new Map(tallas.map(una => [claveDe(una), una]))
  /** One that has it and keeps it; of several for whom the list has it, the first. */
  const duenoDe = (codigo: string, clave: string) => {
    const queda = (otra: string) =>
      otra !== clave && tieneCodigo({ ...suyas.get(otra), ...sinHuecos({ ...quedan.get(otra) }) }, codigo)
    const deAntes = [...suyas].find(([otra, vista]) => tieneCodigo(vista, codigo) && queda(otra))?.[1]
    const claves = [...quedan.keys()]
    const primera = claves.slice(0, claves.indexOf(clave)).find(queda)
    const hermana = deAntes ?? (primera === undefined ? undefined : quedan.get(primera))
    return hermana ? { nombre: nombrar(hermana) } : duenoAparte(codigo)
  }
  let ajeno: CodigoAjeno | undefined
  const porVer = [...quedan.keys()]
  for (const clave of porVer)
    for (const campo of CODIGOS) {
      const una = quedan.get(clave)!
      const codigo = una[campo]
      if (!codigo || normalizarCodigo(suyas.get(clave)?.[campo] ?? '') === normalizarCodigo(codigo)) continue
      const de = duenoDe(codigo, clave)
      if (!de) continue
      ajeno = { codigo, de, quien: nombrar(una) }
      const { [campo]: _, ...sinCodigo } = una
      quedan.set(clave, sinCodigo)
      porVer.push(...quedan.keys())
    }
  return { tallas: [...quedan.values()], ajeno }
}

/** The sizes of a row: those that are there get what it tells of them, the others are made. */
export function partesDeTallas(articulo: Articulo, { tallas = [] }: FilaProducto) {
  const lista = obtenerListaVariantes()
  const suyas = conocidas(articulo)
  const partes: ParteOperacion[] = []
  const antes: TallaHecha[] = []
  for (const una of tallas) {
    const { existencia, talla, color, ...suyo } = una
    const vista = suyas.get(claveDe(una))
    const ahora: VarianteProducto = vista
      ? { ...vista, ...suyo }
      : lista.nuevo({ idProducto: articulo.idUuid, talla, color, ...suyo })
    const cambiados = (Object.keys(suyo) as (keyof Suyo)[]).filter(
      campo => !iguales(vista?.[campo], ahora[campo]),
    )
    const delta = existencia === undefined ? 0 : redondear3(existencia - (vista?.stock ?? 0))
    if (vista && !delta && !cambiados.length) continue
    partes.push(
      ...[lista.cambio(ahora, vista) ?? []].flat(),
      ...moverVariantes(delta ? [{ variante: ahora, delta }] : [], articulo),
    )
    // The diary is JSON, which would forget a field without a value.
    const elegir = (de: VarianteProducto) =>
      Object.fromEntries(cambiados.map(campo => [campo, de[campo] ?? null]))
    antes.push({ id: ahora.idUuid, delta, ...(vista && { antes: elegir(vista), despues: elegir(ahora) }) })
  }
  return { partes, antes: antes.length ? antes : undefined }
}

/** How many there will be of the product: the list tells of some of its sizes. */
export function existenciaConTallas(visto: Articulo, tallas: readonly TallaImportada[]): number {
  const suyas = new Map(
    obtenerListaVariantes()
      .guardadas(visto.idUuid)
      .map(una => [claveDe(una), una.stock]),
  )
  return tallas.reduce(
    (suma, una) =>
      una.existencia === undefined ? suma : suma + una.existencia - (suyas.get(claveDe(una)) ?? 0),
    visto.stock - sinTalla(visto),
  )
}

/** The sizes as they were before that; `contado`: somebody has counted since, and knows the stock better. */
export function regresarTallas(
  articulo: Articulo,
  hechas: readonly TallaHecha[],
  contado: boolean,
): ParteOperacion[] {
  const lista = obtenerListaVariantes()
  return hechas.flatMap(({ id, delta, antes, despues = {} }) => {
    const actual = lista.porUuid(id)
    if (!actual) return []
    const intactos = Object.entries(antes ?? {}).filter(([campo]) =>
      iguales(actual[campo as keyof Suyo], despues[campo as keyof Suyo]),
    )
    return [
      antes
        ? (lista.cambio(
            {
              ...actual,
              ...Object.fromEntries(intactos.map(([campo, valor]) => [campo, valor ?? undefined])),
            },
            actual,
          ) ?? [])
        : lista.baja([actual]),
      contado ? [] : moverVariantes([{ variante: actual, delta: -delta }], articulo),
    ].flat()
  })
}

/**
 * The pieces of which nobody knew a size: the list tells them now. What a product has beside its sizes stays where it had
 * some.
 */
export const sinTalla = ({ idUuid, stock }: Articulo): number =>
  obtenerListaVariantes().guardadas(idUuid).length ? 0 : stock

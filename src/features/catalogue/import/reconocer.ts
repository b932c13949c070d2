import type { Articulo } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { detalleVariante } from '#business/article/VarianteProducto'
import { redondear3, sinHuecos } from '#data/database/valores'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'
import { obtenerListaVariantes } from '../ListaVariantes'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import type { FilaProducto } from './leerProductos'
import { entraEnLote } from './lotesImportados'
import {
  type CodigoAjeno,
  type Codigos,
  claveDe,
  existenciaConTallas,
  sinCodigosAjenos,
  sinTalla,
  tieneCodigo,
} from './tallasImportadas'

/**
 * The product with a row's barcode or SKU, in whichever field it has it; without any code the one of that name. A code
 * that nobody knows yet is that of the product which so far has nothing but this name, as those that a new shop begins
 * with.
 */
export function buscadorDeFilas() {
  const lista = buscar('ListaArticulos')
  let soloNombre: Map<string, Articulo> | undefined
  /** Of two codes under one name only the first is that product's. */
  const tomados = new Map<Articulo, string>()
  const sinEstrenar = (codigo: string, nombre: string) => {
    soloNombre ??= new Map(
      lista.todos
        .filter(uno => !uno.codigoBarras && !uno.sku && !uno.precioVenta)
        .map(uno => [normalizar(uno.nombre), uno]),
    )
    const articulo = soloNombre.get(normalizar(nombre))
    if (!articulo || (tomados.get(articulo) ?? codigo) !== codigo) return
    tomados.set(articulo, codigo)
    return articulo
  }
  let porTitulo: Map<string, Articulo> | undefined
  const porNombre = (nombre: string) => {
    // Of two with the same name it is the one that has no code either, else the older one: the newer may come from this
    // very list, which would then mean another product the next time.
    const conCodigo = (a: Articulo) => Number(Boolean(a.codigoBarras || a.sku))
    porTitulo ??= new Map(
      lista.todos
        .toSorted((a, b) => conCodigo(b) - conCodigo(a) || (a.idUuid < b.idUuid ? 1 : -1))
        .map(articulo => [normalizar(articulo.nombre), articulo]),
    )
    return porTitulo.get(normalizar(nombre))
  }
  /** A shirt that is there in sizes gets a code for all of them. */
  const enTallas = (nombre: string) => {
    const articulo = porNombre(nombre)
    return articulo && obtenerListaVariantes().guardadas(articulo.idUuid).length ? articulo : undefined
  }
  /** The code of a size stays with that, and says nothing of what else has it in a list. */
  const esDeTalla = (codigo: string) =>
    Boolean(obtenerListaVariantes().conBarras(codigo) ?? obtenerListaVariantes().conSku(codigo))
  return ({ datos: { codigoBarras, sku, nombre = '' }, tallas, porNombre: esElDelNombre }: FilaProducto) => {
    if (esElDelNombre) return porNombre(nombre)
    const codigos = [codigoBarras, sku].flatMap(codigo => codigo || [])
    const [conocido] = codigos.flatMap(codigo => lista.porCodigo(codigo) ?? [])
    if (conocido || codigos.every(esDeTalla)) return conocido ?? porNombre(nombre)
    return sinEstrenar(`${codigoBarras ?? ''} ${sku ?? ''}`, nombre) ?? (tallas && enTallas(nombre))
  }
}

/** What the file tells of one product, and how much more of it there is by that. */
export interface Reconocida<F extends FilaProducto> {
  readonly visto?: Articulo
  readonly datos: FilaProducto['datos']
  readonly fila: F
  readonly deltaStock: number
  readonly ajeno?: CodigoAjeno
}

/** Rows that mean the same product are one change of it, or its stock would be counted for each. */
export async function reconocer<F extends FilaProducto>(
  filas: readonly F[],
  hallar: (fila: F) => Articulo | undefined,
): Promise<Reconocida<F>[]> {
  const halladas = new Map<unknown, Reconocida<F>>()
  for (const fila of filas) {
    const visto = hallar(fila)
    const antes = visto && halladas.get(visto.idUuid)?.fila
    const junta = { ...antes, ...fila, datos: { ...antes?.datos, ...fila.datos } }
    const deltaStock = junta.existencia === undefined ? 0 : faltaPara(junta.existencia, junta, visto)
    halladas.set(visto?.idUuid ?? fila, { visto, fila: junta, datos: junta.datos, deltaStock })
    await ceder()
  }
  await repartirCodigos(halladas)
  return [...halladas.values()]
}

type Halladas<F extends FilaProducto> = ReadonlyMap<unknown, Reconocida<F>>

const sigueTeniendo = (codigo: string, suyos: Codigos, delArchivo: Codigos = {}) =>
  tieneCodigo({ ...suyos, ...sinHuecos({ ...delArchivo }) }, codigo)

/** Another product that has this code, and gets no other one from the list. */
const articuloCon = <F extends FilaProducto>(
  codigo: string,
  visto: Articulo | undefined,
  halladas: Halladas<F>,
) =>
  buscar('ListaArticulos')
    .conCodigo(codigo)
    .find(
      otro => otro.idUuid !== visto?.idUuid && sigueTeniendo(codigo, otro, halladas.get(otro.idUuid)?.datos),
    )

/** The same of a size of another product. */
function tallaCon<F extends FilaProducto>(
  codigo: string,
  visto: Articulo | undefined,
  halladas: Halladas<F>,
) {
  const tallas = obtenerListaVariantes()
  const una = tallas.conBarras(codigo) ?? tallas.conSku(codigo)
  const articulo = una && una.idProducto !== visto?.idUuid && buscar('ListaArticulos').porUuid(una.idProducto)
  if (!una || !articulo) return undefined
  const delArchivo = halladas.get(articulo.idUuid)?.fila.tallas?.find(otra => claveDe(otra) === claveDe(una))
  const nombre = `${articulo.nombre} ${detalleVariante(una.talla, una.color)}`
  return sigueTeniendo(codigo, una, delArchivo) ? { nombre } : undefined
}

const codigosDe = (unos: readonly Codigos[]) =>
  unos.flatMap(({ codigoBarras, sku }) =>
    [codigoBarras, sku].flatMap(codigo => (codigo ? normalizarCodigo(codigo) : [])),
  )

/** Whoever keeps his code after all leaves it to none of those for whom the list has it: their column may have slipped by a row. */
async function repartirCodigos<F extends FilaProducto>(halladas: Map<unknown, Reconocida<F>>) {
  const piden = new Map<string, unknown[]>()
  for (const [clave, { datos, fila }] of halladas)
    for (const codigo of codigosDe([datos, ...(fila.tallas ?? [])]))
      piden.set(codigo, [...(piden.get(codigo) ?? []), clave])
  const porVer = [...halladas.keys()]
  for (const clave of porVer) {
    const hallada = halladas.get(clave)!
    const queda = sinCodigoAjeno(hallada, halladas)
    if (queda !== hallada) {
      halladas.set(clave, queda)
      const { visto } = queda
      const suyos = visto ? codigosDe([visto, ...obtenerListaVariantes().guardadas(visto.idUuid)]) : []
      porVer.push(clave, ...suyos.flatMap(codigo => piden.get(codigo) ?? []))
    }
    await ceder()
  }
}

/** A code stays with what has it, unless the list gives that another one: scanned, it would mean both. */
function sinCodigoAjeno<F extends FilaProducto>(
  hallada: Reconocida<F>,
  halladas: Halladas<F>,
): Reconocida<F> {
  const { visto, datos, fila } = hallada
  for (const campo of ['codigoBarras', 'sku'] as const) {
    const codigo = datos[campo]
    if (!codigo || normalizarCodigo(visto?.[campo] ?? '') === normalizarCodigo(codigo)) continue
    const de = articuloCon(codigo, visto, halladas) ?? tallaCon(codigo, visto, halladas)
    const ajeno = de && { codigo, de, quien: visto?.nombre ?? datos.nombre ?? '' }
    if (ajeno) return { ...hallada, datos: { ...datos, [campo]: undefined }, ajeno }
  }
  if (!fila.tallas) return hallada
  const { tallas, ajeno } = sinCodigosAjenos(
    fila,
    visto,
    codigo => articuloCon(codigo, visto, halladas) ?? tallaCon(codigo, visto, halladas),
  )
  return ajeno ? { ...hallada, fila: { ...fila, tallas }, ajeno } : hallada
}

/** How many there will be by what a row tells: of a shirt it may name some sizes only. */
export const existenciaTras = ({ existencia, tallas }: FilaProducto, visto?: Articulo): number | undefined =>
  visto && tallas && existencia !== undefined ? redondear3(existenciaConTallas(visto, tallas)) : existencia

/** How many pieces are missing to what a row tells; those of its sizes and batches come with them. */
function faltaPara(existencia: number, fila: FilaProducto, visto?: Articulo): number {
  if (fila.tallas) return -(visto ? sinTalla(visto) : 0)
  // Which drill came or went, no list says.
  if (visto?.controlaSerie || entraEnLote(fila, visto)) return 0
  return existencia - (visto?.stock ?? 0)
}

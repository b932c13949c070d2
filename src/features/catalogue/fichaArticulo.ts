import { type Articulo, CAMPOS, type CampoArticulo, type ColumnaFicha } from '#business/article/Articulo'
import { uuidDerivado, uuidONulo } from '#data/database/ids'
import { leerObjeto, leerRealFlexible, redondear2 } from '#data/database/valores'
import { ENTRADA_ARTICULO } from '#data/sync/espejo'
import { type CambioFila, cambioDeFila } from '#data/sync/filasPendientes'
import { articuloAFila, leerArticuloFila } from './filaArticulo'

/** Amounts of which the product's own row tells the whole cents, as the product's JSON names them. */
const MONTOS = { precio: 'precioVenta', precio_mayoreo: 'precioMayoreo', costo: 'precioCompra' } as const
export const CAMPOS_MONTO = Object.values(MONTOS)
type CampoMonto = (typeof CAMPOS_MONTO)[number]

interface Columna {
  readonly campos: (keyof Articulo)[]
  readonly escribir: (articulo: Articulo) => unknown
}

const comoEs = (valor: unknown) => valor
const fichaDeCampo = (campo: keyof Articulo): ColumnaFicha<unknown> | undefined =>
  (CAMPOS[campo] as CampoArticulo<unknown>).ficha

/** What the product's own row doesn't tell, or not all of it. One column may have several fields. */
const COLUMNAS = new Map<string, Columna>()
for (const campo of Object.keys(CAMPOS) as (keyof Articulo)[]) {
  const ficha = fichaDeCampo(campo)
  if (!ficha) continue
  const { columna, escribir = comoEs } = ficha
  const conocida = COLUMNAS.get(columna)
  if (conocida) conocida.campos.push(campo)
  else
    COLUMNAS.set(columna, {
      campos: [campo],
      escribir: articulo => escribir(articulo[campo], articulo as unknown as Record<string, unknown>),
    })
}

export type Ficha = Readonly<Record<string, unknown>>

const igual = (a: unknown, b: unknown) => JSON.stringify(a ?? null) === JSON.stringify(b ?? null)

/** The product as other stations read it from its own row. */
const segunFila = (articulo: Articulo): Articulo =>
  leerArticuloFila({ ...articuloAFila(articulo), id: articulo.idUuid })

/** What the product's own row doesn't tell. */
function fichaDe(articulo: Articulo): Ficha {
  const fila = segunFila(articulo)
  const columnas = [...COLUMNAS].map(([nombre, { escribir }]) => {
    const valor = escribir(articulo)
    return [nombre, igual(valor, escribir(fila)) ? undefined : (valor ?? null)] as const
  })
  return Object.fromEntries(columnas.filter(([, valor]) => valor !== undefined))
}

/** A row of the business's configuration: a column for each value, so that two stations may change one each. */
export function filaDeFicha(articulo: Articulo, antes?: Articulo): CambioFila[] {
  const { idUuid } = articulo
  const id = uuidDerivado('ficha_articulo', idUuid)
  const deQuien = { clave: `${ENTRADA_ARTICULO}${id}`, id_producto: idUuid }
  return cambioDeFila({ tabla: 'configuracion', id }, antes ? fichaDe(antes) : {}, fichaDe(articulo)).map(
    ({ antes: previos, ...fila }) => ({
      ...fila,
      campos: { ...deQuien, ...fila.campos },
      ...(antes ? { antes: previos } : { nueva: true as const }),
    }),
  )
}

/** The columns of such a row and the product that they belong to; nothing where it is another setting. */
export function leerFicha({ campos }: CambioFila): { idUuid: string; ficha: Ficha } | undefined {
  const todos: Record<string, unknown> = { ...leerObjeto(campos.valor), ...campos }
  const idUuid = uuidONulo(todos.id_producto)
  if (!idUuid || !String(todos.clave).startsWith(ENTRADA_ARTICULO)) return undefined
  const ficha = Object.entries(todos).filter(([columna]) => COLUMNAS.has(columna))
  return { idUuid, ficha: Object.fromEntries(ficha) }
}

/**
 * Both rows come by themselves, in any order, and two tills may have changed one each. So an amount is always what both say
 * together: an exact one of other cents than the product's own row has waits for the price that it belongs to.
 */
function conMontos(articulo: Articulo, segun: Articulo, dichos: Ficha): Articulo {
  const [suyos, ajenos]: Record<string, number>[] = [{}, {}]
  for (const [nombre, campo] of Object.entries(MONTOS)) {
    const [exacto, enFila] = [leerRealFlexible(dichos[nombre]), segun[campo]]
    const vale = exacto !== undefined && (enFila === undefined || redondear2(exacto) === redondear2(enFila))
    Object.assign(suyos!, { [campo]: vale ? exacto : enFila })
    if (!vale && exacto !== undefined) ajenos![campo] = exacto
  }
  return { ...articulo, ...suyos, montosAjenos: Object.keys(ajenos!).length ? ajenos : undefined }
}

/** As the product's own row has changed. */
export function conFila(fila: Record<string, unknown>, guardado?: Articulo): Articulo {
  const articulo = leerArticuloFila(fila, guardado)
  const igual = CAMPOS_MONTO.every(campo => articulo[campo] === guardado?.[campo])
  return !guardado || igual ? articulo : conMontos(articulo, leerArticuloFila(fila), fichaDe(guardado))
}

/** The exact amounts that such a row tells, as the product's JSON names them. */
export const montosDichos = (ficha: Ficha): Record<string, unknown> =>
  Object.fromEntries(Object.entries(MONTOS).map(([nombre, campo]) => [campo, ficha[nombre]]))

/** The fields that such a row gives a value. */
export const camposDeFicha = (ficha: Ficha): (keyof Articulo)[] =>
  Object.entries(ficha).flatMap(([nombre, valor]) => (valor == null ? [] : COLUMNAS.get(nombre)!.campos))

/** The product with what the row tells of it. An emptied column means what the product's own row says. */
export function conFicha(articulo: Articulo, ficha: Ficha): Articulo {
  const fila = segunFila(articulo)
  const cambios = Object.entries(ficha).flatMap(([nombre, dicho]) => {
    if (Object.hasOwn(MONTOS, nombre)) return []
    const { campos, escribir } = COLUMNAS.get(nombre)!
    const valor = dicho ?? escribir(fila)
    if (igual(escribir(articulo), valor)) return []
    return campos.map(campo => {
      const { leer = comoEs } = fichaDeCampo(campo)!
      const json = { [campo]: leer(valor, articulo[campo]) }
      return [campo, CAMPOS[campo].leer(json[campo], json)] as const
    })
  })
  const nuevo = cambios.length ? { ...articulo, ...Object.fromEntries(cambios) } : articulo
  const conMonto = Object.keys(MONTOS).some(nombre => nombre in ficha)
  return conMonto ? conMontos(nuevo, fila, { ...fichaDe(articulo), ...ficha }) : nuevo
}

/** Whoever gives it another price says what it is from now on, also to whom it was told otherwise. */
export function sinMontosViejos(nuevo: Articulo, antes: Articulo): Articulo {
  const quedan = Object.entries(antes.montosAjenos ?? {}).filter(
    ([campo]) => nuevo[campo as CampoMonto] === antes[campo as CampoMonto],
  )
  return { ...nuevo, montosAjenos: quedan.length ? Object.fromEntries(quedan) : undefined }
}

import { type Articulo, articuloACacheJson, leerArticuloJson } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { esDelArticulo } from '#business/article/VarianteProducto'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { parteMovida } from '#business/goods/moverMercancia'
import { asignarNumero, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { redondear3 } from '#data/database/valores'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import { abrirEnEspejo } from '#data/sync/espejo'
import { type CambioFila, cambioDeFila } from '#data/sync/filasPendientes'
import { heredarFicha } from '#features/autoparts/DatosFicha'
import { buscar, buscarOpcional } from '#registry'
import { unirTallas } from './duplicates/unirTallas'
import { filaDeFicha, sinMontosViejos } from './fichaArticulo'
import { articuloAFila } from './filaArticulo'
import { filasHistorialPrecios } from './filasHistorialPrecios'
import { partesCopia, relacionesDe } from './relations/relaciones'
import { enlazarEtiquetas } from './taxonomy/EnlacesEtiquetas'

type CampoFijo = 'idArticulo' | 'idUuid' | 'soloEnEquipo' | 'stock' | 'fechaCreacion'

/**
 * What is to change of a product: a missing field stays as it is, `null` empties it. Stock isn't among them: it only
 * changes by what comes in and goes out.
 */
export type CambiosArticulo = { readonly [C in Exclude<keyof Articulo, CampoFijo>]?: Articulo[C] | null }

export interface CambioExistencia {
  /** How much more or less there is from now on. */
  deltaStock?: number
  /** Why, for the kardex. */
  nota?: string
  /** UUID of what moves them, by which it is known again. */
  documento?: string
  /** What else is saved together with the product or not at all, as its sizes and colours. */
  ademas?: (articulo: Articulo) => readonly ParteOperacion[]
}

/** `queda` takes over the stock of `sobra`, and goes by name and prices of `datos`, which is one of the two. */
export interface UnionArticulos {
  readonly queda: Articulo
  readonly sobra: Articulo
  readonly datos: Articulo
}

const VACIO = leerArticuloJson({})

export function aplicar(articulo: Articulo, cambios: CambiosArticulo): Articulo {
  const nuevos = Object.entries(cambios)
    .filter(([, valor]) => valor !== undefined)
    .map(([campo, valor]) => [campo, valor === null ? VACIO[campo as keyof Articulo] : valor])
  return { ...articulo, ...Object.fromEntries(nuevos) }
}

export function cambiosPropios(visto: Articulo, cambios: CambiosArticulo): CambiosArticulo {
  const pedido = aplicar(visto, cambios)
  const igual = (campo: keyof Articulo) => JSON.stringify(pedido[campo]) === JSON.stringify(visto[campo])
  return Object.fromEntries(Object.entries(cambios).filter(([campo]) => !igual(campo as keyof Articulo)))
}

export function articuloNuevo(datos: CambiosArticulo, idUuid = nuevoUuid()): Articulo {
  return {
    ...aplicar(VACIO, datos),
    montosAjenos: undefined,
    idUuid,
    idArticulo: asignarNumero('articulo', idUuid),
    soloEnEquipo: true,
    fechaCreacion: new Date(),
  }
}

const filaDeCache = (articulo: Articulo) => ({
  localId: articulo.idUuid,
  serverId: articulo.idArticulo,
  json: JSON.stringify(articuloACacheJson(articulo)),
  dirty: 1,
  updatedAt: isoLocal(),
})

/**
 * Other programs write a product's price and cost on each of its sizes, too. Where all of them have these, they mean the product's: a
 * new one holds for them as well.
 */
function tallasQueSiguen(antes: Articulo, ahora: Partial<Articulo>): ParteOperacion[] {
  const suyas = buscarOpcional('ListaVariantes')?.guardadas(antes.idUuid) ?? []
  const cambia = (campo: 'precioVenta' | 'precioCompra', suyo: 'precio' | 'costo') =>
    ahora[campo] !== undefined && ahora[campo] !== antes[campo] && esDelArticulo(suyas, suyo, antes[campo])
  const sigue = {
    ...(cambia('precioVenta', 'precio') && { precio: undefined }),
    ...(cambia('precioCompra', 'costo') && { costo: undefined }),
  }
  if (Object.keys(sigue).length === 0) return []
  return suyas.flatMap(talla => buscar('ListaVariantes').cambio({ ...talla, ...sigue }, talla) ?? [])
}

/** What other fields of a product write, for an operation that does more than that; nothing when they are the same. */
export function cambioArticulo(articulo: Articulo, cambios: Partial<Articulo>): ParteOperacion | undefined {
  const propio = cambioPropio(articulo, cambios)
  return propio && unirPartes([propio, ...tallasQueSiguen(articulo, cambios)])
}

function cambioPropio(articulo: Articulo, cambios: Partial<Articulo>): ParteOperacion | undefined {
  const nuevo = sinMontosViejos({ ...articulo, ...cambios }, articulo)
  const enCache = diferencias(articuloACacheJson(articulo), articuloACacheJson(nuevo))
  if (Object.keys(enCache).length === 0) return undefined
  const id = articulo.idUuid
  const historial = filasHistorialPrecios(articulo, nuevo)
  return {
    enEquipo: tx => {
      tx.actualizarCon(
        'articulo_cache',
        'UPDATE articulo_cache SET json = json_patch(json, ?), dirty = 1, updatedAt = ? WHERE localId = ?',
        [JSON.stringify(enCache), isoLocal(), id],
      )
      abrirEnEspejo(tx, historial)
    },
    filas: [
      ...cambioDeFila({ tabla: 'productos', id }, articuloAFila(articulo), articuloAFila(nuevo, articulo)),
      ...filaDeFicha(nuevo, articulo),
      ...historial,
    ],
  }
}

const filasDeNube = (articulo: Articulo): CambioFila[] => [
  { tabla: 'productos', id: articulo.idUuid, campos: articuloAFila(articulo), nueva: true },
  ...filaDeFicha(articulo),
]

const moverExistencia = (
  { idUuid, precioCompra }: Articulo,
  cantidad: number,
  { nota = '', documento }: CambioExistencia,
) =>
  parteMovida([{ articulo: idUuid, cantidad: redondear3(cantidad), costo: precioCompra || undefined }], {
    documento,
    motivo: 'CORRECCION',
    nota,
  })

export function alta(
  nuevo: Articulo,
  { deltaStock = 0, nota = 'Existencia inicial', documento, ademas }: CambioExistencia = {},
): ParteOperacion {
  const ajuste = moverExistencia(nuevo, deltaStock, { nota, documento })
  const partes = [enlazarEtiquetas(VACIO, nuevo), ...(ademas?.(nuevo) ?? [])]
  return {
    enEquipo: tx => {
      tx.insertar('articulo_cache', filaDeCache(nuevo))
      for (const parte of partes) parte.enEquipo(tx)
      ajuste.enEquipo(tx)
    },
    filas: [...filasDeNube(nuevo), ...partes.flatMap(parte => parte.filas), ...ajuste.filas],
  }
}

/** Nothing where nothing changes. */
export function edicion(
  articulo: Articulo,
  nuevo: Articulo,
  { deltaStock = 0, nota = 'Edición de artículo', documento, ademas }: CambioExistencia = {},
): (ParteOperacion & { soloExistencia: boolean }) | undefined {
  const cambio = cambioPropio(articulo, nuevo)
  const ajuste = moverExistencia(nuevo, deltaStock, { nota, documento })
  const partes = [enlazarEtiquetas(articulo, nuevo), ...(ademas?.(nuevo) ?? [])]
  // Whoever writes sizes himself has said what they cost.
  if (!partes.some(({ filas }) => filas.some(({ tabla }) => tabla === 'producto_variantes')))
    partes.push(...tallasQueSiguen(articulo, nuevo))
  const deMas = partes.flatMap(parte => parte.filas)
  if (!cambio && ajuste.filas.length === 0 && deMas.length === 0) return undefined
  return {
    soloExistencia: !cambio && deMas.every(({ tabla }) => tabla === 'movimientos_inventario'),
    enEquipo: tx => {
      cambio?.enEquipo(tx)
      for (const parte of partes) parte.enEquipo(tx)
      ajuste.enEquipo(tx)
    },
    filas: [...(cambio?.filas ?? []), ...deMas, ...ajuste.filas],
  }
}

const marcarBorrado =
  ({ idUuid }: Articulo, pendingDelete: 0 | 1) =>
  (tx: Cambios) =>
    tx.actualizar('articulo_cache', { pendingDelete, updatedAt: isoLocal() }, { localId: idUuid })

export const baja = (articulo: Articulo): ParteOperacion => ({
  enEquipo: marcarBorrado(articulo, 1),
  // Told late, it must not undo what others have done since, as bringing it back.
  filas: [{ tabla: 'productos', id: articulo.idUuid, campos: { borrado_en: isoUtc() }, antes: {} }],
})

/** With all that its rows tell, as it was when it left: other stations may not know it. What they have changed since stays. */
export const regreso = (articulo: Articulo): ParteOperacion => {
  const antes = articuloAFila(articulo)
  return {
    enEquipo: marcarBorrado(articulo, 0),
    filas: [
      { tabla: 'productos', id: articulo.idUuid, campos: { ...antes, borrado_en: null }, antes },
      ...filaDeFicha(articulo).map(({ nueva: _, ...fila }) => ({ ...fila, antes: fila.campos })),
    ],
  }
}

/** A joined product that is wanted again begins anew under this UUID: its past and its stock are the other one's. */
export const uuidDeNuevo = ({ idUuid }: Pick<Articulo, 'idUuid'>) => uuidDeNombre(`union:de-nuevo:${idUuid}`)

export function deNuevo(unido: Articulo): ParteOperacion {
  const nuevo = articuloNuevo(unido, uuidDeNuevo(unido))
  return { enEquipo: tx => tx.guardar('articulo_cache', filaDeCache(nuevo)), filas: regreso(nuevo).filas }
}

/** What a product is goes over with its sizes, batches and numbers; stock and kardex follow by themselves, see `ListaUniones`. */
export function union({ queda, sobra, datos }: UnionArticulos): ParteOperacion[] {
  const { nombre, precioVenta, precioCompra, precioMayoreo, cantidadMinMayoreo } = datos
  const nuevos = { nombre, precioVenta, precioCompra, precioMayoreo, cantidadMinMayoreo }
  const [lotes, series] = [obtenerLotes(), obtenerSeries()]
  return [
    cambioPropio(queda, nuevos) ?? [],
    unirTallas(queda, sobra),
    lotes
      .por('articulo', sobra.idUuid)
      .flatMap(lote => lotes.cambio({ ...lote, articulo: queda.idUuid }) ?? []),
    series.deArticulo(sobra).flatMap(serie => series.cambio({ ...serie, idArticulo: queda.idUuid }) ?? []),
    obtenerUniones().cambio({ idUuid: sobra.idUuid, queda: queda.idUuid }) ?? [],
    heredarFicha(queda, sobra),
    partesCopia(queda, relacionesDe(sobra)),
    baja(sobra),
  ].flat()
}

import { type Articulo, articuloACacheJson, leerArticuloCache } from '#business/article/Articulo'
import { ajusteExistencia } from '#business/article/ajusteExistencia'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { asignarNumero, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { documentosDe } from '#data/database/RepositorioLocal'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { redondear3 } from '#data/database/valores'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import { abrirEnEspejo } from '#data/sync/espejo'
import { type CambioFila, cambioDeFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { heredarFicha, seUsanFichas } from '#features/autoparts/DatosFicha'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { puedeEditarArticulos, tienePermiso } from '#nav/access/permisos'
import { buscar, buscarOpcional, obtener } from '#registry'
import { filaDeFicha } from './fichaArticulo'
import { articuloAFila } from './filaArticulo'
import { filasHistorialPrecios } from './filasHistorialPrecios'
import { obtenerListaVariantes } from './ListaVariantes'
import { listasRelaciones, partesCopia, relacionesDe } from './relations/relaciones'
import { enlazarEtiquetas } from './taxonomy/EnlacesEtiquetas'

declare module '#registry' {
  interface Servicios {
    ServicioArticulos: ServicioArticulos
  }
}

type CampoFijo = 'idArticulo' | 'idUuid' | 'soloEnEquipo' | 'stock' | 'categoria' | 'fechaCreacion'

/**
 * What is to change of a product: a missing field stays as it is, `null` empties it. Stock isn't among them: it only
 * changes by what comes in and goes out.
 */
export type CambiosArticulo = { readonly [C in Exclude<keyof Articulo, CampoFijo>]?: Articulo[C] | null }

interface CambioExistencia {
  /** How much more or less there is from now on. */
  deltaStock?: number
  /** Why, for the kardex. */
  nota?: string
  /** What else is saved together with the product or not at all, as its sizes and colours. */
  ademas?: (articulo: Articulo) => readonly ParteOperacion[]
}

/** A product as a file tells it; `visto` is the one that it means. */
export interface ArticuloImportado {
  readonly visto?: Articulo
  readonly datos: CambiosArticulo & { readonly nombre: string }
  readonly deltaStock?: number
  /** What else is written together with it. */
  readonly ademas?: CambioExistencia['ademas']
}

/** `queda` takes over the stock of `sobra`, and goes by name and prices of `datos`, which is one of the two. */
interface UnionArticulos {
  readonly queda: Articulo
  readonly sobra: Articulo
  readonly datos: Articulo
}

/** A right that the user lacks; its message is for him. */
export class ErrorSinPermiso extends Error {}

const POR_LOTE = 500
const VACIO = leerArticuloCache({})

function aplicar(articulo: Articulo, cambios: CambiosArticulo): Articulo {
  const nuevos = Object.entries(cambios)
    .filter(([, valor]) => valor !== undefined)
    .map(([campo, valor]) => [campo, valor === null ? VACIO[campo as keyof Articulo] : valor])
  const nuevo: Articulo = { ...articulo, ...Object.fromEntries(nuevos) }
  if (cambios.nombreDepartamento === undefined) return nuevo
  return { ...nuevo, categoria: nuevo.nombreDepartamento?.trim() || VACIO.categoria }
}

function cambiosPropios(visto: Articulo, cambios: CambiosArticulo): CambiosArticulo {
  const pedido = aplicar(visto, cambios)
  const igual = (campo: keyof Articulo) => JSON.stringify(pedido[campo]) === JSON.stringify(visto[campo])
  return Object.fromEntries(Object.entries(cambios).filter(([campo]) => !igual(campo as keyof Articulo)))
}

function articuloNuevo(datos: CambiosArticulo, idUuid = nuevoUuid()): Articulo {
  return {
    ...aplicar(VACIO, datos),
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

/** What other fields of a product write, for an operation that does more than that; nothing when they are the same. */
export function cambioArticulo(articulo: Articulo, cambios: Partial<Articulo>): ParteOperacion | undefined {
  const nuevo = { ...articulo, ...cambios }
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

function alta(
  nuevo: Articulo,
  { deltaStock = 0, nota = 'Existencia inicial', ademas }: CambioExistencia = {},
): ParteOperacion {
  const ajuste = ajusteExistencia(nuevo, redondear3(deltaStock), nota)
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
function edicion(
  articulo: Articulo,
  nuevo: Articulo,
  { deltaStock = 0, nota = 'Edición de artículo', ademas }: CambioExistencia = {},
): (ParteOperacion & { soloExistencia: boolean }) | undefined {
  const cambio = cambioArticulo(articulo, nuevo)
  const ajuste = ajusteExistencia(nuevo, redondear3(deltaStock), nota)
  const partes = [enlazarEtiquetas(articulo, nuevo), ...(ademas?.(nuevo) ?? [])]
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

/** The same as `actualizarArticuloSinConexion` writes, for an operation that does more than that. */
export function edicionArticulo(
  visto: Articulo,
  cambios: CambiosArticulo,
  ademas?: CambioExistencia['ademas'],
): ParteOperacion | undefined {
  exigirEdicion()
  const articulo = vigente(visto)
  return edicion(articulo, aplicar(articulo, cambiosPropios(visto, cambios)), { ademas })
}

/** Every write of a product. All of it happens on this device; the cloud learns of it when it can. */
export class ServicioArticulos {
  async crearArticuloLocal(
    datos: CambiosArticulo & { readonly nombre: string },
    { idUuid, ...opciones }: CambioExistencia & { readonly idUuid?: string } = {},
  ): Promise<Articulo> {
    exigirEdicion()
    const nuevo = articuloNuevo(datos, idUuid)
    await registrarOperacion({
      tipo: 'articulo.crear',
      descripcion: nuevo.nombre,
      registro: nuevo.idUuid,
      ...alta(nuevo, opciones),
    })
    return vigente(nuevo)
  }

  /**
   * Many at once, as a starter catalogue brings them, which may say their UUIDs; none has stock yet. With each goes what
   * `ademas` adds to it.
   */
  async crearArticulosLocales(
    lista: readonly (CambiosArticulo & { readonly nombre: string })[],
    uuids: readonly (string | undefined)[] = [],
    ademas?: CambioExistencia['ademas'],
  ): Promise<Articulo[]> {
    exigirEdicion()
    const nuevos = lista.map((datos, i) => articuloNuevo(datos, uuids[i]))
    for (let i = 0; i < nuevos.length; i += POR_LOTE) {
      const lote = nuevos.slice(i, i + POR_LOTE)
      await registrarOperacion({
        tipo: 'articulo.crear',
        descripcion: lote.length === 1 ? lote[0]!.nombre : `${lote.length} artículos`,
        ...unirPartes(lote.map(nuevo => alta(nuevo, { ademas }))),
      })
    }
    return nuevos.map(vigente)
  }

  /**
   * `visto` is the product as the user saw it. Only what he changed is written, here and in the cloud: what changed
   * meanwhile stays.
   */
  async actualizarArticuloSinConexion(
    visto: Articulo,
    cambios: CambiosArticulo,
    opciones?: CambioExistencia,
  ): Promise<Articulo> {
    exigirEdicion()
    const articulo = vigente(visto)
    const nuevo = aplicar(articulo, cambiosPropios(visto, cambios))
    const parte = edicion(articulo, nuevo, opciones)
    if (!parte) return articulo
    await registrarOperacion({
      tipo: parte.soloExistencia ? 'inventario.ajuste' : 'articulo.actualizar',
      descripcion: nuevo.nombre,
      registro: articulo.idUuid,
      ...parte,
    })
    return vigente(nuevo)
  }

  /** Several at once, each as the user saw it, as on a sheet of new prices: all of them or none. */
  async actualizarArticulos(
    pedidos: readonly { readonly visto: Articulo; readonly cambios: CambiosArticulo }[],
  ): Promise<void> {
    exigirEdicion()
    const partes = pedidos.flatMap(({ visto, cambios }) => {
      const articulo = vigente(visto)
      return cambioArticulo(articulo, aplicar(articulo, cambiosPropios(visto, cambios))) ?? []
    })
    if (partes.length === 0) return
    await registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: pedidos.length === 1 ? pedidos[0]!.visto.nombre : `${pedidos.length} artículos`,
      ...unirPartes(partes),
    })
  }

  /**
   * A portion of what a file brings, new products and known ones: all of it or nothing. `sobran` go: an import that is
   * taken back had made them.
   */
  async importarArticulos(
    cambios: readonly ArticuloImportado[],
    ademas: (tx: Cambios, escritos: readonly Articulo[]) => void,
    sobran: readonly Articulo[] = [],
  ): Promise<void> {
    exigirEdicion()
    const escritos = cambios.map(({ visto, datos }) => (visto ? aplicar(visto, datos) : articuloNuevo(datos)))
    const nota = 'Importación'
    const partes = cambios.flatMap(
      ({ visto, deltaStock, ademas }, i) =>
        (visto
          ? edicion(visto, escritos[i]!, { deltaStock, nota, ademas })
          : alta(escritos[i]!, { deltaStock, nota, ademas })) ?? [],
    )
    const { enEquipo, filas } = unirPartes([...partes, ...sobran.map(baja)])
    await registrarOperacion({
      tipo: 'articulo.importar',
      descripcion: cambios.length === 1 ? escritos[0]!.nombre : `${cambios.length + sobran.length} artículos`,
      enEquipo: tx => {
        enEquipo(tx)
        ademas(tx, escritos)
      },
      filas,
    })
  }

  /**
   * Takes products out of the catalogue. Sales and reports that name them go on showing them, and their codes are free
   * again.
   */
  async ocultarArticulos(articulos: readonly Articulo[]): Promise<void> {
    await escribirPorLotes('articulo.eliminar', articulos, baja)
  }

  /** Those that are out of the catalogue, the last one first. */
  async eliminados(): Promise<Articulo[]> {
    const filas = await baseLocalAbierta()?.consultar(
      'SELECT localId, serverId, json FROM articulo_cache WHERE pendingDelete = 1 ORDER BY updatedAt DESC',
    )
    return documentosDe('articulo_cache', filas ?? []).map(({ localId, serverId, datos }) =>
      leerArticuloCache({ ...datos, idUuid: localId, idArticulo: serverId }),
    )
  }

  /** Into the catalogue again, with the stock that they had. */
  async recuperarArticulos(articulos: readonly Articulo[]): Promise<void> {
    await escribirPorLotes('articulo.actualizar', articulos, regreso)
  }

  /** Two records of one product become one. Done at two tills at once, it counts once. */
  async unirArticulos(uniones: readonly UnionArticulos[]): Promise<void> {
    exigirEdicion()
    if (seUsanFichas()) await obtenerRefacciones().cargar()
    await Promise.all(listasRelaciones().map(lista => lista.carga))
    for (let i = 0; i < uniones.length; i += POR_LOTE) {
      const lote = uniones.slice(i, i + POR_LOTE)
      await registrarOperacion({
        tipo: 'articulo.actualizar',
        descripcion: lote.length === 1 ? lote[0]!.datos.nombre : `${lote.length} artículos`,
        ...unirPartes(lote.flatMap(union)),
      })
    }
  }
}

export function exigirEdicion() {
  if (!puedeEditarArticulos()) {
    throw new ErrorSinPermiso('No tienes permiso para alta o edición de artículos.')
  }
}

async function escribirPorLotes(
  tipo: string,
  articulos: readonly Articulo[],
  parte: (articulo: Articulo) => ParteOperacion,
) {
  if (!puedeEditarArticulos() && !tienePermiso('acc.articulos.eliminar')) {
    throw new ErrorSinPermiso('No tienes permiso para eliminar artículos.')
  }
  for (let i = 0; i < articulos.length; i += POR_LOTE) {
    const lote = articulos.slice(i, i + POR_LOTE)
    await registrarOperacion({
      tipo,
      descripcion: lote.length === 1 ? lote[0]!.nombre : `${lote.length} artículos`,
      ...unirPartes(lote.map(parte)),
    })
  }
}

const marcarBorrado =
  ({ idUuid }: Articulo, pendingDelete: 0 | 1) =>
  (tx: Cambios) =>
    tx.actualizar('articulo_cache', { pendingDelete, updatedAt: isoLocal() }, { localId: idUuid })

const baja = (articulo: Articulo): ParteOperacion => ({
  enEquipo: marcarBorrado(articulo, 1),
  filas: [{ tabla: 'productos', id: articulo.idUuid, campos: { borrado_en: isoUtc() } }],
})

/** With all that its rows tell: other stations have let go of it. */
const regreso = (articulo: Articulo): ParteOperacion => ({
  enEquipo: marcarBorrado(articulo, 0),
  filas: [
    { tabla: 'productos', id: articulo.idUuid, campos: { ...articuloAFila(articulo), borrado_en: null } },
    ...filaDeFicha(articulo).map(({ nueva: _, ...fila }) => fila),
  ],
})

function union({ queda, sobra, datos }: UnionArticulos): ParteOperacion[] {
  const pasan = (articulo: Articulo, delta: number, otro: Articulo) =>
    ajusteExistencia(articulo, delta, `Unido con ${otro.nombre}`, 'CORRECCION', {
      uuid: uuidDeNombre(`tiendorapv:union:${articulo.idUuid}:${otro.idUuid}`),
    })
  const { nombre, precioVenta, precioCompra, precioMayoreo, cantidadMinMayoreo } = datos
  const nuevos = { nombre, precioVenta, precioCompra, precioMayoreo, cantidadMinMayoreo }
  return [
    cambioArticulo(queda, nuevos) ?? [],
    pasan(queda, sobra.stock, sobra),
    pasan(sobra, -sobra.stock, queda),
    heredarFicha(queda, sobra),
    partesCopia(queda, relacionesDe(sobra)),
    baja(sobra),
  ].flat()
}

/** The product as the list has it now, with its stock. */
const vigente = (articulo: Articulo) => buscarOpcional('ListaArticulos')?.porUuid(articulo.idUuid) ?? articulo

export const obtenerServicioArticulos = (): ServicioArticulos =>
  obtener('ServicioArticulos', () => new ServicioArticulos())

/** The product that holds a code already, so that two never answer to one scan. */
export function articuloConCodigo(codigo: string, salvo?: Articulo): Articulo | undefined {
  const lista = buscar('ListaArticulos')
  const deVariante = lista.porUuid(obtenerListaVariantes().conBarras(codigo)?.idProducto ?? '')
  return [...lista.conCodigo(codigo), ...(deVariante ? [deVariante] : [])].find(
    a => a.idUuid !== salvo?.idUuid,
  )
}

export function articuloConSkuProveedor(codigo: string, salvo?: Articulo): Articulo | undefined {
  const buscado = codigo.trim().toUpperCase()
  return buscado
    ? buscar('ListaArticulos').todos.find(
        a => a.idUuid !== salvo?.idUuid && a.skuProveedor.trim().toUpperCase() === buscado,
      )
    : undefined
}

import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import { registrarOperacion } from '#data/sync/operaciones'
import { seUsanFichas } from '#features/autoparts/DatosFicha'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos, tienePermiso } from '#nav/access/permisos'
import { buscarOpcional, obtener } from '#registry'
import { conCambio } from '#ui/text/formato'
import { unirEnListas } from './duplicates/unirEnListas'
import { articulosDeFilas } from './ListaArticulos'
import { obtenerListaFichasKit } from './ListaFichasKit'
import { obtenerListaKits } from './ListaKits'
import { obtenerListaPrecargas } from './ListaPrecargas'
import { obtenerListaVariantes } from './ListaVariantes'
import {
  alta,
  aplicar,
  articuloNuevo,
  baja,
  type CambioExistencia,
  type CambiosArticulo,
  cambioArticulo,
  cambiosPropios,
  deNuevo,
  edicion,
  regreso,
  type UnionArticulos,
  union,
  uuidDeNuevo,
} from './partesArticulo'
import { listasRelaciones } from './relations/relaciones'

declare module '#registry' {
  interface Servicios {
    ServicioArticulos: ServicioArticulos
  }
}

/** A product as a file tells it; `visto` is the one that it means. */
export interface ArticuloImportado {
  readonly visto?: Articulo
  readonly datos: CambiosArticulo & { readonly nombre: string }
  readonly deltaStock?: number
  /** What else is written together with it. */
  readonly ademas?: CambioExistencia['ademas']
}

/** A right that the user lacks; its message is for him. */
export class ErrorSinPermiso extends ErrorExplicado {}

const POR_LOTE = 500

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

/** A new price holds for sizes that have it too: right after a start nobody knows them yet. */
async function leerTallas() {
  if (moduloEnUso('variantes')) await obtenerListaVariantes().carga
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
    await leerTallas()
    const articulo = vigente(visto)
    const nuevo = aplicar(articulo, cambiosPropios(visto, cambios))
    const parte = edicion(articulo, nuevo, opciones)
    if (!parte) return articulo
    const delta = parte.soloExistencia && opciones?.deltaStock
    await registrarOperacion({
      tipo: parte.soloExistencia ? 'inventario.ajuste' : 'articulo.actualizar',
      descripcion: delta ? conCambio(nuevo.nombre, delta) : nuevo.nombre,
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
    await leerTallas()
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
    await obtenerUniones().carga
    return articulosDeFilas(filas ?? []).filter(articulo => !recuperado(articulo))
  }

  /** Into the catalogue again, with the stock that they had; one that was joined to another has none. */
  async recuperarArticulos(articulos: readonly Articulo[]): Promise<void> {
    const uniones = obtenerUniones()
    await uniones.carga
    await escribirPorLotes('articulo.actualizar', articulos, articulo =>
      uniones.porUuid(articulo.idUuid) ? deNuevo(articulo) : regreso(articulo),
    )
  }

  /** Two records of one product become one. Done at two tills at once, it counts once. */
  async unirArticulos(uniones: readonly UnionArticulos[]): Promise<void> {
    exigirEdicion()
    if (seUsanFichas()) await obtenerRefacciones().cargar()
    await Promise.all(
      [
        ...listasRelaciones(),
        obtenerLotes(),
        obtenerSeries(),
        obtenerListaVariantes(),
        obtenerListaKits(),
        obtenerListaFichasKit(),
        obtenerListaPrecargas(),
        obtenerCampanas(),
        obtenerUniones(),
      ].map(lista => lista.carga),
    )
    for (let i = 0; i < uniones.length; i += POR_LOTE) {
      const lote = uniones.slice(i, i + POR_LOTE)
      await registrarOperacion({
        tipo: 'articulo.actualizar',
        descripcion: lote.length === 1 ? lote[0]!.datos.nombre : `${lote.length} artículos`,
        ...unirPartes([...lote.flatMap(union), ...unirEnListas(lote)]),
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

/** The deleted product as it is in the catalogue again, if it is. One that was joined to another began anew. */
export const recuperado = (articulo: Articulo) =>
  buscarOpcional('ListaArticulos')?.porUuid(
    obtenerUniones().porUuid(articulo.idUuid) ? uuidDeNuevo(articulo) : articulo.idUuid,
  )

/** The product as the list has it now, with its stock. */
const vigente = (articulo: Articulo) => buscarOpcional('ListaArticulos')?.porUuid(articulo.idUuid) ?? articulo

export const obtenerServicioArticulos = (): ServicioArticulos =>
  obtener('ServicioArticulos', () => new ServicioArticulos())

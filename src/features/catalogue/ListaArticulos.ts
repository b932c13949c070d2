import { reaction } from 'mobx'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { formaClave } from '#business/article/textosBusqueda'
import { idSincronizacion, numeroDeFila } from '#data/database/ids'
import { documentosDe, type FilaDocumento } from '#data/database/RepositorioLocal'
import { redondear3 } from '#data/database/valores'
import { SumasLibro } from '#data/ledger/SumasLibro'
import type { CambiosTabla } from '#data/sync/Cambios'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { clasificar } from './taxonomy/clasificar'
import { EnlacesEtiquetas } from './taxonomy/EnlacesEtiquetas'
import type { ListaTaxonomia } from './taxonomy/ListaTaxonomia'

declare module '#registry' {
  interface Servicios {
    ListaArticulos: ListaArticulos
  }
}

/** Products that were written while nobody was told. */
type Callados = Map<string, Articulo>

const CLAVES = ['sku', 'skuProveedor', 'claveProveedor'] as const
type ClaveArticulo = (typeof CLAVES)[number]

const ELIMINADOS = `SELECT rowid clave, localId, serverId, json FROM articulo_cache
  WHERE rowid > ? AND pendingDelete = 1 ORDER BY rowid`

/** Products as their rows have them, without stock. */
export const articulosDeFilas = (filas: readonly FilaSql[]): Articulo[] =>
  documentosDe('articulo_cache', filas).map(({ localId, serverId, datos }) =>
    leerArticuloJson({ ...datos, idUuid: localId, idArticulo: serverId }),
  )

const nuevoStock = () => new SumasLibro('articulo', redondear3)

/** All products of the business in force, their stock as it is now. */
export class ListaArticulos extends ListaEnMemoria<Articulo> {
  private stock = nuevoStock()
  private enlaces = new EnlacesEtiquetas()
  /** Places that are gone, or not here yet: the department may come after its products. */
  private sinLugar = new Map<string, Pick<Articulo, 'idDepartamento' | 'idCategoriaArticulo'>>()
  private callados: Callados = new Map()
  /** Rows out of the catalogue: other stations may still change them, and bring them back. Nearly none is ever asked for. */
  private eliminados = new Map<string, FilaSql>()
  /** Those that the reading under way finds in the database. */
  private leidos: Callados = new Map()

  constructor() {
    super('articulo', {
      codigo: a => [a.codigoBarras, a.sku].map(normalizarCodigo).filter(Boolean),
      clave: a => [a.sku, a.skuProveedor, a.claveProveedor].filter(Boolean).map(formaClave),
      plu: a => (a.plu ? [a.plu] : []),
    })
    this.seguir('articulo_cache', cambios => this.alCambiarArticulos(cambios))
    this.seguir('libro_sumas', cambios => this.alCambiarExistencias(cambios))
    this.seguir('sync_hecho', ({ guardadas }) => this.clasificar(this.enlaces.seguir(guardadas)))
    // Departments, categories and tags change their names, and go.
    this.soltar.push(
      reaction(
        () => this.leida && this.taxonomia?.arbol,
        () => this.clasificar(),
      ),
    )
  }

  /** By barcode, else by SKU. */
  override porCodigo(codigo: string): Articulo | undefined {
    return this.conBarras(codigo)[0] ?? this.conCodigo(codigo)[0]
  }

  /** All that have it as their barcode or SKU. */
  conCodigo(codigo: string): Articulo[] {
    return this.por('codigo', normalizarCodigo(codigo))
  }

  /** All that have this barcode. */
  conBarras(codigo: string): Articulo[] {
    const buscado = normalizarCodigo(codigo)
    return this.por('codigo', buscado).filter(a => normalizarCodigo(a.codigoBarras) === buscado)
  }

  /** All that have it as their SKU; without any, as the next of these keys. Dashes, dots and accents don't count. */
  conClave(clave: string, campos: readonly ClaveArticulo[] = CLAVES): Articulo[] {
    const buscada = formaClave(clave)
    const hallados = buscada ? this.por('clave', buscada) : []
    for (const campo of campos) {
      const suyos = hallados.filter(articulo => formaClave(articulo[campo]) === buscada)
      if (suyos.length > 0) return suyos
    }
    return []
  }

  /** All that have this number on the scale. */
  conPlu(plu: number): Articulo[] {
    return this.por('plu', plu)
  }

  /**
   * As the database has it, also where it was deleted: while much comes from the cloud, the list itself only learns of it in the
   * end.
   */
  guardado(uuid: string): Articulo | undefined {
    return this.callados.get(uuid) ?? this.porUuid(uuid) ?? this.eliminado(uuid)
  }

  /** As it was in the catalogue until it was deleted. */
  eliminado(uuid: string): Articulo | undefined {
    const fila = this.eliminados.get(uuid)
    return fila && articulosDeFilas([fila])[0]
  }

  /** The rows by which this tag is on the product, for all stations. */
  enlacesDe(idUuid: string, uuidEtiqueta: string): string[] {
    return this.enlaces.idsDe(idUuid, uuidEtiqueta)
  }

  anotarCallado(articulo: Articulo) {
    this.callados.set(articulo.idUuid, articulo)
  }

  protected override vaciar() {
    this.callados = new Map()
    this.eliminados = new Map()
    this.stock = nuevoStock()
    this.sinLugar = new Map()
  }

  protected async *leerRegistros(base: BaseAbierta) {
    this.leidos = new Map(this.callados)
    const enlaces = new EnlacesEtiquetas()
    for await (const filas of base.recorrer(EnlacesEtiquetas.sql, ''))
      for (const fila of filas) enlaces.anotar(fila)
    this.enlaces = enlaces
    this.eliminados = new Map()
    for await (const filas of base.recorrer(ELIMINADOS, 0)) this.apartar(filas)
    await this.stock.leerSueltas(base, 'articulo_cache WHERE pendingDelete = 0')
    for await (const filas of buscar('RepositorioLocal').documentos('articulo_cache'))
      yield () => filas.map(fila => this.leer(fila))
  }

  protected override alPublicar() {
    for (const [uuid, articulo] of this.leidos)
      if (this.callados.get(uuid) === articulo) this.callados.delete(uuid)
    this.leidos = new Map()
    this.clasificar()
  }

  private get taxonomia() {
    const taxonomia = buscarOpcional('ListaTaxonomia')
    return taxonomia?.cargada ? taxonomia : undefined
  }

  /** Puts department, category and tags of these products right, or of all. */
  private clasificar(uuids?: readonly string[]) {
    const { taxonomia } = this
    if (!taxonomia) return
    const articulos = uuids ? uuids.flatMap(uuid => this.porUuid(uuid) ?? []) : this.todos
    this.poner(
      articulos.flatMap(articulo => {
        const alDia = this.alDia(articulo, taxonomia)
        return alDia === articulo ? [] : [alDia]
      }),
    )
  }

  private alDia(articulo: Articulo, taxonomia?: ListaTaxonomia): Articulo {
    if (!taxonomia) return articulo
    const { idUuid } = articulo
    const lugar = this.sinLugar.get(idUuid)
    const buscado = lugar ? { ...articulo, ...lugar } : articulo
    const hallado = clasificar(buscado, taxonomia, this.enlaces.de(idUuid))
    const { idDepartamento, idCategoriaArticulo } = buscado
    const falta =
      (idDepartamento !== undefined && hallado.idDepartamento === undefined) ||
      (idCategoriaArticulo !== undefined && hallado.idCategoriaArticulo === undefined)
    if (falta) this.sinLugar.set(idUuid, { idDepartamento, idCategoriaArticulo })
    else this.sinLugar.delete(idUuid)
    return hallado
  }

  private leer({ localId, serverId, suma, datos }: FilaDocumento): Articulo {
    const idUuid = idSincronizacion(localId)
    const idArticulo = numeroDeFila('articulo', idUuid, serverId)
    if (idUuid !== localId || idArticulo !== serverId)
      this.reparaciones.push(
        {
          sql: 'UPDATE OR IGNORE articulo_cache SET localId = ?, serverId = ? WHERE localId = ?',
          args: [idUuid, idArticulo, localId],
        },
        { sql: 'UPDATE libro SET de = ? WHERE de = ?', args: [idUuid, localId] },
      )
    if (suma !== undefined) this.stock.fijar(idUuid, suma)
    const articulo = leerArticuloJson({ ...datos, idUuid, idArticulo, stock: this.stock.de(idUuid) })
    this.sinLugar.delete(idUuid)
    return this.alDia(articulo, this.taxonomia)
  }

  private alCambiarArticulos({ guardadas: escritas, borradas }: CambiosTabla) {
    // One that was written and deleted at once is gone.
    const guardadas = [...new Map(escritas.map(fila => [fila.localId, fila])).values()]
    for (const { localId } of guardadas) this.callados.delete(String(localId))
    const eliminadas = guardadas.filter(fila => fila.pendingDelete === 1)
    const quitadas = [...borradas, ...eliminadas]
    const vivas = guardadas.filter(fila => fila.pendingDelete !== 1)
    if (quitadas.length) this.quitar(quitadas.map(fila => String(fila.localId)))
    for (const { localId } of [...borradas, ...vivas])
      this.eliminados.delete(idSincronizacion(String(localId)))
    this.apartar(eliminadas)
    this.poner(documentosDe('articulo_cache', vivas).map(fila => this.leer(fila)))
  }

  private apartar(filas: readonly FilaSql[]) {
    for (const fila of filas) this.eliminados.set(idSincronizacion(String(fila.localId)), fila)
  }

  private alCambiarExistencias(cambios: CambiosTabla) {
    this.ponerExistencias(this.stock.anotar(cambios))
  }

  protected override async leerSumas(base: BaseAbierta) {
    this.ponerExistencias(await this.stock.leer(base))
  }

  private ponerExistencias(uuids: readonly string[]) {
    this.poner(
      uuids.flatMap(uuid => {
        const articulo = this.porUuid(uuid)
        return articulo ? { ...articulo, stock: this.stock.de(uuid) } : []
      }),
    )
  }
}

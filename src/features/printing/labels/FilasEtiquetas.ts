import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { articuloDeTalla } from '#business/article/articuloDeTalla'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'

/** What gets labels of its own: a product, or one of its sizes and colours, which goes by its own name, codes and stock. */
export interface FilaEtiqueta extends Articulo {
  readonly deTalla?: { readonly articulo: Articulo; readonly variante: VarianteProducto }
}

/** All products, each followed by its sizes where the shop keeps them. */
export class FilasEtiquetas {
  constructor() {
    makeAutoObservable<this, 'conTallas'>(this, {
      porUuid: false,
      conPrecioDe: false,
      conTallas: false,
      carga: false,
    })
    void this.carga
  }

  get carga(): Promise<unknown> {
    return Promise.all([buscar('ListaArticulos').carga, this.conTallas && obtenerListaVariantes().carga])
  }

  private get conTallas(): boolean {
    return moduloEnUso('variantes')
  }

  get cargada(): boolean {
    return buscar('ListaArticulos').cargada && (!this.conTallas || obtenerListaVariantes().cargada)
  }

  get falla(): string | undefined {
    return buscar('ListaArticulos').falla
  }

  get tallas(): ReadonlyMap<string, FilaEtiqueta> {
    const variantes = this.conTallas ? obtenerListaVariantes().todos : []
    return new Map(
      variantes.flatMap(variante => {
        const articulo = buscar('ListaArticulos').porUuid(variante.idProducto)
        return articulo
          ? [[variante.idUuid, { ...articuloDeTalla(articulo, variante), deTalla: { articulo, variante } }]]
          : []
      }),
    )
  }

  get todos(): readonly FilaEtiqueta[] {
    const { todos } = buscar('ListaArticulos')
    const { tallas } = this
    if (!tallas.size) return todos
    return todos.flatMap(articulo => [
      articulo,
      ...obtenerListaVariantes()
        .deArticulo(articulo.idUuid)
        .flatMap(({ idUuid }) => tallas.get(idUuid) ?? []),
    ])
  }

  /** What is sold for the price of that product: it, or its sizes that have none of their own. */
  conPrecioDe(uuid: string): readonly string[] {
    const suyas = this.conTallas ? obtenerListaVariantes().deArticulo(uuid) : []
    return suyas.length
      ? suyas.filter(({ precio }) => precio === undefined).map(({ idUuid }) => idUuid)
      : [uuid]
  }

  porUuid(uuid: string): FilaEtiqueta | undefined {
    return this.tallas.get(uuid) ?? buscar('ListaArticulos').porUuid(uuid)
  }
}

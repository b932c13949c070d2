import { existenciasPorSucursal } from '#data/ledger/existencias'
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, obtener } from '#registry'
import type { Articulo } from '../article/Articulo'
import { COLUMNAS, type Lote, saldarLotes } from './Lote'

declare module '#registry' {
  interface Servicios {
    ListaLotes: ListaLotes
  }
}

/** All batches. What is left of each, and where, is what its movements come to. */
export class ListaLotes extends RegistrosNube<Lote> {
  constructor() {
    super({
      tabla: 'lotes',
      tipo: 'lote',
      titulo: 'Lote de mercancía',
      nombre: ({ articulo }) => buscar('ListaArticulos').porUuid(articulo)?.nombre ?? 'Lote de mercancía',
      ...describir(COLUMNAS),
      sinNumero: true,
      claves: { articulo: ({ articulo }) => [articulo] },
    })
  }

  /** Those of a product of which this branch has something, oldest first. */
  quedan({ idUuid }: Pick<Articulo, 'idUuid'>): Lote[] {
    const suyos = this.por('articulo', idUuid)
    return suyos.length ? saldarLotes(suyos, buscar('ListaArticulos').porUuid(idUuid)?.stock ?? 0) : suyos
  }

  /** The same in any branch, for several products: ask the answer. */
  async quedanEn(
    articulos: readonly string[],
    sucursal: string,
  ): Promise<(articulo: string) => readonly Lote[]> {
    await this.carga
    const lotes = new Map(articulos.map(articulo => [articulo, this.por('articulo', articulo)]))
    const suyos = [...lotes.values()].flat().map(({ idUuid }) => idUuid)
    const [hay, deLote] = await Promise.all([
      existenciasPorSucursal(articulos),
      existenciasPorSucursal(suyos, 'lote'),
    ])
    return articulo =>
      saldarLotes(
        (lotes.get(articulo) ?? []).map(lote => ({
          ...lote,
          existencia: deLote(lote.idUuid, sucursal),
        })),
        hay(articulo, sucursal),
      )
  }
}

/** Made when somebody first asks for a batch. */
export const obtenerLotes = () => obtener('ListaLotes', () => new ListaLotes())

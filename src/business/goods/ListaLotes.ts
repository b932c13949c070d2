import { existenciasPorSucursal } from '#data/ledger/existencias'
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, buscarOpcional, obtener } from '#registry'
import type { Articulo } from '../article/Articulo'
import { obtenerUniones } from '../article/ListaUniones'
import { conCostoDeHoy } from './costoConsignado'
import { obtenerConsignaciones } from './ListaConsignaciones'
import { COLUMNAS, enPartes, type Lote, type Parte, saldarLotes } from './Lote'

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
      claves: {
        articulo: ({ articulo }) => [articulo],
        consignacion: ({ idConsignacion }) => (idConsignacion ? [idConsignacion] : []),
      },
    })
  }

  /** Those of a product of which this branch has something, oldest first; of one size, where that is said. */
  quedan({ idUuid }: Pick<Articulo, 'idUuid'>, variante = ''): Lote[] {
    const suyos = this.por('articulo', idUuid)
    return suyos.length ? saldarLotes(suyos.filter(deTalla(variante)), existencia(idUuid, variante)) : suyos
  }

  /** All that this branch has of it, in the order in which it goes. */
  partes(articulo: Pick<Articulo, 'idUuid'>, variante = ''): Parte[] {
    const lotes = this.quedan(articulo, variante).map(conCostoDeHoy)
    return enPartes(lotes, existencia(articulo.idUuid, variante))
  }

  /** The same in any branch, for several products and sizes: ask the answer. */
  async partesEn(
    lineas: readonly DeQue[],
    sucursal: string,
  ): Promise<(articulo: string, variante?: string) => Parte[]> {
    await Promise.all([this.carga, obtenerUniones().carga, obtenerConsignaciones().carga])
    const articulos = [...new Set(lineas.map(({ articulo }) => articulo))]
    const tallas = lineas.flatMap(({ variante }) => variante || [])
    const suyos = articulos.flatMap(articulo => this.por('articulo', articulo).map(({ idUuid }) => idUuid))
    const [deArticulo, deVariante, deLote] = await Promise.all([
      existenciasPorSucursal(articulos),
      existenciasPorSucursal(tallas, 'variante'),
      existenciasPorSucursal(suyos, 'lote'),
    ])
    return (articulo, variante = '') => {
      const hay = variante ? deVariante(variante, sucursal) : deArticulo(articulo, sucursal)
      const lotes = this.por('articulo', articulo)
        .filter(deTalla(variante))
        .map(lote => ({ ...conCostoDeHoy(lote), existencia: deLote(lote.idUuid, sucursal) }))
      return enPartes(saldarLotes(lotes, hay), hay)
    }
  }
}

/** UUIDs of a product and, where it has some, of its size or colour. */
interface DeQue {
  readonly articulo: string
  readonly variante?: string
}

/** Sizes may have been joined since, too. */
function deTalla(variante: string) {
  const uniones = obtenerUniones()
  return ({ variante: suya }: Lote) =>
    !variante || !suya || uniones.quedaDe(suya) === uniones.quedaDe(variante)
}

/** How many this branch has. */
const existencia = (articulo: string, variante: string): number =>
  (
    (variante && buscarOpcional('ListaVariantes')?.porUuid(variante)) ||
    buscar('ListaArticulos').porUuid(articulo)
  )?.stock ?? 0

/** Made when somebody first asks for a batch. */
export const obtenerLotes = () => obtener('ListaLotes', () => new ListaLotes())

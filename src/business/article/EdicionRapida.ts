import type { ParteOperacion } from '#data/records/Registros'
import type { Articulo } from './Articulo'

/** What somebody with the goods in his hand tells of one product. */
export interface EdicionRapida {
  /** Of the receipt: saved again after a doubtful failure it counts once. */
  readonly idUuid: string
  readonly articulo: Articulo
  /** Bought from that supplier, each at that cost … */
  readonly recibidas: number
  readonly idProveedor: string
  readonly costo: number
  /** Paid with cash out of the drawer. */
  readonly deCaja?: boolean
  /** … and by how much the books were wrong. */
  readonly correccion: number
  /** What else is written of it in the same go. */
  readonly cambios?: ParteOperacion
}

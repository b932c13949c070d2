import type { Articulo } from '#business/article/Articulo'
import { buscarOpcional } from '#registry'
import type { LineaDocumento } from './LineaDocumento'

/** The article behind a line, as the catalogue has it now; nothing for a free line. */
export const articuloDeLinea = ({ idArticulo }: Pick<LineaDocumento, 'idArticulo'>): Articulo | undefined =>
  idArticulo === undefined ? undefined : buscarOpcional('ListaArticulos')?.porNumero(idArticulo)

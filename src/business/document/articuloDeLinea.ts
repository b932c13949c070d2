import type { Articulo } from '#business/article/Articulo'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { buscarOpcional } from '#registry'

/** The article behind a line, as the catalogue has it now; nothing for a free line. */
export const articuloDeLinea = ({ idArticulo }: Pick<LineaDocumento, 'idArticulo'>): Articulo | undefined =>
  idArticulo === undefined ? undefined : buscarOpcional('ListaArticulos')?.porNumero(idArticulo)

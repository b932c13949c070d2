import { sePesa } from '#business/article/Articulo'
import { buscar } from '#registry'
import { leerEtiquetaBascula } from '../search/codigoEntero'

/** A shop without a scale may have codes of its own that look the same. */
const tieneBascula = () =>
  Boolean(buscar('PreferenciasApp').configBascula.etiqueta) || buscar('ListaArticulos').todos.some(sePesa)

/** What a label of the scale says of its product: the rest of that code is the weight of one bag. */
export function pluDeEtiqueta(codigo: string): string | undefined {
  const leida = leerEtiquetaBascula(codigo.trim())
  return leida && tieneBascula() ? String(Number(leida.plu)) : undefined
}

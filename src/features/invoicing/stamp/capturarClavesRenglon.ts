import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { pedirClavesSat } from '../keys/pedirClavesSat'
import type { RevisionConcepto } from '../revisarFacturacion'
import { articuloDe, guardarClavesRenglon } from './clavesRenglon'

/** Asks for the SAT keys of one line; the answer tells whether it has them now. */
export function capturarClavesRenglon(
  venta: DetalleVenta,
  { renglon, lugar, titulo }: RevisionConcepto,
): Promise<boolean> {
  const articulo = articuloDe(venta, renglon)
  return pedirClavesSat({
    titulo,
    claves: renglon,
    guardar: claves => guardarClavesRenglon(venta, lugar, claves),
    ayuda: articulo && 'Se guardan en el renglón y también en el artículo del catálogo.',
    conGuardados: !articulo && renglon.idArticulo === undefined,
  })
}

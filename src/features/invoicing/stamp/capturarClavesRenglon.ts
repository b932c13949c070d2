import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { pedirClavesSat } from '../keys/pedirClavesSat'
import type { RevisionConcepto } from '../revisarFacturacion'
import { articuloDe, guardarClavesRenglon } from './clavesRenglon'

/** Asks for the SAT keys of one line; the answer tells whether it has them now. */
export const capturarClavesRenglon = (
  venta: DetalleVenta,
  { renglon, lugar, titulo }: RevisionConcepto,
): Promise<boolean> =>
  pedirClavesSat({
    titulo,
    claves: renglon,
    guardar: claves => guardarClavesRenglon(venta, lugar, claves),
    ayuda: articuloDe(renglon) && 'Se guardan en el renglón y también en el artículo del catálogo.',
    conGuardados: renglon.idArticulo === undefined,
  })

import type { Articulo } from '../article/Articulo'

/** What an invoice must say of a product. */
export interface ClavesSatArticulo {
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
}

/** The keys that a supplier's invoice gives for one of our products. */
export type PistaSat = Partial<Pick<ClavesSatArticulo, 'claveProdServ' | 'claveUnidad'>>

export const esClaveProdServValida = (clave: string) => /^\d{8}$/.test(clave.trim())
export const esClaveUnidadValida = (clave: string) => /^[A-Z0-9]{1,20}$/.test(clave.trim().toUpperCase())

export const tieneDatosSat = ({ claveProdServ, claveUnidad }: Articulo): boolean =>
  esClaveProdServValida(claveProdServ) && esClaveUnidadValida(claveUnidad)

/** With what the user begins: the product's own keys where they are good, else those of the invoice. */
export function clavesPropuestas(articulo: Articulo, pista: PistaSat): ClavesSatArticulo {
  const { claveProdServ, claveUnidad, objetoImp } = articulo
  const sirve = esClaveProdServValida(claveProdServ)
  return {
    claveProdServ: sirve ? claveProdServ : pista.claveProdServ || claveProdServ,
    claveUnidad: (!sirve && pista.claveUnidad) || claveUnidad || 'H87',
    objetoImp: /^0[1-4]$/.test(objetoImp) ? objetoImp : '02',
  }
}

import { perfilActual, tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'

/** What a product cost: only for whoever may know, and wants to. */
export const seVeCosto = (): boolean =>
  (perfilActual().verPrecioCompra || tienePermiso('campo.articulos.precio_compra')) &&
  buscar('PreferenciasApp').verPrecioCompra

/** What is earned with it: the shop may let somebody see that and no single cost. */
export const seVeUtilidad = (): boolean => seVeCosto() || tienePermiso('acc.reportes.utilidad')

/** Codes of the supplier. */
export const seVeProveedor = (): boolean =>
  (perfilActual().verProveedor || tienePermiso('campo.articulos.proveedor')) &&
  buscar('PreferenciasApp').verSkuProveedor

export const seVeUrlWeb = (): boolean =>
  tienePermiso('campo.articulos.url_web') && buscar('PreferenciasApp').verUrlWeb

export const seVenNotas = (): boolean =>
  tienePermiso('campo.articulos.notas_internas') && buscar('PreferenciasApp').verNotasInternas

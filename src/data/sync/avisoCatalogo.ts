import { buscarOpcional } from '#registry'

/** A new till isn't an empty shop: what to say instead while the products of the business are on their way. */
export function avisoCatalogo(): string | undefined {
  const llegados = buscarOpcional('ServicioSincronizacion')?.catalogoLlegando
  if (llegados === undefined) return undefined
  return `Descargando el catálogo…${llegados ? ` ${llegados.toLocaleString('es-MX')}` : ''}`
}

/** Nor are its other lists empty, which come behind the products. */
export function avisoPrimeraDescarga(): string | undefined {
  const sincronizacion = buscarOpcional('ServicioSincronizacion')
  return sincronizacion?.descargando && !sincronizacion.ultimaDescarga ? 'Descargando tus datos…' : undefined
}

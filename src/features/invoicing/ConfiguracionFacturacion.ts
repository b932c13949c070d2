import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'

/** What the invoicing service knows of the shop. */
export interface ConfiguracionFacturacion {
  readonly configurada: boolean
  /** "produccion", or "pruebas"; empty where the service doesn't say. */
  readonly ambiente: string
  readonly serie: string
  /** "activo", "pendiente" while the certificate is taken up, or whatever the service says. */
  readonly servicioEstado: string
  readonly rfc: string
  readonly razonSocial: string
  readonly regimenFiscal: string
  readonly codigoPostal: string
}

type Json = Record<string, unknown>

/** The service has several words for either. */
function leerAmbiente(valor: unknown): string {
  const ambiente = leerTexto(valor)
  return ambiente && (/^produc/i.test(ambiente) ? 'produccion' : 'pruebas')
}

export const configuracionDesdeMapa = (json: Json): ConfiguracionFacturacion => ({
  configurada: json.configurada === true,
  ambiente: leerAmbiente(json.ambiente),
  serie: leerTexto(json.serie),
  servicioEstado: leerTexto(json.servicio_estado),
  rfc: leerTexto(json.rfc),
  razonSocial: leerTexto(json.razon_social),
  regimenFiscal: leerTexto(json.regimen_fiscal),
  codigoPostal: leerTexto(json.codigo_postal),
})

/** Where one of two answers failed, what it said before holds on: nobody lost his certificate by a bad line. */
export const conLoDicho = (
  nueva: ConfiguracionFacturacion,
  antes: ConfiguracionFacturacion,
): ConfiguracionFacturacion => ({
  configurada: nueva.configurada || antes.configurada,
  ambiente: nueva.ambiente || antes.ambiente,
  serie: nueva.serie || antes.serie,
  servicioEstado: nueva.servicioEstado || antes.servicioEstado,
  rfc: nueva.rfc || antes.rfc,
  razonSocial: nueva.razonSocial || antes.razonSocial,
  regimenFiscal: nueva.regimenFiscal || antes.regimenFiscal,
  codigoPostal: nueva.codigoPostal || antes.codigoPostal,
})

/** Two answers tell it together; what one of them lacks stays empty. */
export function unirConfiguracion(facturacion: unknown, servicios: unknown): ConfiguracionFacturacion {
  const base = leerObjeto(facturacion)
  const suyos = leerObjetos(leerObjeto(servicios).servicios).filter(uno => uno.servicio === 'facturacion')
  const estado = leerTexto(suyos.at(-1)?.estado)
  const datos = leerObjeto(suyos.findLast(({ datos }) => Object.keys(leerObjeto(datos)).length)?.datos)
  // Who the shop is it says as a whole: what an older answer still has of it was corrected, or taken away.
  const emisor = Object.fromEntries(
    ['rfc', 'razon_social', 'regimen_fiscal', 'codigo_postal'].map(campo => [campo, datos[campo]]),
  )
  return configuracionDesdeMapa({
    ...base,
    ...datos,
    ...(Object.keys(datos).length && emisor),
    serie: leerTexto(base.serie) || datos.serie,
    servicio_estado: estado,
    configurada: base.configurada === true || estado === 'activo',
  })
}

import { esPublicoEnGeneral, PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import { PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { type Formulario, parteDe } from '#ui/forms/Formulario'

interface ConRfc {
  alias: string
  nombreFacturacion: string
  rfc: string
}

/** Somebody with an RFC of his own isn't called as the general public is, which may have stood there by mistake. */
export function escribirRfc<D extends ConRfc, R>(de: Formulario<D, R>, rfc: string) {
  const f: Formulario<ConRfc, R> = parteDe(de)
  const era = esPublicoEnGeneral(f.datos)
  f.cambiar('rfc', rfc)
  if (!era || esPublicoEnGeneral({ rfc })) return
  if (f.datos.nombreFacturacion === PUBLICO_EN_GENERAL.nombre) f.cambiar('nombreFacturacion', '')
  if (f.datos.alias === PUBLICO_GENERAL) f.cambiar('alias', '')
}

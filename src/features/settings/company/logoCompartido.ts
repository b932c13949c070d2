import { CLAVE_LOGO } from '#data/access/quienDecide'
import { leerTexto } from '#data/database/valores'
import { bajarImagen } from '#data/media/bajarImagen'
import { medioPorSubir } from '#data/media/medioPorSubir'
import type { MedioPorSubir } from '#data/media/SincronizadorMedia'
import { negocioEnUso } from '#data/settings/PreferenciasNegocio'
import { decideAjuste } from '#nav/access/permisos'
import { buscar } from '#registry'

const propio = () => buscar('MediaLocalStore').entrada('logo', 'negocio')

/** A logo that was chosen here goes to the cloud, and from there to the other devices of the business. */
export async function logoPorSubir(): Promise<MedioPorSubir[]> {
  const entrada = propio()
  // It waits for whoever decides it: nobody else's reaches the other devices.
  const deOtro = buscar('EstadoSesion').tieneSesion && !decideAjuste(CLAVE_LOGO)
  if (entrada?.estado !== 'pendiente_nube' || deOtro) return []
  return [
    medioPorSubir(entrada, {
      titulo: 'Logo del negocio',
      async alSubir(url) {
        await buscar('PreferenciasApp').cambiar({ empresaLogoUrl: url })
        await buscar('ConfiguracionNegocio').fijar(CLAVE_LOGO, { url })
      },
    }),
  ]
}

/** Keeps the logo that another device has sent: tickets need it without internet. One that waits here is newer. */
export async function traerLogo(valor: Readonly<Record<string, unknown>> | undefined): Promise<void> {
  const url = leerTexto(valor?.url)
  if (!/^https?:/i.test(url)) return
  const entrada = propio()
  if (entrada?.urlNube === url || entrada?.estado === 'pendiente_nube') return
  const negocio = negocioEnUso()
  const bytes = await bajarImagen(url)
  // Another business came in while it was on its way.
  if (negocio !== negocioEnUso()) return
  if (bytes) {
    const medios = buscar('MediaLocalStore')
    await medios.guardarMedioLocal('logo', 'negocio', 'png', bytes)
    await medios.anotarEnNube(propio()!, url)
  }
  await buscar('PreferenciasApp').cambiar({ empresaLogoUrl: url }, { subir: false })
}

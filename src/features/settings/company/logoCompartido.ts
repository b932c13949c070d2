import { CLAVE_LOGO } from '#data/access/quienDecide'
import { leerTexto } from '#data/database/valores'
import { medioPorSubir } from '#data/media/medioPorSubir'
import type { MedioPorSubir } from '#data/media/SincronizadorMedia'
import { traerMedio } from '#data/media/traerMedio'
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

/** The logo that another device has sent is kept here: tickets need it without internet. */
export async function traerLogo(valor: Readonly<Record<string, unknown>> | undefined): Promise<void> {
  const url = leerTexto(valor?.url)
  if (!/^https?:/i.test(url)) return
  if (await traerMedio({ categoria: 'logo', idRecurso: 'negocio', extension: 'png', url }))
    await buscar('PreferenciasApp').cambiar({ empresaLogoUrl: url }, { subir: false })
}

import { CLAVE_LOGO } from '#data/access/quienDecide'
import { urlMedio } from '#data/cloud/urls'
import { leerTexto } from '#data/database/valores'
import { bajarImagen } from '#data/media/bajarImagen'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { subirMedio } from '#data/media/subirMedio'
import { decideAjuste } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'

const propio = () => buscar('MediaLocalStore').entrada('logo', 'negocio')

/** A logo that was chosen here goes to the cloud, and from there to the other devices of the business. */
export async function subirLogoPendiente(): Promise<void> {
  const entrada = propio()
  // It waits for whoever decides it: nobody else's reaches the other devices.
  if (entrada?.estado !== 'pendiente_nube' || !decideAjuste(CLAVE_LOGO)) return
  const bytes = await plataforma().archivos.leer(rutaMedia(entrada))
  const token = bytes && (await subirMedio({ nombre: 'logo.png', tipo: 'image/png', bytes }))
  if (!token) return
  const url = urlMedio(token)
  await buscar('MediaLocalStore').anotarEnNube(entrada, url)
  await buscar('PreferenciasApp').cambiar({ empresaLogoUrl: url })
  await buscar('ConfiguracionNegocio').fijar(CLAVE_LOGO, { url })
}

/** Keeps the logo that another device has sent: tickets need it without internet. One that waits here is newer. */
export async function traerLogo(valor: Readonly<Record<string, unknown>> | undefined): Promise<void> {
  const url = leerTexto(valor?.url)
  if (!/^https?:/i.test(url)) return
  const entrada = propio()
  if (entrada?.urlNube === url || entrada?.estado === 'pendiente_nube') return
  const bytes = await bajarImagen(url)
  if (bytes) {
    const medios = buscar('MediaLocalStore')
    await medios.guardarMedioLocal('logo', 'negocio', 'png', bytes)
    await medios.anotarEnNube(propio()!, url)
  }
  await buscar('PreferenciasApp').cambiar({ empresaLogoUrl: url }, { subir: false })
}

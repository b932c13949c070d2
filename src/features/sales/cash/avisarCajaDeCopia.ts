import { reaction } from 'mobx'
import { baseLocalAbierta, DE_COPIA } from '#data/database/BaseLocal'
import { leerEstado } from '#data/database/estadoSync'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import { efectivoSinAnotar } from './efectivoSinAnotar'

/**
 * After a recovery the cloud brings this till's last sales and payments again, but the drawer knows nothing of them: somebody would
 * hand over too little. It is said once, with the amount. The answer ends it.
 */
export const avisarCajaDeCopia = (): (() => void) =>
  reaction(
    () => {
      const alDia = buscarOpcional('ServicioSincronizacion')?.alDia && buscar('ServicioCaja').cargada
      return alDia ? baseLocalAbierta() : undefined
    },
    base => base && void avisar(base).catch(() => {}),
    { fireImmediately: true },
  )

async function avisar(base: BaseAbierta) {
  if (!(await leerEstado(base, DE_COPIA))) return
  const falta = await efectivoSinAnotar(base)
  await base.ejecutar('DELETE FROM sync_estado WHERE clave = ?', [DE_COPIA])
  if (Math.abs(falta) < 0.01) return
  mostrarBannerAviso({
    titulo: `En la caja hay ${formatearDinero(Math.abs(falta))} ${falta > 0 ? 'más' : 'menos'} de lo que dice`,
    mensaje:
      'Lo último que se cobró y entregó en esta caja volvió de la nube, pero no está en «A entregar». Cuéntalo antes de entregar.',
    tono: 'aviso',
    segundos: 30,
    insiste: true,
  })
}

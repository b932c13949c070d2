import { reaction } from 'mobx'
import { cobradoEn } from '#business/document/cobros'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { baseLocalAbierta, DE_COPIA } from '#data/database/BaseLocal'
import { redondear2 } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'

/**
 * After a recovery the cloud brings this till's last sales again, but the drawer knows nothing of them: somebody would hand over
 * too little. It is said once, with the amount. The answer ends it.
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
  const sql = 'SELECT 1 FROM sync_estado WHERE clave = ?'
  if (!(await base.consultar(sql, [DE_COPIA])).length) return
  const falta = await efectivoSinAnotar(base)
  await base.ejecutar('DELETE FROM sync_estado WHERE clave = ?', [DE_COPIA])
  if (falta < 0.01) return
  mostrarBannerAviso({
    titulo: `En la caja hay ${formatearDinero(falta)} más de lo que dice`,
    mensaje:
      'Las últimas ventas de esta caja volvieron de la nube, pero su efectivo no está en «A entregar». Cuéntalo antes de entregar.',
    tono: 'aviso',
    segundos: 30,
    insiste: true,
  })
}

/** What the sales of this till brought in since the last cut, as far as the drawer has never heard of them. */
async function efectivoSinAnotar(base: BaseAbierta): Promise<number> {
  const [ventas, ahora] = [buscar('ListaVentas'), new Date()]
  const desde = buscar('ServicioCaja').desde(ahora)
  await ventas.traerPeriodo(desde, ahora)
  const equipo = buscar('ServicioRedLocal').origenActual.origenEquipoId
  const deAqui = ventas.todos.filter(
    venta =>
      venta.origenEquipoId === equipo && Number(venta.fechaDocumento) >= +desde && !estaCancelada(venta),
  )
  const anotadas = await base.consultar<{ uuid: string }>(
    'SELECT uuid FROM caja_mov_local WHERE uuid IN (SELECT value FROM json_each(?))',
    [JSON.stringify(deAqui.map(({ idUuid }) => idUuid))],
  )
  const uuids = new Set(anotadas.map(({ uuid }) => uuid))
  return redondear2(
    deAqui.reduce((suma, venta) => suma + (uuids.has(venta.idUuid) ? 0 : cobradoEn(venta, 'EFECTIVO')), 0),
  )
}

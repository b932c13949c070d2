import { reaction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'

const CLAVE = 'caja.avisada'

/**
 * A till that was set up anew has its sales again, but not the money that they brought: without a word somebody would hand
 * over too little. It is said once. The answer ends it.
 */
export const avisarCajaNueva = (): (() => void) =>
  reaction(
    () => {
      const { cargada, sinLibros, movimientos } = buscar('ServicioCaja')
      const vacia = cargada && sinLibros && movimientos.length === 0
      const deHoy = vacia ? buscar('ListaVentas').delDia(new Date()) : []
      return deHoy.some(venta => !venta.guardadaAqui) ? baseLocalAbierta() : undefined
    },
    base => base && void avisar(base).catch(() => {}),
    { fireImmediately: true },
  )

async function avisar(base: BaseAbierta) {
  const [nueva] = await base.transaccion([
    {
      sql: `INSERT OR IGNORE INTO sync_estado (clave, valor)
            SELECT ?, '1' WHERE NOT EXISTS (SELECT 1 FROM caja_mov_local) RETURNING 1`,
      args: [CLAVE],
    },
  ])
  if (!nueva?.filas.length) return
  mostrarBannerAviso({
    titulo: 'Esta caja empieza en $0.00',
    mensaje:
      'Ya tiene las ventas de hoy, pero no su dinero. Si algo de eso se cobró aquí, cuéntalo antes de entregar.',
    tono: 'aviso',
    segundos: 20,
    insiste: true,
  })
}

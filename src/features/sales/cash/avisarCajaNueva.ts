import { reaction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'

const AVISADA = 'caja.avisada'
const DESDE = 'caja.desde'

/**
 * A till that was set up anew has its sales again, but not the money that they brought: without a word somebody would hand
 * over too little. It is said once. The answer ends it.
 */
export function avisarCajaNueva(): () => void {
  const soltar = [
    reaction(baseLocalAbierta, base => base && void anotarComienzo(base).catch(() => {}), {
      fireImmediately: true,
    }),
    reaction(
      () => {
        const { cargada, sinLibros, movimientos } = buscar('ServicioCaja')
        const vacia = cargada && sinLibros && movimientos.length === 0
        const deHoy = vacia ? buscar('ListaVentas').delDia(new Date()) : []
        const [primera] = deHoy
          .flatMap(venta => (venta.guardadaAqui ? [] : (venta.fechaDocumento?.getTime() ?? [])))
          .sort((a, b) => a - b)
        return primera
      },
      primera => {
        const base = baseLocalAbierta()
        if (base && primera) void avisar(base, primera).catch(() => {})
      },
      { fireImmediately: true },
    ),
  ]
  return () => {
    for (const uno of soltar) uno()
  }
}

/** What others sell from now on was never in this drawer. */
const anotarComienzo = (base: BaseAbierta) =>
  base.ejecutar('INSERT OR IGNORE INTO sync_estado (clave, valor) VALUES (?, ?)', [DESDE, String(Date.now())])

async function avisar(base: BaseAbierta, primera: number) {
  const [nueva] = await base.transaccion([
    {
      sql: `INSERT OR IGNORE INTO sync_estado (clave, valor)
            SELECT ?, '1' WHERE NOT EXISTS (SELECT 1 FROM caja_mov_local)
              AND ? < (SELECT CAST(valor AS INTEGER) FROM sync_estado WHERE clave = ?) RETURNING 1`,
      args: [AVISADA, primera, DESDE],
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

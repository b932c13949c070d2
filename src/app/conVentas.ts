import { fijarConVentas } from '#business/document/conVentas'
import { cascosConVenta } from '#features/autoparts/cores/cascosConVenta'
import { hojasConVenta } from '#features/crm/hojasConVenta'
import { encargos } from '#features/modules/counter-orders/ListaEncargos'
import { notasConVenta } from '#features/modules/dispatch/ListaNotas'
import { cambiosConVenta } from '#features/modules/exchanges/cambiosConVenta'
import { apartados } from '#features/modules/layaway/ListaApartados'
import { boletosConVenta } from '#features/modules/parking/ListaBoletos'
import { kitsConVenta } from '#features/sales/kitsConVenta'
import { envasesConVenta } from '#features/warehouse/containers/envasesConVenta'
import { seriesConVenta } from '#features/warehouse/serials/seriesConVenta'

/** All that hangs on a sale: saved, changed and cancelled with it. */
fijarConVentas([
  apartados.conVenta,
  cambiosConVenta,
  hojasConVenta,
  encargos.conVenta,
  kitsConVenta,
  notasConVenta,
  boletosConVenta,
  cascosConVenta,
  envasesConVenta,
  seriesConVenta,
])

import { exigirBase } from '#data/database/BaseLocal'
import { enMapa } from '#data/database/enMapa'
import { leerTexto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { alCambiarTabla, alReleerTablas } from '../sync/Cambios'

type Sumas = Map<string, number>

/** By account, in step with the ledger from the first question on: reports ask for all of it again and again. */
const leidas = new Map<string, { base: BaseAbierta; sumas: Promise<Sumas> }>()

const leer = (base: BaseAbierta, cuenta: string): Promise<Sumas> =>
  enMapa(
    (...consulta) => base.consultar(...consulta),
    'SELECT de clave, suma valor FROM libro_sumas WHERE cuenta = ?',
    [cuenta],
  )

/**
 * What there is of each product in all branches together, by its UUID: that is what the business owns. It goes on changing:
 * who waits for something else meanwhile takes a copy.
 */
export function existenciasDeTodas(cuenta = 'articulo'): Promise<ReadonlyMap<string, number>> {
  const base = exigirBase()
  const antes = leidas.get(cuenta)
  if (antes?.base === base) return antes.sumas
  const leida = { base, sumas: leer(base, cuenta) }
  leidas.set(cuenta, leida)
  leida.sumas.catch(() => leidas.get(cuenta) === leida && leidas.delete(cuenta))
  return leida.sumas
}

/** The same for a few products, without reading those of the whole catalogue. */
export const existenciasDeEstos = (articulos: readonly string[]): Promise<ReadonlyMap<string, number>> =>
  enMapa(
    (...consulta) => exigirBase().consultar(...consulta),
    `SELECT de clave, suma valor FROM libro_sumas WHERE cuenta = 'articulo' AND de IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(articulos)],
  )

alCambiarTabla('libro_sumas', ({ guardadas }) => {
  for (const [cuenta, { sumas }] of leidas) {
    const suyas = guardadas.filter(fila => fila.cuenta === cuenta)
    const anotar = (todas: Sumas) => {
      for (const { de, suma } of suyas) todas.set(leerTexto(de), Number(suma))
    }
    // What is still being read may lack them.
    if (suyas.length) sumas.then(anotar, () => {})
  }
})
alReleerTablas(tablas => tablas.has('libro_sumas') && leidas.clear())

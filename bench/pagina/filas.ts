import { conectar } from './conectar'

/** The second reading counts: the first one also warms the disk. */
export default async function filas(llave: string) {
  const base = await conectar(llave)
  await base.consultar('SELECT * FROM articulo_cache')
  // The browser tells of every time that it could neither draw nor take a key for more than 50 ms.
  let pausa = 0
  const vigia = new PerformanceObserver(lista => {
    for (const { duration } of lista.getEntries()) pausa = Math.max(pausa, duration)
  })
  vigia.observe({ type: 'longtask' })
  const inicio = performance.now()
  const leidas = await base.consultar('SELECT * FROM articulo_cache')
  const total = performance.now() - inicio
  await new Promise(seguir => setTimeout(seguir, 100))
  return { total, pausa, filas: leidas.length }
}

import { conectar } from './conectar'

/** The second reading counts: the first one also warms the disk. */
export default async function filas(llave: string) {
  const base = await conectar(llave)
  await base.consultar('SELECT * FROM articulo_cache')
  let pausa = 0
  let ultima = performance.now()
  const mirar = setInterval(() => {
    pausa = Math.max(pausa, performance.now() - ultima)
    ultima = performance.now()
  })
  const inicio = performance.now()
  const leidas = await base.consultar('SELECT * FROM articulo_cache')
  const total = performance.now() - inicio
  clearInterval(mirar)
  return { total, pausa, filas: leidas.length }
}

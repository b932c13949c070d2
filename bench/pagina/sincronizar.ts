/*
 * Sets up the local data layer, pulls a whole shop through `Bajada`, and pulls once more when
 * nothing is new. During the first pull a timer stores a small row four times a second, to learn
 * how long a cashier would wait. The result also holds the counts by which the caller sees whether
 * the shop has arrived.
 */
import { receptores } from '#app/receptores'
import { BaseLocal } from '#data/database/BaseLocal'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { Bajada } from '#data/sync/Bajada'
import type { CursorTabla, NubeSync, PaginaCambios } from '#data/sync/NubeSync'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ListaVentas } from '#features/sales/ListaVentas'
import { conectarPuertos } from '#platform/host/conectarPuertos'
import { instalarPlataforma, type Plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'

/** All of a shop comes onto a new till, and somebody works at it meanwhile. */
export default async function sincronizar(llave: string, { url, token }: { url: string; token: string }) {
  const puertos = (await conectarPuertos({ origen: location.origin, llave })) as unknown as Plataforma
  instalarPlataforma(puertos)
  const local = registrar('BaseLocal', new BaseLocal())
  registrar('RepositorioLocal', new RepositorioLocal())
  await local.abrir()
  const listas = [
    registrar('ListaArticulos', new ListaArticulos()),
    registrar('ListaClientes', new ListaClientes()),
    registrar('ListaVentas', new ListaVentas()),
  ]
  await Promise.all(listas.map(lista => lista.carga))

  const bajar = async (tabla: string, cursor: CursorTabla | undefined, limite: number) => {
    // Without a cursor the spread adds no parameters, so the request then names only the table and
    // the limit.
    const consulta = new URLSearchParams({ tabla, limite: String(limite), ...cursor })
    const { cuerpo } = await puertos.http.pedir({
      metodo: 'GET',
      url: `${url}/v1/sync/cambios?${consulta}`,
      encabezados: { authorization: `Bearer ${token}` },
    })
    return JSON.parse(new TextDecoder().decode(cuerpo)) as PaginaCambios
  }
  // Only the way down is measured, so the way up accepts everything and answers with an empty
  // list.
  const nube: NubeSync = { subir: async () => [], bajar }
  const pasar = async () => {
    const inicio = performance.now()
    // A new `Bajada` for each pass, so the second one cannot lean on what the first object kept in
    // its fields.
    const { filas } = await new Bajada({ base: local.base!, nube, receptores }).correr()
    return { filas, tiempo: performance.now() - inicio }
  }

  let pausa = 0
  const vigia = new PerformanceObserver(lista => {
    for (const { duration } of lista.getEntries()) pausa = Math.max(pausa, duration)
  })
  vigia.observe({ type: 'longtask' })
  const esperas: number[] = []
  // The timer does not wait for the former write. When one takes 600 ms, two more begin meanwhile,
  // and their waits count as well.
  const cajero = setInterval(async () => {
    const inicio = performance.now()
    await guardarEnEquipo(tx => tx.guardar('sync_estado', { clave: 'medida', valor: String(inicio) }))
    esperas.push(performance.now() - inicio)
  }, 250)
  const primera = await pasar()
  // Stopped before the second pass, so that no further writes begin while `nada` is measured.
  clearInterval(cajero)
  // The lists finish before the observer stops, so their share of the work counts in `pausa` too.
  await Promise.all(listas.map(lista => lista.carga))
  vigia.disconnect()
  const segunda = await pasar()
  // The 95 percent value needs them in order: of 50 waits it is index 47, with two longer ones
  // above it. With no waits at all the result is 0.
  esperas.sort((a, b) => a - b)
  return {
    ...primera,
    pausa,
    espera: esperas[Math.floor(esperas.length * 0.95)] ?? 0,
    nada: segunda.tiempo,
    articulos: buscar('ListaArticulos').todos.length,
    diferencias: (await revisarLibro()).length,
  }
}

/*
 * Downloads three tables of 6 pages each from a made-up cloud into a fresh database, while three
 * registered lists follow along and a timer keeps saving. The lists load first, then the timer
 * starts, then the download, so that reading, saving and downloading meet. The row counts at the
 * end show whether anything got lost.
 */
import { afterEach, expect, it } from 'vitest'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDerivado } from '#data/database/ids'
import { Bajada } from '#data/sync/Bajada'
import type { CursorTabla } from '#data/sync/NubeSync'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ListaVentas } from '#features/sales/ListaVentas'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { receptores } from './receptores'

afterEach(() => vaciarRegistro())

const PAGINAS = 6

/** A shop's cloud: so many pages of each table, every row with its number as its name. */
const nube = {
  subir: async () => [],
  async bajar(tabla: string, cursor: CursorTabla | undefined, limite: number) {
    // The cursor carries the number of the next page; without one the download begins at page 0.
    const pagina = Number(cursor?.version ?? 0)
    const filas = Array.from({ length: limite }, (_, i) => ({
      id: uuidDerivado(tabla, String(pagina * limite + i)),
      nombre: `${tabla} ${pagina * limite + i}`,
      clave: `dato.${pagina * limite + i}`,
    }))
    // Page 5 is the last, as 5 + 1 equals PAGINAS.
    return { filas, siguiente: { version: String(pagina + 1) }, completo: pagina + 1 === PAGINAS }
  },
}

it('takes in a large shop while its lists are read anew and somebody saves', async () => {
  await abrirBaseDePrueba()
  const listas = [
    registrar('ListaArticulos', new ListaArticulos()),
    registrar('ListaClientes', new ListaClientes()),
    registrar('ListaVentas', new ListaVentas()),
  ]
  await Promise.all(listas.map(lista => lista.carga))
  const cajero = setInterval(
    () => void guardarEnEquipo(tx => tx.guardar('sync_estado', { clave: 'prueba', valor: '1' })),
    5,
  )
  const bajada = new Bajada({ base: exigirBase(), nube, receptores })
  // The timer stops even where the download fails, or it would go on saving after the test.
  await bajada.correr(['productos', 'clientes', 'configuracion']).finally(() => clearInterval(cajero))
  await Promise.all(listas.map(lista => lista.carga))
  // Three tables of 6 pages with 500 rows make 9000, which holds only if each page is asked for
  // with a limit of 500.
  expect(bajada.filas).toBe(3 * PAGINAS * 500)
  expect(buscar('ListaArticulos').todos).toHaveLength(PAGINAS * 500)
  expect(buscar('ListaClientes').todos).toHaveLength(PAGINAS * 500)
})

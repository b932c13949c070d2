/*
 * Drives the outbox through a test database, with a plain object in the part of the cloud. One
 * test mixes local operations, uploads and downloads in an order drawn from a seed, and compares
 * each download with what this device last wrote. The other changes one record on both sides and
 * reads which clashes the entry has noted.
 */
import { beforeEach, expect, test } from 'vitest'
import type { BaseAbierta } from '#platform/BaseSqlite'
import type { CargaOperacion } from './EntradaOutbox'
import type { CambioFila } from './filasPendientes'
import { guardarDeNube, registrarOperacion } from './operaciones'
import { abrirBaseDePrueba } from './pruebas'

let base: BaseAbierta
beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
})

const fila = (id: string, campos: CambioFila['campos'], tabla = 'productos'): CambioFila => ({
  tabla,
  id,
  campos,
})

async function entradas() {
  const filas = await base.consultar<{ id: number; localId: string; op: string; payloadJson: string }>(
    "SELECT * FROM outbox WHERE estado IN ('pendiente', 'error') ORDER BY id",
  )
  return filas.map(({ payloadJson, ...resto }) => ({
    ...resto,
    carga: JSON.parse(payloadJson) as CargaOperacion,
  }))
}

/** The same numbers for the same seed. */
function azar(semilla: number) {
  let n = semilla * 2654435761
  return (hasta: number) => {
    n = (Math.imul(n ^ (n >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0
    // The unsigned shift keeps the result from 0 to `hasta` - 1.
    return ((n ^ (n >>> 13)) >>> 0) % hasta
  }
}

/**
 * People go on working while entries go up in any order, and now and then the answer to an upload is lost. In the end
 * the cloud has the last value of everything, and at no time does what it sends take a newer one away.
 */
test.each(Array.from({ length: 12 }, (_, i) => i + 1))(
  'the newest data win in any order of events (%i)',
  async semilla => {
    const n = azar(semilla)
    const ids = ['a', 'b', 'c']
    const aqui: Record<string, CambioFila['campos']> = {}
    const nube: Record<string, CambioFila['campos']> = {}
    let valor = 0

    const trabajar = async () => {
      // A draw of 1 leaves `costo` and `sku`; `sku` is always among them.
      const columnas = ['precio', 'costo', 'sku'].slice(n(3))
      const tocados = n(3) ? [ids[n(3)]!] : ids
      // `valor` never repeats, so an older value can't pass for the newest.
      const filas = tocados.map(id => fila(id, Object.fromEntries(columnas.map(c => [c, ++valor]))))
      for (const { id, campos } of filas) aqui[id] = { ...aqui[id], ...campos }
      const movimiento = fila(`m${valor}`, { cantidad: 1 }, 'movimientos_inventario')
      await registrarOperacion({
        tipo: ['articulo.crear', 'articulo.actualizar', 'ingreso.crear'][n(3)]!,
        descripcion: 'Varios',
        filas: n(2) ? [...filas, movimiento] : filas,
      })
    }
    const subirUna = async ({ alFinal = false } = {}) => {
      const pendientes = await entradas()
      // With an empty queue the index is NaN, which finds no entry.
      const entrada = pendientes[n(pendientes.length)]
      if (!entrada) return
      const estado = (nuevo: string) =>
        base.ejecutar('UPDATE outbox SET estado = ? WHERE id = ?', [nuevo, entrada.id])
      await estado('procesando')
      // The payload was read before this, so older values go up while newer ones already wait.
      if (!alFinal && n(2)) await trabajar()
      const llega = alFinal || n(3) > 0
      // Without an answer the rows still arrive half of the time, and the entry goes back to
      // 'error' to be sent again.
      if (llega || n(2))
        for (const { id, campos } of entrada.carga.filas) nube[id] = { ...nube[id], ...campos }
      if (!alFinal && n(2)) await trabajar()
      await estado(llega ? 'hecho' : 'error')
    }
    const bajar = async () => {
      const filas = ids.filter(id => nube[id]).map(id => fila(id, nube[id]!))
      await guardarDeNube(filas, (_, actuales) => {
        // `nota` is taken from the cloud's row, as no operation here writes it.
        for (const { id, campos } of actuales) expect(campos).toEqual({ ...aqui[id], nota: campos.nota })
      })
    }

    for (let paso = 0; paso < 25; paso++) {
      await (n(2) ? trabajar() : subirUna())
      const otro = ids[n(3)]!
      if (nube[otro]) nube[otro].nota = 'de otra caja'
      await bajar()
    }
    // These uploads always arrive and add no work, so the queue runs empty.
    while ((await entradas()).length) await subirUna({ alFinal: true }).then(bajar)
    for (const id of ids) expect(nube[id] ?? {}).toMatchObject(aqui[id] ?? {})
  },
)

test('who else has a record open is nothing to tell afterwards', async () => {
  const hoja = { tabla: 'configuracion', id: 'h' }
  const campos = { id_usuario_bloqueo: 'ana', titulo: 'Bomba' }
  const antes = { id_usuario_bloqueo: '', titulo: '' }
  await registrarOperacion({ tipo: 'hoja.guardar', descripcion: '', filas: [{ ...hoja, campos, antes }] })
  // Both columns clash, and the year 2099 puts the cloud's change after ours.
  const suyos = { id_usuario_bloqueo: 'beto', titulo: 'Sello', actualizado_en: '2099-01-01T00:00:00.000Z' }
  await guardarDeNube([{ ...hoja, campos: suyos }], () => {})
  const [entrada] = await base.consultar('SELECT conflictosJson FROM outbox')
  // The array must hold just this item: the clash over `id_usuario_bloqueo` isn't noted.
  expect(JSON.parse(String(entrada!.conflictosJson))).toMatchObject([{ campo: 'titulo' }])
})

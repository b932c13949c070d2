/*
 * Runs a stock movement with serial numbers through a real till and ledger, then takes the same
 * document back twice. Stock and the state of each number are read after every step, and at the
 * end the ledger itself is checked.
 */
import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import type { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { obtenerSeries } from './ListaSeries'
import { moverMercancia, regresarMercancia } from './moverMercancia'

test('what a document moved comes back once, with its numbers, however often it is taken back', async () => {
  const tienda = await abrirCaja({ articulos: [{ nombre: 'Taladro', stock: 5, controlaSerie: true }] })
  const taladro = () => tienda.articulo('Taladro')
  const [documento, series] = [nuevoUuid(), ['T-1', 'T-2']]
  const hacer = async (parte: Parameters<typeof unirPartes>[0][number]) =>
    registrarOperacion({ tipo: 'inventario.ajuste', descripcion: 'Vale', ...parte })
  const estados = () => series.map(serie => obtenerSeries().buscarSerie(taladro(), serie)?.estado)

  await obtenerSeries().altaSeries({ articulo: taladro(), series, mesesGarantia: 0 })
  const vale = { documento, motivo: 'OTRO', nota: 'Vale 12' }
  // Two go out of five, so 3 are left; no `salen` is given, so the numbers fall to BAJA.
  await hacer(await moverMercancia([{ articulo: taladro().idUuid, cantidad: -2, series }], vale))
  expect([taladro().stock, estados()]).toEqual([3, ['BAJA', 'BAJA']])

  // The second round finds the first return in the ledger under its derived UUID and adds no row:
  // stock stays 5, not 7.
  for (const _ of [1, 2]) {
    await hacer(await regresarMercancia(documento, { nota: 'Vale 12 cancelado' }))
    expect([taladro().stock, estados()]).toEqual([5, ['EN_STOCK', 'EN_STOCK']])
  }
  // A document without movements is refused, not taken as done.
  await expect(regresarMercancia(nuevoUuid())).rejects.toThrow('aún no llegan')
  expect(await revisarLibro()).toEqual([])
})

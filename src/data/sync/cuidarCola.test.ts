/*
 * Takes a queue entry through refusal, retry, discarding, export and the last upload, on a newly
 * opened test database. Every test starts from one stock adjustment of 5 that is registered the
 * regular way, so the ledger counts it, and is then marked as refused directly in the `outbox`
 * table.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { registrar } from '#registry'
import { descartarRegistro, leerCola, leerColaSinSubir, reintentarEntrada } from './cuidarCola'
import { registrarOperacion } from './operaciones'
import { abrirBaseDePrueba } from './pruebas'
import { subirYConfirmar } from './sinNoticia'

let base: BaseAbierta
const cafe = nuevoUuid()
const campos = { id_producto: cafe, cantidad: 5 }

beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  await registrarOperacion({
    tipo: 'inventario.ajuste',
    descripcion: 'Café (+5)',
    filas: [{ tabla: 'movimientos_inventario', id: nuevoUuid(), campos }],
  })
  await base.ejecutar(
    "UPDATE outbox SET estado = 'conflicto', intentos = 8, error = 'No se pudo guardar (x)'",
  )
})

/**
 * A single product has moved, so the first row of the sums is the one that matters.
 */
const suma = async () => (await base.consultar('SELECT suma FROM libro_sumas'))[0]?.suma

test('a refused entry is tried again from the start, or given up with what it added to stock', async () => {
  const [rechazada] = (await leerCola()).rechazadas
  await reintentarEntrada(rechazada!.id)
  expect(await leerCola()).toMatchObject({ abiertas: [{ intentos: 0 }], rechazadas: [] })
  expect(await suma()).toBe(5)
  await descartarRegistro(rechazada!)
  expect(await leerCola()).toEqual({ abiertas: [], rechazadas: [], conAviso: [] })
  // The sum falls back from 5 to 0 while its row remains, and the check of the ledger has nothing
  // to report.
  expect([await suma(), await revisarLibro()]).toEqual([0, []])
})

test('what waits can be kept as a file', async () => {
  expect((await leerColaSinSubir()).operaciones).toMatchObject([
    { estado: 'conflicto', payload: { descripcion: 'Café (+5)', filas: [{ campos }] } },
  ])
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  expect((await leerColaSinSubir()).operaciones).toEqual([])
})

test('whoever leaves the business sends also what would wait for its next try', async () => {
  // A date this far ahead would keep the entry waiting unless its waiting time is cleared.
  await base.ejecutar("UPDATE outbox SET estado = 'error', siguienteIntentoEn = '2999'")
  let esperan: unknown[] = []
  const sincronizar = async () => {
    // Read at the moment of the call: looking afterwards wouldn't show that the waiting times were
    // cleared before the upload began.
    esperan = await base.consultar('SELECT 1 FROM outbox WHERE siguienteIntentoEn IS NOT NULL')
  }
  const servicio = vi.fn(sincronizar)
  registrar('ServicioSincronizacion', { sincronizar: servicio } as never)
  await subirYConfirmar()
  expect([servicio.mock.calls.length, esperan]).toEqual([1, []])
})

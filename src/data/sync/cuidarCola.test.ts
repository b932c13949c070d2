import { beforeEach, expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { descartarRegistro, leerCola, leerColaSinSubir, reintentarEntrada } from './cuidarCola'
import { registrarOperacion } from './operaciones'
import { abrirBaseDePrueba } from './pruebas'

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

const suma = async () => (await base.consultar('SELECT suma FROM libro_sumas'))[0]?.suma

test('a refused entry is tried again from the start, or given up with what it added to stock', async () => {
  const [rechazada] = (await leerCola()).rechazadas
  await reintentarEntrada(rechazada!.id)
  expect(await leerCola()).toMatchObject({ abiertas: [{ intentos: 0 }], rechazadas: [] })
  expect(await suma()).toBe(5)
  await descartarRegistro(rechazada!)
  expect(await leerCola()).toEqual({ abiertas: [], rechazadas: [], conAviso: [] })
  expect([await suma(), await revisarLibro()]).toEqual([0, []])
})

test('what waits can be kept as a file', async () => {
  expect((await leerColaSinSubir()).operaciones).toMatchObject([
    { estado: 'conflicto', payload: { descripcion: 'Café (+5)', filas: [{ campos }] } },
  ])
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  expect((await leerColaSinSubir()).operaciones).toEqual([])
})

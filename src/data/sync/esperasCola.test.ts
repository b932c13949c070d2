/*
 * Registers one correction under a faked clock and checks that `aplazarEdiciones` keeps it from
 * being due, with the clock moved on and then put back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { aplazarEdiciones } from './esperasCola'
import { registrarOperacion } from './operaciones'
import { abrirBaseDePrueba } from './pruebas'
import { VENCIDAS, vencidas } from './Subida'

afterEach(() => void vi.useRealTimers())

it('what may undo the work of others waits, also once the clock was put back', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { base } = await abrirBaseDePrueba()
  const fila = { tabla: 'abonos', id: nuevoUuid(), campos: { monto: 400 }, antes: { monto: 300 } }
  vi.setSystemTime(new Date('2026-02-01T15:00'))
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: 'Corregir cargo', filas: [fila] })
  const porSubir = () => base.consultar(`SELECT id FROM outbox WHERE ${VENCIDAS}`, vencidas())
  expect(await porSubir()).toHaveLength(1)
  // At 15:01 the entry is put off to 15:01:30, which lies three hours ahead once it is 12:00.
  for (const hora of ['15:01', '12:00']) {
    vi.setSystemTime(new Date(`2026-02-01T${hora}`))
    // As each attempt does.
    await base.ejecutar("UPDATE outbox SET updatedAt = ''")
    // At 12:00 a `createdAt` of 15:00 isn't old; the differing `updatedAt` makes the entry wait.
    await aplazarEdiciones(base, ['abonos'])
    expect(await porSubir()).toEqual([])
  }
})

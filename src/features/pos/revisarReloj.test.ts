/*
 * Tests the clock check against its two sources: the clocks of cloud or server till, and the sales
 * saved on this device. The answers to its dialog are lined up with each call, and a call without
 * answers stands for a check that has nothing to ask.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { buscar, registrar } from '#registry'
import { abrirCaja, responder } from './pruebas'
import { revisarReloj } from './revisarReloj'

afterEach(() => void vi.useRealTimers())

/**
 * The check waits for its dialog, so the answers must run beside it and not after it. The result
 * of the check is the first of the two.
 */
const revisar = async (...respuestas: boolean[]) =>
  (
    await Promise.all([
      revisarReloj(),
      responder(...respuestas.map(si => ['app-modal-pantalla-completa', si] as [string, boolean])),
    ])
  )[0]

it.each(['cloud', 'server till'])(
  'a clock that runs ahead of the %s is asked about before anything is charged',
  async quien => {
    await abrirCaja()
    const enLinea = quien === 'cloud'
    // 400 days behind, far beyond the tolerance of five minutes.
    const suyo = { desfaseReloj: -400 * 86_400_000 }
    // For the server till the monitor is offline and its own difference is 0, so the check has to
    // go by EnlaceLan.
    registrar('MonitorConexion', {
      enLinea,
      desfaseReloj: 0,
      ...(enLinea && suyo),
      comprobar: async () => enLinea,
    } as never)
    registrar('EnlaceLan', { conectado: true, ...suyo, intercambiar: async () => {} } as never)
    // Whoever says that it is right isn't asked again, until it moves.
    expect([await revisar(false), await revisar(true), await revisar()]).toEqual([false, true, true])
    // From -400 to -200 days: that is 200 days away from the difference the user confirmed, so the
    // question comes back.
    for (const otro of [buscar('MonitorConexion'), buscar('EnlaceLan')]) otro.desfaseReloj /= 2
    expect(await revisar(false)).toBe(false)
    // One minute is within the tolerance, so nothing is asked.
    for (const otro of [buscar('MonitorConexion'), buscar('EnlaceLan')]) otro.desfaseReloj = 60_000
    expect(await revisar()).toBe(true)
  },
)

it('a clock that was set back is noticed, each time that it is', async () => {
  await abrirCaja()
  const vender = (fechaDocumento: Date) => {
    const venta = {
      ...leerDocumentoVenta({ tipoDocumento: 'VENTA', folio: 'V' }),
      idUuid: nuevoUuid(),
      fechaDocumento,
    }
    return guardarEnEquipo(tx => tx.guardar('venta_local', documentoAFilaLocal(venta)))
  }
  // Just Date is faked; real timers go on, so that what waits for them still ends.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 12) })
  await vender(new Date(2026, 2, 10, 11))
  expect(await revisar()).toBe(true)
  // A sale of a day on which the clock was far ahead is asked about once.
  await vender(new Date(2040, 0, 1))
  // A refusal stores nothing, so the second call asks again. The yes stores the id of the sale,
  // and the third call finds nothing open.
  expect([await revisar(false), await revisar(true), await revisar()]).toEqual([false, true, true])
  // Now the sale of 10 March at 11:00 lies 23 hours ahead. The earlier yes covered the one of
  // 2040, not this one.
  vi.setSystemTime(new Date(2026, 2, 9, 12))
  expect(await revisar(false)).toBe(false)
})

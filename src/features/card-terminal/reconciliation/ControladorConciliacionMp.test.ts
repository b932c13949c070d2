import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ServidorNube } from '#cloud/ServidorNube'
import { abiertos, abrirMostrador, TERMINAL, tiendaConTerminal } from '../pruebas'
import { ControladorConciliacionMp } from './ControladorConciliacionMp'

let nube: ServidorNube
beforeEach(async () => {
  nube = await tiendaConTerminal()
  await abrirMostrador()
})
afterEach(() => nube.cerrar())

const cobrar = (monto: number) =>
  abiertos().cobrar({ ticket: `t${monto}`, origen: 'VENTA', monto, terminalId: TERMINAL })

it('adds up what was charged, and what failed for nothing', async () => {
  await cobrar(100)
  nube.terminarCobro()
  await cobrar(50)
  const de = new ControladorConciliacionMp()
  await vi.waitUntil(() => !de.cargando)
  const { resumen, secciones } = de.documento
  expect(secciones[0]).toMatchObject({
    filas: [
      { bruto: 0, estado: 'Esperando pago', tarjeta: '' },
      { bruto: 100, comision: 3.5, neto: 96.5, estado: 'Aprobado sin aplicar', tarjeta: 'visa Débito (28)' },
    ],
    totales: { bruto: 100, comision: 3.5, neto: 96.5 },
  })
  expect(resumen?.map(([, valor]) => valor)).toEqual(['1', '$100.00', '$0.00', '$3.50', '$96.50', '1'])
  de.lista.alternar(de.lista.filtros.find(({ clave }) => clave === 'pendiente')!)
  expect(de.documento.resumen?.[0]).toEqual(['Cobros aprobados', '0'])

  // What was there stays in sight where the cloud doesn't answer.
  nube.fallar({ veces: 1, estado: 503 })
  await de.recargar()
  expect([de.cobros.length, Boolean(de.falla)]).toEqual([2, true])
})

it('has what was charged late in the evening, when the cloud’s day is over', async () => {
  await cobrar(70)
  nube.nube.almacen.hacer(
    "UPDATE cobros SET json = json_set(json, '$.fechaCreacion', '2026-03-06T04:30:00+05:00')",
  )
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T23:30:00Z') })
  const de = new ControladorConciliacionMp()
  vi.useRealTimers()
  await vi.waitUntil(() => !de.cargando)
  expect(de.cobros).toMatchObject([{ monto: 70 }])
})

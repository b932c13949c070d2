import { afterEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { obtenerSubgrupos } from '../ListaSubgrupos'
import { CintaCliente } from '../tape/CintaCliente'
import { leerCargo } from '../tape/leerCargo'
import { leerRenglones } from '../tape/RenglonCinta'
import { agregarRenglon, quitarRenglon } from '../tape/renglones'
import { cambiarIva, guardarPagados } from '../tape/subgrupos'
import { AgendaCargos } from './AgendaCargos'
import { accionesCargo, continuar, nombreCargo, textoPausa } from './accionesCargo'
import {
  cobrarFechas,
  cobrarVencidos,
  deshacerAdelanto,
  esperaSubgrupo,
  importeDeCargo,
  leerAgenda,
  obtenerCargosAuto,
  proximoCargo,
} from './ListaCargosAuto'

afterEach(() => void vi.useRealTimers())

const siempre = async () => true
const el = (fecha: string) => vi.useFakeTimers({ now: new Date(`${fecha}T10:00`), toFake: ['Date'] })

it('charges each date once, on the last day of a short month, and never what was taken away', async () => {
  el('2026-01-31')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const idUuid = nuevoUuid()
  await lista.guardar({
    idUuid,
    cliente: cliente('Ana').idUuid,
    grupo: 'Renta',
    monto: 300,
    concepto: 'renta',
    captura: '300 renta',
    frecuencia: 'MENSUAL',
    diaMes: 31,
    diaSemana: 1,
    inicio: '2026-01-31',
    fin: '',
    conIva: false,
    ivaDesde: '',
    saltados: '',
    cancelado: false,
    pausado: false,
    creo: '',
  })
  const cargo = () => lista.porUuid(idUuid)!
  const debe = () => cliente('Ana').deudaCliente
  // Two starts of the program on one day.
  expect([await cobrarVencidos(siempre), await cobrarVencidos(siempre), debe()]).toEqual([1, 0, 300])
  expect(await proximoCargo(cargo())).toEqual(new Date(2026, 1, 28))

  el('2026-03-15')
  expect([await cobrarVencidos(siempre), debe()]).toEqual([1, 600])
  const [, febrero] = await leerRenglones(cliente('Ana'))
  expect(febrero).toMatchObject({
    concepto: 'renta 28 feb',
    captura: '300 renta 28 feb',
    grupo: 'Renta',
    cargoAuto: idUuid,
  })
  await quitarRenglon(febrero!, {} as Permiso<'acc.ventas.ajustar_saldo'>)
  expect([await cobrarVencidos(siempre), debe()]).toEqual([0, 300])

  // Paid ahead, and one date left out.
  await cobrarFechas(cargo(), [new Date(2026, 2, 31)])
  await lista.guardar({ ...cargo(), saltados: '2026-04-30' })
  expect(await proximoCargo(cargo())).toEqual(new Date(2026, 4, 31))
  el('2026-05-01')
  expect([await cobrarVencidos(siempre), debe()]).toEqual([0, 600])

  // A clock that jumps makes nobody owe five years.
  el('2031-05-01')
  expect(await cobrarVencidos(async cuantos => cuantos < 10)).toBe(0)
  expect(debe()).toBe(600)
})

it.each(['2x15', '2×15', '2*15 agua', '30'])('a line of «%s» can be put right', async captura => {
  el('2026-01-10')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const { monto, concepto } = leerCargo(captura)
  const datos = { cliente: cliente('Ana').idUuid, grupo: 'Agua', monto, concepto, captura }
  const lista = obtenerCargosAuto()
  await lista.carga
  await lista.guardar(lista.nuevo({ ...datos, diaMes: 10, inicio: '2026-01-10' }))
  await cobrarVencidos(siempre)
  const [renglon] = await leerRenglones(cliente('Ana'))
  expect(leerCargo(renglon!.captura)).toMatchObject({ monto: 30, concepto: renglon!.concepto })
})

it('charges periods ahead once, and takes that back so that they come on their days again', async () => {
  el('2026-01-10')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const datos = {
    cliente: cliente('Ana').idUuid,
    grupo: 'Renta',
    monto: 500,
    concepto: 'renta',
    captura: '500 renta',
  }
  const cargo = await lista.guardar(
    lista.nuevo({ ...datos, diaMes: 5, diaSemana: 1, inicio: '2026-01-10', fin: '2026-04-30' }),
  )
  const debe = () => cliente('Ana').deudaCliente
  const { proximos } = await leerAgenda(cargo, 12)
  expect(proximos.map(fecha => fecha.getMonth() + 1)).toEqual([2, 3, 4])
  // Pressed twice, or charged ahead by another till, too.
  await cobrarFechas(cargo, proximos)
  await expect(cobrarFechas(cargo, proximos)).rejects.toThrow('ya se había anotado')
  expect([debe(), (await leerAgenda(cargo)).adelantados.length, await proximoCargo(cargo)]).toEqual([
    1500,
    3,
    undefined,
  ])
  // It has ended, though its last day is still to come.
  const agenda = new AgendaCargos(() => lista.todos)
  await expect.poll(() => lista.todos.filter(agenda.sigue)).toEqual([])
  el('2026-02-06')
  expect([await cobrarVencidos(siempre), debe()]).toEqual([0, 1500])

  // February has come meanwhile.
  expect([await deshacerAdelanto(cargo, {} as Permiso<'acc.ventas.ajustar_saldo'>), debe()]).toEqual([2, 500])
  expect(await proximoCargo(cargo)).toEqual(new Date(2026, 2, 5))
  el('2026-03-05')
  expect([await cobrarVencidos(siempre), debe()]).toEqual([1, 1000])
  expect((await leerRenglones(cliente('Ana'))).map(({ concepto }) => concepto)).toEqual([
    'renta 5 feb',
    'renta 5 mar',
  ])
})

it('charges all that fall due on one day without a question, however many they are', async () => {
  el('2026-02-01')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const renta = { cliente: cliente('Ana').idUuid, monto: 10, captura: '10 renta', diaMes: 1, diaSemana: 1 }
  for (let local = 0; local < 45; local++)
    await lista.guardar(lista.nuevo({ ...renta, grupo: `Local ${local}`, inicio: '2026-01-15' }))
  const seguro = vi.fn(async () => false)
  expect([await cobrarVencidos(seguro), cliente('Ana').deudaCliente]).toEqual([45, 450])
  expect(seguro).not.toHaveBeenCalled()
  // Closed for two months more.
  el('2026-04-01')
  expect([await cobrarVencidos(seguro), cliente('Ana').deudaCliente]).toEqual([0, 450])
})

it('a charge without a beginning is charged on the day that it tells', async () => {
  el('2026-02-04')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const renta = { cliente: cliente('Ana').idUuid, monto: 10, captura: '10 renta', diaMes: 5, diaSemana: 1 }
  const cargo = await lista.guardar(lista.nuevo(renta))
  expect([await cobrarVencidos(siempre), await proximoCargo(cargo)]).toEqual([0, new Date(2026, 1, 5)])
  el('2026-02-05')
  expect([await cobrarVencidos(siempre), cliente('Ana').deudaCliente]).toEqual([1, 10])
})

it('adds nothing to the debt of who was deleted with it', async () => {
  el('2026-01-10')
  const datos = { nombreCliente: 'Ana', deudaCliente: 80, borradoEn: '2026-01-08T00:00:00Z' }
  const { cliente } = await abrirCaja({ clientes: [datos] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const cargo = { cliente: cliente('Ana').idUuid, monto: 100, captura: '100 renta', diaMes: 10, diaSemana: 1 }
  await lista.guardar(lista.nuevo({ ...cargo, inicio: '2026-01-10' }))
  expect([await cobrarVencidos(siempre), cliente('Ana').deudaCliente]).toEqual([0, 80])
})

it('a period comes to what was told beforehand, with the VAT that its subgroup has on that day', async () => {
  el('2026-01-10')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const datos = { cliente: cliente('Ana').idUuid, grupo: 'Renta', monto: 100, captura: '100 renta' }
  const cargo = await lista.guardar(lista.nuevo({ ...datos, diaMes: 5, diaSemana: 1, inicio: '2026-01-10' }))
  const permiso = {} as Permiso<'acc.ventas.ajustar_saldo'>
  for (const conIva of [true, false]) {
    await cambiarIva(cliente('Ana'), 'Renta', conIva, permiso)
    const importe = await importeDeCargo(cargo)
    await cobrarFechas(cargo, [new Date(2026, 1, 5)])
    const [renglon] = await leerRenglones(cliente('Ana'))
    expect([importe, renglon]).toEqual([conIva ? 116 : 100, expect.objectContaining({ monto: importe })])
    expect(renglon!.iva).toBe(conIva ? 16 : 0)
    await deshacerAdelanto(cargo, permiso)
  }
  // A till that never saw its subgroup reads it from the charge.
  await cambiarIva(cliente('Ana'), 'Renta', true, permiso)
  await obtenerSubgrupos().soltarNombre(cliente('Ana').idUuid, 'Renta')
  expect(await importeDeCargo(lista.porUuid(cargo.idUuid)!)).toBe(116)
})

it('VAT that was chosen for a subgroup after all was paid is in its next charge at every till', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const ana = () => cliente('Ana')
  const lista = obtenerCargosAuto()
  await lista.carga
  const datos = { cliente: ana().idUuid, grupo: 'Renta', monto: 100, captura: '100 renta' }
  const { idUuid } = await lista.guardar(
    lista.nuevo({ ...datos, diaMes: 5, diaSemana: 1, inicio: '2026-01-10' }),
  )
  await agregarRenglon(ana(), { ...leerCargo('100 renta'), id: nuevoUuid(), grupo: 'Renta' })
  await agregarRenglon(ana(), {
    ...leerCargo('-100 abono'),
    id: nuevoUuid(),
    grupo: 'Renta',
    metodoPago: 'EFECTIVO',
  })
  await guardarPagados(ana(), new Set((await leerRenglones(ana())).map(({ id }) => id)))
  const subgrupos = obtenerSubgrupos()
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  /** As the next charge will be, and as the tape tells it. */
  const dicen = async () => [await importeDeCargo(lista.porUuid(idUuid)!), cinta.subgrupos[0]?.conIva]
  for (const [conIva, importe] of [
    [true, 116],
    [false, 100],
  ] as const) {
    await cambiarIva(ana(), 'Renta', conIva, {} as Permiso<'acc.ventas.ajustar_saldo'>)
    expect(await dicen()).toEqual([importe, conIva])
    // Another till knows what was chosen there before, or nothing.
    await subgrupos.soltarNombre(ana().idUuid, 'Renta')
    expect(await dicen()).toEqual([importe, conIva])
    await subgrupos.apartar(ana().idUuid, 'Renta', { conIva: !conIva, ivaDesde: '2026-01-01T00:00:00Z' })
    expect(await dicen()).toEqual([importe, conIva])
  }
  cinta.alCerrar()
})

it('a charge that goes on in another subgroup is charged as that one is', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const ana = () => cliente('Ana')
  const lista = obtenerCargosAuto()
  await lista.carga
  const datos = { cliente: ana().idUuid, grupo: 'Renta', monto: 100, captura: '100 renta', pausado: true }
  const conIva = { conIva: true, ivaDesde: new Date(Date.now() + 1000).toISOString() }
  const cargo = await lista.guardar(lista.nuevo({ ...datos, ...conIva, diaMes: 5, diaSemana: 1 }))
  await obtenerSubgrupos().apartar(ana().idUuid, 'Luz')
  await Promise.all([continuar(cargo), responder(['dialogo', 'Luz'])])
  const otro = lista.porUuid(cargo.idUuid)!
  expect([otro.grupo, await importeDeCargo(otro)]).toEqual(['Luz', 100])
})

it.each([
  ['2026-03-01', '2026-03-01'],
  ['2026-01-01', '2026-01-10'],
])('a charge that was to begin on %s and goes on in another subgroup begins on %s', async (inicio, desde) => {
  el('2026-01-10')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const datos = { cliente: cliente('Ana').idUuid, grupo: 'Renta', monto: 100, captura: '100 renta' }
  const cargo = await lista.guardar(
    lista.nuevo({ ...datos, diaMes: 20, diaSemana: 1, inicio, pausado: true }),
  )
  await obtenerSubgrupos().apartar(cargo.cliente, 'Luz')
  await Promise.all([continuar(cargo), responder(['dialogo', 'Luz'])])
  expect(lista.porUuid(cargo.idUuid)).toMatchObject({ grupo: 'Luz', inicio: desde, pausado: false })
})

it.each([
  ['', true],
  ['2026-02-28', true],
  ['2026-01-31', false],
])('a paused charge that ends on %s waits for a subgroup: %s', async (fin, espera) => {
  el('2026-02-10')
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const datos = { cliente: cliente('Ana').idUuid, monto: 100, captura: '100 renta', diaMes: 20, diaSemana: 1 }
  const cargo = lista.nuevo({ ...datos, inicio: '2026-01-01', fin, pausado: true })
  expect([esperaSubgrupo(cargo), accionesCargo(cargo, false, false).some(Boolean)]).toEqual([espera, espera])
})

it('a paused charge says which subgroup it has lost, how much it is and when it falls due', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const lista = obtenerCargosAuto()
  await lista.carga
  const cargo = lista.nuevo({
    cliente: cliente('Ana').idUuid,
    grupo: 'Local 3',
    monto: 500,
    concepto: 'renta',
  })
  expect(await textoPausa({ ...cargo, frecuencia: 'SEMANAL', diaSemana: 2, pausado: true })).toMatch(
    /«Local 3» ya no existe\. El cargo renta de \$500\.00 \(semanal, martes\) quedó en pausa/,
  )
  // Typed as "3*100" it is about nothing: a figure beside its amount would say less.
  const sinNombre = { ...cargo, concepto: 'X 3 $100.00 C/U' }
  expect([nombreCargo(sinNombre), await textoPausa(sinNombre)]).toEqual([
    'Cargo automático',
    expect.stringContaining('El cargo de $500.00'),
  ])
})

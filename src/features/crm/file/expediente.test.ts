import { expect, test, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { agregarRenglon } from '#features/accounts/tape/renglones'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { abrirDocumento } from '#features/sales/puertas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { obtenerListaCitas } from '../ListaCitas'
import { obtenerListaHojas } from '../ListaHojas'
import { obtenerSeguimientos } from '../ListaSeguimientos'
import { nuevaListaHojas } from '../sheets/nuevaListaHojas'
import { ExpedienteCliente } from './ExpedienteCliente'

test('the file of a customer holds what is his, and nothing that is a colleague’s alone', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const [ana, beto] = [cliente('Ana'), cliente('Beto')]
  const [citas, hojas, seguimientos] = [obtenerListaCitas(), obtenerListaHojas(), obtenerSeguimientos()]
  await Promise.all([citas.carga, hojas.carga, seguimientos.carga])
  const colega = idDePersona({ usuario: 'colega' })
  for (const { idUuid } of [ana, beto]) {
    await citas.guardar(citas.nuevo({ titulo: 'Visita', cliente: idUuid }))
    await citas.guardar(citas.nuevo({ titulo: 'De otro', cliente: idUuid, persona: colega }))
    await hojas.guardar(hojas.nuevo({ titulo: 'Bomba', cliente: idUuid }))
    await seguimientos.guardar(seguimientos.nuevo({ titulo: 'Llamó', cliente: idUuid }))
  }
  const de = new ExpedienteCliente(ana)
  const titulos = () =>
    [de.citas, de.hojas, de.seguimientos].map(({ visibles }) => visibles.map(({ titulo }) => titulo).sort())
  expect(titulos()).toEqual([['De otro', 'Visita'], ['Bomba'], ['Llamó']])
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'carla', rol: 'COBRADOR' })
  buscar('RolActual').fijarRol('COBRADOR')
  expect(titulos()).toEqual([['Visita'], ['Bomba'], ['Llamó']])

  // He whom the customer calls to have it moved has made it.
  const { yo: creador } = obtenerListaUsuarios()
  const dada = await citas.guardar(
    citas.nuevo({ titulo: 'Para otro', cliente: ana.idUuid, persona: colega, creador }),
  )
  await citas.guardar({ ...dada, titulo: 'Movida' }, dada)
  expect(titulos()[0]).toEqual(['Movida', 'Visita'])
})

test('his work is found by the number that he reads from his paper, as in the list of all', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const hojas = obtenerListaHojas()
  await hojas.carga
  vi.useFakeTimers({ now: new Date(2026, 0, 5), toFake: ['Date'] })
  const bomba = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba', cliente: cliente('Ana').idUuid }))
  vi.setSystemTime(new Date(2026, 0, 6))
  await hojas.guardar(hojas.nuevo({ titulo: 'Chapa', cliente: cliente('Ana').idUuid }))
  vi.useRealTimers()
  const de = new ExpedienteCliente(cliente('Ana'))
  de.hojas.buscar(folioDeUuid(bomba.idUuid))
  expect(de.hojas.visibles.map(({ titulo }) => titulo)).toEqual(['Bomba'])
})

test('work at two places of the same name stands apart, the newest of each first', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const { idUuid } = cliente('Ana')
  const [lugares, hojas] = [obtenerListaSucursalesCliente(), obtenerListaHojas()]
  await Promise.all([lugares.carga, hojas.carga])
  const bodega = () => lugares.guardar(lugares.nuevo({ cliente: idUuid, nombreSucursal: 'Bodega' }))
  const [una, otra] = [await bodega(), await bodega()]
  vi.useFakeTimers({ now: new Date(2026, 0, 5), toFake: ['Date'] })
  for (const [titulo, lugar] of [
    ['1', una],
    ['2', otra],
    ['3', una],
    ['4', otra],
  ] as const) {
    vi.setSystemTime(new Date(2026, 0, 5, Number(titulo)))
    await hojas.guardar(hojas.nuevo({ titulo, cliente: idUuid, lugar: lugar.idUuid }))
  }
  vi.useRealTimers()
  const titulos = new ExpedienteCliente(cliente('Ana')).hojas.visibles.map(({ titulo }) => titulo)
  expect(titulos.join('')).toMatch(/^(3142|4231)$/)
})

test('what another program noted for him stands behind what is new', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const { idUuid } = cliente('Ana')
  const [hojas, seguimientos] = [obtenerListaHojas(), obtenerSeguimientos()]
  await Promise.all([hojas.carga, seguimientos.carga])
  const ajeno = (fin: number) => `f47ac10b-58cc-4372-a567-0e02b2c3d47${fin}`
  const fechaProgramada = new Date(2020, 0, 5)
  await hojas.guardar(hojas.nuevo({ idUuid: ajeno(1), titulo: 'Vieja', cliente: idUuid, fechaProgramada }))
  await hojas.guardar(hojas.nuevo({ titulo: 'Nueva', cliente: idUuid }))
  await seguimientos.guardar(seguimientos.nuevo({ idUuid: ajeno(2), titulo: 'Vieja', cliente: idUuid }))
  await seguimientos.guardar(seguimientos.nuevo({ titulo: 'Nueva', cliente: idUuid }))
  const de = new ExpedienteCliente(cliente('Ana'))
  const general = nuevaListaHojas()
  await expect.poll(() => general.cargando).toBe(false)
  for (const { visibles } of [de.hojas, de.seguimientos, general])
    expect(visibles.map(({ titulo }) => titulo)).toEqual(['Nueva', 'Vieja'])
})

test('it shows what he bought long ago, too', async () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 10), toFake: ['Date'] })
  const { caja, articulo, cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana' }],
    articulos: [{ nombre: 'Clavo', stock: 99, precioVenta: 10 }],
  })
  const vender = async () => {
    await caja.agregarArticulo(articulo('Clavo'))
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    return venta!
  }
  await caja.seleccionarCliente(cliente('Ana'))
  const { idUuid } = await vender()
  vi.setSystemTime(new Date(2026, 5, 5))
  for (let vez = 0; vez < 3; vez++) await vender()
  const ventas = registrar('ListaVentas', new ListaVentas(1))
  await ventas.carga
  expect(ventas.porUuid(idUuid)).toBeUndefined()
  const de = new ExpedienteCliente(cliente('Ana'))
  await expect.poll(() => de.ventas.visibles.map(venta => venta.idUuid)).toEqual([idUuid])
  vi.useRealTimers()
})

test('what he owes on his tape stands apart from his notes', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
    articulos: [{ nombre: 'Clavo', stock: 99, precioVenta: 10 }],
  })
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.agregarArticulo(articulo('Clavo'))
  await caja.cambiarFormaPago('CREDITO')
  const [venta] = await Promise.all([
    caja.cobrarVenta(),
    responder(['tipo-de-venta', true], ['comprobante-credito']),
  ])
  await agregarRenglon(cliente('Ana'), { ...leerCargo('200 recarga'), grupo: 'Recargas', metodoPago: '' })
  const de = new ExpedienteCliente(cliente('Ana'))
  await expect.poll(() => de.deudas).toEqual({ notas: venta!.total, cinta: 200 })
  expect(cliente('Ana').deudaCliente).toBe(200 + venta!.total)
})

test('a quote goes on at the till, whatever is on its ticket', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo', stock: 9, precioVenta: 10 }] })
  await caja.agregarArticulo(articulo('Clavo'))
  const { idUuid } = (await caja.cobro.generarCotizacion())!
  caja.nuevaPestana()
  expect(caja.actual.uuid).not.toBe(idUuid)
  await abrirDocumento(buscar('ListaVentas').porUuid(idUuid)!)
  expect(caja.actual.uuid).toBe(idUuid)
})

import { afterEach, expect, it, vi } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { Cartera } from './Cartera'

const DIA = 86_400_000

afterEach(() => void vi.useRealTimers())

it('counts how long somebody owes from the day on which his first unpaid note fell due', async () => {
  const { cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Taller Ruiz' }, { nombreCliente: 'Beto' }],
  })
  const fiar = (nombre: string, vence?: Date) =>
    buscar('ServicioVentas').crearVenta({
      uuid: nuevoUuid(),
      lineas: [leerLineaDocumento({ nombreArticulo: 'Balatas', precioUnitario: 100, cantidad: 1 })],
      totales: { subtotal: 100, tasaIva: 0, iva: 0, descuento: 0, total: 100 } as never,
      idCliente: cliente(nombre).idCliente,
      nombreCliente: nombre,
      descripcion: '',
      notas: '',
      aCredito: true,
      vence,
    })
  await fiar('Ana')
  await fiar('Taller Ruiz', new Date(Date.now() + 15 * DIA))
  await fiar('Taller Ruiz', new Date(Date.now() + 30 * DIA))

  vi.useFakeTimers({ now: Date.now() + 20 * DIA, toFake: ['Date'] })
  const cartera = new Cartera()
  expect(
    cartera.lista.visibles.map(uno => [uno.nombreCliente, cartera.notasDe(uno), cartera.diasAtraso(uno)]),
  ).toEqual([
    ['Taller Ruiz', 2, 5],
    ['Ana', 1, 20],
  ])
  cartera.lista.alternar(cartera.lista.filtros.find(({ clave }) => clave === 'd16a30')!)
  expect(cartera.lista.visibles.map(uno => uno.nombreCliente)).toEqual(['Ana'])
})

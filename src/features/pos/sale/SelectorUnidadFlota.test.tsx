// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { SelectorUnidadFlota } from './SelectorUnidadFlota'

// The tests look for texts in the whole page, so nothing drawn by one may be left for the next.
afterEach(cleanup)

/**
 * A unit with its texts blank; each test spreads it and fills in only what it is about.
 */
const unidad = { idVehiculoCatalogo: '', vin: '', motor: '', notas: '', aliasUnidad: '', placa: '' }

/**
 * Opens a till with two customers, each with one unit in his fleet, and adds two helpers: one that
 * chooses a customer, one that draws the selector.
 */
async function conFlota() {
  const clientes = ['Fletes', 'Taxis'].map(nombreCliente => ({ nombreCliente }))
  const tienda = await abrirCaja({ modulos: { compatibilidad: true }, clientes })
  const perfiles = obtenerPerfilesTaller()
  // The profiles have to be loaded before one is read and saved again below.
  await perfiles.carga
  for (const nombre of ['Fletes', 'Taxis']) {
    const vehiculos = [{ ...unidad, id: nombre, aliasUnidad: `${nombre} 3`, anio: 2019, placa: 'abc-123' }]
    await perfiles.guardar({ ...perfiles.deCliente(tienda.cliente(nombre)), vehiculos })
  }
  const elegir = async (nombre: string) => {
    await tienda.caja.seleccionarCliente(tienda.cliente(nombre))
    // The profile arrives after the customer. Without this wait the selector could find no units
    // and draw nothing.
    await tienda.caja.actual.comprador.perfilListo
  }
  // Draws the selector from scratch, as a change of page would, and tells whether it asks. The old
  // one goes first, since queryByText throws when it finds a text twice.
  const mostrar = () => {
    cleanup()
    render(<SelectorUnidadFlota venta={tienda.caja.actual} />, { wrapper: RaizInterfaz })
    return screen.queryByText('¿Usar una unidad de su flota?') !== null
  }
  return { ...tienda, elegir, mostrar }
}

it('puts a unit of the customer on the sale with one touch', async () => {
  const { caja, elegir, mostrar } = await conFlota()
  await elegir('Fletes')
  expect(mostrar()).toBe(true)
  // The plate was saved as abc-123; the chip and the sale are both expected to show it in
  // capitals.
  fireEvent.click(screen.getByText('Fletes 3 · 2019 · ABC-123'))
  expect(caja.actual.vehiculo).toMatchObject({ etiquetaVehiculo: 'Fletes 3', anio: 2019, placa: 'ABC-123' })
  // The sale has its vehicle now, so the question is gone.
  expect(mostrar()).toBe(false)
})

it('takes a unit that has only a number for no car of the catalogue', async () => {
  const { caja, cliente, elegir, mostrar } = await conFlota()
  // A car whose model begins with the same letters as the unit: a loose comparison of names would
  // take ECO 7 for an ECOSPORT.
  await obtenerRefacciones().vehiculos.guardar(
    obtenerRefacciones().vehiculos.nuevo({
      marca: 'FORD',
      modelo: 'ECOSPORT',
      anioDesde: 2013,
      anioHasta: 2022,
    }),
  )
  const perfiles = obtenerPerfilesTaller()
  // Alias and plate are the same number, and there is no year that could rule the car out.
  const vehiculos = [{ ...unidad, id: 'eco', aliasUnidad: 'ECO 7', placa: 'ECO 7', anio: undefined }]
  await perfiles.guardar({ ...perfiles.deCliente(cliente('Fletes')), vehiculos })
  await elegir('Fletes')
  mostrar()
  fireEvent.click(screen.getByText('ECO 7'))
  // No id of the catalogue, the selector's fallback as label, and the number kept as plate.
  expect(caja.actual.vehiculo).toMatchObject({ idVehiculo: '', etiquetaVehiculo: 'Unidad', placa: 'ECO 7' })
})

it('asks no second time who has said no, whatever page or ticket he looks at meanwhile', async () => {
  const { caja, elegir, mostrar } = await conFlota()
  // Choosing a customer and refusing go together, and the question must have been there to be
  // refused.
  const negar = async (nombre: string) => {
    await elegir(nombre)
    expect(mostrar()).toBe(true)
    fireEvent.click(screen.getByText('Ahora no'))
  }
  await negar('Fletes')
  // The second customer goes on a ticket of his own, which leaves the refusal on the first
  // untouched.
  caja.nuevaPestana()
  await negar('Taxis')
  // Back on the first ticket with a newly drawn selector: the refusal must have been kept by the
  // ticket, not by the component.
  caja.cambiarPestana(0)
  expect(mostrar()).toBe(false)
  // Another customer has come with another car.
  await elegir('Taxis')
  expect(mostrar()).toBe(true)
})

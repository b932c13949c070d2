// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { abrirTiendaDeCodigos, FORMAS_DE_ENTRAR, NINGUNO } from '../search/pruebas'
import { SelectorArticulo } from './SelectorArticulo'

// One store for all cases: the services that the last ones create stay in it.
beforeAll(abrirTiendaDeCodigos)
// A dialog that still moves when the page is gone fails the whole run.
afterEach(cleanup)

/**
 * Opens the selector with an empty search and returns the ways to use it. `elegido` reads the
 * first time it was closed, and is `undefined` as long as it is open or when it closed without a
 * product.
 */
function abrir() {
  const cerrar = vi.fn<(articulo?: Articulo) => void>()
  render(<SelectorArticulo titulo="Elegir" busqueda="" cerrar={cerrar} />, { wrapper: RaizInterfaz })
  const campo = screen.getByPlaceholderText<HTMLInputElement>('Nombre, SKU o código')
  // Hands the code straight to the first keyboard scope that takes scans, without playing the keys
  // of a scanner.
  const escanear = (codigo: string) =>
    teclado.ambitosOrdenados.find(({ alEscanear }) => alEscanear)!.alEscanear!(codigo)
  const escribir = (value: string) => fireEvent.change(campo, { target: { value } })
  const pulsar = (key: string) => fireEvent.keyDown(campo, { key })
  return { campo, escanear, escribir, pulsar, elegido: () => cerrar.mock.calls[0]?.[0]?.nombre }
}

it('takes what is scanned, whatever kind of code it is', async () => {
  for (const [codigo, articulo] of FORMAS_DE_ENTRAR) {
    const { escanear, elegido } = abrir()
    await escanear(codigo)
    expect([codigo, elegido()]).toEqual([codigo, articulo])
    // `afterEach` only comes after the whole loop. Until then the last selector would keep its
    // field and could take the next scan.
    cleanup()
  }
})

it('takes no other product for a code that nobody has, and lets the next scan take its place', async () => {
  const { campo, escanear, elegido } = abrir()
  for (const codigo of NINGUNO) {
    await escanear(codigo)
    expect([codigo, elegido()]).toEqual([codigo, undefined])
    // The code nobody has is left in the search field, and the selector stays open for the next
    // turn of the loop.
    expect(await screen.findByDisplayValue(codigo)).toBe(campo)
  }
  await escanear('7501000111222')
  expect(elegido()).toBe('Refresco')
})

// The beginning of a name or code is enough here, as "bal-7" for Balata, whose whole code is
// "bal-77". Nothing is awaited: Enter takes the product at once.
it.each([
  ['refres', 'Refresco'],
  ['bal-7', 'Balata'],
  // Slips, and codes that are nearly the same, are for the user to choose.
  ['refrezxo', undefined],
  ['REF-00099', undefined],
  ['7502', undefined],
  ['', undefined],
])('Enter after %j takes %s', (texto, articulo) => {
  const { escribir, pulsar, elegido } = abrir()
  escribir(texto)
  pulsar('Enter')
  expect(elegido()).toBe(articulo)
})

it('gives what was guessed to whoever goes there with the arrows, and says that it was guessed', () => {
  const { escribir, pulsar, elegido } = abrir()
  escribir('REF-00099')
  // Throws when the text isn't there, so it is a check of its own.
  screen.getByText('Nada tiene ese código; lo más parecido:')
  // Enter alone takes nothing for this code, as the table above shows; moving to the row is what
  // makes it a choice.
  pulsar('ArrowDown')
  pulsar('Enter')
  expect(elegido()).toBe('Aceite')
})

it.each([true, false])(
  'a service is offered where it may be meant, and else not told as missing: %s',
  async conServicios => {
    // The name differs between the two runs, so the service left by the first isn't found in the
    // second.
    const nombre = `Rectificado ${conServicios}`
    await obtenerServicioArticulos().crearArticuloLocal({ nombre, esServicio: true })
    render(
      <SelectorArticulo titulo="Elegir" busqueda={nombre} conServicios={conServicios} cerrar={() => {}} />,
      {
        wrapper: RaizInterfaz,
      },
    )
    // Matches the whole text, so the message that something "es un servicio" doesn't count as an
    // offered row.
    expect(screen.queryByText('Servicio') !== null).toBe(conServicios)
    expect(screen.queryByText(/es un servicio/) !== null).toBe(!conServicios)
  },
)

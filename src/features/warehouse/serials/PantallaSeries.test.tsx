// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { avisos } from '#ui/dialogs/avisos'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ControladorSeries } from './ControladorSeries'
import PantallaSeries from './PantallaSeries'

// Each test looks up fields in the whole screen, so what the one before rendered has to be gone.
afterEach(cleanup)

function abrir(pestana: string) {
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/almacen/series', consulta: { pestana } })
  // Made under the key the form asks for, before it renders, so that the test and the screen share
  // one controller.
  const c = entrada.controlador('ControladorSeries', () => new ControladorSeries())
  render(
    <ContextoEntrada value={entrada}>
      <PantallaSeries />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  return { entrada, c }
}

it('goes on joining numbers to their sale after a restart, and enters none of them as new', async () => {
  const { caja } = await abrirCaja()
  const { c } = abrir('vender')
  // Awaited, since the number is added only after the codes have loaded.
  await act(() => c.escanear('SN-0001'))
  // Unmounting and opening a new entry stands in for the restart: the second controller knows
  // nothing but the draft in the preferences.
  cleanup()
  // The way back to what was half done.
  const { entrada, c: luego } = abrir('registrar')
  expect(screen.getByDisplayValue('SN-0001')).toBeTruthy()
  expect(screen.getByRole('button', { name: 'Ligar a la venta' })).toBeTruthy()
  // Opened on "registrar", yet the draft was for a sale: the page has to move to "vender", or the
  // numbers would be registered as new stock.
  expect([entrada.consulta.pestana, luego.paraVenta]).toEqual(['vender', true])
  // Emptying the field removes the draft, which would otherwise turn up in the next test.
  act(() => luego.cambiar({ series: '' }))
  caja.alCerrar()
})

it('keeps scanned numbers when somebody goes back or to another section', async () => {
  const { caja } = await abrirCaja()
  const { entrada, c } = abrir('registrar')
  // With nothing captured there is nothing to hold back, so neither hook answers.
  expect([entrada.alRegresar?.(), entrada.alDejarPendiente]).toEqual([undefined, undefined])
  await act(() => c.escanear('SN-0001'))
  expect(screen.getByDisplayValue('SN-0001')).toBeTruthy()
  expect(entrada.alDejarPendiente?.()).toMatchObject({ subtitulo: 'Van 1' })
  expect(entrada.alRegresar?.()).toBe(true)
  // After a restart they are there again, until they are saved or given up.
  const luego = new ControladorSeries()
  // No await needed: the constructor restores the text fields synchronously, and only the article
  // waits for its list.
  expect(luego.series).toBe('SN-0001')
  luego.cambiar({ series: '' })
  expect(new ControladorSeries().series).toBe('')
  caja.alCerrar()
})

it('goes on telling which numbers were known already: somebody compares them with his box', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Taladro', stock: 5 }] })
  const { c } = abrir('registrar')
  // The first round enters A1; the second finds it there and adds just B2. Two units stay within
  // the stock of 5, so no question interrupts the save.
  for (const series of ['A1', 'A1\nB2']) {
    act(() => c.cambiar({ articulo: articulo('Taladro'), series }))
    await act(() => c.registrar())
  }
  // Also when the notice has gone.
  act(() => avisos.vaciar())
  // With the notices emptied, this text can only come from the outcome kept in the form.
  expect(screen.getByText('Registradas 1; ya existían: A1')).toBeTruthy()
  caja.alCerrar()
})

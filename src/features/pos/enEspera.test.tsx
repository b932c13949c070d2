// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { continuarEnEspera, dejarEnEspera } from './enEspera'
import { abrirCaja, ultimoAviso } from './pruebas'

afterEach(cleanup)

it('what was put aside comes before open quotes, and is told by what is in it', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }, { nombre: 'Foco' }] })
  await caja.agregarArticulo(articulo('Clavo'))
  await dejarEnEspera(caja)
  await caja.agregarArticulo(articulo('Foco'))
  await caja.cobro.accionCotizar()
  // Not awaited yet: it ends only once the dialog has its answer, which is given further down.
  const fin = continuarEnEspera(caja)
  const dialogo = await vi.waitUntil(() => navegador.tope, { interval: 1 })
  const cerrar = (elegida: unknown) => navegador.cerrarEntrada(dialogo, elegida)
  // The test draws the entry of the navigator itself, and closes it with whatever the list hands
  // over as chosen.
  render(dialogo.dibujar!(cerrar), { wrapper: RaizInterfaz })
  const leido = () => expect(document.body.textContent).toMatch(/CLAVO.*En espera.*FOCO.*Cotización/)
  // The dialog and its list come each in a piece of code of its own.
  await waitFor(leido, { timeout: 20_000 })
  // Enter in the search box takes the first of the list, which has to be the ticket on hold and
  // not the quote.
  await act(async () => void fireEvent.keyDown(screen.getByPlaceholderText(/^Buscar/), { key: 'Enter' }))
  await fin
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'CLAVO' }])
  // Its first quote is a new one.
  await caja.cobro.accionCotizar()
  expect(ultimoAviso()).toMatch(/^Ventas: Cotización guardada/)
})

it('puts the ticket aside for which it was asked, whichever one is looked at meanwhile', async () => {
  const { caja, articulo, ventas } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }, { nombre: 'Foco' }] })
  await caja.agregarArticulo(articulo('Clavo'))
  caja.nuevaPestana()
  // It is still being looked up.
  void caja.buscador.escanear('Foco')
  // dejarEnEspera takes hold of the current ticket before it first waits, so going to the other
  // tab right after must not change which one is saved. It also has to wait for the scan, or the
  // ticket would be stored without its Foco.
  const fin = dejarEnEspera(caja)
  caja.cambiarPestana(0)
  await fin
  // The tab that was put aside is gone, and the one looked at meanwhile still has its goods.
  expect(caja.pestanas.map(({ lineas }) => lineas.map(linea => linea.nombreArticulo))).toEqual([['CLAVO']])
  const guardada = await buscar('ServicioVentas').cargarVentaLocal(ventas.todos[0]!.idUuid)
  expect(guardada?.items).toMatchObject([{ nombreArticulo: 'FOCO' }])
})

it('nothing says any more that a ticket waits once it is on screen again', async () => {
  const { caja, articulo, ventas } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }] })
  await caja.agregarArticulo(articulo('Clavo'))
  await dejarEnEspera(caja)
  expect(ultimoAviso()).toMatch(/^Venta en espera/)
  const fin = continuarEnEspera(caja)
  // The dialog isn't drawn this time; its entry is closed with the summary that a click would have
  // chosen.
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope, { interval: 1 }), ventas.todos[0])
  await fin
  // One line is back on the ticket, and continuar has withdrawn the banner that offered to go on
  // with it.
  expect([caja.actual.lineas.length, ultimoAviso()]).toEqual([1, undefined])
})

// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { navegador } from '#nav/routes/navegador'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { eliminarHoja } from '../sheet/accionesHoja'
import { FilaHoja } from './FilaHoja'

// Unmounts what was rendered, so that the next test doesn't find texts such as "Bomba" from the
// one before.
afterEach(cleanup)

// The context menu event on the row leads to `asignarHoja`, and the answer in its dialog is the id
// of the person.
test('a sheet that is held gets somebody who does it', async () => {
  await abrirCaja()
  const beto = { usuario: 'beto', nombre: 'Beto', activo: true }
  await obtenerListaUsuarios().anotar([beto])
  const hojas = obtenerListaHojas()
  await hojas.carga
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  render(<FilaHoja hoja={hoja} />, { wrapper: RaizInterfaz })
  fireEvent.contextMenu(screen.getByText('Bomba'))
  await responder(['dialogo', idDePersona(beto)])
  // Polled, because the new person is saved some time after the dialog was answered.
  await expect.poll(() => hojas.porUuid(hoja.idUuid)?.persona).toBe(idDePersona(beto))
})

// Two pieces at 50 that stand in no sale make the $100.00 that the question has to name.
test('who deletes a sheet reads what nobody would charge any more', async () => {
  await abrirCaja()
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba', tipo: 'SERVICIOS' }))
  await materiales.guardar(
    materiales.nuevo({ hoja: hoja.idUuid, descripcion: 'Sello', cantidad: 2, precio: 50 }),
  )
  render(<Emergentes />, { wrapper: RaizInterfaz })
  // Not awaited yet: the promise stays open until the question is answered, so waiting here would
  // block the test.
  const eliminada = eliminarHoja(hoja)
  await screen.findByText(/Materiales sin cobrar: \$100\.00/)
  // Closing the topmost entry with `false` is the refusal, and `eliminarHoja` passes it on as its
  // result.
  navegador.cerrarEntrada(navegador.tope!, false)
  expect(await eliminada).toBe(false)
})

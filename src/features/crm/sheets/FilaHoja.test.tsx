// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaHojas } from '../ListaHojas'
import { FilaHoja } from './FilaHoja'

afterEach(cleanup)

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
  await expect.poll(() => hojas.porUuid(hoja.idUuid)?.persona).toBe(idDePersona(beto))
})

// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { tiendaDePrueba } from '#features/documents/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import type { LineasVenta } from '../lines/LineasVenta'
import { abrirLinea, lineaLibre } from '../lines/lineas'
import { DialogoImagenLinea } from './DialogoImagenLinea'

it('offers to print photos where the papers of the shop have none', async () => {
  const { preferencias } = await tiendaDePrueba()
  // The role decides what is shown: with the permission there is a switch, without it only a
  // sentence.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const cambiar = vi.fn()
  // The line's own photo is the one chosen from the start, so the test needs no click on a
  // picture.
  const linea = { ...abrirLinea(lineaLibre('x', 1, 1)), imagenUrl: 'https://foto.example/a.jpg' }
  render(
    <DialogoImagenLinea lineas={{ cambiar } as never as LineasVenta} linea={linea} cerrar={() => {}} />,
    {
      wrapper: RaizInterfaz,
    },
  )
  // The switch alone stores nothing; the setting changes with the button below.
  fireEvent.click(screen.getByRole('switch'))
  fireEvent.click(screen.getByRole('button', { name: 'Usar esta imagen' }))
  // The dialog doesn't wait for the setting to be stored, so the test has to.
  await waitFor(() => expect(preferencias.pdfConImagenesProductos).toBe(true))
  expect(cambiar).toHaveBeenCalledWith(linea, { imagenUrl: linea.imagenUrl })
})

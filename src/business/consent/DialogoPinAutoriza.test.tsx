// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import * as pines from '#data/session/probarPin'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { DialogoPinAutoriza } from './DialogoPinAutoriza'

beforeAll(precargarVistas)
afterEach(cleanup)

test('Enter on an empty field is no wrong PIN, so that nobody locks the owner out', async () => {
  // Stands in for the real check, so the PIN typed below is refused whatever it is.
  const probar = vi.spyOn(pines, 'probarPin').mockResolvedValue({ bien: false, espera: 0 })
  render(
    <RaizInterfaz>
      <DialogoPinAutoriza
        titulo="Realizar corte"
        lineas={['Caja 1']}
        mensaje=""
        personas={[{ usuario: 'rosa@x.mx', nombre: 'Rosa' }]}
        cerrar={() => {}}
      />
    </RaizInterfaz>,
  )
  const autorizar = () => screen.getByRole('button', { name: 'Autorizar', hidden: true }).click()
  autorizar()
  await screen.findByText('El PIN debe tener de 4 a 6 dígitos')
  // Must follow the wait for the message: before it, the press might not have been handled yet and
  // this would pass for nothing.
  expect(probar).not.toHaveBeenCalled()
  // Four digits pass `esPin`, so this time the press does reach `probarPin`.
  fireEvent.change(screen.getByLabelText(/PIN/), { target: { value: '0000' } })
  autorizar()
  await screen.findByText('PIN incorrecto')
  // Counts both presses: the empty one added no try.
  expect(probar).toHaveBeenCalledOnce()
})

// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { Boton } from '../fields/Boton'
import { RaizInterfaz } from '../RaizInterfaz'
import { Campo } from './Campo'
import { Formulario } from './Formulario'
import { useFormulario } from './useFormulario'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('says nothing of the next one to who pressed twice: what he had typed is saved', async () => {
  const guardar = vi.fn(async () => true)
  const Pago = observer(() => {
    const [f] = useState(
      () =>
        new Formulario(
          { monto: '' },
          {
            revisar: ({ monto }) => (monto ? undefined : { campo: 'monto', mensaje: 'Falta el monto' }),
            guardar,
          },
        ),
    )
    const { marco, guardar: registrar } = useFormulario(f, { alGuardar: () => f.reiniciar({ monto: '' }) })
    return (
      <div ref={marco}>
        <Campo de={f} campo="monto" etiqueta="Monto" />
        <Boton etiqueta="Registrar" alPresionar={registrar} />
      </div>
    )
  })
  vi.useFakeTimers({ toFake: ['Date'] })
  render(<Pago />, { wrapper: RaizInterfaz })
  const campo = screen.getByRole<HTMLInputElement>('textbox')
  const presionar = async () => {
    fireEvent.click(screen.getByText('Registrar'))
    await new Promise(seguir => setTimeout(seguir, 50))
  }
  fireEvent.change(campo, { target: { value: '50' } })
  await presionar()
  expect(campo.value).toBe('')
  await presionar()
  expect(screen.queryByText('Falta el monto')).toBeNull()
  vi.setSystemTime(Date.now() + 2000)
  await presionar()
  expect(screen.getByText('Falta el monto')).toBeTruthy()
  expect(guardar).toHaveBeenCalledOnce()
})

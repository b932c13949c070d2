// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { Boton } from '../fields/Boton'
import { RaizInterfaz } from '../RaizInterfaz'
import { claveBorrador } from './borradores'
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
    // The initializer keeps one form through all renders; a new one each time would lose what was
    // typed.
    const [f] = useState(
      () =>
        new Formulario(
          { monto: '' },
          {
            // An empty amount is a fault, so a second press right after the form was emptied would
            // complain if it got as far as this check.
            revisar: ({ monto }) => (monto ? undefined : { campo: 'monto', mensaje: 'Falta el monto' }),
            guardar,
          },
        ),
    )
    // Emptying the form after saving leaves it untouched, which is half of what makes guardar
    // ignore the next press; the other half is otraVez still taking it for the same one.
    const { marco, guardar: registrar } = useFormulario(f, { alGuardar: () => f.reiniciar({ monto: '' }) })
    return (
      <div ref={marco}>
        <Campo de={f} campo="monto" etiqueta="Monto" />
        <Boton etiqueta="Registrar" alPresionar={registrar} />
      </div>
    )
  })
  // Only Date is faked: it stands still until setSystemTime moves it, while the real setTimeout
  // lets presionar wait for the asynchronous save.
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
  // Two seconds on, the press counts as a new one, so the empty amount is reported. It stops at
  // that check, which is why guardar has still run once.
  vi.setSystemTime(Date.now() + 2000)
  await presionar()
  expect(screen.getByText('Falta el monto')).toBeTruthy()
  expect(guardar).toHaveBeenCalledOnce()
})

it('offers to empty a form again only where that form is in sight', async () => {
  instalarPlataforma(await plataformaDePrueba())
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/articulo' })
  // The draft has to lie under the key of this entry's route before the page is drawn, because
  // useBorrador takes it up in a layout effect on mounting.
  await plataforma().preferencias.guardar(claveBorrador(entrada.ruta), JSON.stringify({ nombre: 'Gorra' }))
  const Alta = observer(() => {
    const [f] = useState(() => new Formulario({ nombre: '' }, { guardar: async () => true }))
    const { marco } = useFormulario(f)
    return (
      <div ref={marco}>
        <Campo de={f} campo="nombre" etiqueta="Nombre" />
      </div>
    )
  })
  // The offer shows while its entry is the navigator's page or top, so the entry is put there
  // before rendering.
  navegador.poner(entrada)
  render(
    <ContextoEntrada value={entrada}>
      <Alta />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  const boton = () => screen.queryByRole('button', { name: 'Empezar de nuevo' })
  // The banner comes after formulario.revision has been awaited, so the button can't be expected
  // right after render.
  await expect.poll(boton).not.toBeNull()
  const otra = new Entrada({ tipo: 'pagina', nombre: '/deudas' })
  // With another page on top the offer is hidden, not dropped: taking that page away below brings
  // the same button back.
  act(() => navegador.poner(otra))
  expect(boton()).toBeNull()
  act(() => navegador.retirar([otra]))
  expect(boton()).not.toBeNull()
  // The navigator is shared by the whole module, so the entry is taken out again.
  navegador.retirar([entrada])
})

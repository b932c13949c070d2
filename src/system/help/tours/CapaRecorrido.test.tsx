// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { CapaRecorrido } from './CapaRecorrido'
import { obtenerRecorridos } from './ControladorRecorridos'

afterEach(cleanup)

it('ends a tour with the session', () => {
  vi.stubGlobal('visualViewport', null)
  const recorridos = obtenerRecorridos()
  const pagina = (nombre: string) => act(() => navegador.poner(new Entrada({ tipo: 'pagina', nombre })))
  const titulo = 'Cobra tu venta'
  pagina('/listar-clientes')
  render(<CapaRecorrido />, { wrapper: RaizInterfaz })
  act(() =>
    recorridos.iniciar({
      id: 'uno',
      titulo,
      icono: 'sell',
      ruta: '/crear-venta',
      pasos: [{ clave: 'a', titulo, cuerpo: '' }],
    } as never),
  )
  expect(document.body.textContent).toContain(titulo)
  pagina('/auth-usuarios')
  expect(document.body.textContent).not.toContain(titulo)
  expect(recorridos.recorrido).toBeUndefined()
})

// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { Emisor } from '#platform/Emisor'
import { instalarPlataforma, type Plataforma } from '#platform/Plataforma'
import type { EstadoVida } from '#platform/Sistema'
import { AvisoSinTeclado } from './AvisoSinTeclado'

afterEach(cleanup)

it('says that a scanner writes elsewhere, for as long as another window has the keys', () => {
  const estado = new Emisor<EstadoVida>('resumed')
  const vida = {
    // A getter, so that each snapshot reads the present value; a copied string would stay
    // 'resumed' and the notice would never come up.
    get estado() {
      return estado.valor
    },
    alCambiar: estado.alCambiar,
  }
  instalarPlataforma({ vida } as Plataforma)
  const { container } = render(<AvisoSinTeclado />)
  const vistos = (['resumed', 'inactive', 'resumed'] as const).map(ahora => {
    // act lets React draw the change before the text is looked at; without it the answer could be
    // that of the state before.
    act(() => estado.cambiar(ahora))
    return container.textContent !== ''
  })
  expect(vistos).toEqual([false, true, false])
})

// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { TarjetaFichaRefaccion } from './TarjetaFichaRefaccion'

beforeAll(precargarVistas)
afterEach(cleanup)

it('a part that was sold and is gone from the catalogue has no sheet to be filled in', async () => {
  const { articulo } = await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: [{ nombre: 'Balata' }],
  })
  // Until the lists are loaded the card draws nothing, and the first check would find no button.
  await obtenerRefacciones().cargar()
  const balata = articulo('Balata')
  const { rerender } = render(<TarjetaFichaRefaccion articulo={balata} />, { wrapper: RaizInterfaz })
  // Nothing is known of this part yet, but it is in the catalogue, so the card stands there empty
  // with its button to fill it in.
  expect(screen.queryAllByRole('button', { name: 'Ficha' })).toHaveLength(1)
  // As an old sale knows it.
  rerender(<TarjetaFichaRefaccion articulo={{ ...balata, idUuid: '' }} />)
  // With neither data nor a place in the catalogue the whole card is gone, not just its buttons.
  expect(screen.queryAllByRole('button')).toEqual([])
})

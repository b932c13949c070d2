// @vitest-environment happy-dom
import { cleanup, render, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { fichaDePrueba } from '#features/autoparts/pruebas'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { DatosPieza } from './FilaPieza'

// Unmounts what a test has rendered, so that its text can't be found by the next.
afterEach(cleanup)

it('tells a hardware store, too, in which drawer an article lies and who makes it', async () => {
  // Only the drawers module is switched on here, which must be enough for the part number and
  // maker to be looked up.
  const { caja, articulo } = await abrirCaja({
    modulos: { ubicacion_gavetas: true },
    articulos: [{ nombre: 'Chapa', ubicacion: 'P3-A12-G7' }],
  })
  const chapa = articulo('Chapa')
  await fichaDePrueba(chapa, { numero_parte: 'CH-10', marca_pieza: 'PHILLIPS' })
  const { container } = render(<DatosPieza articulo={chapa} piezas={caja.piezas} />, {
    wrapper: RaizInterfaz,
  })
  // Waits, as the details may arrive after the first drawing.
  await waitFor(() => expect(container.textContent).toContain('#CH-10 · PHILLIPS · Gaveta: P3-A12-G7'))
})

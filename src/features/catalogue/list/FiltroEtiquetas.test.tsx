// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { obtenerListaArticulos } from './ControladorListaArticulos'
import { FiltroEtiquetas } from './FiltroEtiquetas'

beforeAll(precargarVistas)
afterEach(cleanup)

it('on a phone the list follows when the tags are applied, by a button that stays in sight', async () => {
  // happy-dom puts its own controls on window, which the DOM types don't declare, hence the cast.
  const { happyDOM } = window as unknown as { happyDOM: { setViewport(vista: { width: number }): void } }
  // Set before rendering, so that the chip takes the narrow-screen path and opens the panel
  // instead of toggling the side menu.
  happyDOM.setViewport({ width: 390 })
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  await registrar('ListaArticulos', new ListaArticulos()).carga
  // The chip renders nothing until the taxonomy has loaded, so this is awaited first.
  await obtenerListaTaxonomia().carga
  const orden = obtenerServicioTaxonomia()
  // The inner call runs first: the group must exist to be the parent of the tag.
  await orden.crear('etiqueta', { nombre: 'Truper', padre: await orden.crear('grupo', { nombre: 'Marca' }) })
  const lista = obtenerListaArticulos()
  render(
    <>
      <FiltroEtiquetas lista={lista} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Etiquetas' }))
  // The panel is imported lazily, so its tag is waited for rather than read at once.
  fireEvent.click(await screen.findByRole('button', { name: 'Truper' }))
  // Ticking changed only the panel's own selection.
  expect(lista.etiquetas.size).toBe(0)
  const aplicar = screen.getByRole('button', { name: 'Aplicar filtros (1)' })
  // No ancestor has the class "cuerpo", so the button lies outside that element.
  expect(aplicar.closest('.cuerpo')).toBeNull()
  fireEvent.click(aplicar)
  // Polled, because the tags reach the list only after the awaited modal has resolved.
  await expect.poll(() => [...lista.etiquetas.values()].map(una => una.nombreEtiqueta)).toEqual(['Truper'])
})

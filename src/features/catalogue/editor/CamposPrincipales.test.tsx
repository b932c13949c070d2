// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { campoConCursor } from '#ui/fields/enfocarSiguiente'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { CamposPrincipales } from './CamposPrincipales'
import { EditorArticulo } from './EditorArticulo'

beforeAll(precargarVistas)
// screen searches the whole document, so a form left over from an earlier test would make a label
// turn up twice.
afterEach(cleanup)

// Each row has the name of the case, the data of an existing product or undefined for a new one,
// and the label of the field where the cursor should end. No price and no stock still counts as
// new; with a price of 10 it doesn't, so Enter stays in the price.
it.each([
  ['a new product', undefined, 'Existencia'],
  ['one whose pieces a document counts', undefined, 'Costo sin IVA'],
  ['one that waits for its price', { precioVenta: 0 }, 'Existencia'],
  ['one that has run out', { precioVenta: 10 }, 'Precio con IVA'],
])('Enter in the price of %s leads to what is still missing', async (_caso, datos, destino) => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', { activo: () => false } as never)
  registrar('ListaArticulos', new ListaArticulos())
  const articulo = datos && leerArticuloJson({ nombre: 'Huevo', ...datos })
  // Only the row that expects the cost is edited as a line of a receipt.
  const editor = new EditorArticulo(articulo, { deRenglon: destino.startsWith('Costo') })
  const marco = createRef<HTMLDivElement>()
  render(
    <div ref={marco}>
      <CamposPrincipales editor={editor} marco={marco} />
    </div>,
    { wrapper: RaizInterfaz },
  )
  const precio = screen.getByLabelText<HTMLInputElement>(/^Precio con IVA/)
  act(() => precio.focus())
  // The way on from the price opens only once something is typed there, so the value has to change
  // before Enter.
  fireEvent.change(precio, { target: { value: '45' } })
  fireEvent.keyDown(precio, { key: 'Enter' })
  expect((document.activeElement as HTMLInputElement).labels?.[0]?.textContent).toContain(destino)
})

it('counts one more or one less without typing, and never below nothing, also on a phone before the shelf', async () => {
  const { happyDOM } = window as unknown as { happyDOM: { setViewport(vista: { width: number }): void } }
  // Below the 600 pixels where the form changes its columns.
  happyDOM.setViewport({ width: 390 })
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', { activo: () => false } as never)
  registrar('ListaArticulos', new ListaArticulos())
  // The two buttons are there only when all fields are shown and the product has no decimals.
  const editor = new EditorArticulo(leerArticuloJson({ nombre: 'Huevo', stock: 1 }), {}, { completo: true })
  render(<CamposPrincipales editor={editor} marco={createRef()} />, { wrapper: RaizInterfaz })
  const pulsar = (nombre: string) =>
    act(async () => void fireEvent.click(screen.getByRole('button', { name: nombre })))
  await pulsar('Aumentar')
  expect(editor.formulario.datos.existencia).toBe('2')
  // One press more than there are pieces: 2, 1, 0, and the third finds the button disabled.
  for (let n = 0; n < 3; n++) await pulsar('Disminuir')
  expect(editor.formulario.datos.existencia).toBe('0')
})

it('who asks for the rest goes on writing where he was', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', { activo: () => false } as never)
  registrar('ListaArticulos', new ListaArticulos())
  const editor = new EditorArticulo()
  const marco = createRef<HTMLDivElement>()
  // Another key makes React throw the fields away and build new ones, so the focus is lost unless
  // the editor brings it back.
  const campos = (pedido: string) => (
    <div ref={marco}>
      <CamposPrincipales key={pedido} editor={editor} marco={marco} />
    </div>
  )
  const { rerender } = render(campos('breve'), { wrapper: RaizInterfaz })
  act(() => screen.getByLabelText(/^Precio con IVA/).focus())
  // The field with the cursor has to be read before the new fields are drawn, as the old ones are
  // gone afterwards. The editor remembers it, and the new fields focus it when they mount.
  act(() => editor.verTodo(campoConCursor()))
  rerender(campos('todo'))
  expect((document.activeElement as HTMLInputElement).labels?.[0]?.textContent).toContain('Precio con IVA')
})

it('who may not see costs learns none by making a service of a product', async () => {
  await abrirBaseDePrueba()
  const rol = registrar('RolActual', new RolActual())
  rol.fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', { activo: () => false } as never)
  // The list has to be loaded before a product is created in it.
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const datos = { nombre: 'Tubo', precioVenta: 100, precioCompra: 61.5 }
  const tubo = await obtenerServicioArticulos().crearArticuloLocal(datos)
  // Created by an administrator, edited by a seller who may change products but has no permission
  // for costs.
  rol.fijarPermisos('VENDEDOR', ['acc.articulos.mutar'])
  const editor = new EditorArticulo(tubo)
  // Only the dialogs are drawn, not the form, so the text searched below is theirs.
  render(<Emergentes />, { wrapper: RaizInterfaz })
  editor.cambiarTipo(true)
  // Not awaited: saving asks first, and nobody answers the question in this test.
  act(() => void editor.formulario.guardar())
  await screen.findByText(/Cambiar costo de «Tubo»/)
  // The cost of 61.5 would be written with two decimals. The question may say that the cost
  // changes, not from what.
  expect(document.body.textContent).not.toContain('61.50')
})

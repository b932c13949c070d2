// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { campoConCursor } from '#ui/fields/enfocarSiguiente'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { CamposPrincipales } from './CamposPrincipales'
import { EditorArticulo } from './EditorArticulo'

beforeAll(precargarVistas)
afterEach(cleanup)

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
  fireEvent.change(precio, { target: { value: '45' } })
  fireEvent.keyDown(precio, { key: 'Enter' })
  expect((document.activeElement as HTMLInputElement).labels?.[0]?.textContent).toContain(destino)
})

it('counts one more or one less without typing, and never below nothing, also on a phone before the shelf', async () => {
  const { happyDOM } = window as unknown as { happyDOM: { setViewport(vista: { width: number }): void } }
  happyDOM.setViewport({ width: 390 })
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', { activo: () => false } as never)
  registrar('ListaArticulos', new ListaArticulos())
  const editor = new EditorArticulo(leerArticuloJson({ nombre: 'Huevo', stock: 1 }), {}, { completo: true })
  render(<CamposPrincipales editor={editor} marco={createRef()} />, { wrapper: RaizInterfaz })
  const pulsar = (nombre: string) =>
    act(async () => void fireEvent.click(screen.getByRole('button', { name: nombre })))
  await pulsar('Aumentar')
  expect(editor.formulario.datos.existencia).toBe('2')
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
  const campos = (pedido: string) => (
    <div ref={marco}>
      <CamposPrincipales key={pedido} editor={editor} marco={marco} />
    </div>
  )
  const { rerender } = render(campos('breve'), { wrapper: RaizInterfaz })
  act(() => screen.getByLabelText(/^Precio con IVA/).focus())
  act(() => editor.verTodo(campoConCursor()))
  rerender(campos('todo'))
  expect((document.activeElement as HTMLInputElement).labels?.[0]?.textContent).toContain('Precio con IVA')
})

// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { EditorArticulo } from './EditorArticulo'
import { SeccionVariantes } from './SeccionVariantes'

beforeAll(precargarVistas)
afterEach(cleanup)

/**
 * Makes an editor whose form holds a single size M, with a cost or a price of its own where one is
 * given. The user has just the rights passed in, and every module is on.
 */
async function conTalla(permisos: string[], propio: { costo?: number; precio?: number }) {
  await abrirBaseDePrueba()
  // The rights are listed one by one, so that a test can leave out the one it is about.
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos }))
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', { activo: () => true } as never)
  registrar('ListaArticulos', new ListaArticulos())
  const editor = new EditorArticulo()
  // A cost or price that is not passed stays absent, and that is how a size without its own looks.
  const talla = { idProducto: '', stock: 0, sku: '', codigoBarras: '', nombre: '', color: '', ...propio }
  editor.formulario.cambiar('variantes', [{ ...talla, idUuid: 'm', talla: 'M' }])
  return editor
}

// Both users may change products. Only the first may also see the purchase price.
it.each([
  [['acc.articulos.mutar', 'campo.articulos.precio_compra'], true],
  [['acc.articulos.mutar'], false],
])('with the rights %o what a size costs is shown: %s', async (permisos, seVe) => {
  const editor = await conTalla(permisos, { costo: 70 })
  // The cost field is hidden while all sizes share one cost, so without this the first row would
  // fail too.
  editor.formulario.cambiar('mismoCosto', false)
  render(<SeccionVariantes editor={editor} />, { wrapper: RaizInterfaz })
  // Correcting loads the size into the fields above the list, where its cost reads 70.00.
  fireEvent.click(screen.getByRole('button', { name: 'Corregir variante M' }))
  expect(screen.queryByDisplayValue('70.00') !== null).toBe(seVe)
})

// A size's price is held without tax, and the product's is typed here with it. At 16 % the size's
// 200 shows as 232.00, while the typed 120 comes back as 120.00. In the first row the shared price
// wins over the size's own, and in the last there is none of its own to use.
it.each([
  [true, 200, '120.00'],
  [false, 200, '232.00'],
  [false, undefined, '120.00'],
])('tells what a size is sold for: the same for all %s, its own %s', async (mismoPrecio, precio, dicho) => {
  const editor = await conTalla(['acc.articulos.mutar'], { precio })
  editor.formulario.cambiar('precio', '120')
  editor.formulario.cambiar('mismoPrecio', mismoPrecio)
  render(<SeccionVariantes editor={editor} />, { wrapper: RaizInterfaz })
  expect(screen.getByText(/^Exist\./).textContent).toBe(`Exist. 0 · Precio $${dicho} con IVA`)
})

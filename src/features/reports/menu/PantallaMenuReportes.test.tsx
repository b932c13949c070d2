// @vitest-environment happy-dom
import '#app/lugares'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { EditorCambio } from '#features/modules/exchanges/EditorCambio'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { paginaDeEntrada } from '#nav/routes/guardias'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaMenuReportes from './PantallaMenuReportes'

// The tests share one document: a page left standing would answer the queries of the next test.
afterEach(cleanup)

// The same page is drawn under two sets of rights. A card whose page is shut stays, but disabled;
// a card whose own right is missing isn't drawn at all.
it('shows a figure to whoever has the right to it, also where the page behind it is shut to him', async () => {
  await abrirCaja({ articulos: [{ nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 10 }] })
  // The card of supplier debt looks this list up by name in the registry, so each test here
  // registers one before it renders.
  registrar('ListaProveedores', new ListaProveedores())
  // The set replaces the rights of the role instead of adding to them, so the user has exactly
  // those named in the call.
  const permitir = (...permisos: string[]) =>
    buscar('RolActual').fijarPerfil({ ...perfilDeRol('VENDEDOR'), permisos: new Set(permisos) })
  // `queryByRole` gives null for a card that isn't there, where `getByRole` would throw.
  const tarjeta = (titulo: string) =>
    screen.queryByRole<HTMLButtonElement>('button', { name: new RegExp(titulo) })
  permitir('acc.reportes.cxc')
  const { unmount } = render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  expect(tarjeta('Cuentas por cobrar')?.disabled).toBe(true)
  expect(tarjeta('Deuda a proveedores')).toBeNull()
  // With both renders in the document the query would find two cards of one name and throw.
  unmount()
  permitir('acc.reportes.cxc', 'acc.reportes.inventario', 'pag.ventas.cobranza')
  render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  expect(tarjeta('Cuentas por cobrar')?.disabled).toBe(false)
  // What goods had cost is another right.
  await screen.findByText('1 artículo · 10 uds')
})

it('leads from what was sold to what it was, of the same days', async () => {
  await abrirCaja({ articulos: [] })
  registrar('ListaProveedores', new ListaProveedores())
  // The right to the warehouse reports is left out, so `caminoDe` passes over the card's `reporte`
  // and falls back to its `ruta`.
  const permisos = new Set(['acc.reportes.ventas', 'acc.reportes.mas_vendidos', 'pag.ventas.historial'])
  buscar('RolActual').fijarPerfil({ ...perfilDeRol('VENDEDOR'), permisos })
  render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  // The words "operaciones cerradas" come only with the figures, so finding the button by them
  // also waits for the summary.
  fireEvent.click(await screen.findByRole('button', { name: /ventas.*operaciones cerradas/i }))
  // Nobody is signed in here: it opens after that.
  expect(paginaDeEntrada()).toBe('/mas-vendidos')
})

it('says which part of the profit is only a cost that nobody has typed', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 10 },
      { nombre: 'Cemento', precioVenta: 200, precioCompra: 0, stock: 10 },
    ],
  })
  // One of each is sold. The soap brings the known cost of 60; the cement has a cost of 0, which
  // counts as unknown, so its whole 200 is named apart.
  for (const nombre of ['Jabón', 'Cemento']) await caja.agregarArticulo(articulo(nombre))
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  registrar('ListaProveedores', new ListaProveedores())
  render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  await screen.findByText('Costo estimado $60.00 sin IVA · $200.00 se vendió sin saber su costo')
})

it('names no cost below zero on a day when more came back than was sold', async () => {
  const { articulo } = await abrirCaja({
    modulos: { cambios: true, productos: true, reportes: true },
    articulos: [{ nombre: 'Taladro', precioVenta: 1000, precioCompra: 400, stock: 20 }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  registrar('ListaProveedores', new ListaProveedores())
  const editor = new EditorCambio()
  // Only something coming in: 1000 of price is given back and 400 of cost returns to the shelf,
  // which makes -600. The sales themselves stay at nothing, so their cost reads 0.00 and not -400.
  await editor.elegir('entra', articulo('Taladro'))
  editor.f.cambiar('forma', 'transferencia')
  expect(await editor.f.guardar()).toBeTruthy()
  render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  await screen.findByText('Costo estimado $0.00 sin IVA · Incluye -$600.00 de cambios')
  // What came back without another one to give for it stands there.
  screen.getByRole('button', { name: 'Tablero de ventas perdidas' })
})

it('says that a profit or a loss without any sale comes from exchanges', async () => {
  const { articulo } = await abrirCaja({
    modulos: { cambios: true, productos: true, reportes: true },
    articulos: [
      { nombre: 'Taladro', precioVenta: 1000, precioCompra: 400, stock: 20 },
      { nombre: 'Pulidora', precioVenta: 1000, precioCompra: 500, stock: 20 },
    ],
  })
  registrar('ServicioCaja', new ServicioCaja())
  registrar('ListaProveedores', new ListaProveedores())
  const editor = new EditorCambio()
  await editor.elegir('entra', articulo('Taladro'))
  // Both cost the customer 1000, so only what they had cost the business differs: 400 comes back,
  // 500 goes out, and -100 is left.
  await editor.elegir('sale', articulo('Pulidora'))
  expect(await editor.f.guardar()).toBeTruthy()
  render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  await screen.findByText('Costo estimado $0.00 sin IVA · Incluye -$100.00 de cambios')
})

it('doesn’t say that nothing is owed before it knows', async () => {
  await abrirCaja({ modulos: { deudas: true, ahorros: true } })
  registrar('ListaProveedores', new ListaProveedores())
  render(<PantallaMenuReportes />, { wrapper: RaizInterfaz })
  // Looked up right after rendering, with no wait between, to catch the cards before their
  // balances are there. Only afterwards may they say zero.
  const cartas = ['Deudas a otros', 'Ahorros'].map(titulo =>
    screen.getByRole('button', { name: new RegExp(titulo) }),
  )
  for (const carta of cartas) expect(carta.textContent).toContain('Calculando')
  await screen.findByText('0 personas o negocios')
  await screen.findByText('0 ahorros')
})

// @vitest-environment happy-dom
import '#app/lugares'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { exigirBase } from '#data/database/BaseLocal'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaMenuReportes from '../menu/PantallaMenuReportes'
import PantallaSaldosNegocio from './PantallaSaldosNegocio'

// Two of the cases look for the same title, and `getByRole` throws when it finds more than one, so
// no page may outlive its case.
afterEach(cleanup)

// The same must hold on the menu of reports, which has a card for what customers owe, too.
it.each([
  ['articulo_cache', 'ListaArticulos', PantallaSaldosNegocio, /Inventario \(costo\)/],
  ['cliente_cache', 'ListaClientes', PantallaSaldosNegocio, /Cuentas por cobrar/],
  ['cliente_cache', 'ListaClientes', PantallaMenuReportes, /Cuentas por cobrar/],
] as const)('says why a sum is missing where %s can’t be read', async (tabla, lista, Pagina, titulo) => {
  await abrirCaja({ articulos: [{ nombre: 'Jabón', precioCompra: 60, stock: 10 }] })
  registrar('ListaProveedores', new ListaProveedores())
  // With its table under another name the next read fails in the database itself, so the list goes
  // through its real handling of errors.
  await exigirBase().ejecutar(`ALTER TABLE ${tabla} RENAME TO perdida`)
  await buscar(lista).recargar()
  render(<Pagina />, { wrapper: RaizInterfaz })
  // Found by its title, as the card is a button and its whole text is its name.
  const tarjeta = screen.getByRole('button', { name: titulo })
  await expect.poll(() => tarjeta.textContent).toMatch(/….*No se pudieron leer los datos/)
})

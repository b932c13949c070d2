// @vitest-environment happy-dom
import '#app/lugares'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaReportesAlmacen from './PantallaReportesAlmacen'

// Takes the rendered page away, so the next test doesn't find its fields twice.
afterEach(cleanup)

/**
 * Opens the page as its address would, with the report in the query, and returns the entry so that
 * a test can read what the page wrote back to it.
 */
function abrir(reporte: string) {
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/almacen/reportes', consulta: { reporte } })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaReportesAlmacen />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  return entrada
}

it('names the report on screen in its address: a search for the first one leads back to it', async () => {
  await abrirCaja({ articulos: [{ nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 10 }] })
  registrar('ListaProveedores', new ListaProveedores())
  const entrada = abrir('valorizado')
  await screen.findByText('Resumen por departamento')
  // Choosing goes by keyboard: open the list, type into its search, confirm with Enter.
  fireEvent.click(screen.getByRole('combobox', { name: 'Reporte' }))
  const busqueda = screen.getByLabelText('Buscar en Reporte')
  fireEvent.change(busqueda, { target: { value: 'Bajo stock' } })
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  await screen.findByText('Artículos por surtir')
  // Looked for after the new report has come, since the old one may stay on screen while it loads.
  expect(screen.queryByText('Resumen por departamento')).toBeNull()
  expect(entrada.consulta).toEqual({ reporte: 'bajo_stock' })
})

it('tells on the screen, too, whose sales these are', async () => {
  await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  // A seller's profile whose single permission is this page: he may open the reports, but the
  // heading names him.
  buscar('RolActual').fijarPerfil({
    ...perfilDeRol('VENDEDOR'),
    permisos: new Set(['acc.almacen.reportes']),
  })
  abrir('ventas')
  await screen.findByText(
    `Ventas de ${buscar('EstadoSesion').usuarioActual.nombreCompleto} · Importes con IVA`,
  )
})

it('offers the suppliers by name, not as they were added', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  // Saved one after the other, out of alphabetical order. The accent matters as well: a plain
  // comparison of characters would put Ávila behind Zapata.
  for (const nombre of ['Zapata', 'Ávila', 'Mora']) await proveedores.guardar(proveedores.nuevo({ nombre }))
  abrir('ingresos')
  const campo = await screen.findByRole('combobox', { name: 'Proveedor' })
  fireEvent.click(campo)
  const busqueda = screen.getByLabelText('Buscar en Proveedor')
  // One step down passes the entry for all suppliers and reaches the first name.
  for (const key of ['ArrowDown', 'Enter']) fireEvent.keyDown(busqueda, { key })
  expect(campo.textContent).toContain('Ávila')
})

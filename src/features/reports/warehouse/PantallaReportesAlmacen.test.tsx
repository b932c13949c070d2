// @vitest-environment happy-dom
import '#app/lugares'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaReportesAlmacen from './PantallaReportesAlmacen'

afterEach(cleanup)

it('names the report on screen in its address: a search for the first one leads back to it', async () => {
  await abrirCaja({ articulos: [{ nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 10 }] })
  registrar('ListaProveedores', new ListaProveedores())
  const entrada = new Entrada({
    tipo: 'pagina',
    nombre: '/almacen/reportes',
    consulta: { reporte: 'valorizado' },
  })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaReportesAlmacen />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  await screen.findByText('Resumen por departamento')
  fireEvent.click(screen.getByRole('combobox', { name: 'Reporte' }))
  const busqueda = screen.getByLabelText('Buscar en Reporte')
  fireEvent.change(busqueda, { target: { value: 'Bajo stock' } })
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  await screen.findByText('Artículos por surtir')
  expect(screen.queryByText('Resumen por departamento')).toBeNull()
  expect(entrada.consulta).toEqual({ reporte: 'bajo_stock' })
})

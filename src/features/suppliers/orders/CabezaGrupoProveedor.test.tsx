// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { CabezaGrupoProveedor } from './CabezaGrupoProveedor'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'

afterEach(cleanup)

// Zero ticked of zero lines would count as "all ticked" by comparison alone; the header must also
// ask whether there are lines.
it('has nothing ticked off where only unknown codes stand under it', async () => {
  await abrirCaja()
  const grupo = { idProveedor: '', nombre: 'Sin proveedor', telefono: '', lineas: [] }
  // Drawing reads nothing but `pedido.pedido` from the controller, so this stub is enough as long
  // as nobody clicks.
  const pedido = { pedido: {} } as ControladorPedidoProveedor
  render(<CabezaGrupoProveedor grupo={grupo} pedido={pedido} />, { wrapper: RaizInterfaz })
  expect(screen.getByRole<HTMLInputElement>('checkbox').checked).toBe(false)
  expect(screen.queryByText(/palomeados/)).toBeNull()
})

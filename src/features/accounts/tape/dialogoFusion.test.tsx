// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { CintaCliente } from './CintaCliente'
import { abrirFusion } from './dialogoFusion'
import { leerCargo } from './leerCargo'
import { leerRenglones } from './RenglonCinta'
import { agregarRenglon } from './renglones'

// Without this the dialog of one test would still be in the page for the next, and looking up a
// button by its name would find two.
afterEach(cleanup)

/** Ana owes 50 of Recargas and 30 of Copias, and somebody begins to join them with the first. */
async function abrir() {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }] })
  registrar('ServicioCaja', new ServicioCaja())
  const ana = cliente('Ana')
  await agregarRenglon(ana, { ...leerCargo('50 recarga'), grupo: 'Recargas' })
  await agregarRenglon(ana, { ...leerCargo('30 copias'), grupo: 'Copias' })
  const cinta = new CintaCliente(ana.idUuid)
  // The dialog decides once, when it is first drawn, whether what it began with can be ticked. On
  // a tape still loading, Recargas would start unticked.
  await vi.waitUntil(() => cinta.cargada)
  // Not awaited here: it settles only when the dialog closes. Tests await `hecho` after pressing
  // the button, and the tape is closed then.
  const hecho = abrirFusion(cinta, ana, 'Recargas').then(() => cinta.alCerrar())
  const dialogo = navegador.tope!
  // The dialog is drawn by hand, but it closes through the navigator, which is what lets `hecho`
  // settle.
  render(
    dialogo.dibujar!(() => navegador.cerrarEntrada(dialogo)),
    { wrapper: RaizInterfaz },
  )
  const fusionar = () => fireEvent.click(screen.getByRole('button', { name: 'Fusionar', hidden: true }))
  return { ana, hecho, fusionar }
}

// Each row has the text to search among the destinations and, for a new subgroup, the name to
// type. The lower case "copias" has to find the Copias that is already there.
it.each([
  ['chosen', 'Copias', ''],
  ['typed', 'Nuevo subgrupo', 'copias'],
])(
  'a subgroup goes into the one that is %s for it; alone it has nowhere to go',
  async (_, opcion, nombre) => {
    const { ana, hecho, fusionar } = await abrir()
    // Recargas is ticked and is also the default destination, so it counts as one and is refused.
    fusionar()
    await screen.findByText('Selecciona al menos dos elementos')
    fireEvent.click(screen.getByRole('combobox', { name: 'Subgrupo destino' }))
    const busqueda = screen.getByLabelText('Buscar en Subgrupo destino')
    fireEvent.change(busqueda, { target: { value: opcion } })
    fireEvent.keyDown(busqueda, { key: 'Enter' })
    if (nombre)
      fireEvent.change(await screen.findByLabelText('Nombre del subgrupo'), { target: { value: nombre } })
    fusionar()
    await hecho
    // Both lines end under the existing spelling, not the typed one.
    expect((await leerRenglones(ana)).map(({ grupo }) => grupo)).toEqual(['Copias', 'Copias'])
  },
)

it('whoever wants VAT on what he joins reads what it comes to, and that is what is owed', async () => {
  const { ana, hecho, fusionar } = await abrir()
  fireEvent.click(screen.getByRole('checkbox', { name: /^Copias/, hidden: true }))
  await screen.findByText('Se juntan 2 subgrupos en un subgrupo editable.')
  fireEvent.click(screen.getByLabelText('Agregar IVA 16%'))
  await screen.findByText('Subtotal $80.00 · IVA 16%: $12.80')
  await screen.findByText('Total $92.80')
  fusionar()
  await hecho
  // Each line gets its own tax: 50 × 0.16 = 8 and 30 × 0.16 = 4.80. That makes 58 + 34.80 = 92.80,
  // the total the dialog had shown.
  expect((await leerRenglones(ana)).map(({ grupo, monto, iva }) => [grupo, monto, iva])).toEqual([
    ['Recargas', 58, 8],
    ['Recargas', 34.8, 4.8],
  ])
})

it('VAT that was wanted before something invoiced joined it changes nothing: half of it would be done', async () => {
  const { ana, hecho, fusionar } = await abrir()
  const copias = (await leerRenglones(ana)).find(({ grupo }) => grupo === 'Copias')!
  // An invoice id on the line is enough to lock it.
  const enFactura = { tabla: 'abonos', id: copias.id, campos: { id_factura: nuevoUuid() } }
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', filas: [enFactura] })
  fireEvent.click(screen.getByLabelText('Agregar IVA 16%'))
  // Only Recargas is in so far: 50 + 8.
  await screen.findByText('Total $58.00')
  fireEvent.click(screen.getByRole('checkbox', { name: /^Copias/, hidden: true }))
  // Now Copias is in and locked, so the wish for VAT is set aside: 50 + 30 with nothing added.
  await screen.findByText('Total $80.00')
  fusionar()
  await hecho
  // The lines are joined all the same, each with the amount it had.
  expect((await leerRenglones(ana)).map(({ grupo, monto }) => [grupo, monto])).toEqual([
    ['Recargas', 50],
    ['Recargas', 30],
  ])
})

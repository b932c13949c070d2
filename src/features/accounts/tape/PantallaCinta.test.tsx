// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { fechaIso } from '#ui/text/formato'
import { obtenerCargosAuto } from '../charges/ListaCargosAuto'
import { sacarArticulo } from './articuloDeRenglon'
import { leerCargo } from './leerCargo'
import { PanelCinta } from './PanelCinta'
import PantallaCinta from './PantallaCinta'
import { ProductosDeCinta } from './ProductosDeCinta'
import { agregarRenglon } from './renglones'

// Takes down what a test has drawn, so that the queries on `screen` in the next one find only its
// own page.
afterEach(cleanup)

/**
 * The page learns its customer from the route, so it is drawn inside an entry whose query has his
 * id. The entry is returned because each test releases it with `liberar` at its end.
 */
function abrirCinta(id: string) {
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/cobranza/cinta', consulta: { id } })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaCinta />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  return entrada
}

it('the summary tells what was bought on each note, and a note that is opened what can be done with it', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }] })
  registrar('ServicioCaja', new ServicioCaja())
  const { idUuid, idCliente } = cliente('Ana')
  // Sells one piece on credit without VAT, so price, subtotal and total are the same number. Both
  // sales together come to 290, within the credit of 1000.
  const fiar = (nombreArticulo: string, total: number) =>
    buscar('ServicioVentas').crearVenta({
      uuid: nuevoUuid(),
      lineas: [leerLineaDocumento({ nombreArticulo, precioUnitario: total, cantidad: 1 })],
      totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
      idCliente,
      nombreCliente: 'Ana',
      descripcion: '',
      notas: '',
      aCredito: true,
    })
  await fiar('Flete', 200)
  // Only the folio of the second note is needed: its chip is looked up by it further down.
  const { folio } = await fiar('Balata', 90)

  const entrada = abrirCinta(idUuid)
  await screen.findByText('Flete')
  await screen.findByText('Balata')
  // In the summary no note is open, so each is drawn with `sola` false and has no buttons, though
  // both show their articles.
  expect(screen.queryByRole('button', { name: 'Ver/Editar venta' })).toBeNull()
  // The search is kept within the toolbar, so that nothing but a chip can answer to the folio.
  fireEvent.click(within(screen.getByRole('toolbar', { name: 'Subgrupos' })).getByText(`venta #${folio}`))
  expect(screen.getByRole('button', { name: 'Ver/Editar venta' })).toBeTruthy()
  // `queryByText` gives null for what has gone, where `getByText` would throw; the two are
  // compared as a pair.
  expect([screen.queryByText('Flete'), screen.getByText('Balata')]).toEqual([null, expect.anything()])
  entrada.liberar()
})

it('a new line that was begun is there again once another one was put right', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  registrar('ServicioCaja', new ServicioCaja())
  // Without a payment method and above zero it is a charge, which gives the tape a line to tap.
  await agregarRenglon(cliente('Ana'), { ...leerCargo('50 luz'), grupo: 'Otros', metodoPago: '' })
  const entrada = abrirCinta(cliente('Ana').idUuid)
  // The text is typed but not entered, so it exists only as a draft when the other line is tapped.
  fireEvent.change(await screen.findByLabelText(/Nuevo renglón/), { target: { value: '200 reca' } })
  fireEvent.click(await screen.findByText('luz'))
  expect(screen.getByLabelText<HTMLInputElement>(/Corregir renglón/).value).toBe('50 luz')
  // Leaving the correction must bring back the draft and not an empty field.
  fireEvent.click(screen.getByRole('button', { name: /Cancelar edición/ }))
  expect(screen.getByLabelText<HTMLInputElement>(/Nuevo renglón/).value).toBe('200 reca')
  entrada.liberar()
})

it('goods on a tape say that their invoice will ask for SAT keys, and get them right there', async () => {
  // The product has an empty `claveProdServ` and the invoicing module is on: the notice asked for
  // below is about just these two.
  const { cliente, articulo: foco } = await abrirCaja({
    articulos: [{ nombre: 'Foco', precioVenta: 10, stock: 5, claveProdServ: '' }],
    clientes: [{ nombreCliente: 'Ana' }],
    modulos: { cfdi: true },
  })
  registrar('ServicioCaja', new ServicioCaja())
  // The goods are taken out first, since the line has to name the article that results and is
  // written together with `partes`. The amount typed below is the price with VAT: 10 × 1.16 =
  // 11.6.
  const { articulo, partes } = await sacarArticulo({ articulo: foco('Foco'), piezas: 1 })
  const cargo = { ...leerCargo('11.6 Foco'), grupo: 'Otros', articulo }
  await agregarRenglon(cliente('Ana'), cargo, undefined, partes)
  // The session is put in place only after the line was written, and before the page is drawn.
  registrar('EstadoSesion', { token: 't' } as never)
  const entrada = abrirCinta(cliente('Ana').idUuid)
  await screen.findByText(/Producto sin claves SAT/)
  fireEvent.click(screen.getByRole('button', { name: /^Más de Foco/ }))
  expect(await screen.findByRole('menuitem', { name: 'Asignar claves SAT' })).toBeTruthy()
  entrada.liberar()
})

it('of what falls due these days the first is in sight, whichever was noted first', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  registrar('ServicioCaja', new ServicioCaja())
  const cargos = obtenerCargosAuto()
  // The list is loaded before anything is added to it, so the charges are saved into a finished
  // list.
  await cargos.carga
  for (const [concepto, dias] of [
    ['renta', 4],
    ['gas', 3],
    ['luz', 2],
    ['agua', 1],
  ] as const) {
    // Start and day of the month come from one date, so both speak of the same day. The loop runs
    // from 4 days ahead down to 1, which makes the order of noting the reverse of the order in
    // which they fall due.
    const dia = sumarDias(new Date(), dias)
    const cuando = { inicio: fechaIso(dia), diaMes: dia.getDate(), diaSemana: 1 }
    const cargo = { cliente: cliente('Ana').idUuid, grupo: 'Casa', monto: 50, concepto, captura: concepto }
    await cargos.guardar(cargos.nuevo({ ...cargo, ...cuando }))
  }
  const entrada = abrirCinta(cliente('Ana').idUuid)
  await screen.findByText('Ver 1 más')
  // The matches come in the order of the page, and the anchored pattern takes only whole texts.
  // Three are shown; "renta", 4 days away, is the one behind "Ver 1 más".
  expect(screen.getAllByText(/^(renta|gas|luz|agua)$/).map(uno => uno.textContent)).toEqual([
    'agua',
    'luz',
    'gas',
  ])
  entrada.liberar()
})

it('several of a product are offered for what they come to', async () => {
  await abrirCaja({ articulos: [{ nombre: 'Foco', precioVenta: 10, stock: 5 }] })
  // The price for this customer is 12.5 and not the 10 of the catalogue, so 3 × 12.5 = 37.50 also
  // proves which of them was used.
  render(<ProductosDeCinta texto="3* foco" precioDe={() => 12.5} alElegir={() => {}} />, {
    wrapper: RaizInterfaz,
  })
  expect(screen.getByRole('button', { name: /3 × Foco/ }).textContent).toContain('$37.50')
})

it('a telephone before the name of a product leaves the tape standing: so many of them come to no amount', async () => {
  await abrirCaja({ articulos: [{ nombre: 'Recarga', precioVenta: 10, stock: 5 }] })
  render(<ProductosDeCinta texto="5512345678 recarga" precioDe={() => 12.5} alElegir={() => {}} />, {
    wrapper: RaizInterfaz,
  })
  // The ten digits are read as a quantity. The row must still be drawn, only without a figure;
  // `getByRole` would throw if the whole list had failed.
  expect(screen.getByRole('button', { name: /Recarga/ }).textContent).not.toContain('$')
})

it('what somebody paid is told under his name, also once he was deleted', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  registrar('ServicioCaja', new ServicioCaja())
  // Left without a method the line is a charge; the payment below names one and has a negative
  // amount.
  const anotar = (texto: string, metodoPago = '') =>
    agregarRenglon(cliente('Ana'), { ...leerCargo(texto), grupo: 'Otros', metodoPago })
  await anotar('50 luz')
  await anotar('-50 abono', 'EFECTIVO')
  // By now 50 and -50 have settled the account, and the customer is deleted before the panel is
  // drawn.
  await obtenerServicioClientes().eliminarClientes([cliente('Ana')], {} as never)
  render(<PanelCinta />, { wrapper: RaizInterfaz })
  // The name must be Ana's and not the text for a customer who can't be found.
  expect(await screen.findByText('Ana · luz')).toBeTruthy()
})

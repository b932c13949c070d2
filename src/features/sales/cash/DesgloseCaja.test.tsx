// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { anotarEntrada } from '#business/drawer/anotarEnCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { guardarDeNube, guardarEnEquipo } from '#data/sync/operaciones'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { pagarConSaldoFavor } from '#features/pos/pagarConSaldoFavor'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { cancelarVenta } from '../changes/cancelarVenta'
import { unirNotas } from '../changes/unirNotas'
import { recibirVentas } from '../recibirVentas'
import { entregarDinero, realizarCorte } from './abrirCaja'
import { DesgloseCaja } from './DesgloseCaja'
import { DialogoEntrega } from './dialogosCaja'
import { pago, vender } from './pruebas'
import { ServicioCaja } from './ServicioCaja'
import { TarjetaCaja } from './TarjetaCaja'

// The navigator's stack is shared by the tests and `cleanup` knows nothing of it, so its entries
// are taken off by hand. The spread hands over a copy, which stays the same while the stack
// shrinks. Spies and a faked clock would otherwise reach into the next test.
afterEach(() => {
  cleanup()
  navegador.retirar([...navegador.pila])
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** The breakdown as its page shows it, below what stands over it there. */
function mostrar(arriba?: ReactNode) {
  // The same entry goes on the stack and into the context, so what is drawn belongs to the page
  // that the navigator has on top.
  const pagina = new Entrada({ tipo: 'pagina', nombre: '/' })
  navegador.poner(pagina)
  render(
    <ContextoEntrada value={pagina}>
      {arriba}
      <DesgloseCaja />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
}

// Follows one drawer through a failed read: the card and the breakdown show no sum, the service
// refuses to write, both actions end in a message, and after a retry the same handover goes
// through.
it('shows, cuts and hands over nothing of a drawer that is still read or can’t be, and reads it again', async () => {
  await abrirCaja()
  await buscar('PreferenciasApp').cambiar({ corteModo: 'diario' })
  await guardarEnEquipo(tx => anotarEntrada(tx, nuevoUuid(), 100, 'Cambio'))
  const base = exigirBase()
  // Bound before the spy takes its place; calling `base.consultar` inside the mock would call the
  // mock again without end.
  const consultar = base.consultar.bind(base)
  // Fails for queries that name `corte_local` and lets the others through, so a single broken
  // table is enough to leave the drawer unread.
  const lectura = vi.spyOn(base, 'consultar').mockImplementation(async (sql, ...mas) => {
    if (sql.includes('corte_local')) throw new Error('disco')
    return consultar(sql, ...mas) as never
  })
  // Created after the spy is in place, so that its first read already meets the error.
  const caja = registrar('ServicioCaja', new ServicioCaja())
  mostrar(<TarjetaCaja ahora={new Date()} alPresionar={() => {}} />)
  expect(screen.getByRole('progressbar')).toBeTruthy()
  expect(await screen.findByText('Toca para reintentar')).toBeTruthy()
  // A drawer that could not be read must not look like an empty one, so not even "$0.00" may
  // appear.
  expect(document.body.textContent).not.toContain('$')
  expect(caja.estadoCorte(new Date())).toMatchObject({ estado: 'alDia', texto: 'No se pudo leer la caja.' })

  // Kept for the end of the test, where the same handover is accepted once the drawer has been
  // read.
  const entrega = { montoEntregado: 100, montoReserva: 0, detalleReserva: '', observaciones: '' }
  await expect(caja.registrarEntrega(entrega)).rejects.toThrow('No se pudo leer la caja')
  await expect(caja.registrarCorte({} as Permiso<'acc.ventas.ver_todas'>)).rejects.toThrow('No se pudo leer')
  for (const pedir of [entregarDinero, realizarCorte]) {
    // Not awaited yet: the promise settles after the message is closed further down, so waiting
    // here would hang.
    const hecho = pedir()
    // Neither its form nor a request for consent.
    await vi.waitFor(() => expect(navegador.pila.at(-1)?.nombre).not.toMatch(/^progreso/))
    const pregunta = navegador.pila.at(-1)!
    // The page alone was rendered, not the navigator's stack, so the entry on top is drawn by hand
    // to read its text.
    const { unmount } = render(
      <ContextoEntrada value={pregunta}>{pregunta.dibujar?.(() => {})}</ContextoEntrada>,
      { wrapper: RaizInterfaz },
    )
    expect((await screen.findByRole('dialog', { hidden: true })).textContent).toMatch(
      /No se pudo leer la caja/,
    )
    unmount()
    navegador.cerrarEntrada(pregunta)
    // Giving `undefined` means that the action ended without doing anything.
    expect(await hecho).toBeUndefined()
  }

  // From here on the real query answers, and the button has to be enough to recover without a new
  // service.
  lectura.mockRestore()
  fireEvent.click(screen.getByRole('button', { name: 'Reintentar' }))
  expect((await screen.findAllByText('$100.00')).length).toBeGreaterThan(0)
  await caja.registrarEntrega(entrega)
  // Of the 100 that came in, 100 were handed over, which leaves 0. The cut is still due, as a
  // handover doesn't close the period.
  expect([caja.enCaja(new Date()), caja.estadoCorte(new Date()).estado]).toEqual([0, 'pendiente'])
})

// Sales of 80 and 133.20 and a deposit of 15, then the larger sale is cancelled. It leaves the
// documents and its return is struck out, so the rows that count give 80 + 15 = 95, the same as
// the service says.
it('lists the money so that who adds it up finds what is in the drawer, also after a sale was cancelled', async () => {
  await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  await vender(80)
  const equivocada = await vender(133.2)
  await guardarEnEquipo(tx => anotarEntrada(tx, nuevoUuid(), 15, 'Depósito'))
  await cancelarVenta(equivocada, {} as Permiso<'acc.ventas.cancelar'>)
  mostrar()
  expect(await screen.findByText(`Devolución de ${equivocada.folio}`)).toBeTruthy()
  expect(screen.getByText('Ya contado')).toBeTruthy()
  // Takes the figures of the column with the lists and skips struck rows, just as somebody adding
  // up by eye would.
  const cifras = [...document.querySelectorAll('.columna:last-child :not(.anulada) > .lado > .cifra')]
  const suma = cifras.reduce((total, { textContent }) => total + Number(textContent?.replace('$', '')), 0)
  expect([suma, caja.enCaja(new Date())]).toEqual([95, 95])
})

// Of a sale of 100, 57 come from the customer's balance and 43 in cash, so cancelling gives back
// each part where it came from. With a cut in between, the sale belongs to the closed period and
// the return stands alone in the new one; the text has to be the same.
it.each([false, true])(
  'names the balance that paid a cancelled sale, and no credit (cut before: %s)',
  async conCorte => {
    const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
    const caja = registrar('ServicioCaja', new ServicioCaja())
    await caja.lectura
    const { idCliente } = cliente('Ana')
    const deposito = { tipo: 'DEPOSITO', monto: 57, metodoPago: 'TRANSFERENCIA', nota: '' } as const
    await registrarSaldoFavor(cliente('Ana'), deposito)
    const venta = await vender(100, { ...pago('EFECTIVO'), aFavor: 57 }, undefined, idCliente)
    await pagarConSaldoFavor(venta, true)
    if (conCorte) await caja.registrarCorte({} as Permiso<'acc.ventas.ver_todas'>)
    // Loaded again because `venta` is what `vender` gave back before the balance was applied to
    // it.
    const pagada = (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
    await cancelarVenta(pagada, {} as Permiso<'acc.ventas.cancelar'>)
    mostrar()
    expect(await screen.findByText(`Devolución de ${venta.folio}`)).toBeTruthy()
    expect(document.body.textContent).toContain('efectivo -$43.00, saldo a favor -$57.00')
    expect(screen.queryByText(/^Abono devuelto/)).toBeNull()
  },
)

// Of the 200, 50 were paid beforehand. The row compares the sale's total with what the drawer
// noted for it, and the advance must not make a difference between the two.
it('says of a sale that it changed only where another till gave it other lines, not where a deposit paid a part', async () => {
  await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  const encargo = { tipo: 'apartado', id: nuevoUuid(), titulo: 'Apartado A-1', anticipo: 50 }
  const { folio } = await vender(200, 'EFECTIVO', encargo)
  mostrar()
  expect(await screen.findByText(`Folio ${folio}`)).toBeTruthy()
  expect(screen.queryByText(/^Cambió/)).toBeNull()
})

it('says what a quote brought in here that another till sold, too, and cancelled', async () => {
  const { ventas } = await abrirCaja()
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const { idUuid, folio } = await vender(582)
  // The other till's version has the same UUID but a total of 534, while this drawer noted 582.
  // The row has to name the amount noted here.
  const campos = { folio, estado: 'cancelada', forma_pago: 'credito', total: 534 }
  await guardarDeNube([{ tabla: 'ventas', id: idUuid, campos }], recibirVentas.recibir)
  // The list takes up the received sale some time after the write, so the page is drawn once the
  // new total is there.
  await vi.waitFor(() => expect(ventas.porUuid(idUuid)?.total).toBe(534))
  mostrar()
  expect(await screen.findByText('Cancelada en otra caja: aquí $582.00')).toBeTruthy()
})

// The notes of 80 and 20 each keep a row of their own, and both must name the joined note; hence
// two matches.
it('says of notes that were joined and cancelled here with which one they went', async () => {
  await abrirCaja()
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const unida = await unirNotas([await vender(80, ''), await vender(20, '')])
  await cancelarVenta(unida, {} as Permiso<'acc.ventas.cancelar'>)
  mostrar()
  expect(await screen.findAllByText(`Cancelada con ${unida.folio}`)).toHaveLength(2)
})

// The first user sells 80 and Lupita, who may see everything, sells 30. Her own section shows just
// the 30, while the list still holds both sales.
it('shows whoever sees everybody’s money what of it is his own', async () => {
  await abrirCaja()
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  await vender(80)
  buscar('EstadoSesion').activarUsuarioLocal({
    idUsuario: 7,
    usuario: 'lupita',
    nombreCompleto: 'Lupita',
    rol: 'ADMINISTRADOR',
  })
  await vender(30)
  mostrar()
  const suya = (await screen.findByText('Mi caja (para entregar)')).closest('section')!
  expect(suya.textContent).toContain('A entregar (efectivo)$30.00')
  expect(screen.getAllByText(/Pagada/)).toHaveLength(2)
})

it('opens a sale once, however often its row is pressed while it is read', async () => {
  await abrirCaja()
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const { folio } = await vender(80)
  mostrar()
  const fila = await screen.findByRole('button', { name: new RegExp(folio) })
  fireEvent.click(fila)
  fireEvent.click(fila)
  const abiertos = () => navegador.pila.filter(({ nombre }) => nombre === 'detalle-venta').length
  await vi.waitFor(() => expect(abiertos()).toBeGreaterThan(0))
  // One more read through the same service leaves time for a second opening to reach the stack;
  // counting at once could miss it.
  await buscar('ServicioVentas').cargarVentaLocal('')
  expect(abiertos()).toBe(1)
})

it('hands over the reserve with "Todo" once nothing else is left', async () => {
  await abrirCaja()
  await guardarEnEquipo(tx => anotarEntrada(tx, nuevoUuid(), 80, 'Cambio'))
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await vi.waitFor(() => expect(caja.resumen(new Date()).pendiente).toBe(80))
  const pagina = new Entrada({ tipo: 'pagina', nombre: '/' })
  navegador.poner(pagina)
  // Mounts the dialog anew for each reading, so the amount comes from the drawer as it stands
  // then, and takes it down again so that the next search by label finds one field.
  const todo = () => {
    render(
      <ContextoEntrada value={pagina}>
        <DialogoEntrega cerrar={() => {}} />
      </ContextoEntrada>,
      { wrapper: RaizInterfaz },
    )
    fireEvent.click(screen.getByRole('button', { name: 'Todo' }))
    const { value } = screen.getByLabelText<HTMLInputElement>('Monto a entregar')
    cleanup()
    return value
  }
  expect(todo()).toBe('80.00')
  await caja.registrarEntrega({
    montoEntregado: 50,
    montoReserva: 30,
    detalleReserva: '',
    observaciones: '',
  })
  expect(todo()).toBe('30.00')
})

it('says no more what a cut left in the drawer once that has been handed over', async () => {
  await abrirCaja()
  await guardarEnEquipo(tx => anotarEntrada(tx, nuevoUuid(), 80, 'Cambio'))
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  // Action and answers run side by side, because the action waits for its dialog and would not
  // finish if it were awaited first.
  await Promise.all([realizarCorte(), responder(['realizar-corte', true], [MODAL_COMPLETO])])
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toContain('Quedan $80.00'))
  await Promise.all([entregarDinero(), responder(['entregar-dinero', true])])
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe('Entrega registrada'))
  // With the newest notice gone, one still waiting behind it would come up. None may, as "Quedan
  // $80.00" is no longer true.
  avisos.quitar(avisos.banner!.id)
  expect(avisos.banner).toBeUndefined()
})

it('says of which day money is that moved before today', async () => {
  // Fakes `Date` alone; with the timers faked too, `waitFor` and `findBy` could not wait. Month 11
  // is December.
  vi.useFakeTimers({ now: new Date(2026, 11, 9, 10, 3), toFake: ['Date'] })
  await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  await vender(80)
  await caja.registrarCorte({} as Permiso<'acc.ventas.ver_todas'>)
  vi.setSystemTime(new Date(2026, 11, 9, 12, 15))
  await vender(40)
  // Two days later, the sale of 40 lies in the past but still in the open period, so its row needs
  // the day. The one made now shows just its time.
  vi.setSystemTime(new Date(2026, 11, 11, 9, 5))
  await vender(20)
  mostrar()
  expect(await screen.findByText(/· 9 dic, 12:15 p\. m\./)).toBeTruthy()
  expect(screen.getByText(/· 9:05 a\. m\./)).toBeTruthy()
})

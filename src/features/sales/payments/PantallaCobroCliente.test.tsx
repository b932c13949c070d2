// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { fusionar } from '#features/accounts/tape/subgrupos'
import { abrirCaja } from '#features/pos/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { Entrada } from '#nav/routes/Entrada'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisos, mostrarAviso } from '#ui/dialogs/avisos'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { anularAbono } from '../changes/anularAbono'
import { RegistrarPago } from './PagoDeVenta'
import PantallaCobroCliente from './PantallaCobroCliente'

afterEach(cleanup)

it('leads to what was paid also where nobody owes anything any more', async () => {
  await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/cobranza/abonar' })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaCobroCliente />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(await screen.findByText('Nadie debe por ahora')).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Historial de abonos' }))
  // The history opens as an entry of the navigator, so its `tope` is polled until one is there. It
  // is closed again below because the navigator is shared by the tests of this module.
  const historial = await vi.waitUntil(() => navegador.tope)
  expect(historial.nombre).toBe('app-modal-pantalla-completa')
  navegador.cerrarEntrada(historial)
  entrada.liberar()
})

/**
 * A credit sale of 100 without lines or tax, so that a test has something to collect. `as never`
 * lets the partial totals past the type check.
 */
const fiar = (idCliente: number) =>
  buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [],
    totales: { subtotal: 100, tasaIva: 0, iva: 0, descuento: 0, total: 100 } as never,
    idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  })

it('leads from a note whose debt was moved to the tape there: it is paid on no other page', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  // Registers the tape's route with a page whose promise never settles: the test needs the route,
  // not its content.
  fijarLugares([{ ruta: '/cobranza/cinta', pagina: () => new Promise<never>(() => {}), libre: true }])
  const { idUuid } = await fiar(cliente('Ana').idCliente)
  // Looked up at each call, so the second round of buttons is drawn from what the list holds after
  // fusionar.
  const nota = () => buscar('ListaVentas').porUuid(idUuid)!
  // Tells which of the two buttons are there, tape first and payment second. It unmounts each
  // time, because a second copy on screen would make queryByRole throw.
  const botones = () => {
    const { unmount } = render(<RegistrarPago venta={nota()} />, { wrapper: RaizInterfaz })
    const hallados = ['Abrir su cinta', 'Registrar abono'].map(
      name => screen.queryByRole('button', { name }) !== null,
    )
    unmount()
    return hallados
  }
  // Before the move the note takes payments itself; afterwards the pair is reversed and only the
  // way to the tape is left.
  expect(botones()).toEqual([false, true])
  await fusionar(cliente('Ana'), { subgrupos: [], notas: [nota()] }, 'Taller')
  expect(botones()).toEqual([true, false])
})

it('whoever takes a payment back right away isn’t told afterwards that it was registered', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const venta = await fiar(cliente('Ana').idCliente)
  render(<RegistrarPago venta={venta} />, { wrapper: RaizInterfaz })
  fireEvent.change(screen.getByLabelText('Monto abono'), { target: { value: '40' } })
  fireEvent.click(screen.getByRole('button', { name: 'Registrar abono' }))
  // Registering runs on after the click, so the payment can be looked up only once its notice
  // shows.
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toMatch(/^Abono registrado/))
  const [cobrado] = buscar('ListaVentas').abonosDe(venta)
  await anularAbono(cobrado!.abono, {} as never)
  mostrarAviso('Abonos', 'Abono eliminado')
  // With the notice of the deletion removed, a message still waiting behind it would come up. None
  // may, or the user would read that a cancelled payment was registered.
  avisos.quitar(avisos.banner!.id)
  expect(avisos.banner).toBeUndefined()
})

it('tells whoever may only see what is owed why he finds no field for a payment', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const venta = await fiar(cliente('Ana').idCliente)
  // Hands back the unmount of this render, so the first view can be taken away before the profile
  // changes.
  const ver = () => render(<RegistrarPago venta={venta} />, { wrapper: RaizInterfaz }).unmount
  const dejarDeVer = ver()
  // The pair is field, then explanation. expect.anything() matches whatever is neither null nor
  // undefined, so here the field is present and the explanation absent.
  expect([screen.queryByLabelText('Monto abono'), screen.queryByText(/necesitas permiso/)]).toEqual([
    expect.anything(),
    null,
  ])
  dejarDeVer()
  // Set between the two renders: the same sale is now drawn under a profile that lists a single
  // permission, and the expected pair is reversed.
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'VENDEDOR', permisos: ['pag.ventas.cobranza'] }))
  ver()
  expect([screen.queryByLabelText('Monto abono'), screen.queryByText(/necesitas permiso/)]).toEqual([
    null,
    expect.anything(),
  ])
})

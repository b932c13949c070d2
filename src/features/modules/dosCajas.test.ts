/*
 * Runs two simulated devices of one shop and checks that money given back on the phone is taken
 * off the till's drawer, where it had gone in. Each test opens its own shop, takes money at
 * `caja`, syncs, undoes the deal on `telefono`, syncs again and compares both drawers.
 */
import { expect, test, vi } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

/** The owner's phone and the till that takes the money. */
async function abrirTienda() {
  const tienda = nuevaTienda()
  const abrir = async (nombre: string) => {
    // The exports of all these modules are merged into one object for the device, which is why the
    // tests call `caja.obtenerApartados()` and the like directly.
    const traer = async () => ({
      ...(await import('#business/drawer/anticipos')),
      ...(await import('#business/drawer/cobroSinVenta')),
      ...(await import('./exchanges/anularCambio')),
      ...(await import('./exchanges/EditorCambio')),
      ...(await import('./exchanges/ListaCambios')),
      ...(await import('./layaway/ListaApartados')),
    })
    return tienda.equipo({ nombre, modulos: { apartados: true, cambios: true }, traer })
  }
  const [telefono, caja] = [await abrir('telefono'), await abrir('caja')]
  const alDia = async () => {
    // One turn each isn't enough: what `caja` writes in its turn reaches `telefono` only when that
    // one syncs again.
    for (const equipo of [telefono, caja, telefono, caja, telefono]) await equipo.sincronizar()
  }
  // Phone first, then till: `[0, 60]` means that the 60 lie at the till.
  const cajones = () =>
    [telefono, caja].map(({ buscar }) => buscar('ServicioCaja').resumen(new Date()).pendiente)
  return { telefono, caja, alDia, cajones }
}

test('a deposit that is given back from elsewhere leaves the drawer that it went into, once', async () => {
  const { telefono, caja, alDia, cajones } = await abrirTienda()
  const lista = caja.obtenerApartados()
  const nuevo = lista.nuevo({ anticipo: 60, total: 100 })
  await lista.guardar(nuevo, undefined, caja.cobrarAnticipo(nuevo.idUuid, 60, EN_EFECTIVO, 'Apartado'))
  await alDia()
  expect(cajones()).toEqual([0, 60])
  await telefono.obtenerApartados().carga
  // Not awaited yet: it waits for the two dialogs that the next line answers.
  const cancelado = telefono.apartados.cancelar(telefono.obtenerApartados().porUuid(nuevo.idUuid)!)
  await telefono.responder(['dialogo', 'EFECTIVO'], ['dialogo', true])
  expect(await cancelado).toMatchObject({ estado: 'cancelado' })
  // The second round would show a deposit that is taken off again with every sync.
  for (let vez = 0; vez < 2; vez++) await alDia()
  expect(cajones()).toEqual([0, 0])
})

test('what was paid on top in an exchange goes back where it is', async () => {
  const { telefono, caja, alDia, cajones } = await abrirTienda()
  await caja.crearArticulo('Alternador', 100)
  await caja.crearArticulo('Marcha', 150)
  await caja.caja.agregarArticulo(caja.articulo('Alternador'), 1)
  const venta = caja.caja.cobrarVenta()
  await caja.responder(['forma-de-pago', EN_EFECTIVO])
  const editor = new caja.EditorCambio()
  await editor.leerTicket((await venta)!.idUuid)
  // Only the new piece is chosen: the ticket has a single one, so `leerTicket` has already put it
  // on the side that comes back.
  await editor.elegir('sale', caja.articulo('Marcha'))
  const cambio = editor.f.guardar()
  await caja.responder(['forma-de-pago', EN_EFECTIVO])
  await cambio
  await alDia()
  // With 16% tax the sale was 116 and the new piece costs 174, so 58 were paid on top: 116 + 58 =
  // 174.
  expect(cajones()).toEqual([0, 174])
  const lista = telefono.obtenerCambios()
  await lista.carga
  const [visto] = lista.todos
  const cobro = await telefono.leerCobroSinVenta(visto!.idUuid)
  expect(cobro).toMatchObject({ origenNombre: 'caja', efectivo: 58, guardadaAqui: false })
  await telefono.anularCambio(visto!, {} as never, cobro)
  await alDia()
  // Only the difference goes back, 174 - 58 = 116; the sale itself stands.
  expect(cajones()).toEqual([0, 116])
})

/*
 * Checks what happens when a record with a deposit, here a layaway, is charged as a sale: cash in
 * the drawer, stock, debt and the state of the record have to move together. apartar sets up a
 * till with the layaway already open as a ticket, and cobrar charges the current ticket while it
 * answers the dialogs. The tests then cancel, hold, join or restart, or let in rows as another
 * till would send them. Most figures come from a price of 99 and a deposit of 20, which leave 79
 * to pay.
 */
import { expect, test } from 'vitest'
import { cobradoEn, textoFormaPago } from '#business/document/cobros'
import { fijarConVentas } from '#business/document/conVentas'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { encargoConVenta } from '#business/document/encargoConVenta'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { idDeRegreso } from '#business/drawer/anticipos'
import { moverCaja } from '#business/drawer/moverCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube } from '#data/sync/operaciones'
import { escribirFilas, terminarRecepcion } from '#data/sync/Receptor'
import { avisarCoincidencias } from '#features/sales/avisarCoincidencias'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta, consecuencias } from '#features/sales/changes/cancelarVenta'
import { fallaAlUnir, unirNotas } from '#features/sales/changes/unirNotas'
import { filasDeVenta } from '#features/sales/filasVenta'
import { pagosDe } from '#features/sales/history/textosHistorial'
import { recibirVentas } from '#features/sales/recibirVentas'
import { cabeceraDeFilaNube } from '#features/sales/ventaGuardada'
import { buscar, registrar } from '#registry'
import { fallaAlRetomar, ponerDocumento } from './abrirDocumento'
import { ControladorVenta } from './ControladorVenta'
import { dejarEnEspera } from './enEspera'
import { abrirCaja, responder, ultimoAviso } from './pruebas'
import { cobrarEncargo } from './puertas'

const COLUMNAS = { estado: columna.texto() }

/** Ana had a dress put aside for 99 pesos, and paid some of it; now it costs 116. */
async function apartar(anticipo: number) {
  // There are three of each article, so one sold leaves 2, and the credit of 1000 is well above
  // what Ana comes to owe in these tests.
  const abierta = await abrirCaja({
    rol: 'VENDEDOR',
    articulos: [
      { nombre: 'Vestido', stock: 3, precioVenta: 100 },
      { nombre: 'Cinto', stock: 3, precioVenta: 50 },
    ],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const apartados = new RegistrosEquipo<RegistroDe<typeof COLUMNAS>>({
    tipo: 'apartado',
    titulo: 'Apartado',
    nombre: () => 'A-1',
    ...describir(COLUMNAS),
  })
  // Selling moves the record to 'entregado', and cancelling that sale moves it back to 'abierto'.
  const pasos = { vendido: { estado: 'entregado' }, abierto: { estado: 'abierto' } }
  // The type 'apartado' is what ties them: the ticket opened below names it, and this link finds
  // the record to change.
  fijarConVentas([encargoConVenta('apartado', () => apartados, pasos)])
  const apartado = apartados.nuevo({ estado: 'abierto' })
  const dinero = { tipo: 'entrada', monto: anticipo, concepto: 'A-1', categoria: 'Anticipos' } as const
  // The deposit goes into the drawer along with the saved record, so efectivo starts at 20 when
  // anticipo is 20.
  await apartados.guardar(apartado, undefined, moverCaja(nuevoUuid(), dinero))
  // The ticket asks for the 99 that were agreed, not for today's price. Tests call this again to
  // see what a second attempt does.
  const abrir = () =>
    cobrarEncargo({
      encargo: { tipo: 'apartado', id: apartado.idUuid, titulo: 'Apartado A-1', anticipo },
      cliente: abierta.cliente('Ana').idUuid,
      lineas: [{ articulo: abierta.articulo('Vestido').idUuid, cantidad: 1, precio: 99 }],
    })
  await abrir()
  return {
    ...abierta,
    abrir,
    // These are functions so that each call reads the present value and not the one from before
    // the sale.
    efectivo: () => buscar('ServicioCaja').resumen(new Date()).pendiente,
    estado: () => apartados.porUuid(apartado.idUuid)?.estado,
    existencia: () => abierta.articulo('Vestido').stock,
  }
}

/**
 * The sale waits for its dialogs, so it is started first, then they are answered in order, and
 * only then is it awaited. Without answers it has to go through by itself.
 */
const cobrar = async (caja: ControladorVenta, ...respuestas: [string, unknown][]) => {
  const venta = caja.cobrarVenta()
  await responder(...respuestas)
  return (await venta)!
}
/**
 * 100 received less 21 of change are the 79 left to pay.
 */
const pago = { ...EN_EFECTIVO, recibido: 100, cambio: 21 }

test('a layaway is sold at its price, for what is left to pay; its cancelled sale opens it again', async () => {
  const { caja, efectivo, estado, existencia, abrir } = await apartar(20)
  // The total stays at 99; only what is left to pay falls by the deposit, which is already in the
  // drawer.
  expect([caja.actual.totales.total, caja.actual.porPagar, efectivo()]).toEqual([99, 79, 20])
  const venta = await cobrar(caja, ['forma-de-pago', pago])
  // The drawer goes from 20 to 99 with the 79 in cash, and the sale itself is worth the full 99.
  expect([efectivo(), estado(), existencia(), venta.total]).toEqual([99, 'entregado', 2, 99])
  expect(textoFormaPago(venta)).toBe('Anticipo $20.00 · efectivo $79.00')
  expect(pagosDe(venta)).toEqual([
    { forma: 'Anticipo · Apartado A-1', monto: 20 },
    { forma: 'Efectivo', monto: 79 },
  ])

  // Once is enough.
  await abrir()
  expect(ultimoAviso()).toContain(`ya se cobró con la venta ${venta.folio}`)
  expect(caja.actual.lineas).toEqual([])

  expect(consecuencias(venta)).toMatch(
    /Devuelve \$79.00 en efectivo[\s\S]*Apartado A-1 sigue por cobrar, con su anticipo de \$20.00/,
  )
  // Only the 79 go back. The deposit stays in the drawer, since the layaway is open again and
  // still has it.
  await cancelarVenta(venta, {} as never)
  expect([efectivo(), estado(), existencia()]).toEqual([20, 'abierto', 3])
  await abrir()
  const otra = await cobrar(caja, ['forma-de-pago', pago])
  // Charging it again makes a sale of its own, with another id than the cancelled one.
  expect([otra.idUuid === venta.idUuid, efectivo(), estado()]).toEqual([false, 99, 'entregado'])
})

test('who takes its payments and doesn’t sell opens no ticket with it, which nobody would find', async () => {
  const { caja, abrir } = await apartar(20)
  // apartar has opened a ticket already; it is emptied so that goods found afterwards could only
  // come from the second attempt.
  caja.limpiarDocumento()
  buscar('RolActual').fijarRol('COBRADOR')
  // Opening waits for its notice to be answered, so both run side by side.
  await Promise.all([abrir(), responder(['aviso'])])
  expect(caja.pestanas.flatMap(({ lineas }) => lineas)).toEqual([])
})

test('a deposit that covers all leaves nothing to ask for', async () => {
  const { caja, efectivo, estado } = await apartar(99)
  // With 99 paid of 99 no way to pay is asked for, and so no answer is given here.
  const venta = await cobrar(caja)
  expect([efectivo(), estado(), textoFormaPago(venta)]).toEqual([99, 'entregado', 'Anticipo $99.00'])
})

test('what the cut says was sold is what the history says, deposits included', async () => {
  const { caja } = await apartar(20)
  const venta = await cobrar(caja, ['forma-de-pago', pago])
  const corte = await buscar('ServicioCaja').registrarCorte({} as never)
  // 79 paid now and 20 from the deposit make up the 99 sold, which is also the cash waiting in the
  // drawer.
  expect(corte).toMatchObject({ contado: 79, anticipo: 20, totalImporte: venta.total, pendiente: 99 })
})

test('on credit the customer owes the rest, also once he takes more', async () => {
  const { caja, articulo, cliente, efectivo } = await apartar(20)
  await caja.cambiarFormaPago('CREDITO')
  const venta = await cobrar(caja, ['tipo-de-venta', true])
  // On credit the drawer keeps only the deposit, and Ana owes 79 and not 99.
  expect([efectivo(), cliente('Ana').deudaCliente, venta.saldoPendiente]).toEqual([20, 79, 79])
  await ponerDocumento(caja, venta, 'credito')
  await caja.agregarArticulo(articulo('Cinto'))
  await caja.cobro.guardarNotaCredito()
  // The belt costs 50 plus 16 % of tax, 58 in all, and 79 + 58 = 137.
  expect([efectivo(), cliente('Ana').deudaCliente]).toEqual([20, 137])
})

test('all goods taken off the ticket: it says whose it is, and they come back with the record', async () => {
  const { caja, abrir } = await apartar(20)
  caja.lineas.eliminar(caja.actual.lineas[0]!)
  expect(ultimoAviso()).toContain('Apartado A-1 sigue en este ticket')
  // Opening the record again fills the same ticket instead of a second tab, with the full 79 to
  // pay.
  await abrir()
  expect([caja.pestanas.length, caja.actual.porPagar]).toEqual([1, 79])
})

test('it is still that layaway after a restart', async () => {
  const { caja, estado } = await apartar(20)
  // The ticket has to be written before the first controller is closed, because the second one
  // knows only what was stored.
  await caja.guardado()
  caja.alCerrar()
  const otra = registrar('ControladorVenta', new ControladorVenta())
  await otra.abierta
  expect(otra.actual.porPagar).toBe(79)
  await cobrar(otra, ['forma-de-pago', pago])
  expect(estado()).toBe('entregado')
})

test('charged at two tills without a line between them it is one sale, and there is money to give back', async () => {
  // The listener has to be there before the rows arrive, and is released at the end so that it
  // hears nothing of the next tests.
  const soltar = avisarCoincidencias()
  const { caja, existencia } = await apartar(20)
  const venta = await cobrar(caja, ['forma-de-pago', pago])
  // The same sale with the same id, but charged a minute later and by card: what a second till
  // makes of the same ticket.
  const otra = { ...venta, fechaDocumento: new Date(Date.now() + 60_000), formaPago: 'TARJETA' }
  // The round trip through JSON turns dates into strings, the form in which rows come over the
  // network.
  const filas = filasDeVenta(otra).map(fila => ({ ...fila, campos: JSON.parse(JSON.stringify(fila.campos)) }))
  // Whoever cancels it elsewhere finds the record, and gives back the rest alone.
  const alla = cabeceraDeFilaNube({ ...filas[0]!.campos, id: venta.idUuid })
  expect([alla.encargo, cobradoEn(alla, 'TARJETA')]).toEqual([venta.encargo, 79])
  await guardarDeNube(filas, (tx, suyas) => escribirFilas(tx, suyas, {}))
  await expect.poll(ultimoAviso).toContain('Sobran $79.00: Apartado A-1 también se cobró en otra caja')
  // Two charges, but one dress: the stock goes down once.
  expect(existencia()).toBe(2)
  soltar()
})

test('whoever hands it over hears that another till has given its deposit back', async () => {
  const soltar = avisarCoincidencias()
  const { caja } = await apartar(20)
  const { encargo } = await cobrar(caja, ['forma-de-pago', pago])
  // The id of the movement is derived from that of the record, which is how a deposit given back
  // elsewhere is matched with its layaway.
  const devolver = async (id: string) => {
    const campos = { tipo: 'salida', monto: 20, categoria: 'Anticipos', origen_equipo_id: 'otra' }
    const fila = { tabla: 'movimientos_caja', id: idDeRegreso(id), campos }
    await guardarDeNube([fila], (tx, suyas) => escribirFilas(tx, suyas, {}))
  }
  // This first one belongs to a record that nobody here knows; the warning has to come from the
  // second.
  await devolver(nuevoUuid())
  await devolver(encargo!.id)
  await expect.poll(ultimoAviso).toContain('Faltan $20.00: Apartado A-1 se entregó en una caja')
  soltar()
})

test('nothing is missing where the sale was cancelled elsewhere before its deposit went back', async () => {
  const soltar = avisarCoincidencias()
  const { caja } = await apartar(20)
  const venta = await cobrar(caja, ['forma-de-pago', pago])
  const campos = { tipo: 'salida', monto: 20, categoria: 'Anticipos', origen_equipo_id: 'otra' }
  const regreso = { tabla: 'movimientos_caja', id: idDeRegreso(venta.encargo!.id), campos }
  // The cloud has that sale.
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
  // With the list read again afterwards, nothing of this sale is left waiting to be sent when the
  // cancelled version comes in.
  await exigirBase().ejecutar("UPDATE venta_local SET estadoSync = 'sincronizado'")
  await buscar('ListaVentas').recargar()
  const [{ campos: alla }] = structuredClone(filasDeVenta(venta)) as [CambioFila]
  const cancelada = { tabla: 'ventas', id: venta.idUuid, campos: { ...alla, estado: 'cancelada' } }
  const receptores = { ventas: recibirVentas }
  // The cancellation and the returned deposit come in one batch, so the warning must not judge the
  // second without the first.
  await guardarDeNube([cancelada, regreso], (tx, suyas) => escribirFilas(tx, suyas, receptores))
  await terminarRecepcion(receptores)
  expect(estaCancelada(buscar('ListaVentas').porUuid(venta.idUuid)!)).toBe(true)
  // That something doesn't appear can't be polled for, so a late warning is given time to show up
  // before the check.
  await new Promise(cumplir => setTimeout(cumplir, 700))
  expect(ultimoAviso()).not.toContain('Faltan')
  soltar()
})

test('its ticket keeps its deposit: it is neither joined nor sold by its articles alone', async () => {
  const { caja, articulo, cliente } = await apartar(20)
  // With an account the notice might add where else the ticket can be continued. The exact text
  // below shows that nothing of the kind is said for a layaway.
  buscar('EstadoSesion').token = 'suyo'
  await dejarEnEspera(caja)
  // No other device has it.
  expect(ultimoAviso()).toBe('Venta en espera: Ana · $99.00')
  await caja.agregarArticulo(articulo('Cinto'))
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cobro.accionCotizar()
  const [una, otra] = buscar('ListaVentas').recientes
  expect(fallaAlUnir([una!, otra!])).toContain('es de Apartado A-1')
  // Which of the two comes first isn't relied on: the ticket of the layaway is the one that
  // carries an encargo.
  const apartada = [una!, otra!].find(({ encargo }) => encargo)!
  // Taking the articles alone would leave the deposit behind, so that is refused, while going on
  // with the whole ticket is allowed.
  expect(fallaAlRetomar(apartada, 'articulos')).toContain('Apartado A-1')
  expect(fallaAlRetomar(apartada, 'continuar')).toBeUndefined()
})

test('sold on credit and joined with another note, it opens again when that is cancelled', async () => {
  // Without a deposit there is nothing to keep or give back, so the consequences below end at
  // 'sigue por cobrar.'
  const { caja, articulo, cliente, estado, existencia } = await apartar(0)
  const fiar = async () => {
    await caja.cambiarFormaPago('CREDITO')
    return cobrar(caja, ['tipo-de-venta', true])
  }
  const suya = await fiar()
  await caja.agregarArticulo(articulo('Cinto'))
  await caja.seleccionarCliente(cliente('Ana'))
  // The second note holds only the belt. Joining them must neither reopen the layaway nor move the
  // dress, whose stock stays at 2.
  const unida = await unirNotas([suya, await fiar()])
  expect([estado(), existencia()]).toEqual(['entregado', 2])
  // The joined note is read back from storage, so what is cancelled is what was saved, with its
  // tie to the layaway.
  const vista = (await buscar('ServicioVentas').cargarVentaLocal(unida.idUuid))!
  expect(consecuencias(vista)).toContain('Apartado A-1 sigue por cobrar.')
  await cancelarVenta(vista, {} as never)
  expect([estado(), existencia()]).toEqual(['abierto', 3])
})

/*
 * Follows notes from the counter to the till, with both running in one test program. Most tests
 * start from `armar`, which saves a note of 153.75, and go on to charge it from the list, by its
 * code or after a change to the catalogue. Others check the code itself: its signature, its older
 * format, its length and the secrets it is read with. Dialogs are answered through `responder`, so
 * an action that opens one is started first and awaited only after the answer.
 */
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { expect, it } from 'vitest'
import { Azar } from '#bench/Azar'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { precioSinIva } from '#business/price/precioConIva'
import { nuevoUuid } from '#data/database/ids'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ControladorVenta } from '#features/pos/ControladorVenta'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { cobrarEncargo } from '#features/pos/puertas'
import type { ContenidoPantallaCliente } from '#platform/PantallaCliente'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { cuadrosQr } from '#ui/images/cuadrosQr'
import { codigoDeNota, leerCodigoDeNota } from './codigoNota'
import { Despachador } from './counter/Despachador'
import { type NotaDespacho, obtenerNotas, totalDeNota } from './ListaNotas'
import { recibirNota } from './recibirNota'
import { guardarSecretoDespacho, secretoDespacho } from './secretoDespacho'
import { abrirNota, cobrarNota } from './till/leerNota'

const SECRETO = 'a'.repeat(40)

/**
 * Opens a till with tomatoes by weight and milk at a zero tax rate, saves one note of both, and
 * clears the counter for the next.
 */
async function armar() {
  const caja = await abrirCaja({
    articulos: [
      { nombre: 'Jitomate', precioVenta: precioSinIva(25.5), permiteDecimales: true },
      { nombre: 'Leche', precioVenta: precioSinIva(30), tasaIva: '0' },
    ],
  })
  // Does nothing when asked to switch tabs, as there is no shell here.
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const de = new Despachador()
  de.f.cambiar('despachador', 'Rosa')
  await de.renglones.agregar(caja.articulo('Jitomate'), 2.5)
  await de.renglones.agregar(caja.articulo('Leche'), 3)
  const nota = (await de.f.guardar())!
  de.siguiente()
  return { ...caja, de, nota }
}

/**
 * Puts the note on the till's ticket as an order, without taking the payment yet.
 */
const cobrar = ({ idUuid: id, folio, renglones }: NotaDespacho) =>
  cobrarEncargo({ encargo: { tipo: 'nota_despacho', id, titulo: `Nota ${folio}` }, lineas: renglones })

it('what the counter gathered is charged once, to the cent, and its sale cancelled makes it wait again', async () => {
  const { caja, de, nota } = await armar()
  // 2.5 × 25.50 is 63.75 and 3 × 30 is 90, together 153.75. The lines are gone after `siguiente`,
  // but Rosa stays.
  expect([totalDeNota(nota), de.renglones.todos.length, de.f.datos.despachador]).toEqual([153.75, 0, 'Rosa'])
  await cobrar(nota)
  expect(caja.actual.totales.total).toBe(153.75)
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const { idUuid } = (await venta)!
  expect(obtenerNotas().todos).toMatchObject([{ estado: 'cobrada', venta: idUuid }])
  // Now that it is paid, a second try only brings a notice.
  await cobrar(nota)
  expect(ultimoAviso()).toContain('ya se cobró')
  const { cancelarVenta } = await import('#features/sales/changes/cancelarVenta')
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, { via: 'derecho' } as never)
  // Cancelling the sale takes its id off the note as well, so that it can be charged again.
  expect(obtenerNotas().todos).toMatchObject([{ estado: 'pendiente', venta: '' }])
})

it('whoever is called up from the list pays at once, beside the ticket that is open', async () => {
  const { caja, articulo, nota } = await armar()
  // An unrelated ticket is open before the note is called up.
  await caja.agregarArticulo(articulo('Leche'))
  const irse = cobrarNota(nota)
  // Leaves the payment dialog without choosing: the note stays pending, in a tab beside the first
  // ticket.
  await responder(['forma-de-pago', undefined])
  await irse
  expect([obtenerNotas().todos[0]!.estado, caja.pestanas.length]).toEqual(['pendiente', 2])
  const cobro = cobrarNota(nota)
  // 200 less 153.75 gives the change of 46.25 that the banner shows in the end.
  await responder(['forma-de-pago', { ...EN_EFECTIVO, recibido: 200, cambio: 46.25 }])
  await cobro
  // The current ticket is the earlier one again, with its single line of milk.
  expect([obtenerNotas().todos[0]!.estado, caja.actual.lineas.length]).toEqual(['cobrada', 1])
  await expect.poll(() => avisos.banner?.mensaje).toBe('Cambio: $46.25')
})

it('what is weighed for the next customer while a note is being saved is in the next one', async () => {
  const { articulo, de } = await armar()
  // These three are saved with the note, and the form still holds them until `siguiente`.
  await de.renglones.agregar(articulo('Leche'), 3)
  await de.f.guardar()
  await de.renglones.agregar(articulo('Jitomate'), 1.25)
  // Adds to the same line, which now stands at four.
  await de.renglones.agregar(articulo('Leche'))
  // Takes off what was saved: of four milks one is left, and the tomatoes stay whole.
  de.siguiente()
  await de.renglones.agregar(articulo('Leche'))
  // The milk left over and the one added after `siguiente` make two.
  expect(de.renglones.todos.map(({ nombre, cantidad }) => [nombre, cantidad])).toEqual([
    ['Leche', 2],
    ['Jitomate', 1.25],
  ])
})

it('half a box goes into a note, as the till sells it', async () => {
  const { articulo, caja, de } = await armar()
  // Milk isn't marked for decimals, yet 1.5 × 30 has to arrive as 45.
  await de.renglones.agregar(articulo('Leche'), 1.5)
  await cobrar((await de.f.guardar())!)
  expect(caja.actual.totales.total).toBe(45)
})

it('whoever holds up his code at the till pays there', async () => {
  const { caja, nota } = await armar()
  // Signed with this till's own secret, so scanning asks for nothing.
  const codigo = codigoDeNota(nota, await secretoDespacho())!
  await caja.buscador.escanear(codigo)
  expect(caja.actual.encargo?.id).toBe(nota.idUuid)
  // Milk bears no VAT, in the catalogue or out of it.
  expect(caja.actual.totales).toMatchObject({ total: 153.75, iva: 8.79 })
})

it('what this till’s catalogue lacks isn’t sold as a mere text, which would leave it in stock', async () => {
  const { caja, articulo, nota } = await armar()
  const [renglon] = nota.renglones
  // A product with an id that the catalogue doesn't have, under a name of its own.
  const chayote = { ...articulo('Leche'), idUuid: nuevoUuid(), nombre: 'Chayote' }
  const ajena = { ...nota, renglones: [{ ...renglon!, articulo: chayote.idUuid, nombre: 'Chayote' }] }
  // Expects a notice, and no order on the ticket once it is closed.
  const rechazar = async () => {
    const cobro = abrirNota(ajena)
    await responder(['aviso', undefined])
    await cobro
    expect(caja.actual.encargo).toBeUndefined()
  }
  await rechazar()
  // It has come with much else, and the list learns of it in the end.
  buscar('ListaArticulos').anotarCallado(chayote)
  // Still refused right after the silent entry.
  await rechazar()
  // Its code came before the product, and has no names.
  await abrirNota({ ...nota, renglones: [{ ...renglon!, nombre: '' }] })
  // The code left the name empty, so it was found in the catalogue by the product's id.
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'JITOMATE' }])
  caja.limpiarDocumento()
  // A line that never had a product is different: it is sold as text, under its own name.
  await abrirNota({ ...nota, renglones: [{ ...renglon!, articulo: '', nombre: 'Flete' }] })
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'FLETE' }])
})

it('a note with a product that was deleted since can still be paid: nobody would ever send it again', async () => {
  const { caja, articulo, nota } = await armar()
  // Hides the milk after the note was saved, so the note names a product no longer on offer.
  await obtenerServicioArticulos().ocultarArticulos([articulo('Leche')])
  await abrirNota(nota)
  expect(caja.actual.encargo?.id).toBe(nota.idUuid)
  // Milk bears no VAT, in the catalogue or out of it.
  expect(caja.actual.totales).toMatchObject({ total: 153.75, iva: 8.79 })
})

it('a till that was never told the secret asks for it, and reads the code then', async () => {
  const { caja, nota } = await armar()
  // Signed with a secret this till doesn't hold, so the scan stops to ask.
  const leido = caja.buscador.escanear(codigoDeNota(nota, SECRETO)!)
  // The first answer agrees to enter a secret, the second is the secret itself.
  await responder(['dialogo', true], ['dialogo', SECRETO])
  await leido
  expect(caja.actual.encargo?.id).toBe(nota.idUuid)
})

it('weighed goods cost the same at the counter and at the till', async () => {
  // Prices with odd cents, where rounding a weighed line differently in two places would show.
  const { caja, articulo } = await abrirCaja({
    articulos: [47.15, 87.05, 13.35].map((precio, i) => ({
      nombre: `Kilo ${i}`,
      stock: 99,
      precioVenta: precioSinIva(precio),
      permiteDecimales: true,
    })),
  })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const azar = new Azar(3)
  for (let vez = 0; vez < 20; vez++) {
    const de = new Despachador()
    de.f.cambiar('despachador', 'Rosa')
    // Weights in thousandths of a kilo, up to about five, for each of the three products.
    for (const i of [0, 1, 2]) await de.renglones.agregar(articulo(`Kilo ${i}`), azar.entero(1, 5000) / 1000)
    const visto = de.renglones.importe
    const nota = (await de.f.guardar())!
    await cobrar(nota)
    // Three sums must agree: what the counter showed, what the saved note adds up to, and what the
    // ticket charges.
    expect([visto, totalDeNota(nota)]).toEqual(Array(2).fill(caja.actual.totales.total))
    // Empties the ticket, so that the next round's note is alone on it.
    caja.limpiarDocumento()
  }
})

it('a till that shares the secret has the note from its code, once; nobody else’s counts', async () => {
  const { nota } = await armar()
  await guardarSecretoDespacho(SECRETO)
  const codigo = codigoDeNota(nota, await secretoDespacho())!
  const lista = obtenerNotas()
  // With the row gone, the code alone can bring the note back.
  await lista.borrar([nota])
  // Read twice, it must still leave a single row, which the list below confirms.
  for (const _ of [1, 2]) expect(await recibirNota(codigo)).toMatchObject({ folio: nota.folio })
  // The code carried no name for the tomatoes, but the row has one again.
  expect(lista.todos.map(una => [una.idUuid, totalDeNota(una), una.renglones[0]!.nombre])).toEqual([
    [nota.idUuid, 153.75, 'Jitomate'],
  ])
  // A proper code in every way but the secret, which this till doesn't share.
  expect(await recibirNota(codigoDeNota(nota, 'b'.repeat(40))!)).toBeUndefined()
})

it('a till that was paired with a second counter still reads the codes of the first', async () => {
  const { nota } = await armar()
  // The till's own secret is read before others are stored, to show that they don't push it out.
  const secretos = [await secretoDespacho(), SECRETO, 'b'.repeat(40)]
  // The first one is stored a second time, as when the same counter is paired again.
  for (const secreto of [SECRETO, 'b'.repeat(40), SECRETO]) await guardarSecretoDespacho(secreto)
  for (const secreto of secretos)
    expect(await recibirNota(codigoDeNota(nota, secreto)!)).toMatchObject({ folio: nota.folio })
})

it('a code is read as earlier versions wrote it, and refused where anything in it was changed', async () => {
  // The older format holds the net price; reading has to bring it back to 10.
  const renglon = { id_producto: '', nombre: 'Flete', cantidad: '2.5', precio_unitario: precioSinIva(10) }
  const datos = { id: '018f4e5c-0000-7000-8000-00000000000a', f: '', d: 'Rosa', r: [renglon] }
  const mensaje = `TDRA-DESP1|${btoa(JSON.stringify(datos)).replaceAll('=', '')}`
  const bytes = new TextEncoder()
  const firma = hmac(sha256, bytes.encode(SECRETO), bytes.encode(mensaje)).slice(0, 12)
  // The signature is in capitals here and must be accepted all the same.
  const codigo = `${mensaje}|${Array.from(firma, byte => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase()}`
  expect(leerCodigoDeNota(codigo, SECRETO)?.renglones).toMatchObject([
    { nombre: 'Flete', cantidad: 2.5, precio: 10 },
  ])
  // In turn: another tag, a signature one digit too long, an empty fourth part, a damaged tag, and
  // a text without parts.
  for (const otro of [codigo.replace('DESP1', 'DESP2'), `${codigo}0`, `${codigo}|`, codigo.slice(1), 'x'])
    expect(leerCodigoDeNota(otro, SECRETO)).toBeUndefined()
  // A blank secret reads nothing.
  expect(leerCodigoDeNota(codigo, ' ')).toBeUndefined()
})

it('fifteen lines still fit a code that a camera reads; more have none', async () => {
  const { nota } = await armar()
  // Repeats the tomato line, so only the number of lines changes the length.
  const larga = (renglones: number) => ({ ...nota, renglones: Array(renglones).fill(nota.renglones[0]) })
  expect(cuadrosQr(codigoDeNota(larga(15), SECRETO)!, 'M').lado).toBeLessThan(120)
  // Forty lines go past the limit of letters, so there is no code.
  expect(codigoDeNota(larga(40), SECRETO)).toBeUndefined()
})

it("gives the customer's screen back to the till's open ticket, as it is now", async () => {
  const { articulo } = await armar()
  const vistos: ContenidoPantallaCliente[] = []
  // Keeps whatever is sent to the customer's screen, in order, so that even a brief wrong total
  // would be found.
  plataforma().pantallaCliente = { direccion: '', mostrar: async contenido => void vistos.push(contenido) }
  const seVe = (total: string) => expect.poll(() => vistos.at(-1)?.total).toBe(total)
  // Makes a new till after that screen was put in place.
  const caja = registrar('ControladorVenta', new ControladorVenta())
  await caja.abierta
  await caja.agregarArticulo(articulo('Leche'), 1)
  await seVe('$30.00')
  const de = new Despachador()
  await de.renglones.agregar(articulo('Leche'), 3)
  // The counter's three milks take over from the ticket's one.
  await seVe('$90.00')
  // Nobody sees it while the counter's note is in front.
  await caja.agregarArticulo(articulo('Leche'), 1)
  de.alCerrar()
  // Two milks: the one added while the counter was in front counts as well.
  await seVe('$60.00')
  // The change of hands must not show an empty ticket, not even in passing.
  expect(vistos.map(({ total }) => total)).not.toContain('$0.00')
})

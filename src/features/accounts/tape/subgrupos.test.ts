/*
 * Drives a customer's tape end to end at a freshly opened till: lines are written, taxed, joined,
 * tied to goods or taken away, and then debt, stock, notes and history are read back. Most cases
 * start from `abrir`, whose helpers write through `agregarRenglon` and `crearVenta` and read
 * through a short-lived `CintaCliente`. Debt is asked of the customer, lines of `leerRenglones`,
 * and what somebody sees of the open tape. An open tape follows the data with a delay, so
 * expectations about it wait with `vi.waitUntil` or `vi.waitFor`, while debt and stock are
 * compared as soon as the write has been awaited. What another till does is imitated by
 * registering its bare row with `registrarOperacion`.
 */
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { separarCantidad } from '#features/catalogue/puertas'
import { abrirCaja } from '#features/pos/pruebas'
import { leerBloque } from '#features/printing/pruebas'
import { ticketTexto } from '#features/printing/ticketTexto'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cancelarVenta, consecuencias } from '#features/sales/changes/cancelarVenta'
import { ListaVentas } from '#features/sales/ListaVentas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { accionesDe } from '#ui/pages/accionesEncabezado'
import { HistorialMovimientos } from '../HistorialMovimientos'
import { obtenerSubgrupos } from '../ListaSubgrupos'
import { prepararPagoCinta } from '../pagarCinta'
import { registrarSaldoFavor } from '../saldoFavor'
import { corregir, dichoAlQuitar, anotar as pagar } from './accionesRenglon'
import { ligarArticulo, sacarArticulo } from './articuloDeRenglon'
import { CintaCliente, etiquetaNota, fallaDeNombre, lineasCinta, lineasNota } from './CintaCliente'
import { leerCargo } from './leerCargo'
import { menuDeGrupo } from './menuDeGrupo'
import { hallarProducto, hallarProductos, leerProducto } from './ProductosDeCinta'
import { leerRenglones, OTROS } from './RenglonCinta'
import { agregarRenglon, quitarRenglon } from './renglones'
import {
  cambiarIva,
  eliminarSubgrupo,
  fusionar,
  guardarPagados,
  moverRenglon,
  renombrarSubgrupo,
} from './subgrupos'

/**
 * Consent for whatever lowers a debt. `parteRenglon` copies `constancia` into the row, so the cast
 * carries a real text there; steps that only raise the debt pass 'sube' instead.
 */
const permiso = { constancia: 'Juan' } as Permiso<'acc.ventas.ajustar_saldo'>

/**
 * One article with 20 pieces in stock at a price of 10 and one customer without debt are the
 * starting point of the sums below: a screw costs 11.60 with VAT, and Ana owes only what a case
 * writes.
 */
async function abrir() {
  const tienda = await abrirCaja({
    articulos: [{ idArticulo: 1, nombre: 'Tornillo', precioVenta: 10, stock: 20 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1e6 }],
  })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  // The drawer service has finished reading before any helper is handed out, so no case writes a
  // payment while that is still going on.
  await caja.lectura
  // A function instead of a value: the customer is looked up at each use, so a debt that is
  // compared is the one after the last write.
  const ana = () => tienda.cliente('Ana')
  // `campos` is spread last and so can replace the subgroup or add a payment method. No consent is
  // passed on: a negative text without `metodoPago` is refused by `parteRenglon`, and one with it
  // by `agregarRenglon` when it exceeds the debt.
  const anotar = (texto: string, campos = {}) =>
    agregarRenglon(ana(), { ...leerCargo(texto), grupo: 'Recargas', ...campos })
  // Sells on credit without VAT, so that the note is owed at exactly `total`. The identity can be
  // given from outside, which lets two tills hold the same note.
  const fiar = async (total: number, uuid = nuevoUuid()) => {
    await buscar('ServicioVentas').crearVenta({
      uuid,
      lineas: [leerLineaDocumento({ nombreArticulo: 'Flete', precioUnitario: total, cantidad: 1 })],
      totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
      idCliente: ana().idCliente,
      nombreCliente: 'Ana',
      descripcion: '',
      notas: '',
      aCredito: true,
    })
    // The note is looked up again at each call, because its `saldoPendiente` changes with payments
    // and with a move to the tape.
    return () => buscar('ListaVentas').porUuid(uuid)!
  }
  // `leer` runs once the tape is loaded and before it is closed. It waits for nothing else, so
  // lines that the tape is still about to put away may be among what it sees.
  const conCinta = async <T>(leer: (cinta: CintaCliente) => T): Promise<T> => {
    const cinta = new CintaCliente(ana().idUuid)
    await vi.waitUntil(() => cinta.cargada)
    const leido = leer(cinta)
    cinta.alCerrar()
    return leido
  }
  return { ...tienda, ana, anotar, fiar, conCinta, caja }
}

it('VAT is that of each line: paid in full nothing is left, and another till may have added one without', async () => {
  const { ana, anotar } = await abrir()
  for (let n = 0; n < 3; n++) await anotar('0.33 hilo', { conIva: true })
  // Each line rounds its own VAT: 0.33 + 0.05 = 0.38, three times 1.14. VAT on the sum of 0.99
  // would be 0.16 and give 1.15, a cent that no line accounts for.
  expect(ana().deudaCliente).toBe(1.14)
  await cambiarIva(ana(), 'Recargas', false, permiso)
  expect(ana().deudaCliente).toBe(0.99)
  await anotar('1 aguja')
  await cambiarIva(ana(), 'Recargas', true, 'sube')
  // The needle came without VAT into a subgroup whose VAT was off; switching it on reaches all
  // four lines: 3 × 0.38 + 1.16 = 2.30.
  expect(ana().deudaCliente).toBe(2.3)
  // 'sube' only holds where the debt doesn't fall. Taking VAT off would lower it from 2.30 to
  // 1.99, so it is refused and the payment below still finds 2.30 owed.
  await expect(cambiarIva(ana(), 'Recargas', false, 'sube')).rejects.toThrow('necesita permiso')
  await anotar('-2.30 abono', { metodoPago: 'EFECTIVO' })
  expect(ana().deudaCliente).toBe(0)
})

it('VAT says of what it is, once something was paid', async () => {
  const { anotar, conCinta } = await abrir()
  const iva = () =>
    conCinta(cinta =>
      lineasCinta(cinta).flatMap(({ texto, monto }) => (/^IVA/.test(texto) ? [texto, monto] : [])),
    )
  await anotar('400 renta', { conIva: true })
  expect(await iva()).toEqual(['IVA 16%', 64])
  await anotar('-300 abono', { metodoPago: 'EFECTIVO' })
  // After the payment, 64 stands beside a remainder that it is not 16% of. Hence the label names
  // its base, the 400 charged, and the amount of VAT doesn't shrink with what was paid.
  expect(await iva()).toEqual(['IVA 16% sobre $400.00', 64])
})

it('VAT that is told of another amount is taken off none', async () => {
  const { ana, anotar } = await abrir()
  await anotar('100 renta', { conIva: true })
  const [{ id } = { id: '' }] = await leerRenglones(ana())
  // As two tills leave it that put it right at once, where one answer got lost.
  await registrarOperacion({
    tipo: 'cliente.cargo',
    descripcion: 'Corregir cargo',
    filas: [{ tabla: 'abonos', id, campos: { tipo: 'cargo', monto: 200 } }],
  })
  // The row now says 200, but its VAT column still holds the 16 that belonged to 100. Subtracting
  // it would leave 184, an amount nobody charged; the 200 stays whole, and VAT put on afterwards
  // is 32.
  await cambiarIva(ana(), 'Recargas', false, permiso)
  expect(ana().deudaCliente).toBe(200)
  await cambiarIva(ana(), 'Recargas', true, 'sube')
  expect(ana().deudaCliente).toBe(232)
})

it('no VAT comes on top of what he had paid too much and keeps here now', async () => {
  const { ana, anotar } = await abrir()
  await anotar('40 recarga')
  await anotar('-40 abono', { metodoPago: 'EFECTIVO' })
  // The charge goes and its payment stays, so 40 too much has been paid. Paying 10 of it back
  // leaves 30 in his favour, and switching on VAT in `OTROS` may touch neither figure.
  await quitarRenglon((await leerRenglones(ana()))[0]!, permiso)
  await registrarSaldoFavor(ana(), { tipo: 'REEMBOLSO', monto: 10, metodoPago: 'EFECTIVO', nota: '' })
  await cambiarIva(ana(), OTROS, true, 'sube')
  expect([ana().deudaCliente, ana().saldoFavor]).toEqual([0, 30])
})

it('VAT that was chosen stays so beside goods, and goes from a line that was tied to them', async () => {
  const { ana, anotar, conCinta } = await abrir()
  const tornillo = { articulo: buscar('ListaArticulos').todos[0]!, piezas: 1 }
  const conIva = () => conCinta(({ subgrupos }) => subgrupos[0]!.conIva)
  // VAT is chosen while the subgroup has no line yet, so the choice has to be kept apart from the
  // lines. The goods that follow are written without `conIva`, their 11.60 being the price with
  // VAT already in it.
  await cambiarIva(ana(), 'Recargas', true, 'sube')
  // Only `articulo` is taken from `sacarArticulo`; the parts that move stock are left out, as this
  // case is about VAT alone.
  await anotar('11.60 Tornillo', { articulo: (await sacarArticulo(tornillo)).articulo })
  expect(await conIva()).toBe(true)
  await anotar('100 luz', { conIva: true })
  await ligarArticulo((await leerRenglones(ana()))[1]!, tornillo)
  await cambiarIva(ana(), 'Recargas', false, permiso)
  // The line of 116 loses its 16 although it is tied to goods by now, while the 11.60 has no VAT
  // of its own to lose: 100 + 11.60 = 111.60.
  expect([await conIva(), ana().deudaCliente]).toEqual([false, 111.6])
})

it('a subgroup that is paid stays with its VAT, also at a till where nobody made it, until it is deleted', async () => {
  const { ana, anotar, conCinta } = await abrir()
  // As another till had switched its VAT on.
  await anotar('100 renta', { conIva: true })
  await anotar('-116 abono', { metodoPago: 'EFECTIVO' })
  // Opening a tape is what puts paid lines away, here 116 against 116. It is closed only after
  // that has happened, so the subgroup must then show up without any line in sight.
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.hayGuardados)
  cinta.alCerrar()
  const subgrupos = () => conCinta(suya => suya.subgrupos.map(({ nombre, conIva }) => [nombre, conIva]))
  expect(await subgrupos()).toEqual([['Recargas', true]])
  await cambiarIva(ana(), 'Recargas', false, permiso)
  expect(await subgrupos()).toEqual([['Recargas', false]])
  await eliminarSubgrupo(ana(), 'Recargas')
  expect(await subgrupos()).toEqual([])
  // Deleting ends the choice of VAT as well: a subgroup that comes back through a new line starts
  // without it.
  await anotar('50 agua')
  expect(await subgrupos()).toEqual([['Recargas', false]])
})

it('right after a start a tape takes no money that belongs to a note, nor shows the note as an old balance', async () => {
  const { ana, anotar, fiar } = await abrir()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await anotar('40 recarga')
  await fiar(200)
  // A new list that has read nothing yet takes the place of the one that knows the note. Nobody
  // waits for it, so the payment has to wait by itself before it can tell the 40 of the tape from
  // the 200 of the note.
  registrar('ListaVentas', new ListaVentas())
  const cinta = new CintaCliente(ana().idUuid)
  const hecho = pagar(cinta, ana(), leerCargo('-100 abono'), nuevoUuid())
  // `cinta.cargada` is evaluated before the await, which shows that the payment was asked for
  // while the tape was still loading. 100 is more than the 40 owed outside the notes, so the
  // answer is a text that says so.
  expect([cinta.cargada, await hecho]).toEqual([false, expect.stringContaining('Fuera de sus notas')])
  await vi.waitUntil(() => cinta.cargada)
  expect([cinta.anterior, cinta.sinNota]).toEqual([0, 40])
  cinta.alCerrar()
})

it('a subgroup is not collected again that was paid by what is too much elsewhere', async () => {
  const { ana, anotar, fiar, conCinta } = await abrir()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await anotar('100 recarga')
  await anotar('-100 abono', { metodoPago: 'EFECTIVO' })
  await anotar('30 copias', { grupo: 'Copias' })
  await fiar(200)
  // Collects the labels of the subgroup's menu that offer a payment; an empty list means that
  // nothing can be collected there.
  const pagables = () =>
    conCinta(cinta =>
      accionesDe(menuDeGrupo(cinta, ana(), 'Copias')).flatMap(({ etiqueta }) =>
        etiqueta.startsWith('Abonar') ? etiqueta : [],
      ),
    )
  expect(await pagables()).toEqual(['Abonar $30.00'])
  const [recarga] = await leerRenglones(ana())
  // Without its charge, the payment of 100 is too much in one subgroup and covers the 30 of the
  // other. Offering those 30 again would collect them twice, even though the note of 200 is still
  // owed.
  await quitarRenglon(recarga!, permiso)
  expect(await pagables()).toEqual([])
})

it('a payment goes where something is owed, not where lines were put away', async () => {
  const { ana, anotar, conCinta } = await abrir()
  await anotar('100 luz', { grupo: 'Casa' })
  await anotar('-100 abono', { metodoPago: 'EFECTIVO' })
  // Neither subgroup comes to nothing alone, 100 in one and -100 in the other; they do so only in
  // the second pass of `renglonesSaldados`, over what is left of all.
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.hayGuardados)
  cinta.alCerrar()
  await anotar('50 agua')
  // Only prepares the parts; nothing is written until they are registered in one operation below.
  // The 30 must land on the 50 still owed, leaving 20, and not on the subgroup whose line was put
  // away.
  const { partes } = await prepararPagoCinta(ana(), { monto: 30, metodoPago: 'EFECTIVO', uuid: nuevoUuid() })
  await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Abono', ...unirPartes(partes) })
  expect(await conCinta(({ partes: suyas }) => suyas)).toMatchObject([{ nombre: 'Recargas', total: 20 }])
})

it('paid lines are put away, as their history says, and are owed again in sight when their payment is taken back', async () => {
  const { ana, anotar, conCinta } = await abrir()
  await anotar('100 luz')
  await anotar('-100 abono', { metodoPago: 'EFECTIVO' })
  await anotar('50 agua')
  const cinta = new CintaCliente(ana().idUuid)
  const conceptos = () => cinta.subgrupos.flatMap(({ renglones }) => renglones.map(uno => uno.concepto))
  await vi.waitUntil(() => cinta.hayGuardados)
  // The running sum is 100, 0, 50: it last touches nothing after the second line, so two lines are
  // put away and the water stays.
  expect([conceptos(), cinta.total]).toEqual([['agua'], 50])
  const historial = new HistorialMovimientos('cinta', {
    nombre: () => 'Ana',
    etiqueta: () => '',
    filtros: [],
  })
  const archivados = () => historial.todos.flatMap(uno => (uno.archivado ? uno.concepto : []))
  await vi.waitFor(() => expect(archivados()).toEqual(['abono', 'luz']))
  // `leerRenglones` also returns lines that were put away, which is how the payment is found
  // although the tape no longer shows it.
  const abono = (await leerRenglones(ana())).find(({ monto }) => monto < 0)!
  await quitarRenglon(abono, {} as Permiso<'acc.ventas.eliminar_abono'>)
  await vi.waitUntil(() => conceptos().length === 2)
  // Without its payment the charge is owed again, and has to appear as a line: 100 + 50 with
  // nothing left over as `anterior`, which would be a debt that nobody could explain.
  expect([conceptos(), cinta.total, cinta.anterior]).toEqual([['luz', 'agua'], 150, 0])
  await vi.waitFor(() => expect(archivados()).toEqual([]))
  historial.alCerrar()
  cinta.alCerrar()
  // Read by another tape, too, so the line is back in the data and not just in the view that was
  // open.
  expect(await conCinta(({ total }) => total)).toBe(150)
})

it('the history says of a payment of today that it was put away, though what it paid is older than all that it begins with', async () => {
  const { ana, anotar } = await abrir()
  await anotar('100 luz')
  // With the first charge and the payment that makes 301 lines, one more than the 300 that the
  // history holds at first. The charge of 100 is the one that falls outside.
  for (let i = 0; i < 299; i++) await anotar('1 agua')
  await anotar('-100 abono', { metodoPago: 'EFECTIVO' })
  const renglones = await leerRenglones(ana())
  // Put away by hand: from the first line on the sum never comes to nothing (it ends at 299), so
  // the tape would not do it by itself.
  await guardarPagados(ana(), new Set([renglones[0]!.id, renglones.at(-1)!.id]))
  const historial = new HistorialMovimientos('cinta', {
    nombre: () => 'Ana',
    etiqueta: () => '',
    filtros: [],
  })
  await vi.waitUntil(() => historial.cargada)
  expect(historial.todos).toHaveLength(300)
  expect(historial.todos.flatMap(uno => (uno.archivado ? uno.concepto : []))).toEqual(['abono'])
  historial.alCerrar()
})

it('a note that became a line of the tape is owed once: there, on the note again, or nowhere', async () => {
  const { ana, anotar, fiar, conCinta } = await abrir()
  await anotar('40 recarga')
  const [primera, segunda] = [await fiar(200), await fiar(60)]
  const subgrupos = await conCinta(cinta => cinta.subgrupos)
  // The second turn repeats the same move with notes that are settled by then. It must add
  // nothing: 40 + 200 + 60 stays 300.
  for (let vez = 0; vez < 2; vez++)
    await fusionar(ana(), { subgrupos, notas: [primera(), segunda()] }, 'Todo')
  expect([ana().deudaCliente, primera().saldoPendiente, segunda().saldoPendiente]).toEqual([300, 0, 0])
  expect(await conCinta(cinta => cinta.partes)).toMatchObject([{ nombre: 'Todo', total: 300 }])

  // Taken away there it would be owed nowhere: the way back is another.
  const movida = (await leerRenglones(ana())).find(({ deNota }) => deNota === primera().folio)
  expect(dichoAlQuitar(ana(), movida!)).toMatch(/^\$200\.00 .* ya no se cobrarán\. .* elimina el ajuste/)
  // The move settled the note with an entry of its own. Annulling that entry makes the note owed
  // again and takes its line off the tape, so the debt is 300 before and after.
  const [ajuste] = buscar('ListaVentas').abonosDe(primera())
  await anularAbono(ajuste!.abono, {} as Permiso<'acc.ventas.eliminar_abono'>)
  expect([ana().deudaCliente, primera().saldoPendiente]).toEqual([300, 200])
  expect((await leerRenglones(ana())).map(({ monto }) => monto)).toEqual([40, 60])
  const venta = await buscar('ServicioVentas').cargarVentaLocal(segunda().idUuid)
  expect(consecuencias(venta!)).toContain('pasó a la cinta del cliente y se quita de ahí')
  // His ticket, printed again, is no proof that he has paid.
  expect(ticketTexto(venta!, buscar('PreferenciasApp')).map(leerBloque)).toContain('Estado cobro: EN CINTA')
  // The second note was not moved back, so cancelling its sale has to remove the 60 from the tape:
  // 300 - 60 = 240.
  await cancelarVenta(venta!, {} as Permiso<'acc.ventas.cancelar'>)
  expect(ana().deudaCliente).toBe(240)
  // A note that came back can move once more. The 200 leave the note as they enter the tape, so
  // the debt doesn't change.
  await fusionar(ana(), { subgrupos: [], notas: [primera()] }, 'Todo')
  expect([ana().deudaCliente, primera().saldoPendiente]).toEqual([240, 0])
  expect((await leerRenglones(ana())).map(({ monto }) => monto)).toEqual([40, 200])
  expect(await revisarLibro()).toEqual([])
})

it('subgroups are joined with the VAT that was chosen for them, or not at all', async () => {
  const { ana, anotar, fiar, conCinta } = await abrir()
  await anotar('100 luz')
  await anotar('50 agua', { grupo: 'Casa', conIva: true })
  const nota = await fiar(200)
  const juntar = async (con: boolean, consiente: typeof permiso | 'sube') => {
    const subgrupos = await conCinta(cinta => cinta.subgrupos)
    // Once the note is on the tape it is owed nothing and comes along as a line of `subgrupos`; it
    // is passed as a note only before that.
    const notas = nota().saldoPendiente ? [nota()] : []
    await fusionar(ana(), { subgrupos, notas }, 'Casa', { con, permiso: consiente })
  }
  const partes = () => conCinta(cinta => cinta.subgrupos.map(uno => [uno.nombre, uno.total, uno.conIva]))
  // Joining without VAT would take 8 off the debt, which 'sube' doesn't allow. The parts compared
  // next prove that the refusal left nothing half joined.
  await expect(juntar(false, 'sube')).rejects.toThrow('necesita permiso')
  expect(await partes()).toEqual([
    ['Recargas', 100, false],
    ['Casa', 58, true],
  ])
  await juntar(true, 'sube')
  // 116 + 58 + 200: the line without VAT receives its 16, but the amount of the note is taken over
  // as it is. Without VAT the same lines come to 100 + 50 + 200 = 350.
  expect([await partes(), ana().deudaCliente]).toEqual([[['Casa', 374, true]], 374])
  await juntar(false, permiso)
  expect([await partes(), ana().deudaCliente]).toEqual([[['Casa', 350, false]], 350])
})

it('two tills that move the same note while one is offline write the same line', async () => {
  const uuid = nuevoUuid()
  const ids = []
  for (const grupo of ['Casa', 'Obra']) {
    // Each turn opens a till of its own, which knows nothing of the line that the other wrote.
    const { ana, fiar } = await abrir()
    const nota = await fiar(200, uuid)
    await fusionar(ana(), { subgrupos: [], notas: [nota()] }, grupo)
    ids.push(...(await leerRenglones(ana())).map(({ id }) => id))
  }
  // One line from each till, both with the same identity in spite of different subgroups. Were the
  // identities different, the debt would count twice once both arrive.
  expect(ids).toEqual([ids[0], ids[0]])
})

it('a note that is looked at shows what is paid on it meanwhile, and a line that was tapped is left with its subgroup', async () => {
  const { ana, anotar, fiar } = await abrir()
  await anotar('40 recarga')
  const nota = await fiar(200)
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  cinta.editar(cinta.subgrupos[0]!.renglones[0])
  cinta.elegir(etiquetaNota(nota()))
  expect(cinta.editado).toBeUndefined()
  await vi.waitUntil(() => cinta.detalle)
  await registrarAbono(nota(), { monto: 50, metodoPago: 'EFECTIVO' })
  // The payment was made elsewhere than on the tape, yet the detail that is open gains its -50
  // without the note being chosen again.
  await vi.waitFor(() =>
    expect(lineasNota(cinta.detalle!).map(({ monto }) => monto)).toEqual([200, 200, -50]),
  )
  cinta.alCerrar()
})

it('a line that is being put right takes its new VAT along, and is left once it is taken away', async () => {
  const { ana, anotar } = await abrir()
  await anotar('100 renta')
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  cinta.editar(cinta.subgrupos[0]!.renglones[0])
  await cambiarIva(ana(), 'Recargas', true, 'sube')
  // The line must be the one with VAT before it is corrected: `corregirRenglon` works out VAT anew
  // only for a line that has some, here 32 on 200.
  await vi.waitUntil(() => cinta.editado?.iva === 16)
  expect(await corregir(cinta, ana(), cinta.editado!, leerCargo('200 renta'))).toBe(true)
  expect(ana().deudaCliente).toBe(232)
  await quitarRenglon((await leerRenglones(ana()))[0]!, permiso)
  await vi.waitFor(() => expect(cinta.editado).toBeUndefined())
  cinta.alCerrar()
})

it('whoever is sent all that he owes reads what was on his notes', async () => {
  const { ana, anotar, fiar } = await abrir()
  await anotar('40 recarga')
  const nota = await fiar(200)
  await registrarAbono(nota(), { monto: 50, metodoPago: 'EFECTIVO' })
  const cinta = new CintaCliente(ana().idUuid, { seEnvia: true })
  // The note's detail arrives separately from the lines; without waiting for it, the text to be
  // sent could lack what was sold.
  await vi.waitUntil(() => cinta.cargada && cinta.detalleDe(nota()))
  const lineas = lineasCinta(cinta).map(({ monto, texto }) => [monto, texto])
  expect(lineas.filter(([, texto]) => texto === '-------')).toHaveLength(1)
  expect(lineas).toEqual(
    expect.arrayContaining([
      [200, 'Flete'],
      [150, 'Saldo'],
      [150, etiquetaNota(nota())],
      [190, 'Total'],
    ]),
  )
  cinta.alCerrar()
})

it('goods leave the stock with their line and come back with it, once', async () => {
  const { ana, anotar } = await abrir()
  const tornillo = () => buscar('ListaArticulos').todos[0]!
  const id = nuevoUuid()
  const { articulo, partes } = await sacarArticulo({ articulo: tornillo(), piezas: 2.5 }, id)
  // The second turn finds the identity in the ledger and returns before it registers `partes`, so
  // 2.5 pieces leave the stock once and 29 is owed once.
  for (let vez = 0; vez < 2; vez++)
    await agregarRenglon(
      ana(),
      { ...leerCargo('2.5*11.6 Tornillo'), grupo: 'Obra', id, articulo },
      undefined,
      partes,
    )
  expect([tornillo().stock, ana().deudaCliente]).toEqual([17.5, 29])
  const renglones = () => leerRenglones(ana())
  // Another price is typed; how many they were is not.
  const [caro] = await renglones()
  const cinta = new CintaCliente(ana().idUuid)
  // Pieces have left the stock, so a correction may change the price but not the count. The
  // refusal is a text, success is `true`, and the line that was refused can be corrected right
  // after because nothing in it changed.
  expect(await corregir(cinta, ana(), caro!, leerCargo('3*11.6 Tornillo'))).toContain('cuántas piezas')
  expect(await corregir(cinta, ana(), caro!, leerCargo('2.5*12 Tornillo'))).toBe(true)
  cinta.alCerrar()
  expect([tornillo().stock, ana().deudaCliente]).toEqual([17.5, 30])

  await anotar('30 tornillos')
  const [conPiezas, escrito] = await renglones()
  // 34.80 worth of them: who collects can't give them away for less.
  const tres = { articulo: tornillo(), piezas: 3 }
  buscar('RolActual').fijarRol('COBRADOR')
  await expect(ligarArticulo(escrito!, tres)).rejects.toThrow('necesita permiso')
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  await ligarArticulo(escrito!, tres)
  expect(tornillo().stock).toBe(14.5)
  // Without goods as second argument the line is untied: its 3 pieces return, 14.5 + 3 = 17.5, and
  // its 30 remains owed.
  await ligarArticulo((await renglones())[1]!)
  const quitar = async () => quitarRenglon((await renglones())[0]!, permiso)
  // Also right after a start, when nobody has read yet what it is.
  const leyendo = registrar('ListaArticulos', new ListaArticulos())
  await expect(quitarRenglon(conPiezas!, permiso)).resolves.toBeUndefined()
  await leyendo.carga
  // The line is gone already, so taking it away again is refused before its goods could return a
  // second time: 17.5 + 2.5 = 20, not 22.5.
  await expect(quitarRenglon(conPiezas!, permiso)).rejects.toThrow('cambió mientras tanto')
  expect([tornillo().stock, ana().deudaCliente]).toEqual([20, 30])
  // He had taken them before: the line is only about them.
  await ligarArticulo((await renglones())[0]!, { ...tres, descontar: false })
  expect([tornillo().stock, (await renglones())[0]!.articulo?.piezas]).toEqual([20, 3])
  await quitar()
  expect(tornillo().stock).toBe(20)
  expect(await revisarLibro()).toEqual([])
})

// A leading number counts pieces only where the product doesn't need it: "7 up" and "1 1/2 codo"
// keep theirs and count 1, whereas "2 1/2 niple" is two of 1/2. A number alone can be a code.
it.each([
  ['6 tornillo', 6, 'TORNILLO'],
  ['6 3m cinta', 6, 'CINTA 3M'],
  ['6 4410', 6, 'BALERO'],
  ['4410', 1, 'BALERO'],
  ['7 up', 1, '7 UP LATA'],
  ['1 1/2 codo', 1, 'CODO DE 1 1/2'],
  ['2 1/2 niple', 2, 'NIPLE 1/2'],
])('"%s" among products: %s × %s', async (texto, cantidad, nombre) => {
  await abrirCaja({
    articulos: [
      ...['TORNILLO', 'CINTA 3M', '7 UP LATA', 'CODO DE 1 1/2', 'NIPLE 1/2'].map(nombre => ({ nombre })),
      { nombre: 'BALERO', sku: '4410' },
    ].map((uno, i) => ({ idArticulo: i + 1, ...uno })),
  })
  expect([separarCantidad(leerProducto(texto)).cantidad, hallarProductos(texto)[0]?.nombre]).toEqual([
    cantidad,
    nombre,
  ])
})

it('Enter takes no product whose code is only like the one that was typed', async () => {
  await abrirCaja({ articulos: [{ nombre: 'BALERO', sku: 'BAL-4410' }] })
  // Capitals make no difference, but one digit does: a product that is merely close must not be
  // charged by pressing a key.
  expect([hallarProducto('bal-4411'), hallarProducto('bal-4410')?.nombre]).toEqual([undefined, 'BALERO'])
})

it('lines change places, also where they were written in one moment, and keep them under another name', async () => {
  const { ana, anotar, conCinta } = await abrir()
  // Only `Date` stands still, so that three lines get the same time while timers and promises go
  // on. Time can't order them, and moving one has to settle the order in another way.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] })
  for (const texto of ['1 uno', '2 dos', '3 tres']) await anotar(texto)
  vi.useRealTimers()
  const orden = async () => (await leerRenglones(ana())).map(({ concepto }) => concepto).join(' ')
  await moverRenglon(ana(), await leerRenglones(ana()), 0, 2)
  expect(await orden()).toBe('dos tres uno')
  // The lines are read again before each move, since both positions refer to the list that is
  // passed. Afterwards a new line still goes to the end.
  await moverRenglon(ana(), await leerRenglones(ana()), 2, 1)
  await anotar('4 cuatro')
  expect(await orden()).toBe('dos uno tres cuatro')
  const [subgrupo] = await conCinta(cinta => cinta.subgrupos)
  await renombrarSubgrupo(ana(), subgrupo!, 'Obra')
  expect(await conCinta(cinta => cinta.subgrupos.map(({ nombre, total }) => [nombre, total]))).toEqual([
    ['Obra', 10],
  ])
})

it('what was put away adds up with the rest when it is in sight again, its VAT included', async () => {
  const { ana, anotar } = await abrir()
  await anotar('100 luz', { conIva: true })
  await anotar('-116 abono', { metodoPago: 'EFECTIVO' })
  const cinta = new CintaCliente(ana().idUuid, { grupo: 'Recargas' })
  await vi.waitUntil(() => cinta.cargada && cinta.hayGuardados)
  await anotar('50 agua', { conIva: true })
  cinta.verGuardados(true)
  await vi.waitUntil(() => cinta.subgrupo?.renglones.length === 3)
  // Lines without an amount fall out through the empty default.
  const montos = lineasCinta(cinta).flatMap(({ monto = [] }) => monto)
  cinta.alCerrar()
  // The old charge is shown as 116 with its VAT inside, matching its payment; as 100 it would
  // leave 34 instead of 50. Only the new line's VAT is told apart: 50 + 8 = 58.
  expect(montos).toEqual([58, 116, -116, 50, 50, 8, 58])
})

// Spaces around a name and its capitals don't get it past the reserved ones. A name that merely
// begins like a reserved one, as "Ventas de mayo", is free; `undefined` means that nothing is
// wrong.
it.each([
  [' resumen ', 'Ese nombre está reservado'],
  ['venta #V-000012', 'Ese nombre está reservado'],
  ['Saldo anterior', 'Ese nombre está reservado'],
  [' ', 'Escribe un nombre'],
  ['Ventas de mayo', undefined],
])('a subgroup called "%s": %s', (nombre, falla) => expect(fallaDeNombre(nombre)).toBe(falla))

it('a subgroup that another till has given another name is gone here, too; one whose only line was taken back stays', async () => {
  const { ana, anotar } = await abrir()
  const cinta = new CintaCliente(ana().idUuid)
  const nombres = () => cinta.subgrupos.map(({ nombre }) => nombre)
  for (const nombre of ['Agosto', 'Luz']) await cinta.abrirSubgrupo(nombre)
  const subgrupos = obtenerSubgrupos()
  await anotar('200 recarga', { grupo: 'Agosto' })
  await anotar('90 foco', { grupo: 'Luz' })
  // Both subgroups must have taken note of a line first, since the case is about what becomes of
  // them when that line changes its subgroup or is taken away.
  await vi.waitUntil(() => subgrupos.todos.every(({ renglon }) => renglon))
  const [suya, quitada] = await leerRenglones(ana())
  await quitarRenglon(quitada!, permiso)
  // As the other till's row comes.
  const filas = [{ tabla: 'abonos', id: suya!.id, campos: { grupo: 'Septiembre' } }]
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', enEquipo: () => {}, filas })
  // Sorted, as only the names matter here and not their order.
  await vi.waitFor(() => expect(nombres().sort()).toEqual(['Luz', 'Septiembre']))
  cinta.alCerrar()
})

it('a subgroup that another till has deleted is gone here, too, until it is made anew', async () => {
  const { ana, anotar } = await abrir()
  const cinta = new CintaCliente(ana().idUuid)
  const nombres = () => cinta.subgrupos.map(({ nombre }) => nombre)
  await cinta.abrirSubgrupo('Recargas')
  await anotar('100 luz')
  await vi.waitUntil(() => obtenerSubgrupos().todos[0]?.renglon)
  await anotar('-100 abono', { metodoPago: 'EFECTIVO' })
  await cinta.leer()
  // Asked for directly after a fresh reading, instead of waiting for the tape to do it: 100 - 100
  // leaves no line in sight, and only the subgroup itself remains to be deleted.
  await cinta.guardarSaldados()
  const [, ultimo] = await leerRenglones(ana())
  // As the other till's row comes.
  const filas = [{ tabla: 'abonos', id: ultimo!.id, campos: { subgrupo_eliminado: true } }]
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', enEquipo: () => {}, filas })
  await vi.waitFor(() => expect(nombres()).toEqual([]))
  await cinta.abrirSubgrupo('Recargas')
  await cinta.leer()
  // The row marked as deleted is still there, so being made anew has to outweigh it, also after
  // the tape is read again.
  expect(nombres()).toEqual(['Recargas'])
  cinta.alCerrar()
})

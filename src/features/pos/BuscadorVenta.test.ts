/*
 * Drives the search field of the till from typed or scanned text to its outcome: a line in the
 * ticket, a question, or the offer of a free product. The earlier tests share one till, so each
 * has to take out its lines, close its dialogs and remove its kits before the next begins; the
 * later ones open their own. Results follow typing only after a short pause. Tests that poll first
 * therefore stand for a user who has seen the list, and those that press Enter at once for one who
 * hasn't.
 */
import { beforeAll, expect, it } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { etiqueta } from '#features/catalogue/search/pruebas'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { abrirCaja, responder, ultimoAviso } from './pruebas'

let caja: Awaited<ReturnType<typeof abrirCaja>>['caja']
// The two breads share the beginning of their barcodes and the water has another, so one prefix
// finds a single article and the other finds two. The names come back in capitals, which is how
// the expectations spell them.
beforeAll(async () => {
  const nombres = ['Jamón de pavo', 'Aceite de motor 20W50 1 L', 'Codo de PVC 1/2"', 'Foco 50 W']
  ;({ caja } = await abrirCaja({
    articulos: [
      ...nombres.map(nombre => ({ nombre })),
      { nombre: 'Agua mineral', codigoBarras: '7506195000005' },
      { nombre: 'Pan de caja', codigoBarras: '7501000111222' },
      { nombre: 'Pan dulce', codigoBarras: '7501000111239' },
    ],
  }))
})

// The second column is the name of the line that was sold, `pregunta` for a dialog, or
// `desconocido` for a notice without a line.
it.each([
  ['aceite', 'ACEITE DE MOTOR 20W50 1 L'],
  ['codo 1/2', 'CODO DE PVC 1/2"'],
  ['oya', 'desconocido'],
  ['pan', 'PAN DE CAJA'],
  // The beginning of one barcode; and of two.
  ['7506195', 'AGUA MINERAL'],
  ['7501000', 'pregunta'],
  // A slip, and the money in somebody's hand.
  ['jabon', 'pregunta'],
  ['50', 'pregunta'],
  ['pan de mesa', 'pregunta'],
])('who saw what "%s" finds and presses Enter gets: %s', async (texto, esperado) => {
  const { buscador } = caja
  buscador.escribir(texto)
  // Once `consulta` has caught up with the field, Enter passes on the results as seen by the user,
  // and the first of them may stand for the name.
  await expect.poll(() => buscador.consulta).toBe(texto)
  // Not awaited yet: when a question opens, this ends only after the dialog has been closed.
  const fin = buscador.enviar()
  const abierto = () => navegador.tope?.tipo === 'dialogo'
  // Goes on with whichever comes first, the end of the search or a dialog. A poll that runs out of
  // time is swallowed here, and the expectation below decides.
  await Promise.race([fin, expect.poll(abierto).toBe(true)]).catch(() => {})
  const [linea] = caja.actual.lineas
  const pasa = abierto() ? 'pregunta' : (linea?.nombreArticulo ?? (ultimoAviso() && 'desconocido'))
  expect(pasa).toBe(esperado)
  // Closing the dialog lets the search end, and `fin` is awaited last so that nothing is still
  // under way when the next row uses the same till.
  if (abierto()) navegador.cerrarEntrada(navegador.tope!)
  if (linea) caja.lineas.eliminar(linea)
  await fin
})

it('a kit comes before articles that are only like what was typed, and by its whole name at once', async () => {
  const { buscador, conjuntos } = caja
  await obtenerListaKits().carga
  const componentes = [{ id_producto: buscar('ListaArticulos').todos[0]!.idUuid, cantidad: 1 }]
  const json = JSON.stringify({ id: 'k1', nombre: 'Desayuno de jamón', sku: 'DES', precio: 50, componentes })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  expect(conjuntos.kits).toHaveLength(1)
  // Presses Enter, takes the line out again and returns its name, so that every call starts from
  // an empty ticket.
  const vendido = async () => {
    await buscador.enviar()
    const [linea] = caja.actual.lineas
    if (linea) caja.lineas.eliminar(linea)
    return linea?.nombreArticulo
  }
  // «jam» is also how an article begins, the ham, yet the kit stands alone. There is no note
  // either, since one is given only where an article is among the results.
  buscador.escribir('desayuno jam')
  await expect.poll(() => buscador.resultados.map(({ kit }) => kit?.sku)).toEqual(['DES'])
  expect(buscador.nota).toBeUndefined()
  expect(await vendido()).toBe('DESAYUNO DE JAMÓN')
  // Without the accent and without waiting for the list: no results have been seen, so the kit has
  // to be found by its name alone.
  buscador.escribir('desayuno de jamon')
  expect(await vendido()).toBe('DESAYUNO DE JAMÓN')
  // Bread of its own name stands before all other bread.
  const pan = JSON.stringify({ id: 'k2', nombre: 'Pan', sku: 'PAN', precio: 50, componentes })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k2', json: pan, updatedAt: '' }))
  buscador.escribir('pan')
  // The two undefined entries are the breads, which are articles and have no kit.
  await expect
    .poll(() => buscador.resultados.map(({ kit }) => kit?.sku))
    .toEqual(['PAN', undefined, undefined])
  buscador.limpiar()
  // Enter sells the same, whether the list was there by then or not.
  const agua = JSON.stringify({ id: 'k3', nombre: 'Agua mineral', sku: 'AGU', precio: 50, componentes })
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', { tabla: 'kits', id: 'k3', json: agua, updatedAt: '' }),
  )
  // Kit and article now share a name, so only the missing `idKit` proves that the article was
  // sold. The first round finds it by name; the second waits until both are listed and takes the
  // first.
  for (const dibujada of [false, true]) {
    buscador.escribir('agua mineral')
    if (dibujada) await expect.poll(() => buscador.resultados.length).toBeGreaterThan(1)
    await buscador.enviar()
    const [linea] = caja.actual.lineas
    expect([linea?.nombreArticulo, linea?.idKit]).toEqual(['AGUA MINERAL', undefined])
    caja.lineas.eliminar(linea!)
  }
  // Marks the kits as deleted, or the tests below would find them beside the articles in the
  // shared till.
  for (const id of ['k1', 'k2', 'k3'])
    await guardarEnEquipo(tx =>
      tx.guardar('sync_hecho', { tabla: 'kits', id, json, updatedAt: '', borradoEn: 'x' }),
    )
})

it.each(['agua mineral', 'agu'])(
  '"%s" can mean one alone, which is taken though Enter came before anything was shown',
  async texto => {
    // Enter follows within the typing pause, so nothing has been listed. The whole name matches by
    // itself, and «agu» is enough because only one article has a word that begins so.
    caja.buscador.escribir(texto)
    await caja.buscador.enviar()
    expect(caja.actual.lineas.map(({ nombreArticulo }) => nombreArticulo)).toEqual(['AGUA MINERAL'])
    caja.lineas.eliminar(caja.actual.lineas[0]!)
  },
)

it.each([
  ['cebolla', 'CEBOLLA'],
  ['9999999999999', undefined],
  ['XB-90', undefined],
])('"%s", which nobody has, is offered as a free product: %s', async (texto, concepto) => {
  const { buscador } = caja
  // A notice left by an earlier row could otherwise still supply a name.
  avisos.vaciar()
  buscador.escribir(texto)
  await expect.poll(() => buscador.noHallado?.concepto).toBe(concepto)
  await buscador.enviar()
  // Enter has emptied the field, so the name now comes from the notice, which `dejar` then
  // withdraws.
  expect(buscador.noHallado?.concepto).toBe(concepto)
  buscador.dejar()
  expect(buscador.noHallado).toBeUndefined()
})

it('what only has something like it is offered as a free product, too', async () => {
  const { buscador } = caja
  buscador.escribir('pan de mesa')
  // The breads are listed, but only as something similar; a name that is matched in full, as
  // below, takes the offer away.
  await expect.poll(() => buscador.noHallado?.concepto).toBe('PAN DE MESA')
  buscador.escribir('pan dulce')
  await expect.poll(() => buscador.noHallado).toBeUndefined()
  buscador.dejar()
})

it('what was searched for in vain for one ticket is offered to no other', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Refresco' }] })
  const { buscador } = caja
  // Not awaited, so that the tab changes while the search is still running. The scan belongs to
  // the ticket that was open when it began.
  void buscador.escanear('cebolla')
  caja.nuevaPestana()
  await buscador.enCurso
  expect(avisos.banner?.accion?.mientras?.()).toBe(false)
  expect(buscador.noHallado).toBeUndefined()
  // Both run together, because `crearArticulo` waits for the form that `responder` answers. The
  // new article goes to the second ticket, hence the counts 0 and 1.
  await Promise.all([buscador.crearArticulo(), responder(['formulario-articulo', articulo('Refresco')])])
  expect(caja.pestanas.map(({ lineas }) => lineas.length)).toEqual([0, 1])
  caja.cambiarPestana(0)
  expect(buscador.noHallado?.concepto).toBe('CEBOLLA')
})

it('sells the bag from the scale with its weight as soon as its product is known', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Jamón', usaBascula: true }] })
  await caja.buscador.escanear(etiqueta('200004201250'))
  // Stays pending until the form is answered. Meanwhile the cheese is stored with `plu` 42, so the
  // label can be read again and yields its 1.25 kg.
  const alta = avisos.banner?.accion?.alPresionar()
  const queso = { nombre: 'Queso', plu: 42, usaBascula: true, permiteDecimales: true, precioVenta: 100 }
  await obtenerServicioArticulos().crearArticuloLocal(queso)
  await responder(['formulario-articulo', articulo('Queso')])
  await alta
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'QUESO', cantidad: 1.25 }])
})

it('what the starter catalogue calls by that very name isn’t sold before it has its price, where others have theirs', async () => {
  const { caja } = await abrirCaja({
    articulos: [
      { nombre: 'Leche', precioVenta: 0 },
      { nombre: 'Leche Lala 1 L', precioVenta: 28 },
    ],
  })
  caja.buscador.escribir('leche')
  // «Leche» matches by its whole name but has price 0 while another match has one, so a question
  // opens instead of a sale; answered with nothing, it leaves the ticket empty.
  const fin = caja.buscador.enviar()
  await responder(['dialogo', undefined])
  await fin
  expect(caja.actual.lineas).toEqual([])
  caja.buscador.escribir('leche')
  // This time the list has been seen, and Enter takes its first entry, the one with a price.
  await expect.poll(() => caja.buscador.consulta).toBe('leche')
  await caja.buscador.enviar()
  expect(caja.actual.lineas.map(({ nombreArticulo }) => nombreArticulo)).toEqual(['LECHE LALA 1 L'])
  caja.alCerrar()
})

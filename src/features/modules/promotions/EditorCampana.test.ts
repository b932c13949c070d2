/*
 * Follows campaigns from the editor to the till and through time. The first tests fill in an
 * editor, save it and compare its prices with what the till charges, then switch the campaign off
 * and on again; others check that selling below cost needs an authorisation. The last ones fix the
 * clock or pass a moment of their own, to check when a campaign is planned, running or over. Each
 * opens its own till first, since the lists and articles come from there.
 */
import { reaction } from 'mobx'
import { expect, it, vi } from 'vitest'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { precioSinIva } from '#business/price/precioConIva'
import { inicioDelDia } from '#data/database/tiempo'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { apagarCampana, reactivarCampana } from './cambiarCampana'
import { EditorCampana } from './EditorCampana'
import { estadoCampana, textoVigencia, tresDias, ultimoInstante } from './vigencia'

const permiso = {} as never
/**
 * Prices are given as the customer pays them and turned into prices before tax, so the till's
 * totals come out as 99.99, 30 and 10. The cost of 22 for Leche is what the offers of 5 and 20
 * further down fall below.
 */
const abrir = (rol?: string) =>
  abrirCaja({
    rol,
    modulos: { promociones: true },
    articulos: [
      { nombre: 'Foco', precioVenta: precioSinIva(99.99), precioCompra: 30 },
      { nombre: 'Leche', precioVenta: precioSinIva(30), precioCompra: 22, tasaIva: '0' },
      { nombre: 'Cable', precioVenta: precioSinIva(10), precioCompra: 1 },
    ],
  })

// Leche costs 30, so the initial 20 percent leaves 24.00; told as a percentage again, 1 - 24/30
// gives back 20.
it('an offer costs the same when it is told as a price, and as a percentage again', async () => {
  const { articulo } = await abrir()
  const editor = new EditorCampana(undefined, 'Buen Fin')
  await editor.renglones.agregar(articulo('Leche'))
  const cambiar = (modo: 'precioFijo' | 'porcentaje') => {
    editor.cambiarModo(editor.renglones.todos[0]!, modo)
    return editor.renglones.todos[0]!.valor
  }
  expect([cambiar('precioFijo'), cambiar('porcentaje')]).toEqual(['24.00', '20'])
})

it('what the editor shows is what the till charges, until the campaign is switched off', async () => {
  const { caja, articulo } = await abrir()
  const editor = new EditorCampana(undefined, 'Buen Fin')
  const { f, renglones } = editor
  // A save that is refused leaves its message in the form, which is what the test reads.
  const falla = async () => {
    await f.guardar()
    return f.falla?.mensaje
  }
  expect(await falla()).toBe('Selecciona al menos un producto')
  // Foco is added twice, and the three rows expected next show that a product gets only one.
  for (const nombre of ['Foco', 'Leche', 'Cable', 'Foco']) await renglones.agregar(articulo(nombre))
  expect(renglones.todos).toHaveLength(3)
  const [foco, leche, cable] = renglones.todos
  // The first three give no amount above zero, and 100.5 is more than the whole price; the message
  // starts with the product's name so the row can be found.
  for (const valor of ['', '0', 'mucho', '100.5']) {
    await renglones.cambiar(cable!, { valor })
    expect(renglones.falta).toMatch(/^Cable: /)
  }
  await renglones.cambiar(cable!, { valor: '12.5' })
  await renglones.cambiar(leche!, { modo: 'precioFijo', valor: '25' })
  // Kept aside to be put back, because an end equal to the start is refused.
  const { hasta } = f.datos
  f.cambiar('hasta', f.datos.desde)
  expect(await falla()).toBe('La fecha hasta debe ser posterior a desde')
  f.cambiar('hasta', hasta)
  // The three rows were read before their values changed, so the current ones are looked up again
  // by their key.
  const pagados = [foco!, leche!, cable!].map(
    ({ clave }) => editor.precios(renglones.todos.find(otro => otro.clave === clave)!)!.pagado,
  )
  // 99.99 less 20 percent is 79.992, rounded to 79.99; 25 is the fixed price; 10 less 12.5 percent
  // is 8.75.
  expect(pagados).toEqual([79.99, 25, 8.75])

  const campana = (await f.guardar())!
  // Each product is rung up alone on an emptied document, so every total belongs to one product.
  const enCaja = async () => {
    caja.limpiarDocumento()
    const totales = []
    for (const nombre of ['Foco', 'Leche', 'Cable']) {
      await caja.agregarArticulo(articulo(nombre))
      totales.push(caja.actual.totales.total)
      caja.limpiarDocumento()
    }
    return totales
  }
  expect(await enCaja()).toEqual(pagados)
  const apagada = await apagarCampana(campana, permiso)
  expect(await enCaja()).toEqual([99.99, 30, 10])
  // Switching on again makes a second campaign with rule ids of its own, while the first stays
  // behind as history; the checks below depend on both.
  const otra = (await reactivarCampana(apagada, permiso))!
  expect(await enCaja()).toEqual(pagados)
  expect(
    obtenerCampanas()
      .todos.map(una => estadoCampana(una))
      .sort(),
  ).toEqual(['activa', 'historial'])
  expect(otra.reglas.map(({ id }) => id)).not.toContain(campana.reglas[0]!.id)
  await caja.agregarArticulo(articulo('Foco'))
  // The sale waits for answers in its dialogs, so they have to be given alongside it; awaiting the
  // sale first would never end.
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  expect(venta).toMatchObject({ total: 79.99, items: [{ idPromocion: otra.idUuid }] })
})

it('nobody gives goods away below their cost by an offer alone', async () => {
  const { articulo } = await abrir('ENCARGADO')
  const editor = new EditorCampana(undefined, 'Remate')
  await editor.renglones.agregar(articulo('Leche'))
  await editor.renglones.cambiar(editor.renglones.todos[0]!, { modo: 'precioFijo', valor: '5' })
  // A price of 5 against a cost of 22 calls for an authorisation, and without it nothing may reach
  // the list.
  await Promise.all([editor.f.guardar(), responder(['autorizacion'])])
  expect(obtenerCampanas().todos).toEqual([])
  // Nor by one of last year, when it cost less.
  const lista = obtenerCampanas()
  const reglas = [{ id: 'a', idProducto: articulo('Leche').idUuid, modo: 'precioFijo', valor: 20 }] as const
  // Saved straight through the list, past the editor's checks, so that only the reactivation is
  // tested. The count of 1 afterwards means that no second campaign was made.
  const campana = await lista.guardar(lista.nuevo({ titulo: 'Remate', apagada: true, reglas }))
  await Promise.all([reactivarCampana(campana, permiso), responder(['autorizacion'])])
  expect(obtenerCampanas().todos).toHaveLength(1)
})

// Months count from zero, so 10 is November. The campaign runs from the 1st to the 4th: half a
// second before midnight it is still active, and at midnight it is history.
it.each([
  [new Date(2026, 10, 1), 'activa'],
  [new Date(2026, 10, 4, 23, 59, 59, 500), 'activa'],
  [new Date(2026, 9, 31, 23, 59), 'programada'],
  [new Date(2026, 10, 5), 'historial'],
])('on %s a campaign of four days is "%s"', async (ahora, estado) => {
  await abrir()
  const desde = inicioDelDia(new Date(2026, 10, 1, 9))
  const hasta = ultimoInstante(new Date(2026, 10, 4))
  expect(estadoCampana(obtenerCampanas().nuevo({ desde, hasta }), ahora)).toBe(estado)
})

it('one without days of its own lasts until the evening of the day that it names', async () => {
  await abrir()
  // Only Date is replaced, so real timers go on working, and it has to be fixed before tresDias
  // reads the day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 10) })
  const campana = obtenerCampanas().nuevo(tresDias())
  vi.useRealTimers()
  expect(textoVigencia(campana)).toBe('31/12/2026 → 03/01/2027')
  expect([21, 24].map(hora => estadoCampana(campana, new Date(2027, 0, 3, hora)))).toEqual([
    'activa',
    'historial',
  ])
})

it('on a list that stays open a campaign begins and ends at its moment, also in the middle of a day', async () => {
  await abrir()
  vi.useFakeTimers({
    toFake: ['Date', 'setInterval', 'clearInterval'],
    now: new Date(2026, 9, 31, 20),
  })
  // Begins four hours after the fixed clock and ends at 18:30, so moving on by 23 hours passes
  // both moments.
  const campana = obtenerCampanas().nuevo({
    desde: new Date(2026, 10, 1),
    hasta: new Date(2026, 10, 1, 18, 30),
  })
  const vistos: string[] = []
  // The campaign itself doesn't change here; the passing of time alone has to make the reaction
  // run. It reports only a changed state, hence three entries and no repeats.
  const soltar = reaction(
    () => estadoCampana(campana),
    estado => vistos.push(estado),
    { fireImmediately: true },
  )
  // Nineteen o'clock of its day.
  vi.advanceTimersByTime(23 * 3_600_000)
  // Released while the clock is still the replaced one, so that what was started under it also
  // ends under it.
  soltar()
  vi.useRealTimers()
  expect(vistos).toEqual(['programada', 'activa', 'historial'])
})

/*
 * Drives the template editor without its screen, from the first empty save to the lines that the
 * till makes of the result. Each test opens a till with its own articles, fills the form and its
 * lines, and saves through the form. Where a dialog comes up, the save is started first and the
 * dialog answered while it waits. Line prices are typed with VAT and stored without it, so
 * expected amounts differ by that factor: 100 in the catalogue is 116 here.
 */
import { expect, it } from 'vitest'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { obtenerListaPrecargas } from '../ListaPrecargas'
import { corregirArticulo } from '../lines/opcionesRenglon'
import { ServicioArticulos } from '../ServicioArticulos'
import { EditorPrecarga } from './EditorPrecarga'
import { nuevaListaPrecargas } from './nuevaListaPrecargas'

it('a template leads to its first fault, and costs at the till what it said', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Cámara', sku: 'CAM', precioVenta: 862.068966 },
      { nombre: 'Huevo', sku: 'HUE', precioVenta: 36.206897, tasaIva: '0', permiteDecimales: true },
      { nombre: 'Cable', sku: 'CAB', precioVenta: 10 },
    ],
  })
  const lista = obtenerListaPrecargas()
  await lista.carga
  const editor = new EditorPrecarga(undefined)
  const { f, renglones } = editor
  // The save is started without awaiting it, because a failed check is already in falla when the
  // call returns. Only without a fault does the test wait for the stored template and take its
  // name.
  const faltaEn = async () => {
    const guardada = f.guardar()
    return f.falla?.mensaje ?? (await guardada)?.nombrePrecarga
  }
  expect(await faltaEn()).toBe('Escribe un nombre')
  f.cambiar('nombre', ' Kit 5 MPX ')
  expect(await faltaEn()).toBe('Agrega al menos un artículo')
  renglones.agregar(articulo('Cámara'), 4)
  renglones.agregar(articulo('Huevo'), 1.5)
  renglones.agregar(articulo('Cable'), 2)
  const [camara, huevo, cable] = renglones.todos
  // With VAT the three cost 1000, 42 and 11.60: 4 × 1000 + 1.5 × 42 + 2 × 11.60 = 4086.20. No
  // price was typed, so these come from the catalogue.
  expect(renglones.importe).toBe(4086.2)
  // The comma is read as a thousands separator. Four at 1250 instead of 1000 raise the total by
  // 1000, to the 5086.20 expected further down.
  renglones.cambiar(camara!, { precio: '1,250', enTicket: 'Cámara instalada' })
  renglones.cambiar(cable!, { precio: 'dos' })
  expect(await faltaEn()).toMatch(/^Cable: /)
  renglones.cambiar(cable!, { precio: '' })
  // The first Cable line has no price of its own and this one says 9, so they stay two lines, and
  // the check for repeated articles refuses them.
  renglones.agregar(articulo('Cable'), 1, { precio: '9' })
  expect(await faltaEn()).toMatch(/^Cable está dos veces/)
  renglones.quitar(renglones.todos.at(-1)!)
  // Cable takes the place of Huevo; the ticket further down has its lines in this new order.
  renglones.mover(cable!.clave, huevo!.clave)
  expect(renglones.importe).toBe(5086.2)
  expect(await faltaEn()).toBe('Kit 5 MPX')

  const guardadas = nuevaListaPrecargas()
  for (const [texto, cuantas] of [
    ['instalada', 1],
    ['huevo', 1],
    ['arroz', 0],
  ] as const) {
    // "instalada" occurs just in the name for the ticket and "huevo" in the name of the article,
    // so the search has to look at both.
    guardadas.buscar(texto)
    expect(guardadas.visibles).toHaveLength(cuantas)
  }

  const [precarga] = caja.conjuntos.precargas
  await caja.conjuntos.aplicarPrecarga(precarga!)
  expect(caja.actual.lineas.map(({ nombreArticulo, cantidad }) => [nombreArticulo, cantidad])).toEqual([
    ['CÁMARA INSTALADA', 4],
    ['CABLE', 2],
    ['HUEVO', 1.5],
  ])
  expect(caja.actual.totales.total).toBe(5086.2)

  // What somebody has written on a line stays there, unless the template calls it otherwise.
  caja.lineas.cambiar(caja.actual.lineas[1]!, { nombreArticulo: 'CABLE S/N 77' })
  await caja.conjuntos.aplicarPrecarga(precarga!)
  // Applying the template again adds its 2 to the 2 on the ticket. The template has no name of its
  // own for Cable, so the typed one survives.
  expect(caja.actual.lineas[1]).toMatchObject({ nombreArticulo: 'CABLE S/N 77', cantidad: 4 })

  const otro = new EditorPrecarga(undefined)
  otro.renglones.agregar(articulo('Huevo'), 1, { precio: '40' })
  otro.sumar(lista.todos[0]!)
  expect(otro.f.datos.nombre).toBe('Copia de Kit 5 MPX')
  // Huevo was there already: 1 + 1.5 = 2.5, at the 40 typed here. The other two are appended, the
  // stored price as text with two decimals and the missing one as empty text.
  expect(otro.renglones.todos.map(({ cantidad, precio }) => [cantidad, precio])).toEqual([
    [2.5, '40'],
    [4, '1250.00'],
    [2, ''],
  ])

  // A product that is called otherwise by now, in a list that stayed open.
  await new ServicioArticulos().actualizarArticuloSinConexion(articulo('Huevo'), { nombre: 'Blanquillo' })
  guardadas.buscar('blanquillo')
  expect(guardadas.visibles).toHaveLength(1)
})

it('takes the price that its article was given on the way, and keeps one of its own where only the name was wrong', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Cable', precioVenta: 100 }] })
  const { renglones } = new EditorPrecarga(undefined)
  await renglones.agregar(articulo('Cable'), 1, { precio: '99' })
  const corregir = async (cambios: object) => {
    const cable = renglones.articuloDe(renglones.todos[0]!)!
    // The promise is kept rather than awaited, since the correction waits for its form. The
    // article is changed and the form answered first; awaiting here would leave the test hanging.
    const hecho = corregirArticulo(renglones, renglones.todos[0]!)
    await new ServicioArticulos().actualizarArticuloSinConexion(cable, cambios)
    await responder(['formulario-articulo'])
    await hecho
    return renglones.importe
  }
  // A new name leaves the typed 99 alone. A new catalogue price replaces it: 200 with VAT is 232.
  expect(await corregir({ nombre: 'Cable rojo' })).toBe(99)
  expect(await corregir({ precioVenta: 200 })).toBe(232)
})

it('asks once whether its parts may cost less together, and not for what costs as much as always', async () => {
  const { articulo } = await abrirCaja({
    rol: 'VENDEDOR',
    articulos: [{ nombre: 'Cable', precioVenta: 100 }],
  })
  // Both questions are dialogs of the same kind and are answered in order, first the permission to
  // save, then the lower prices. They have to be answered while the save is running, hence
  // Promise.all.
  const guardar = async ({ f }: EditorPrecarga, ...respuestas: boolean[]) => {
    const dichas = respuestas.map((si): [string, boolean] => ['autorizacion', si])
    const [guardada] = await Promise.all([f.guardar(), responder(...dichas)])
    return guardada
  }
  const nueva = new EditorPrecarga(undefined)
  nueva.f.cambiar('nombre', 'Kit')
  await nueva.renglones.agregar(articulo('Cable'), 2, { precio: '90' })
  // 90 is below the 116 of the catalogue, so there is a second question; refusing it leaves the
  // template unsaved, and the same editor can try again.
  expect(await guardar(nueva, true, false)).toBeUndefined()
  const kit = await guardar(nueva, true, true)

  const otra = new EditorPrecarga(kit)
  otra.f.cambiar('notas', 'Para cocina')
  // One answer is enough, because a change of the notes leaves the lines out of the form's
  // changes.
  const anotado = await guardar(otra, true)
  expect(anotado?.notas).toBe('Para cocina')
  const cara = new EditorPrecarga(anotado)
  // 116 is exactly the catalogue price with VAT, so nobody is asked about it, and it is stored as
  // 100.
  cara.renglones.cambiar(cara.renglones.todos[0]!, { precio: '116' })
  expect((await guardar(cara, true))?.items).toMatchObject([{ precioUnitario: 100 }])
})

it('names the article that is no longer in the catalogue', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Cable', precioVenta: 100 }] })
  const nueva = new EditorPrecarga(undefined)
  nueva.f.cambiar('nombre', 'Kit')
  await nueva.renglones.agregar(articulo('Cable'), 1)
  const kit = await nueva.f.guardar()
  await new ServicioArticulos().ocultarArticulos([articulo('Cable')])
  // No name for the ticket was given, so the template itself stores none, and "Cable" in the
  // message has to come from the record of the hidden article.
  expect(new EditorPrecarga(kit).renglones.falta).toBe('Cable: ya no está en el catálogo, quítalo')
})

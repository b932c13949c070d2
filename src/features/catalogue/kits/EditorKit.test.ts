/*
 * Drives `EditorKit` through its fields, its lines and its save, then checks what became of the
 * kit at the till, in the price math, in the import of products and in the stored row. Every case
 * starts with `abrirCaja`, which sets up the till and its products, and waits for the list of kits
 * to be read before an editor is made. Questions that come up on the way are answered by
 * `responder`, which has to run alongside the call that asks, since that call doesn't end until it
 * has its answer. Where a case needs the state right after a start, it registers a fresh
 * `ListaArticulos` over the one already read.
 */
import { expect, it, vi } from 'vitest'
import type { TasaIva } from '#business/price/precioConIva'
import { precioSinIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import type { SistemaDePrueba } from '#platform/node/SistemaDePrueba'
import { buscar, registrar } from '#registry'
import { leerFilasProductos } from '../import/leerProductos'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerListaFichasKit } from '../ListaFichasKit'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaVariantes } from '../ListaVariantes'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { EditorKit } from './EditorKit'

it('a kit is put together, leads to its first fault, and costs at the till what was typed', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Balata', sku: 'BAL', precioVenta: 100, precioCompra: 60 },
      { nombre: 'Líquido', sku: 'LIQ', precioVenta: 50, precioCompra: 20 },
    ],
  })
  const lista = obtenerListaKits()
  await lista.carga
  const parte = (nombre: string, cantidad: number) => ({
    clave: nuevoUuid(),
    articulo: articulo(nombre).idUuid,
    nombre,
    cantidad,
  })
  await obtenerListaFichasKit().carga
  // The variant gives "Balata" a second code, its barcode, so that the SKU check further down can
  // be tried against a code that isn't a product's own SKU.
  const tallas = obtenerListaVariantes()
  await tallas.guardar(
    tallas.nuevo({ idProducto: articulo('Balata').idUuid, talla: 'M', codigoBarras: '7503000000017' }),
  )
  const editor = new EditorKit(undefined)
  // A code too short for the SAT is there from the beginning but is reported last, which proves
  // that the faults come in the order in which `revisar` looks for them.
  editor.f.cambiar('claveProdServ', '2517')
  // Tries to save and gives the field that stopped it, or the name of the kit once nothing does.
  const faltaEn = async () => {
    const guardado = await editor.f.guardar()
    return editor.f.falla?.campo ?? guardado?.nombreKit
  }
  // Each pair holds the field that must be at fault and what is then typed to get past it. Four
  // attempts at `sku` follow a refusal: a product's SKU in lower case, a variant's barcode, a text
  // with a bar in it, and at last a free one.
  const pasos = [
    ['nombre', () => editor.f.cambiar('nombre', 'Frenos')],
    ['sku', () => editor.f.cambiar('sku', 'liq')],
    ['sku', () => editor.f.cambiar('sku', '7503000000017')],
    ['sku', () => editor.f.cambiar('sku', 'Líquido|LIQ')],
    ['sku', () => editor.f.cambiar('sku', 'kit-1')],
    ['precio', () => editor.f.cambiar('precio', '250')],
    ['descripcion', () => editor.f.cambiar('descripcion', 'Frenos delanteros')],
    ['lineas', () => editor.f.cambiar('lineas', [parte('Balata', 2), parte('Líquido', 1)])],
    ['claveProdServ', () => editor.f.cambiar('claveProdServ', '25171700')],
  ] as const
  // Saving comes before typing, so each round proves that the previous entry cured its own fault
  // and no other was skipped. The hint for "liq" appears before any new save, which means that
  // typing has cleared the old fault on `sku`.
  for (const [campo, escribir] of pasos) {
    expect(await faltaEn()).toBe(campo)
    escribir()
    if (editor.f.datos.sku === 'liq') expect(editor.avisoSku).toContain('Líquido')
  }
  expect(editor.avisoSku).toBeUndefined()
  // Two at 60 and one at 20 cost 140. Of the 250 paid, 250 / 1.16 = 215.52 stay without VAT, and
  // 215.52 − 140 = 75.52.
  expect([editor.costo, editor.ganancia]).toEqual([140, 75.52])
  // The template names its products in the opposite order to the kit's lines, so the result below
  // shows that lines are matched by product and not by position. The number 0 belongs to no
  // product and stands for one that is gone.
  const deMas = ['Líquido', 'Balata'].map(nombre => articulo(nombre).idArticulo)
  const items = [...deMas, 0].map(idArticulo => ({
    idArticulo,
    cantidad: 1.5,
    precioUnitario: 0,
    nombreLinea: '',
  }))
  const otro = new EditorKit(undefined)
  const servicio = { idPrecarga: 1, nombrePrecarga: 'Servicio', notas: '', oculto: false }
  // Nothing of it came: it gives no name either.
  otro.sumar({ ...servicio, items: items.slice(-1) })
  expect(otro.f.datos).toMatchObject({ nombre: '', lineas: [] })
  // With 2 already there, the 1.5 of the template make 3.5 on the same line, while "Líquido" gets
  // a line of its own. The notice counts these as one with more and one new, and the third item as
  // gone.
  otro.f.cambiar('lineas', [parte('Balata', 2)])
  otro.sumar({ ...servicio, items })
  expect(otro.f.datos.nombre).toBe('Servicio')
  expect(otro.f.datos.lineas).toMatchObject([
    { nombre: 'Balata', cantidad: 3.5 },
    { nombre: 'Líquido', cantidad: 1.5 },
  ])
  expect(ultimoAviso()).toBe('Servicio: 1 artículo nuevo · 1 con más cantidad · 1 ya no está en el catálogo')
  expect(await faltaEn()).toBe('Frenos')

  // `totalItems` counts lines, not pieces: 2 here, though the kit holds three pieces. The SKU
  // typed as "kit-1" is stored in capitals.
  const [kit] = lista.todos
  expect(kit).toMatchObject({ sku: 'KIT-1', totalItems: 2 })
  // The price is stored without VAT, so this checks that the way there and back still ends at the
  // 250 that were typed.
  expect(caja.conjuntos.pagaPor(kit!)).toBe(250)
  // The import has to respect the codes of kits too, or a product read from a file could take the
  // SKU that the till uses for "Frenos".
  const deArchivo = await leerFilasProductos([
    ['Nombre', 'SKU'],
    ['Pastilla', 'kit-1'],
  ])
  expect(deArchivo).toMatchObject({
    filas: [],
    errores: [{ mensaje: 'KIT-1 es el código del kit «Frenos»' }],
  })
  await caja.conjuntos.aplicarKit(kit!)
  expect(caja.actual.lineas[0]).toMatchObject({ claveProdServ: '25171700', claveUnidad: 'H87' })
  // Both editors begin from the same state and are saved one after the other. The second knows
  // nothing of the first one's note, so it would wipe it out if it wrote the whole record instead
  // of what was changed in it.
  const deOtra = new EditorKit(kit)
  deOtra.f.cambiar('notas', 'Sin líquido en invierno')
  const edicion = new EditorKit(kit)
  edicion.f.cambiar('skuProveedor', 'FR-9')
  await deOtra.f.guardar()
  await edicion.f.guardar()
  expect(new EditorKit(kit).f.datos).toMatchObject({
    notas: 'Sin líquido en invierno',
    skuProveedor: 'FR-9',
    claveProdServ: '25171700',
  })
  // A copy takes over price and parts but no SKU, as two kits can't share one. Its 3 pieces are 2
  // of "Balata" and 1 of "Líquido".
  const copia = new EditorKit(undefined, kit)
  expect(copia.f.datos).toMatchObject({ nombre: 'Copia de Frenos', sku: '', precio: '250.00' })
  expect(copia.renglones.piezas).toBe(3)
})

// The two parts cost 1 each, so the profit is the net price less 2. With rates of 0 and 16, the
// 116 paid leave 100 net and 98 of profit; with 0 on both, all 7 count as net and 5 remain.
it.each<[TasaIva, TasaIva, precio: string, ganancia: number]>([
  ['0', '0', '7', 5],
  ['0', '16', '116', 98],
  ['8', '0', '108', 98],
  ['exento', '0', '99.99', 97.99],
  ['16', '16', '6.99', 4.03],
])('of parts at %s and %s %% it costs the customer %s to the cent', async (una, otra, precio, ganancia) => {
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Frijol', precioCompra: 1, tasaIva: una },
      { nombre: 'Jabón', precioCompra: 1, tasaIva: otra },
    ],
  })
  const lista = obtenerListaKits()
  await lista.carga
  const editor = new EditorKit(undefined)
  editor.f.cambiar('nombre', 'Despensa')
  editor.f.cambiar('sku', 'DES')
  editor.f.cambiar('precio', precio)
  editor.f.cambiar('descripcion', 'Despensa chica')
  for (const nombre of ['Frijol', 'Jabón']) await editor.renglones.agregar(articulo(nombre))
  expect(editor.ganancia).toBe(ganancia)
  const kit = await editor.f.guardar()
  // Selling it twice brings rounding to light. A net price cut to 6.03 would make 2 × 6.03 × 1.16
  // = 13.99, while two kits at 6.99 have to come to 13.98.
  await caja.conjuntos.aplicarKit(kit!)
  await caja.conjuntos.aplicarKit(kit!)
  expect(caja.actual.totales.total).toBe(Math.round(Number(precio) * 200) / 100)
})

it('a kit may have its own VAT, costs of its parts and a line for the quote’s foot', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Jabón', precioCompra: 10, tasaIva: '16' }],
  })
  const lista = obtenerListaKits()
  await Promise.all([lista.carga, obtenerListaFichasKit().carga])
  const editor = new EditorKit(undefined)
  const datos = { nombre: 'Baño', sku: 'BAN', precio: '100', descripcion: 'Para el baño' }
  // `Object.entries` gives its keys as plain strings, hence the cast back to the names of fields.
  for (const [campo, valor] of Object.entries(datos)) editor.f.cambiar(campo as keyof typeof datos, valor)
  // Adding the same product again raises the amount on its line. Two at 10 cost 20, and 100 / 1.16
  // − 20 = 66.21.
  await editor.renglones.agregar(articulo('Jabón'))
  await editor.renglones.agregar(articulo('Jabón'))
  expect([editor.costo, editor.ganancia]).toEqual([20, 66.21])
  editor.f.cambiar('tasaIva', '0')
  editor.f.cambiar('lineaFactura', 'SIN FACTURA')
  editor.f.cambiar('notasPartes', 'Con un estropajo')
  // The new cost holds for the one line with its two pieces: 2 × 7.50 = 15. At a rate of 0 nothing
  // is taken off the price, so 100 − 15 = 85 is left.
  await editor.renglones.cambiar(editor.renglones.todos[0]!, { precio: '7.50' })
  expect([editor.costo, editor.ganancia]).toEqual([15, 85])
  const kit = await editor.f.guardar()
  // With the kit's own rate of 0, subtotal and total are the same, although its part is taxed at
  // 16. The second round proves that it holds for an amount of 2 as well.
  for (const vez of [1, 2]) {
    await caja.conjuntos.aplicarKit(kit!)
    expect(caja.actual.totales).toMatchObject({ subtotal: 100 * vez, total: 100 * vez })
  }
  expect(caja.actual.pie.factura).toBe('SIN FACTURA')
  // Who asks for a part of it is told of the whole.
  expect(caja.conjuntos.buscarKits('estropajo').kits).toMatchObject([{ sku: 'BAN' }])
  // The cost typed for the part comes back from the kit's stored data. Without it the catalogue's
  // 10 would count and the sum would be 20.
  expect(new EditorKit(kit).costo).toBe(15)
  // Right after a start the catalogue isn't there yet.
  const sinCatalogo = vi.spyOn(buscar('ListaArticulos'), 'porNumero').mockReturnValue(undefined)
  // The lines are built while the editor is constructed, so the catalogue may be restored right
  // after. Name and cost then have to come from what was saved with the kit; the cost went through
  // a number, which is why "7.50" returns as "7.5".
  const { f } = new EditorKit(kit)
  sinCatalogo.mockRestore()
  expect(f.datos.lineas).toMatchObject([{ nombre: 'Jabón', precio: '7.5' }])
})

it('a part that costs nothing is told from one whose cost nobody has written yet', async () => {
  const { articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Balata', precioCompra: 60 },
      { nombre: 'Líquido', precioCompra: 0 },
      { nombre: 'Mano de obra', precioCompra: 0, esServicio: true },
    ],
  })
  await Promise.all([obtenerListaKits().carga, obtenerListaFichasKit().carga])
  const editor = new EditorKit(undefined)
  for (const nombre of ['Balata', 'Líquido', 'Mano de obra']) await editor.renglones.agregar(articulo(nombre))
  // Only "Líquido" counts: "Balata" has a cost, and work isn't bought, so a 0 is no gap there.
  expect(editor.partesSinCosto).toBe(1)
  // A 0 that somebody typed is an answer, unlike an empty field, so the line is no longer counted.
  await editor.renglones.cambiar(editor.renglones.todos[1]!, { precio: '0' })
  expect(editor.partesSinCosto).toBe(0)
})

it('a kit with a part that was deleted is sold only by whoever knows, and its ticket promises no more than there is', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Taladro' }, { nombre: 'Broca' }] })
  await Promise.all([obtenerListaKits().carga, obtenerListaFichasKit().carga])
  const editor = new EditorKit(undefined)
  const datos = { nombre: 'Taller', sku: 'TAL', precio: '100', descripcion: 'Taladro con broca' }
  for (const [campo, valor] of Object.entries(datos)) editor.f.cambiar(campo as keyof typeof datos, valor)
  for (const nombre of ['Taladro', 'Broca']) await editor.renglones.agregar(articulo(nombre))
  const kit = await editor.f.guardar()
  await obtenerServicioArticulos().ocultarArticulos([articulo('Taladro')])
  // The first round refuses the question and must leave nothing in the sale; the second accepts.
  // `toMatchObject` also compares the length of an array, so exactly one line may result, with the
  // remaining part as its only component.
  for (const vende of [false, true]) {
    // Not awaited here, because it stays open until the dialog has been answered.
    const aplicado = caja.conjuntos.aplicarKit(kit!)
    await responder([MODAL_COMPLETO, vende])
    await aplicado
  }
  expect(caja.actual.lineas).toMatchObject([
    { nombreArticulo: 'TALLER', componentesKit: [{ nombre: 'Broca' }] },
  ])
})

it('a kit that another till changed meanwhile keeps that change, and what only others read in it', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Frijol' }, { nombre: 'Jabón' }] })
  const lista = obtenerListaKits()
  await lista.carga
  const id = nuevoUuid()
  // Writes the kit's row straight into the table of synced data, as if it had come from elsewhere.
  // `campos` goes last and so wins over the basic values.
  const fila = (campos: object) =>
    guardarEnEquipo(tx => {
      // `nota` on the component and `foto` on the kit are fields that the editor doesn't show.
      // They are here to prove that saving carries them along.
      const componentes = [{ id_producto: articulo('Frijol').idUuid, cantidad: 2, nota: 'A granel' }]
      const deNube = {
        id,
        nombre: 'Despensa',
        sku: 'DES',
        precio: 100,
        descripcion: 'Despensa chica',
        foto: 'a.jpg',
      }
      const json = JSON.stringify({ ...deNube, componentes, ...campos })
      tx.guardar('sync_hecho', { tabla: 'kits', id, json, updatedAt: '' })
    })
  await fila({})
  // The order matters: the editor begins with the old description, and only then does the row
  // change beneath it. A save that wrote back all it had read would bring "Despensa chica" back.
  const editor = new EditorKit(lista.porUuid(id))
  await fila({ descripcion: 'Despensa de la semana' })
  editor.f.cambiar('precio', '130')
  await editor.renglones.agregar(articulo('Jabón'))
  // The parts changed and the description wasn't touched in the editor, so saving asks whether to
  // renew it. The answer is no, which leaves the field out of what this editor changes.
  await Promise.all([editor.f.guardar(), responder(['dialogo', false])])
  const [guardada] = await exigirBase().consultar<{ json: string }>(
    "SELECT json FROM sync_hecho WHERE tabla = 'kits'",
  )
  // Price and the added part come from this editor, the description from the other change, and
  // photo and note from the row itself.
  expect(JSON.parse(guardada!.json)).toMatchObject({
    precio: precioSinIva(130),
    descripcion: 'Despensa de la semana',
    foto: 'a.jpg',
    componentes: [{ cantidad: 2, nota: 'A granel' }, { cantidad: 1 }],
  })
})

it('tells the customer what is in it now, and its editors what a deleted part was called', async () => {
  const { articulo } = await abrirCaja({
    articulos: ['Cámara', 'Cable', 'Fuente'].map(nombre => ({
      nombre,
      precioVenta: 100,
      permiteDecimales: true,
    })),
  })
  const lista = obtenerListaKits()
  await lista.carga
  const editor = new EditorKit(undefined)
  editor.f.cambiar('nombre', 'Kit básico')
  editor.f.cambiar('sku', 'KB')
  editor.f.cambiar('precio', '250')
  await editor.renglones.agregar(articulo('Cámara'), 2)
  // The description is still empty, so the suggestion is written without a question. From here on
  // the text matches what would be suggested, and the next part is added to it by itself.
  await editor.sugerirDescripcion()
  await editor.renglones.agregar(articulo('Cable'), 1.5)
  const texto = 'Kit básico. Incluye: 2× Cámara, 1.5× Cable.'
  expect(editor.f.datos.descripcion).toBe(texto)
  const kit = (await editor.f.guardar())!
  // From now on the name "Cable" has to come from what was saved with the kit, as the product
  // itself is hidden.
  await obtenerServicioArticulos().ocultarArticulos([articulo('Cable')])

  const otra = new EditorKit(lista.porUuid(kit.idUuid))
  const cable = otra.renglones.todos[1]!
  expect(otra.renglones.nombreDe(cable)).toBe('Cable')
  // A text of one's own is changed only for whoever wants that.
  otra.f.cambiar('descripcion', 'Todo para tu negocio')
  // The description was typed in this same editor, so taking out a part raises no question and the
  // save needs no `responder`.
  otra.renglones.quitar(cable)
  await otra.f.guardar()
  const tercera = new EditorKit(lista.porUuid(kit.idUuid))
  // Now the parts change under a text that was stored earlier, which does raise the question. The
  // answer yes replaces the text typed by hand with the suggested one.
  await tercera.renglones.agregar(articulo('Fuente'))
  await Promise.all([tercera.f.guardar(), responder(['dialogo', true])])
  expect(lista.porUuid(kit.idUuid)?.descripcionCotizacion).toBe('Kit básico. Incluye: 2× Cámara, 1× Fuente.')

  // A copy says so, too, under the name that it gets.
  const copia = new EditorKit(undefined, lista.porUuid(kit.idUuid))
  // The copy's text has already been fitted to its new name, yet that mustn't count as something
  // the user changed.
  expect(copia.f.tocado).toBe(false)
  copia.f.cambiar('nombre', 'Kit doble')
  // The copy already has one "Fuente", so this makes two on the same line, and the text follows
  // both the new name and the new amount.
  await copia.renglones.agregar(articulo('Fuente'))
  expect(copia.f.datos.descripcion).toBe('Kit doble. Incluye: 2× Cámara, 2× Fuente.')
})

it('the supplier is asked for all parts of so many kits, also for one that left the catalogue, and right after a start by his own codes', async () => {
  const { articulo, plataforma } = await abrirCaja({
    articulos: [{ nombre: 'Balata', sku: 'BAL', skuProveedor: 'P-1' }],
  })
  await Promise.all([obtenerListaKits().carga, obtenerListaFichasKit().carga])
  const editor = new EditorKit(undefined)
  const parte = (nombre: string, articulo: string, cantidad: number) => ({
    clave: nuevoUuid(),
    nombre,
    articulo,
    cantidad,
  })
  // The second part has an id that no product carries, so only the name on its line can tell the
  // supplier what is meant.
  editor.f.cambiar('lineas', [
    parte('Balata', articulo('Balata').idUuid, 2),
    parte('Líquido', nuevoUuid(), 1),
  ])
  // Replaces the catalogue with one that hasn't been read. The supplier's code "P-1" can then
  // appear in the file only if the products are looked up after the catalogue has been loaded.
  registrar('ListaArticulos', new ListaArticulos())
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  await Promise.all([editor.pedirPartes(), responder(['dialogo', 3])])
  const [archivo] = (plataforma.sistema as SistemaDePrueba).guardados
  // Three kits need 3 × 2 = 6 of "Balata" and 3 × 1 of "Líquido". The code of the supplier is used
  // where there is one, else the name.
  expect(new TextDecoder().decode(archivo?.bytes)).toBe('3 X LÍQUIDO\n6 X P-1')
})

it('right after a start a kit waits for the catalogue: another product may have its SKU, and nobody knows what its parts cost', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Taladro', sku: 'TAL', precioCompra: 1000 }] })
  await Promise.all([obtenerListaKits().carga, obtenerListaFichasKit().carga])
  const editor = new EditorKit(undefined)
  await editor.renglones.agregar(articulo('Taladro'))
  editor.f.cambiar('nombre', 'Para el hogar')
  editor.f.cambiar('sku', 'TAL')
  editor.f.cambiar('precio', '2000')
  editor.f.cambiar('descripcion', 'Taladro con brocas')
  // Comes after all fields are filled, so that the form itself is complete and only the catalogue
  // is missing when it is saved.
  registrar('ListaArticulos', new ListaArticulos())
  // A part whose product can't be found and for which no cost was typed counts as 0.
  expect(editor.costo).toBe(0)
  // Saving waits for the catalogue and checks again. Only then does "TAL" turn out to belong to
  // "Taladro", and the part's cost of 1000 is known as well.
  expect(await editor.f.guardar()).toBeUndefined()
  expect([editor.f.falla?.campo, editor.costo]).toEqual(['sku', 1000])
})

it('below its cost a kit is sold only with consent, which nobody needs to correct its text', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Taladro', precioCompra: 1000 }] })
  await Promise.all([obtenerListaKits().carga, obtenerListaFichasKit().carga])
  const editor = new EditorKit(undefined)
  const datos = { nombre: 'Taller', sku: 'TAL', precio: '100', descripcion: 'Taladro con broca' }
  for (const [campo, valor] of Object.entries(datos)) editor.f.cambiar(campo as keyof typeof datos, valor)
  await editor.renglones.agregar(articulo('Taladro'))
  const kit = (await editor.f.guardar())!

  // The kit is already stored at a loss: 100 / 1.16 = 86.21 against parts for 1000. The narrower
  // profile is set only afterwards, so it governs the two edits that follow and not the first
  // save.
  const permisos = ['acc.articulos.mutar', 'acc.inventario.cambio_costo']
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos }))
  const otra = new EditorKit(kit)
  // A note touches neither price, parts nor VAT, so the loss isn't asked about again and no dialog
  // has to be answered.
  otra.f.cambiar('notas', 'Sin estuche')
  expect(await otra.f.guardar()).toMatchObject({ nombreKit: 'Taller' })
  const masBarato = new EditorKit(kit)
  // A new price is a new decision, even on a kit that was sold at a loss before. Refusing the
  // consent makes the save return undefined.
  masBarato.f.cambiar('precio', '90')
  const [guardado] = await Promise.all([masBarato.f.guardar(), responder(['autorizacion', false])])
  expect(guardado).toBeUndefined()
})

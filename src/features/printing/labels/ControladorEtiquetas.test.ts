/*
 * Runs the label page's controller against a shop and a platform made for tests, from counting
 * labels to what reaches the printer. Most tests count labels for products, print them, and then
 * look at the bytes on the serial port, the print queue, the banner or the counts still waiting.
 * Those counts outlive a controller, so several tests open a second one to see what was kept.
 * Printing goes on in the queue after `imprimirTabla` has ended, which is why job states are
 * waited for.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { precioSinIva } from '#business/price/precioConIva'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { colaImpresion } from '../ColaImpresion'
import { cambiarConfigEtiquetas } from './ConfigEtiquetas'
import { ControladorEtiquetas } from './ControladorEtiquetas'
import { leerCuentas } from './cuentas'
import { contarEtiquetas, ETIQUETA_PRUEBA, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { etiquetaDeArticulo, etiquetasDeArticulo } from './etiquetaDeArticulo'
import { partirEnDocumentos } from './partirEnDocumentos'
import { imprimirEtiquetas } from './puertas'

let tienda: Awaited<ReturnType<typeof abrirCaja>>
const serie = () => (plataforma() as PlataformaDePrueba).serie
/**
 * The prices and copy counts in the order they were sent, which is enough to tell which label was
 * printed how often. It is null, not an empty list, when nothing matches.
 */
const impreso = () => serie().escrito.match(/"\$[\d.]+"|PRINT \d+/g)

// Each test starts with a new shop and a label printer on COM7. The products differ on purpose:
// one has a barcode, one another tax rate, one no price, and one is a service.
beforeEach(async () => {
  tienda = await abrirCaja({
    articulos: [
      { nombre: 'Refresco', codigoBarras: '7501000111222', sku: 'R-1', precioVenta: precioSinIva(116) },
      { nombre: 'Huevo', sku: 'H-1', precioVenta: precioSinIva(42), tasaIva: '0' },
      { nombre: 'Clavo', sku: 'C-1', precioVenta: 0 },
      { nombre: 'Flete', sku: 'F-1', esServicio: true },
    ],
  })
  serie().conectados = [{ id: 'COM7', nombre: 'RT-420BE' }]
  await cambiarConfigEtiquetas({ tipo: 'BLUETOOTH', direccionBluetooth: 'COM7', incluirPrecio: true })
})

// The barcode, the SKU and the text with both lead to the same product.
it('counts a label for each scan, and prints what is in sight at the price that customers pay', async () => {
  const { articulo } = tienda
  const de = new ControladorEtiquetas()
  for (const codigo of ['7501000111222', 'R-1', 'Refresco|R-1']) await de.escanear(codigo)
  expect(de.cantidadDe(articulo('Refresco'))).toBe(3)
  await de.enviar('H-1')
  await de.enviar('clav')
  de.fijarCantidad(articulo('Clavo'), 900)
  // 3 + 1 + 500: the 900 asked for is cut to 500. The service has no row, so three of the four
  // products are listed.
  expect([de.total, de.lista.todos.length]).toEqual([504, 3])
  // "Clavo" has no "e", so its 500 labels stay out of the job and only 1 + 3 are printed.
  de.lista.buscar('e')
  await de.imprimirTabla()
  await vi.waitFor(() => expect(colaImpresion().trabajos[0]?.estado).toBe('terminado'))
  expect(impreso()).toEqual(['"$42.00"', 'PRINT 1', '"$116.00"', 'PRINT 3'])
  expect(serie().abiertos.size).toBe(0)
  expect(avisos.banner?.mensaje).toBe('Impresas 4 etiquetas')
})

// 2.4 and 1 make 4 labels, so a fraction is rounded up. The 5 copies for an unknown product count
// in the total of 9, but as one entry outside the catalogue.
it('opens with the labels of another page, and counts apart those that have no row', async () => {
  const { articulo } = tienda
  const [refresco, huevo] = [articulo('Refresco'), articulo('Huevo')]
  const de = new ControladorEtiquetas({
    etiquetas: [
      etiquetaDeArticulo(refresco, 2.4),
      etiquetaDeArticulo(refresco, 1),
      { ...ETIQUETA_PRUEBA, articulo: 'ya-no-esta', copias: 5 },
    ],
  })
  expect([de.cantidadDe(refresco), de.total, de.fueraDeCatalogo.length]).toEqual([4, 9, 1])
  // Labels brought along narrow the list to their own rows; `limpiar` brings the others back into
  // sight.
  expect(de.lista.visibles).toEqual([refresco])
  de.quitarFuera()
  expect(de.total).toBe(4)
  de.limpiar()
  expect([de.total, de.lista.visibles.includes(huevo)]).toEqual([0, true])
  de.fijarCantidad(huevo, 2)
  // The banner's action undoes `limpiar`. It restores the 4 of before without losing the 2 that
  // were set since.
  avisos.banner!.accion!.alPresionar()
  expect([de.cantidadDe(refresco), de.cantidadDe(huevo)]).toEqual([4, 2])
})

// The same 40 labels go through four controllers: closed unprinted, passed over by one that brings
// its own labels, failed with the printer off, and printed at last.
it('keeps what was counted until it is printed', async () => {
  const refresco = tienda.articulo('Refresco')
  const de = new ControladorEtiquetas()
  de.fijarCantidad(refresco, 40)
  de.alCerrar()
  const delIngreso = new ControladorEtiquetas({ etiquetas: [etiquetaDeArticulo(refresco, 2)] })
  // Labels brought along neither mix with the 40 that were kept nor, on closing, replace them.
  expect(delIngreso.total).toBe(2)
  delIngreso.alCerrar()
  const apagada = new ControladorEtiquetas()
  const { conectados } = serie()
  serie().conectados = []
  await apagada.imprimirTabla()
  apagada.alCerrar()
  // The failure has to be seen before the port is back, or the job could still find its printer.
  await vi.waitFor(() => expect(colaImpresion().ultimasEtiquetas?.estado).toBe('error'))
  serie().conectados = conectados
  const otraVez = new ControladorEtiquetas()
  expect(otraVez.cantidadDe(refresco)).toBe(40)
  // What is deleted before that gets none, and leaves nothing to be printed.
  otraVez.fijarCantidad(tienda.articulo('Clavo'), 5)
  await obtenerServicioArticulos().ocultarArticulos([tienda.articulo('Clavo')])
  await otraVez.imprimirTabla()
  // The count stays on the open page after printing, without the 5 of the hidden product. Only the
  // next controller starts from zero.
  expect(otraVez.total).toBe(40)
  otraVez.alCerrar()
  expect(new ControladorEtiquetas().total).toBe(0)
})

// Counts leave the store when their job is queued, come back if it fails or is cancelled, and
// leave again when a retry succeeds. `leerCuentas().size` is the number of products, not of
// labels.
it('has still to print what was cancelled in time, and not what came out after all', async () => {
  const cola = colaImpresion()
  const de = new ControladorEtiquetas()
  de.fijarCantidad(tienda.articulo('Refresco'), 3)
  const { conectados } = serie()
  serie().conectados = []
  await de.imprimirTabla()
  const trabajo = cola.ultimasEtiquetas!
  await vi.waitFor(() => expect(trabajo.estado).toBe('error'))
  await vi.waitFor(() => expect(leerCuentas().size).toBe(1))
  serie().conectados = conectados
  await cola.reintentar(trabajo)
  await vi.waitFor(() => expect(leerCuentas().size).toBe(0))

  de.fijarCantidad(tienda.articulo('Huevo'), 2)
  const { equipo } = trabajo.datos.enlace
  // A job whose `conectar` never ends holds the device. It must carry the same `equipo`, since
  // only jobs for one device wait for each other; that keeps the label job in the queue long
  // enough to be cancelled.
  const enlace = { equipo, conectar: () => new Promise<void>(() => {}), escribir: vi.fn(), cerrar: vi.fn() }
  cola.encolar({ titulo: 'otro', destino: '', bloques: [], enlace })
  await de.imprimirTabla()
  expect(leerCuentas().size).toBe(0)
  cola.cancelar(cola.ultimasEtiquetas!)
  // Two products: the 3 of Refresco were still counted on the page after the retry, so they went
  // into this job along with the 2 of Huevo.
  await vi.waitFor(() => expect(leerCuentas().size).toBe(2))
})

it('has still to print what its user turned back from', async () => {
  await cambiarConfigEtiquetas({ tipo: 'SISTEMA' })
  const { sistema } = plataforma() as PlataformaDePrueba
  sistema.resultadoImpresion = { impreso: false, faltaToque: true }
  const de = new ControladorEtiquetas()
  de.fijarCantidad(tienda.articulo('Refresco'), 3)
  // Both run at once, so that the refusal can arrive while `imprimirTabla` is still pending.
  await Promise.all([de.imprimirTabla(), responder([MODAL_COMPLETO, false])])
  expect(leerCuentas().size).toBe(1)
})

/** Draws nothing, and says how many labels it was to draw. */
class HiloFalso {
  /**
   * Static, because the code under test makes the workers itself and the test never holds one.
   */
  static pedidas: number[] = []
  onmessage: (mensaje: { data: unknown }) => void = () => {}
  postMessage({ etiquetas }: { etiquetas: EtiquetaParaImprimir[] }) {
    HiloFalso.pedidas.push(contarEtiquetas(etiquetas))
    // The answer comes within `postMessage`, unlike a real worker's, so `onmessage` has to be set
    // before the call or the answer is lost.
    this.onmessage({ data: { bytes: new Uint8Array(1) } })
  }
  terminate() {}
}

// 5 * 450 is 2250 labels. The first document takes four entries and 200 of the fifth, which makes
// 2000; the other 250 go into the second, and each part gets its number in the title.
it('prints all that a receipt brought, though one document holds less', async () => {
  vi.stubGlobal('Worker', HiloFalso)
  await cambiarConfigEtiquetas({ tipo: 'SISTEMA' })
  await buscar('PreferenciasApp').cambiar({ impresoraSistemaEtiquetaNombre: 'Mostrador' })
  const recibidas = Array.from({ length: 5 }, () => ({ ...ETIQUETA_PRUEBA, copias: 450 }))
  await Promise.all([
    imprimirEtiquetas(recibidas, 'etiquetas del ingreso'),
    responder([MODAL_COMPLETO, true]),
  ])
  expect(HiloFalso.pedidas).toEqual([2000, 250])
  expect((plataforma() as PlataformaDePrueba).sistema.impresos.map(({ titulo }) => titulo)).toEqual([
    'etiquetas del ingreso, parte 1',
    'etiquetas del ingreso, parte 2',
  ])
})

// An empty address means that no port is chosen. That is told before a job exists, so the queue
// stays empty rather than holding a failed one.
it('leads to the printer where there is none, and prints nothing', async () => {
  await cambiarConfigEtiquetas({ direccionBluetooth: '' })
  const de = new ControladorEtiquetas()
  de.sumar(tienda.articulo('Refresco'), 1)
  await de.imprimirTabla()
  expect(avisos.banner?.mensaje).toContain('Configura la impresora de etiquetas')
  expect(colaImpresion().trabajos).toEqual([])
})

// With room for 700, the first part is 0:500 and 1:200, and the 300 left of the second entry open
// the next part, before 2:400. Copies are split, but never reordered.
it('parts more than a document holds, in their order', () => {
  const muchas = Array.from({ length: 9 }, (_, i) => ({ ...ETIQUETA_PRUEBA, sku: String(i), copias: 500 }))
  const cuentas = (maximo: number) =>
    partirEnDocumentos(muchas, maximo).map(parte => parte.map(({ sku, copias }) => `${sku}:${copias}`).join())
  expect(cuentas(2000)).toEqual(['0:500,1:500,2:500,3:500', '4:500,5:500,6:500,7:500', '8:500'])
  expect(cuentas(700)[1]).toBe('1:300,2:400')
})

// Clavo changes only its purchase price and gets no label. Huevo has a new price too, but keeps
// its 4 instead of being set to 1.
it('marks one label for each product that has got another price, and leaves what was counted', async () => {
  const { articulo } = tienda
  const cambiar = (nombre: string, cambios: object) =>
    obtenerServicioArticulos().actualizarArticuloSinConexion(articulo(nombre), cambios)
  await cambiar('Refresco', { precioVenta: precioSinIva(120) })
  await cambiar('Huevo', { precioVenta: precioSinIva(45) })
  await cambiar('Clavo', { precioCompra: 3 })
  const de = new ControladorEtiquetas()
  de.limpiar()
  de.fijarCantidad(articulo('Huevo'), 4)
  await Promise.all([de.marcarPreciosNuevos(), responder(['dialogo', 0])])
  expect(['Refresco', 'Huevo', 'Clavo'].map(nombre => de.cantidadDe(articulo(nombre)))).toEqual([1, 4, 0])
})

// CH has neither code nor price of its own and is printed at the product's 99; XG has both.
it('has a row for each size: it is counted, scanned and printed by its own name, code and price', async () => {
  tienda = await abrirCaja({
    modulos: { variantes: true },
    articulos: [{ nombre: 'Playera', sku: 'P', codigoBarras: '7500', precioVenta: precioSinIva(99) }],
  })
  serie().conectados = [{ id: 'COM7', nombre: 'RT-420BE' }]
  await cambiarConfigEtiquetas({ tipo: 'BLUETOOTH', direccionBluetooth: 'COM7', incluirPrecio: true })
  const playera = tienda.articulo('Playera')
  const variantes = obtenerListaVariantes()
  await variantes.carga
  const suya = { idProducto: playera.idUuid, color: '' }
  await variantes.guardar(variantes.nuevo({ ...suya, talla: 'CH' }))
  await variantes.guardar(
    variantes.nuevo({ ...suya, talla: 'XG', codigoBarras: '7501', precio: precioSinIva(120) }),
  )
  const de = new ControladorEtiquetas({ etiquetas: etiquetasDeArticulo(playera) })
  // The product with sizes brings one label for each size and none for itself.
  expect([de.total, de.fueraDeCatalogo.length]).toEqual([2, 0])
  await de.escanear('7501')
  await de.escanear('7500')
  expect(de.lista.todos.map(fila => [fila.nombre, de.cantidadDe(fila)])).toEqual([
    ['Playera', 1],
    ['Playera · CH', 1],
    ['Playera · XG', 2],
  ])
  await de.imprimirTabla()
  await vi.waitFor(() => expect(colaImpresion().trabajos[0]?.estado).toBe('terminado'))
  expect(impreso()).toEqual(['"$99.00"', 'PRINT 1', '"$99.00"', 'PRINT 1', '"$120.00"', 'PRINT 2'])
  // Another price is that of each size which has none of its own.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(playera, { precioVenta: precioSinIva(105) })
  const conOtro = new ControladorEtiquetas()
  conOtro.limpiar()
  await Promise.all([conOtro.marcarPreciosNuevos(), responder(['dialogo', 0])])
  // XG has a price of its own, so the product's new one doesn't touch it. The product's own row
  // isn't marked either.
  expect(conOtro.lista.visibles.map(({ nombre }) => nombre)).toEqual(['Playera · CH'])
  // One size alone may get another price; the product's own changes nothing where each size has one.
  const preciar = async (talla: string, precio?: number) => {
    const una = variantes.deArticulo(playera.idUuid).find(otra => otra.talla === talla)!
    await variantes.guardar({ ...una, precio }, una)
  }
  await preciar('XG', precioSinIva(130))
  conOtro.limpiar()
  await Promise.all([conOtro.marcarPreciosNuevos(), responder(['dialogo', 0])])
  expect(conOtro.lista.visibles.map(({ nombre }) => nombre)).toEqual(['Playera · CH', 'Playera · XG'])
  // Two rows are marked, but both are sizes of one product, and the banner counts products.
  expect(avisos.banner?.mensaje).toBe('1 artículo con precio nuevo')
  // CH now has its own price, so the product's change no longer counts for it. XG is back at the
  // 120 it began with, so going to 130 and back leaves no new price.
  await preciar('CH', precioSinIva(105))
  await preciar('XG', precioSinIva(120))
  conOtro.limpiar()
  await Promise.all([conOtro.marcarPreciosNuevos(), responder(['dialogo', 0])])
  expect([conOtro.total, avisos.banner?.mensaje]).toEqual([
    0,
    'Ningún artículo cambió de precio en esos días',
  ])
})

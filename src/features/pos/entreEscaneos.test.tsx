// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { obtenerCarritoLocal } from '#features/catalogue/CarritoLocal'
import { abrirCarrito } from '#features/catalogue/cart/abrirCarrito'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { avisos } from '#ui/dialogs/avisos'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { agregarProductoLibre } from './agregarProductoLibre'
import { editarCantidad, editarPrecio } from './preguntas'
import { abrirCaja, ultimoAviso } from './pruebas'
import { ControladorVentaRapida } from './quick/ControladorVentaRapida'

const JABON = '7501055300082'
const delEstante = { nombre: 'Jabón', precioVenta: 10, stock: 99, codigoBarras: JABON }
const aGranel = { nombre: 'Jitomate', precioVenta: 20, stock: 50, usaBascula: true, permiteDecimales: true }

beforeAll(precargarVistas)
// The navigator and the notices are shared module objects, so whatever one test leaves in them
// would reach the next. The stack is copied first, so removing entries can't alter the list being
// passed.
afterEach(() => {
  cleanup()
  navegador.retirar([...navegador.pila])
  avisos.vaciar()
})

/**
 * Opens a till with both articles and returns one opener for each kind of question. The page entry
 * goes in first, so that `navegador.tope?.esPagina` tells the tests when no question is left above
 * it.
 */
async function abrir() {
  const abierta = await abrirCaja({ articulos: [delEstante, aGranel] })
  navegador.poner(new Entrada({ tipo: 'pagina', nombre: '/crear-venta' }))
  render(<Emergentes />, { wrapper: RaizInterfaz })
  const { caja, articulo } = abierta
  const jitomate = articulo('Jitomate')
  // Read at each call, since the line exists only once a test has added it.
  const linea = () => caja.lineas.todas[0]!
  const preguntas = {
    kilos: () => caja.agregarArticulo(jitomate),
    cantidad: () => editarCantidad(caja.lineas, linea()),
    precio: () => editarPrecio(caja.lineas, linea()),
    importe() {
      const rapida = new ControladorVentaRapida(caja)
      rapida.elegido = jitomate
      return rapida.venderPorImporte()
    },
  }
  return { ...abierta, jitomate, preguntas }
}

/** Types an answer, or nothing, into the question that has come, and scans the next article. */
async function seguirEscaneando(escrito?: string) {
  const campo = await screen.findByRole<HTMLInputElement>('textbox', { hidden: true })
  if (escrito !== undefined) fireEvent.change(campo, { target: { value: escrito } })
  // The first current scope that takes scans gets the code directly, without simulated key
  // presses.
  await teclado.ambitosVigentes.find(({ alEscanear }) => alEscanear)!.alEscanear!(JABON)
}

// Each row starts from 2 kg at 20 before VAT. Typed money includes 16 % VAT: a price of 34.80 is
// kept as 34.80 / 1.16 = 30, and 116 pesos buy 116 / 23.20 = 5 kg, giving 7. The untouched offer
// adds 20 / 23.20 = 0.862069 kg. A weight is added to the 2 kg, while a quantity replaces them.
it.each([
  ['kilos', '0.5', [2.5, 20], undefined],
  ['kilos', undefined, [2, 20], 'Sin pesar: Jitomate no entró a la venta'],
  ['kilos', '0', [2, 20], 'Sin pesar: Jitomate no entró a la venta'],
  ['cantidad', '3', [3, 20], undefined],
  ['cantidad', undefined, [2, 20], undefined],
  ['cantidad', '0', [2, 20], 'JITOMATE: «0»: La cantidad debe ser mayor a 0. Quedó como estaba.'],
  ['precio', '34.80', [2, 30], undefined],
  ['precio', undefined, [2, 20], undefined],
  ['precio', '', [2, 20], undefined],
  ['importe', '116', [7, 20], undefined],
  // Twenty pesos of it were offered, and are what was asked for.
  ['importe', undefined, [2.862069, 20], undefined],
] as const)('the scan behind %s, answered by %s, is the next line', async (cual, escrito, queda, aviso) => {
  const { caja, jitomate, preguntas } = await abrir()
  await caja.agregarArticulo(jitomate, 2)
  // Awaiting it here could hang the test, since the question is answered only by the next call.
  void preguntas[cual]()
  await seguirEscaneando(escrito)
  await vi.waitFor(() => expect(caja.lineas.todas).toHaveLength(2))
  const [linea, siguiente] = caja.lineas.todas
  expect([linea!.cantidad, linea!.precioUnitario]).toEqual(queda)
  expect(siguiente).toMatchObject({ nombreArticulo: 'JABÓN', cantidad: 1 })
  expect(navegador.tope?.esPagina).toBe(true)
  // A reminder or refusal has to remain the last notice, even though the soap went in as well.
  expect(ultimoAviso()).toBe(aviso ?? 'Artículo: Jabón agregado a la venta')
})

it('what wasn’t weighed is weighed by one press, into its own ticket', async () => {
  const { caja, preguntas } = await abrir()
  void preguntas.kilos()
  await seguirEscaneando()
  await vi.waitFor(() => expect(caja.lineas.todas).toHaveLength(1))
  // The soap is already in the sale, so what is weighed now becomes the second line.
  fireEvent.click(screen.getByRole('button', { name: 'Pesar', hidden: true }))
  await seguirEscaneando('1.25')
  await vi.waitFor(() => expect(caja.lineas.todas).toMatchObject([{ cantidad: 2 }, { cantidad: 1.25 }]))
  // Found once more by its name, it needs no reminder either.
  for (const kilos of ['', '0.75']) {
    void preguntas.kilos()
    await seguirEscaneando(kilos)
    // The question must be gone before the next turn opens another, because `seguirEscaneando`
    // expects a single text field.
    await vi.waitFor(() => expect(navegador.tope?.esPagina).toBe(true))
  }
  // Four scans make four pieces of soap. The blank answer adds no weight, so the other line is
  // 1.25 + 0.75 = 2 kg.
  await vi.waitFor(() => expect(caja.lineas.todas).toMatchObject([{ cantidad: 4 }, { cantidad: 2 }]))
  expect(ultimoAviso()).toBe('Artículo: Jabón agregado a la venta')
})

it('a product that the catalogue lacks comes in with the next scan, once it has its price', async () => {
  const { caja } = await abrir()
  const suelto = vi.fn()
  Object.assign(teclado.ganchos, { codigoSuelto: suelto })
  const escanear = () => teclado.ambitosVigentes.find(({ alEscanear }) => alEscanear)!.alEscanear!(JABON)
  // Opened by a slip.
  void agregarProductoLibre(caja)
  await screen.findAllByRole('textbox', { hidden: true })
  await escanear()
  await vi.waitFor(() => expect(caja.lineas.todas).toMatchObject([{ nombreArticulo: 'JABÓN' }]))

  void agregarProductoLibre(caja)
  const [concepto, , precio] = await screen.findAllByRole('textbox', { hidden: true })
  fireEvent.change(concepto!, { target: { value: 'Flete' } })
  // With a concept but no price the form isn't complete, so the code goes to `codigoSuelto` and no
  // soap is added.
  await escanear()
  expect(suelto).toHaveBeenCalledWith(JABON)
  // The line keeps the price before VAT: 58 / 1.16 = 50.
  fireEvent.change(precio!, { target: { value: '58' } })
  await escanear()
  await vi.waitFor(() =>
    expect(caja.lineas.todas).toMatchObject([
      { cantidad: 2 },
      { nombreArticulo: 'FLETE', precioUnitario: 50 },
    ]),
  )
  expect(suelto).toHaveBeenCalledOnce()
})

it('the cart takes what is scanned, also while a quantity is put right in it', async () => {
  const { jitomate } = await abrir()
  const carrito = obtenerCarritoLocal()
  carrito.agregar(jitomate)
  void abrirCarrito()
  // The label shows the one piece in the cart, and the click opens the quantity question answered
  // next.
  fireEvent.click(await screen.findByText('Venta: 1', {}, { timeout: 5000 }))
  await seguirEscaneando('4')
  await vi.waitFor(() =>
    expect(carrito.lineas.map(({ articulo, cantidadVenta }) => [articulo.nombre, cantidadVenta])).toEqual([
      ['Jitomate', 4],
      ['Jabón', 1],
    ]),
  )
})

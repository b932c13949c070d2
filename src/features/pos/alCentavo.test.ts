import { expect, it } from 'vitest'
import { leerObjeto, redondear2 } from '#data/database/valores'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { EleccionPago } from '#features/card-terminal/EleccionPago'
import type { FormaPagoElegida } from '#features/card-terminal/FormaPagoElegida'
import type { Articulo } from '#features/catalogue/Articulo'
import { precioSinIva } from '#features/catalogue/precios'
import { pdfTicketVenta } from '#features/documents/pdfTicketVenta'
import { leerPdf } from '#features/documents/pruebas'
import { resumirCaja } from '#features/sales/cash/ResumenCaja'
import { cobradoEn } from '#features/sales/cobros'
import { type DetalleVenta, leerDocumentoVenta } from '#features/sales/DocumentoVenta'
import { importesDeLineas } from '#features/sales/totales'
import { documentoDesdeFilaVentas } from '#features/sales/ventaGuardada'
import { formatearDinero } from '#ui/textos/formato'
import type { ControladorVenta } from './ControladorVenta'
import { abrirCaja, responder } from './pruebas'

/** `CUANTAS_VENTAS=20000 npx vitest run alCentavo` tries as many as one has time for. */
const CUANTAS = Number(process.env.CUANTAS_VENTAS ?? 25)
/** How many of them are also printed, which takes longest. */
const CADA_TICKET = Math.max(6, Math.round(CUANTAS / 100))

/** Always the same numbers: a sale that fails can be looked at again. */
function crearAzar(semilla: number) {
  let estado = semilla
  const azar = () => {
    estado = (Math.imul(estado, 1664525) + 1013904223) >>> 0
    return estado / 2 ** 32
  }
  return {
    de: <T>(lista: readonly T[]): T => lista[Math.floor(azar() * lista.length)]!,
    entero: (hasta: number) => Math.floor(azar() * hasta),
    uno: (cada: number) => azar() * cada < 1,
    precio: (hasta: number) => Math.ceil(azar() * hasta * 100) / 100,
  }
}
type Azar = ReturnType<typeof crearAzar>

const suma = (montos: readonly number[]) => redondear2(montos.reduce((total, monto) => total + monto, 0))

async function llenar(azar: Azar, caja: ControladorVenta, articulos: readonly Articulo[]) {
  const { actual: pestana, lineas } = caja
  for (let n = 1 + azar.entero(6); n > 0; n--) {
    if (azar.uno(8)) {
      lineas.agregarLineaLibre('Flete', 1 + azar.entero(3), azar.precio(300))
      continue
    }
    await caja.agregarArticulo(
      azar.de(articulos),
      azar.uno(3) ? (1 + azar.entero(5000)) / 1000 : 1 + azar.entero(15),
    )
    if (azar.uno(6)) await lineas.cambiarPrecio(lineas.todas.at(-1)!, precioSinIva(azar.precio(500)))
  }
  if (azar.uno(5)) pestana.cambiarIva(false)
  if (azar.uno(4))
    pestana.fijarDescuento(redondear2(pestana.totales.total * azar.de([0.03, 0.1, 0.5])).toFixed(2))
}

function pagar(azar: Azar, total: number): FormaPagoElegida {
  const eleccion = new EleccionPago({ total })
  if (total > 2 && azar.uno(3)) {
    eleccion.recibir(String(redondear2(total * azar.de([0.2, 0.5, 0.77]))))
    eleccion.pagarResto()
  }
  if (azar.uno(2)) eleccion.elegir(azar.de(['03', '03D', '04', '28']))
  eleccion.escribirVoucher('1234')
  return eleccion.confirmar()!
}

const cifras = ({ subtotal, ivaMonto, descuentoMonto, total }: DetalleVenta) => [
  subtotal,
  ivaMonto,
  descuentoMonto,
  total,
]

it(`${CUANTAS} sales are the same to the cent on screen, in the record, on paper and on another station`, async () => {
  const azar = crearAzar(20261230)
  const articulos = Array.from({ length: 40 }, (_, n) => ({
    nombre: `Articulo ${n}`,
    stock: 1e9,
    precioVenta: n % 4 ? precioSinIva(azar.precio(n % 3 ? 60 : 2000)) : azar.precio(400),
    ...(n % 5 === 0 && { precioMayoreo: precioSinIva(azar.precio(50)), cantidadMinMayoreo: 6 }),
  }))
  const { caja, ventas, articulo, base } = await abrirCaja({ articulos, modulos: { promociones: true } })
  const enLista = articulos.map(({ nombre }) => articulo(nombre))
  await guardarEnEquipo(tx => {
    const regla = { id: 'r', id_producto: enLista[3]!.idArticulo, modo: 'precio_fijo', valor: 12.35 }
    for (const [titulo, extra] of [
      ['Tres', { tipo: 'porcentaje', valor: 15, items: [regla] }],
      [
        'Buen Fin',
        { tipo: 'porcentaje', valor: 7, ids_productos: [enLista[7]!.idArticulo], alcance: 'productos' },
      ],
    ] as const) {
      const json = JSON.stringify({ id: titulo, titulo, extra })
      tx.guardar('promociones_local', { id: titulo, json, updatedAt: '' })
    }
  })

  let efectivo = 0
  for (let n = 0; n < CUANTAS; n++) {
    await llenar(azar, caja, enLista)
    const { totales, lineas } = caja.actual
    const pantalla = [totales.subtotal, totales.iva, totales.descuento, totales.total]
    const importes = importesDeLineas(lineas)
    const pago = pagar(azar, totales.total)
    const [venta] = await Promise.all([
      caja.cobrarVenta(),
      responder(['tipo-de-venta', true], ['forma-de-pago', pago]),
    ])
    const caso = `sale ${n}`
    expect(suma([totales.subtotal, totales.iva, -totales.descuento]), caso).toBe(totales.total)
    expect(suma(importes), caso).toBe(totales.subtotal)

    const [guardada] = await base.consultar('SELECT payloadJson FROM venta_local WHERE localId = ?', [
      venta!.idUuid,
    ])
    const registro = leerDocumentoVenta(JSON.parse(String(guardada!.payloadJson)))
    expect(cifras(registro), caso).toEqual(pantalla)

    const [entrada] = await base.consultar('SELECT payloadJson FROM outbox ORDER BY rowid DESC LIMIT 1')
    const documento = leerObjeto(JSON.parse(String(entrada!.payloadJson)))
    const [cabecera, ...detalle] = (documento.filas ?? leerObjeto(documento.payload).filas) as {
      id: string
      campos: Record<string, number>
    }[]
    expect(suma(detalle.map(({ campos }) => campos.importe!)), caso).toBe(
      suma([totales.subtotal, totales.iva]),
    )
    const enOtra = documentoDesdeFilaVentas({
      id: cabecera!.id,
      ...cabecera!.campos,
      detalle: detalle.map(({ campos }) => campos),
    })
    expect(cifras(enOtra), caso).toEqual(pantalla)
    expect(importesDeLineas(enOtra.items), caso).toEqual(importes)
    const partes = (una: DetalleVenta) =>
      (['EFECTIVO', 'TARJETA', 'TRANSFERENCIA'] as const).map(forma => cobradoEn(una, forma))
    expect(suma(partes(registro)), caso).toBe(totales.total)
    expect(partes(enOtra), caso).toEqual(partes(registro))
    efectivo += cobradoEn(registro, 'EFECTIVO')

    if (n % CADA_TICKET === 0) {
      const [pagina] = await leerPdf(await pdfTicketVenta(registro, { ancho: 80 }))
      const renglones = pagina!.texto.split('\n')
      expect(renglones, caso).toContain(`Subtotal  ${formatearDinero(totales.subtotal)}`)
      expect(renglones, caso).toContain(`TOTAL  ${formatearDinero(totales.total)}`)
    }
  }
  const dia = resumirCaja(new Date(0), { ventas: ventas.todos, abonos: [], entregas: [], movimientos: [] })
  expect([dia.documentos, dia.contado]).toEqual([CUANTAS, suma(ventas.todos.map(venta => venta.total))])
  expect(dia.pendiente).toBe(redondear2(efectivo))
}, 3_600_000)

/*
 * Fills the same basket in several random orders of steps and demands the same outcome each time.
 * One seeded generator draws the articles, the batches, the baskets and the steps, so a seed
 * repeats a whole run. A single till serves all baskets: each way of filling ends in a summary of
 * the open ticket, which is compared with that of the first way, and then the ticket is emptied
 * for the next.
 */
import { expect, it } from 'vitest'
import { Azar } from '#bench/Azar'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { ponerLote } from '#business/goods/pruebas'
import { precioSinIva } from '#business/price/precioConIva'
import { guardarCampana } from '#business/price/pruebas'
import { redondear2, redondear3 } from '#data/database/valores'
import type { ControladorVenta } from './ControladorVenta'
import { abrirCaja, type Paso, type Pedido, teclear } from './pruebas'

/** `CESTAS=5000 SEMILLA=7 npx vitest run mismaCesta` fills others, and as many as one has time for. */
const CESTAS = Number(process.env.CESTAS ?? 40)
const CAMINOS = 5

/**
 * Articles, baskets and steps draw from this one sequence, so an additional draw anywhere shifts
 * all that come after it, even under the same seed.
 */
const azar = new Azar(Number(process.env.SEMILLA ?? 20261231))
/** A whole number below this one. */
const n = (hasta: number) => azar.entero(0, hasta - 1)

/**
 * Lines are added up by article and by batch, so a basket may be split into other lines, or stand
 * in another order, and still be equal. Amounts without a batch gather under 'sin'.
 */
function resultado({ actual: { lineas, totales } }: ControladorVenta) {
  const porArticulo: Record<string, number> = {}
  const lotes: Record<string, number> = {}
  for (const { nombreArticulo, cantidad, precioUnitario, idLote = 'sin' } of lineas) {
    const importe = cantidad * precioUnitario
    // Rounding at each step keeps floating-point noise, as in 0.1 + 0.2, from failing the
    // comparison.
    porArticulo[nombreArticulo] = redondear2((porArticulo[nombreArticulo] ?? 0) + importe)
    const lote = `${nombreArticulo} ${idLote}`
    lotes[lote] = redondear3((lotes[lote] ?? 0) + cantidad)
  }
  return { total: totales.total, iva: totales.iva, porArticulo, lotes }
}

it(`${CESTAS} baskets cost the same whichever way they were filled`, async () => {
  // The index decides the mix: the tax goes round in threes, and articles with an even one have a
  // wholesale price from 3 to 8 pieces on.
  const articulos = Array.from({ length: 8 }, (_, i) => ({
    nombre: `A${i}`,
    stock: 1000,
    precioVenta: precioSinIva(5 + n(20_000) / 100),
    precioCompra: 1 + n(40),
    tasaIva: (['16', '0', 'exento'] as const)[i % 3],
    ...(i % 2 === 0 && { precioMayoreo: precioSinIva(4 + n(5000) / 100), cantidadMinMayoreo: 3 + n(6) }),
  }))
  const modulos = { promociones: true, lotes: true, niveles_precio_cliente: true }
  const clientes = [{ nombreCliente: 'Ana' }, { nombreCliente: 'Taller Ruiz' }, { nombreCliente: 'Beto' }]
  const { caja, articulo, cliente, base } = await abrirCaja({ articulos, clientes, modulos })
  const perfiles = obtenerPerfilesTaller()
  await perfiles.carga
  for (const [nombre, nivelPrecio, descuentoFijoPct] of [
    ['Taller Ruiz', 'taller', 0],
    ['Beto', 'publico', 12],
  ] as const) {
    const perfil = perfiles.deCliente(cliente(nombre))
    await perfiles.guardar({ ...perfil, nivelPrecio, descuentoFijoPct })
  }
  const enLista = articulos.map(({ nombre }) => articulo(nombre))
  const de = (...cuales: number[]) => ({
    alcance: 'productos' as const,
    idsProductos: cuales.map(i => enLista[i]!.idUuid),
  })
  // A4 gets a fixed price, A0 and A3 the 10, A1 and A2 the 2.5 off; A5 to A7 stay without a
  // campaign.
  const regla = { id: 'r', idProducto: enLista[4]!.idUuid, modo: 'precioFijo', valor: 19.9 } as const
  await guardarCampana('Diez', { valor: 10, ...de(0, 3) })
  await guardarCampana('Menos', { tipo: 'monto', valor: 2.5, ...de(1, 2) })
  await guardarCampana('Fijo', { reglas: [regla] })
  // A0 and A4 get no batch, A3 and A7 three. Each batch of an article has its own entry day, so
  // which one is the oldest is never in doubt.
  for (const [i, articulo] of enLista.entries())
    for (let lote = 0; lote < i % 4; lote++)
      await ponerLote(articulo, 1 + n(6), {
        costoUnitario: 1 + n(60),
        fechaEntrada: new Date(2026, 0, lote + 1),
      })

  for (let cesta = 0; cesta < CESTAS; cesta++) {
    // The set drops articles drawn twice, so four draws may leave fewer orders. About one quantity
    // in four is a fraction, from 0.001 to 9.
    const pedidos: Pedido[] = [...new Set(Array.from({ length: 1 + n(4) }, () => azar.uno(enLista)))].map(
      articulo => ({
        articulo,
        cantidad: n(4) ? 1 + n(12) : (1 + n(9000)) / 1000,
        ...(n(5) === 0 && { precio: 1 + n(9000) / 100 }),
      }),
    )
    const comprador = azar.uno([undefined, ...clientes.map(({ nombreCliente }) => cliente(nombreCliente))])

    let primero: ReturnType<typeof resultado> | undefined
    for (let camino = 0; camino < CAMINOS; camino++) {
      // Half of the time another customer is chosen first. The basket's own buyer comes last in
      // the list, and without one the general public is set, which also clears whoever the basket
      // before left.
      const deCliente: Paso[] = [
        ...(n(2) ? [() => caja.seleccionarCliente(cliente(azar.uno(clientes).nombreCliente))] : []),
        () => (comprador ? caja.seleccionarCliente(comprador) : caja.actual.comprador.fijarPublicoGeneral()),
      ]
      const { como, pasos } = teclear(pedidos, azar, deCliente)
      for (const paso of pasos) await paso(caja)
      // The buyer's profile is waited for, as his price level and discount bear on the totals read
      // next.
      await caja.actual.comprador.perfilListo
      const visto = resultado(caja)
      // The first way is only compared with itself; the other four do the testing.
      primero ??= visto
      expect(visto, `basket ${cesta}: ${como}`).toEqual(primero)
      caja.limpiarDocumento()
    }
  }
  expect(await base.consultar('SELECT COUNT(*) n FROM venta_local')).toEqual([{ n: 0 }])
}, 600_000)

/*
 * Starts two changes of one credit sale without waiting for the first, then checks that drawer,
 * debt, stock and sale agree. Both changes get the same snapshot of the sale, so the later one may
 * work from figures that no longer hold. The first has to succeed, while the second may succeed or
 * be refused: the expected figures are worked out from the sale as it ends up, not from the pair
 * of names.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { estaAnulado } from '#business/document/AbonoVenta'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar, registrar } from '#registry'
import { ServicioCaja } from '../cash/ServicioCaja'
import { registrarAbono } from '../registrarAbono'
import { ajustarSaldo } from './ajustarSaldo'
import { anularAbono } from './anularAbono'
import { cancelarVenta } from './cancelarVenta'
import { guardarCredito } from './guardarCredito'

let caja: Awaited<ReturnType<typeof abrirCaja>>
const permiso = {} as Permiso<never>

beforeEach(async () => {
  caja = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 100 }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
})

/** So many nails of 10 pesos each, on Ana's account. */
function nota(clavos: number) {
  const linea = leerLineaDocumento({
    idArticulo: caja.articulo('Clavo').idArticulo,
    nombreArticulo: 'Clavo',
    precioUnitario: 10,
  })
  const lineas = [{ ...linea, cantidad: clavos }]
  return {
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva: false, tasaIva: 16 }),
    idCliente: caja.cliente('Ana').idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  }
}

// Order matters within a pair, as the first is the one that has to succeed. The number means nails
// for editar and pesos for abonar, saldo and ajustar.
test.each([
  ['editar 20', 'editar 5'],
  ['editar 20', 'abonar 60'],
  ['abonar 60', 'editar 5'],
  ['abonar 60', 'editar 20'],
  ['editar 20', 'cancelar'],
  ['cancelar', 'editar 20'],
  ['cancelar', 'cancelar'],
  ['abonar 60', 'abonar 60'],
  ['abonar 60', 'cancelar'],
  ['cancelar', 'abonar 60'],
  ['ajustar 60', 'abonar 60'],
  ['abonar 60', 'ajustar 60'],
  ['saldo 60', 'saldo 60'],
  ['anular', 'cancelar'],
  ['anular', 'abonar 90'],
  ['editar 5', 'anular'],
])('%s and %s at the same instant: drawer, debt, stock and note agree', async (una, otra) => {
  const ventas = buscar('ServicioVentas')
  const { idUuid } = await ventas.crearVenta(nota(10))
  const leer = async () => (await ventas.cargarVentaLocal(idUuid))!
  const conSaldo = una.startsWith('saldo')
  // The 80 left here covers one payment of 60 but not two, so that pair competes for the
  // customer's balance as well as for the 100 owed.
  if (conSaldo)
    await registrarSaldoFavor(caja.cliente('Ana'), {
      tipo: 'DEPOSITO',
      monto: 80,
      metodoPago: 'EFECTIVO',
      nota: '',
    })
  const conAbono = [una, otra].includes('anular')
  // This payment has to exist before visto is read: anular takes abonos[0] from there.
  if (conAbono) await registrarAbono(await leer(), { monto: 20, metodoPago: 'EFECTIVO' })
  const visto = await leer()
  const hacer = (texto: string): Promise<unknown> => {
    const [que, cuanto] = texto.split(' ')
    const monto = Number(cuanto)
    if (que === 'editar') return guardarCredito(visto, nota(monto), permiso)
    if (que === 'abonar') return registrarAbono(visto, { monto, metodoPago: 'EFECTIVO' })
    if (que === 'saldo') return registrarAbono(visto, { monto, metodoPago: 'SALDO_FAVOR' })
    if (que === 'ajustar') return ajustarSaldo(visto, { monto, sube: false, motivo: 'Redondeo' }, permiso)
    if (que === 'anular') return anularAbono(visto.abonos[0]!, permiso)
    return cancelarVenta(visto, permiso)
  }
  // Both calls are made before either is awaited, and allSettled keeps a refused second change
  // from ending the test.
  const hechos = await Promise.allSettled([hacer(una), hacer(otra)])
  expect(hechos[0].status).toBe('fulfilled')

  const venta = await leer()
  const cancelada = estaCancelada(venta)
  const pagos = venta.abonos.filter(abono => !estaAnulado(abono))
  const pagado = pagos.reduce((suma, { montoAbono }) => suma + montoAbono, 0)
  const descontado = pagos.reduce((suma, { montoDescuento }) => suma + montoDescuento, 0)
  // A cancelled sale counts no nails, so a payment still valid on it would make debe negative.
  // Where editar 20 and abonar 60 both go through, 20 * 10 - 60 leaves 140 owed and 80 nails in
  // stock.
  const vendidos = cancelada ? 0 : venta.items.reduce((suma, { cantidad }) => suma + cantidad, 0)
  const debe = vendidos * 10 - pagado - descontado
  expect(debe).toBeGreaterThanOrEqual(0)
  expect(venta.saldoPendiente).toBe(debe)
  const { deudaCliente, saldoFavor } = caja.cliente('Ana')
  expect([deudaCliente, saldoFavor]).toEqual([debe, conSaldo ? 80 - pagado : 0])
  expect(caja.articulo('Clavo').stock).toBe(100 - vendidos)
  expect(await revisarLibro()).toEqual([])
  // Paying from the balance brings in no new money: the amount moves from credito to saldoFavor.
  // With 60 paid that way on ten nails, credito is 40 and abonos stays 0.
  const dinero = conSaldo
    ? { credito: vendidos * 10 - pagado, saldoFavor: pagado, abonos: 0 }
    : { credito: vendidos * 10, saldoFavor: 0, abonos: pagado }
  expect(buscar('ServicioCaja').resumen(new Date())).toMatchObject(dinero)
  expect(await buscar('ServicioCaja').registrarCorte(permiso)).toMatchObject(dinero)
})

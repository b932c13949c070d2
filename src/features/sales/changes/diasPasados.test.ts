/*
 * Takes one credit note through four saves on three days of a faked June, and checks that each day
 * counts only the difference made on it. The same three amounts are expected from the lines sold,
 * the customer's movements and the day's history, while the note itself counts once, with its last
 * total.
 */
import { expect, test, vi } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { fechaDeUuid, nuevoUuid } from '#data/database/ids'
import { movimientosPeriodo } from '#features/accounts/movimientosPeriodo'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { LineasVendidas } from '../LineasVendidas'
import { sumarDia, sumarVentas } from '../sumarVentas'
import { guardarCredito } from './guardarCredito'

test('a day that is over keeps what it sold: what is added to a note counts when it is added', async () => {
  // UUIDs never go back in time, whatever the tests before this one did.
  const anio = fechaDeUuid(nuevoUuid()).getFullYear() + 1
  // Only Date is faked; timers stay real, so asynchronous work that relies on them still goes on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(anio, 5, 1, 10) })
  try {
    const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
    const ana = cliente('Ana')
    /** So many nails of 10 pesos each. */
    const nuevo = (cantidad: number) => {
      const lineas = [leerLineaDocumento({ nombreArticulo: 'Clavo', precioUnitario: 10, cantidad })]
      const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
      const { idCliente, nombreCliente } = ana
      return {
        uuid: nuevoUuid(),
        lineas,
        totales,
        idCliente,
        nombreCliente,
        descripcion: '',
        notas: '',
        aCredito: true,
      }
    }
    const servicio = buscar('ServicioVentas')
    const { idUuid } = await servicio.crearVenta(nuevo(1))
    // Once more on the same day, then on Wednesday and on Friday; there is less of it in the end.
    for (const [dia, clavos] of [
      [1, 10],
      [3, 50],
      [5, 40],
    ] as const) {
      vi.setSystemTime(new Date(anio, 5, dia, 18))
      // Going from 50 nails to 40 lowers the debt, which guardarCredito refuses without a
      // permission; an empty object is enough here. The note is loaded each time because every
      // save gives it a new edicion.
      await guardarCredito((await servicio.cargarVentaLocal(idUuid))!, nuevo(clavos), {} as never)
    }
    const junio = { desde: new Date(anio, 5, 1), hasta: new Date(anio, 5, 30) }
    const lineas = new LineasVendidas()
    const porDia = (await lineas.sumar(junio, 'dia')).map(({ clave, pagado }) => [clave, pagado])
    lineas.alCerrar()
    // With 16 % VAT, 10 nails come to 116, 50 to 580 and 40 to 464. The days therefore get 116,
    // 580 - 116 = 464 and 464 - 580 = -116.
    const esperado = [
      [`${anio}-06-01`, 116],
      [`${anio}-06-03`, 464],
      [`${anio}-06-05`, -116],
    ]
    expect(porDia.sort()).toEqual(esperado)
    const { compras } = movimientosPeriodo(ana, junio)
    expect(compras.map(({ fecha, total }) => [fechaIso(fecha), total])).toEqual(esperado)
    const ventas = buscar('ListaVentas')
    const enHistorial = [1, 3, 5].map(dia => {
      const fecha = new Date(anio, 5, dia)
      return sumarDia(fecha, ventas.delDia(fecha), ventas.ampliadas).total
    })
    expect(enHistorial).toEqual([116, 464, -116])
    // The three days add up to this one document: 116 + 464 - 116 = 464.
    expect(sumarVentas(ventas.todos)).toEqual({ documentos: 1, total: 464 })
  } finally {
    vi.useRealTimers()
  }
})

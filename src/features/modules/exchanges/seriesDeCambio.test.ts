/*
 * Sells one drill with a serial number, takes it back through an exchange, sells it again and
 * cancels that second sale, then undoes the exchange and looks at where the drill ended up. The
 * stock count and the state of the serial are compared together, as the two have to agree. Both
 * runs take the same steps, except that in one of them the first sale arrives from the cloud as
 * cancelled before the exchange is undone.
 */
import { expect, test } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { guardarDeNube, guardarEnEquipo } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { recibirVentas } from '#features/sales/recibirVentas'
import { buscar, registrar } from '#registry'
import { anularCambio } from './anularCambio'
import { loQueTiene } from './loQueTiene'
import { registrarCambio } from './registrarCambio'

test.each([false, true])(
  'a drill that came back, was sold again and came back again is its first customer’s once his return is taken back, unless another till cancelled his sale (%s)',
  async cancelada => {
    const { articulo } = await abrirCaja({
      modulos: { cambios: true },
      articulos: [{ nombre: 'Taladro', stock: 1, controlaSerie: true }],
    })
    registrar('ServicioCaja', new ServicioCaja())
    const taladro = articulo('Taladro')
    // Recording the sale doesn't name the serial, so a second step ties T-1 to it; the sale is
    // returned because the exchange and the last check need its UUID.
    const vender = async () => {
      const { idArticulo } = taladro
      const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Taladro', precioUnitario: 100 })
      const lineas = [{ ...linea, cantidad: 1 }]
      const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
      const nuevo = { uuid: nuevoUuid(), lineas, totales, nombreCliente: '', descripcion: '', notas: '' }
      const venta = await buscar('ServicioVentas').crearVenta({ ...nuevo, aCredito: false }, EN_EFECTIVO)
      await obtenerSeries().vender({ articulo: taladro, series: ['T-1'], mesesGarantia: 0 }, venta)
      return venta
    }
    const venta = await vender()
    // Nothing goes out in return, so he gets the whole price back in cash. T-1 has to be named in
    // `entran` for the serial to come back along with the stock.
    const cambio = await registrarCambio({
      idUuid: nuevoUuid(),
      venta,
      cliente: '',
      nombreCliente: 'Ana',
      entra: loQueTiene(venta)[0]!,
      danada: false,
      forma: 'efectivo',
      motivo: '',
      vehiculo: '',
      autorizo: '',
      series: { entran: ['T-1'], salen: [] },
    })
    await cancelarVenta(await vender(), {} as never)
    expect(obtenerSeries().enAlmacen(taladro)).toHaveLength(1)
    if (cancelada) {
      // Leaves this till with nothing waiting to be sent and the sale marked as synchronised,
      // before the cloud's row for it comes in.
      await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
      await guardarEnEquipo(tx =>
        tx.actualizarCon('venta_local', "UPDATE venta_local SET estadoSync = 'sincronizado'", []),
      )
      // The cancellation comes in as a received row and not through `cancelarVenta`, which would
      // make it this till's own.
      const campos = { folio: venta.folio, estado: 'cancelada', cancelada_en: isoUtc() }
      await guardarDeNube([{ tabla: 'ventas', id: venta.idUuid, campos }], (tx, filas) =>
        escribirFilas(tx, filas, { ventas: recibirVentas }),
      )
    }
    await anularCambio(cambio, {} as never)
    // Sale, return, sale, cancellation and undoing count 1, 0, 1, 0, 1, 0, and T-1 belongs to the
    // first sale again. Where that sale was cancelled, undoing must not take the drill out: it
    // stays at 1, in stock.
    expect([articulo('Taladro').stock, obtenerSeries().deArticulo(taladro)]).toMatchObject(
      cancelada ? [1, [{ estado: 'EN_STOCK' }]] : [0, [{ estado: 'VENDIDA', idVenta: venta.idUuid }]],
    )
  },
)

/*
 * Builds one sale from the rows of four tables. The lines of its edition are joined to their
 * products, which supply codes and tax data that a line lacks, and are read by
 * `leerLineaDocumento` in ticket order. Payments then lower the credit part to what is still owed.
 * An unknown id gives undefined.
 */
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { normalizarTasaIva, tasaPropia } from '#business/price/precioConIva'
import { idsDeRenglones } from '#features/sales/filasVenta'
import type { Almacen } from './Almacen'
import { enteras } from './filas'

const numero = (valor: unknown) => Number(valor) || 0
const texto = (valor: unknown) => String(valor ?? '').trim()

const SIN_DINERO = ['anulado', 'eliminado']

/** A sale with its lines, as the rows of the cloud tell it. */
export function ventaNube(almacen: Almacen, negocio: string, id: string) {
  const fila = enteras(almacen, negocio, 'ventas').find(venta => venta.id === id)
  if (!fila) return undefined
  const productos = new Map(enteras(almacen, negocio, 'productos').map(producto => [producto.id, producto]))
  const ivaPorcentaje = numero(fila.tasa_iva)
  const exentas = new Set<unknown>()
  // Lines of other editions stay out; a missing edition and null count as the same.
  const lineas = enteras(almacen, negocio, 'venta_detalle').filter(
    linea => linea.id_venta === id && (linea.edicion ?? null) === (fila.edicion ?? null),
  )
  // As on the ticket.
  const orden = idsDeRenglones({ idUuid: id, edicion: texto(fila.edicion) || undefined, items: lineas })
  const items = lineas
    .sort((a, b) => orden.indexOf(texto(a.id)) - orden.indexOf(texto(b.id)))
    .map(linea => {
      const producto = productos.get(linea.id_producto)
      const leida = leerLineaDocumento({
        nombreArticulo: linea.nombre,
        sku: linea.sku_linea,
        claveProdServ: texto(linea.clave_prod_serv) || producto?.clave_prod_serv,
        claveUnidad: texto(linea.clave_unidad) || producto?.clave_unidad,
        objetoImp: linea.objeto_imp ?? producto?.objeto_imp,
        precioUnitario: linea.precio_unitario,
        cantidad: linea.cantidad,
        // A sale without VAT says 0 on all its lines: what they would have had stands apart, and the goods know it, too.
        tasaIva:
          ivaPorcentaje > 0
            ? linea.tasa_iva
            : (linea.tasa_sin_cobrar ?? tasaPropia({ tasaIva: normalizarTasaIva(producto?.tasa_iva) })),
      })
      if (texto(producto?.tasa_iva) === 'exento') exentas.add(leida)
      return leida
    })
  // A 'cargo' raises the debt again: with 300 on credit, a payment of 200 and a cargo of 50,
  // `pagado` is 150 and 150 remain.
  const pagado = enteras(almacen, negocio, 'abonos')
    .filter(abono => abono.id_venta === id && !SIN_DINERO.some(marca => abono[marca]))
    .reduce((suma, abono) => suma + (abono.tipo === 'cargo' ? -1 : 1) * numero(abono.monto), 0)
  return {
    fila,
    folio: texto(fila.folio),
    items,
    ivaPorcentaje,
    descuentoMonto: numero(fila.descuento),
    total: numero(fila.total),
    saldoPendiente: Math.max(0, numero(fila.pago_credito) - pagado),
    // Goes by identity: only the very objects in `items` are recognised, and a copy of an exempt
    // line gives false.
    esExento: (linea: unknown) => exentas.has(linea),
  }
}

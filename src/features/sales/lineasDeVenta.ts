import { cuentaComoVendida, type DetalleVenta } from '#business/document/DocumentoVenta'
import { ivaPagado } from '#business/document/desglose'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import type { RenglonVendido } from '#business/document/RenglonVendido'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { importesConIva, importesPagados, repartir } from '#business/document/totales'
import { diaDeLineas } from '#business/document/vendidoPorDia'
import { buscarLocalId } from '#data/database/ids'
import { redondear2, redondear6 } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'

/**
 * A sale taken apart: what its lines were paid adds up to what was charged, and their VAT to that of the ticket, to the cent.
 */
export function renglonesVendidos({
  items,
  total,
  nombreUsuarioCreador,
  ...venta
}: DetalleVenta): RenglonVendido[] {
  if (!items.length) {
    // Its lines are still on their way here.
    const sinDatos = { articulo: '', nombre: '', sku: '', cantidad: 0, promocion: '', lote: '' }
    return [{ ...sinDatos, pagado: total, iva: 0, deLista: total, vendedor: nombreUsuarioCreador }]
  }
  const tasaDe = ({ tasaIva = venta.ivaPorcentaje }: LineaDocumento) =>
    venta.ivaPorcentaje > 0 ? tasaIva : 0
  const importes = importesConIva(items, venta)
  const pagados = importesPagados(items, { ...venta, total })
  const ivas = repartir(
    ivaPagado({ ...venta, total }),
    pagados.map((pagado, i) => pagado - pagado / (1 + tasaDe(items[i]!) / 100)),
  )
  return items.map((linea, i): RenglonVendido => {
    const costo = linea.costoUnitario ?? linea.costoLote ?? linea.costoVariante
    return {
      articulo: (linea.idArticulo && buscarLocalId('articulo', linea.idArticulo)) || '',
      nombre: textoVisibleLinea(linea),
      sku: linea.sku.trim(),
      cantidad: linea.cantidad,
      pagado: pagados[i]!,
      iva: ivas[i]!,
      costo: costo === undefined ? undefined : redondear2(costo * linea.cantidad),
      deLista: Math.max(
        importes[i]!,
        redondear2((linea.precioLista ?? 0) * linea.cantidad * (1 + tasaDe(linea) / 100)),
      ),
      promocion: linea.idPromocion ?? '',
      lote: linea.idLote ?? '',
      vendedor: linea.vendedor || nombreUsuarioCreador,
    }
  })
}

const IMPORTES = ['cantidad', 'pagado', 'iva', 'costo', 'deLista'] as const

/** What there is more of now, and less, of each product. */
function diferencias(ahora: readonly RenglonVendido[], antes: readonly RenglonVendido[]): RenglonVendido[] {
  const netos = new Map<string, RenglonVendido>()
  const anotar = (signo: 1 | -1) => (renglon: RenglonVendido) => {
    const { articulo, nombre, promocion, lote, vendedor, costo } = renglon
    const clave = JSON.stringify([articulo || nombre, promocion, lote, vendedor, costo === undefined])
    const otro = netos.get(clave)
    const importe = (de: (typeof IMPORTES)[number]) =>
      renglon[de] === undefined ? undefined : redondear6((otro?.[de] ?? 0) + signo * renglon[de])
    netos.set(clave, { ...renglon, ...Object.fromEntries(IMPORTES.map(de => [de, importe(de)])) })
  }
  ahora.forEach(anotar(1))
  antes.forEach(anotar(-1))
  return [...netos.values()].filter(neto => IMPORTES.some(de => neto[de]))
}

/** What a sale sold, each line with its day; nothing where it doesn't count. */
export function lineasDeVenta(venta: DetalleVenta): (RenglonVendido & { readonly dia: string })[] {
  if (!cuentaComoVendida(venta)) return []
  const { yaVendido = [] } = venta
  const dia = diaDeLineas(venta)
  const renglones = renglonesVendidos(venta)
  return [
    ...(yaVendido.length ? diferencias(renglones, yaVendido) : renglones).map(linea => ({ ...linea, dia })),
    ...yaVendido.flatMap(linea => (linea.dia ? { ...linea, dia: linea.dia } : [])),
  ]
}

/** What stays sold as it was when a credit sale gets other lines now: a day that is over doesn't change. */
export function vendidoHastaAhora(venta: DetalleVenta): readonly RenglonVendido[] | undefined {
  const { unionDe, yaVendido } = venta
  if (unionDe && !yaVendido) return renglonesVendidos(venta)
  if (diaDeLineas(venta) === fechaIso(new Date())) return yaVendido
  const deLasUnidas = yaVendido?.filter(({ dia }) => !dia) ?? []
  return [...deLasUnidas, ...lineasDeVenta(venta)]
}

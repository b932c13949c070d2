import { cuentaComoVendida, type DetalleVenta, vendedorDe } from '#business/document/DocumentoVenta'
import { ivaPagado } from '#business/document/desglose'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import type { RenglonVendido } from '#business/document/RenglonVendido'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { IVA_GENERAL, importesConIva, importesPagados, rebajaDe, repartir } from '#business/document/totales'
import { diaDeLineas } from '#business/document/vendidoPorDia'
import { buscarLocalId } from '#data/database/ids'
import { redondear2, redondear6 } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'

/** What a kit earned for the batches that its parts came out of, and what is left of it. */
function enLotes(kit: RenglonVendido, { componentesKit = [] }: LineaDocumento): RenglonVendido[] {
  const deLotes = componentesKit.flatMap(({ idLote, parteDelPrecio, cantidad, costo }): RenglonVendido[] => {
    if (!idLote || parteDelPrecio === undefined) return []
    const [pagado, iva, deLista, rebajado] = [kit.pagado, kit.iva, kit.deLista, kit.rebajado].map(importe =>
      redondear2(importe * parteDelPrecio),
    ) as [number, number, number, number]
    const suyo = costo === undefined ? undefined : redondear2(costo * cantidad)
    const importes = { pagado, iva, deLista, rebajado, costo: suyo }
    return [{ ...kit, ...importes, cantidad: 0, piezas: cantidad, lote: idLote }]
  })
  if (!deLotes.length) return [kit]
  const queda = (de: 'pagado' | 'iva' | 'deLista' | 'rebajado' | 'costo') =>
    redondear2(deLotes.reduce((suma, parte) => suma - (parte[de] ?? 0), kit[de] ?? 0))
  const resto = {
    pagado: queda('pagado'),
    iva: queda('iva'),
    deLista: queda('deLista'),
    rebajado: queda('rebajado'),
  }
  return [
    { ...kit, ...resto, piezas: 0, costo: kit.costo === undefined ? undefined : queda('costo') },
    ...deLotes,
  ]
}

/**
 * A sale taken apart: what its lines were paid adds up to what was charged, and their VAT to that of the ticket, to the cent.
 */
export function renglonesVendidos({
  items,
  total,
  parteConIva = 0,
  ...venta
}: DetalleVenta): RenglonVendido[] {
  if (!items.length) {
    // Its lines are still on their way here.
    const sinDatos = { articulo: '', nombre: '', sku: '', cantidad: 0, promocion: '', lote: '' }
    return [{ ...sinDatos, pagado: total, iva: 0, deLista: total, rebajado: 0, vendedor: vendedorDe(venta) }]
  }
  const tasaDe = ({ tasaIva = venta.ivaPorcentaje }: LineaDocumento) =>
    venta.ivaPorcentaje > 0 ? tasaIva : 0
  const importes = importesConIva(items, venta)
  const pagados = importesPagados(items, { ...venta, total })
  // Sold without VAT and invoiced with it, it is the shop that owes it: out of the very same price.
  const enFactura = ({ tasaIva = IVA_GENERAL }: LineaDocumento) => (parteConIva ? tasaIva : 0)
  const incluidos = pagados.map((pagado, i) => {
    const linea = items[i]!
    return pagado - pagado / (1 + (tasaDe(linea) || enFactura(linea)) / 100)
  })
  const ivas = repartir(
    parteConIva
      ? redondear2(parteConIva * incluidos.reduce((suma, iva) => suma + iva, 0))
      : ivaPagado({ ...venta, items, total }),
    incluidos,
  )
  return items.flatMap((linea, i) => {
    const costo = linea.costoUnitario ?? linea.costoLote ?? linea.costoVariante
    const rebajado = rebajaDe(linea, { tasa: tasaDe(linea), importe: importes[i]! })
    const renglon: RenglonVendido = {
      articulo: (linea.idArticulo && buscarLocalId('articulo', linea.idArticulo)) || '',
      nombre: textoVisibleLinea(linea),
      sku: linea.sku.trim(),
      cantidad: linea.cantidad,
      pagado: pagados[i]!,
      iva: ivas[i]!,
      costo: costo === undefined ? undefined : redondear2(costo * linea.cantidad),
      deLista: redondear2(importes[i]! + rebajado),
      rebajado,
      promocion: linea.idPromocion ?? '',
      lote: linea.idLote ?? '',
      vendedor: linea.vendedor || vendedorDe(venta),
    }
    return enLotes(renglon, linea)
  })
}

const IMPORTES = ['cantidad', 'piezas', 'pagado', 'iva', 'costo', 'deLista', 'rebajado'] as const

/** What there is more of now, and less, of each product. */
function diferencias(ahora: readonly RenglonVendido[], antes: readonly RenglonVendido[]): RenglonVendido[] {
  const netos = new Map<string, RenglonVendido>()
  const anotar = (signo: 1 | -1) => (renglon: RenglonVendido) => {
    const { articulo, nombre, promocion, lote, vendedor, costo, cantidad, piezas = cantidad } = renglon
    // Pieces that had cost something else stay apart: that cost may turn out to have been wrong.
    const deUna = costo === undefined || !piezas ? costo : redondear2(costo / piezas)
    const clave = JSON.stringify([articulo || nombre, promocion, lote, vendedor, deUna])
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

import type { DocumentoVenta } from '../document/DocumentoVenta'
import type { LineaDocumento } from '../document/LineaDocumento'
import { nombreLineaConDetalle } from '../document/textosDocumento'
import { IVA_GENERAL } from '../document/totales'
import { calcularFactura } from './calcularFactura'
import { agregaIva, type ModoIva } from './ModoIva'
import type { ImportesFactura, RenglonFactura, TasaFactura } from './SolicitudTimbrado'

type Venta = Pick<
  DocumentoVenta,
  'folio' | 'items' | 'ivaPorcentaje' | 'descuentoMonto' | 'total' | 'saldoPendiente'
>

interface OpcionesImportes {
  readonly modoIva?: ModoIva
  /** An invoice to the general public names no goods. */
  readonly paraPublico?: boolean
  /** Whether what a line sold is exempt: the line itself only knows that it had no VAT. */
  readonly esExento?: (linea: LineaDocumento) => boolean
}

/** Rates that were mixed when notes were joined tell nothing of one line: what has VAT has the usual one. */
const tasaConocida = (tasa: number) => ([8, IVA_GENERAL].includes(tasa) ? tasa : IVA_GENERAL)

function tasaDe(linea: LineaDocumento, { ivaPorcentaje }: Venta, { modoIva, esExento }: OpcionesImportes) {
  if (linea.tasaIva === 0) return esExento?.(linea) ? 'exento' : 0
  if (ivaPorcentaje <= 0 && (!modoIva || modoIva === 'SIN_IVA')) return 0
  return tasaConocida(linea.tasaIva ?? ivaPorcentaje)
}

/** One concept for each rate, as the tax authority wants it of sales without a name. */
function juntarPorTasa(renglones: readonly RenglonFactura[], folio: string): RenglonFactura[] {
  const porTasa = new Map<TasaFactura, number>()
  for (const { tasa, cantidad, precioUnitario } of renglones)
    porTasa.set(tasa, (porTasa.get(tasa) ?? 0) + cantidad * precioUnitario)
  return [...porTasa].map(([tasa, precioUnitario]) => ({
    descripcion: 'Venta',
    noIdentificacion: folio,
    claveProdServ: '01010101',
    claveUnidad: 'ACT',
    objetoImp: '02',
    cantidad: 1,
    precioUnitario,
    tasa,
  }))
}

/** What the invoice of a sale comes to: the very amount that was charged, unless VAT is put on top of it. */
export function importesDeVenta(venta: Venta, opciones: OpcionesImportes = {}): ImportesFactura {
  const { modoIva, paraPublico } = opciones
  const cobroIva = venta.ivaPorcentaje > 0
  const seDesglosa = !cobroIva && modoIva?.startsWith('DESGLOSAR')
  const seAgrega = !cobroIva && agregaIva(modoIva)
  const facturado = !cobroIva && modoIva?.endsWith('_SALDO') ? venta.saldoPendiente : venta.total
  const parte = venta.total > 0 ? facturado / venta.total : 1

  const renglones = venta.items.map((linea): RenglonFactura => {
    const tasa = tasaDe(linea, venta, opciones)
    const incluido = seDesglosa && tasa !== 'exento' ? 1 + tasa / 100 : 1
    return {
      descripcion: nombreLineaConDetalle(linea),
      noIdentificacion: linea.sku,
      claveProdServ: linea.claveProdServ,
      claveUnidad: linea.claveUnidad,
      objetoImp: linea.objetoImp,
      cantidad: linea.cantidad,
      precioUnitario: (linea.precioUnitario * parte) / incluido,
      tasa,
    }
  })
  return calcularFactura(paraPublico ? juntarPorTasa(renglones, venta.folio) : renglones, {
    descuento: venta.descuentoMonto * parte,
    descuentoConIva: !seAgrega,
    total: seAgrega ? undefined : facturado,
  })
}

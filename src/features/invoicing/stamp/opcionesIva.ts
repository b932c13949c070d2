import { type DetalleVenta, esDeCinta, seDebe, seFio } from '#business/document/DocumentoVenta'
import type { ModoIva } from '#business/invoice/ModoIva'
import { pasoACinta } from '#features/accounts/enCinta'
import { formatearDinero } from '#ui/text/formato'

type OpcionIva = 'AGREGAR' | 'DESGLOSAR' | 'SIN_IVA'

/** Goods with VAT that were sold without it: what has none by itself needs no choice. */
const necesitaIva = ({ ivaPorcentaje, items }: DetalleVenta): boolean =>
  ivaPorcentaje <= 0 && items.some(({ tasaIva, precioUnitario }) => tasaIva !== 0 && precioUnitario > 0)

/** "IVA 16%", or "IVA" where the goods have different rates: near the border most have 8 %. */
function ivaDe({ items }: DetalleVenta): string {
  const tasas = new Set(
    items.flatMap(({ tasaIva = 16, precioUnitario }) => (tasaIva && precioUnitario > 0 ? tasaIva : [])),
  )
  return tasas.size === 1 ? `IVA ${[...tasas][0]}%` : 'IVA'
}

export function opcionesIva(venta: DetalleVenta): { valor: OpcionIva; etiqueta: string }[] {
  if (!necesitaIva(venta)) return []
  const sinIva = { valor: 'SIN_IVA' as const, etiqueta: 'Sin IVA (tasa 0%)' }
  if (seFio(venta) && seDebe(venta))
    return [
      { valor: 'AGREGAR', etiqueta: `Subtotal + ${ivaDe(venta)} (la deuda aumenta)` },
      { valor: 'DESGLOSAR', etiqueta: 'El subtotal es el total (IVA incluido, desglosado)' },
      sinIva,
    ]
  const incluido = { valor: 'DESGLOSAR' as const, etiqueta: 'Con IVA (el subtotal ya incluye IVA)' }
  // VAT on top is put on the tape itself, where it is owed.
  if (esDeCinta(venta) || pasoACinta(venta)) return [incluido, sinIva]
  return [
    incluido,
    { valor: 'AGREGAR', etiqueta: `+${ivaDe(venta)} (se cobra al cliente; sube total y corte)` },
    sinIva,
  ]
}

/** Of a credit sale that was paid in part either all is invoiced or what is still owed. */
export const eligeMonto = (venta: DetalleVenta, opcion: OpcionIva | undefined): boolean =>
  seFio(venta) &&
  seDebe(venta) &&
  venta.total - venta.saldoPendiente > 0.009 &&
  (opcion === 'AGREGAR' || opcion === 'DESGLOSAR')

export const modoIvaDe = (opcion: OpcionIva | undefined, soloSaldo: boolean): ModoIva | undefined =>
  soloSaldo && (opcion === 'AGREGAR' || opcion === 'DESGLOSAR') ? `${opcion}_SALDO` : opcion

/** What the choice does to the amounts, in words. `facturado` is what the invoice comes to. */
export function pistaIva(venta: DetalleVenta, modo: ModoIva | undefined, facturado: number): string {
  const { total, saldoPendiente: saldo } = venta
  const iva = formatearDinero(facturado - (modo?.endsWith('_SALDO') ? saldo : total))
  switch (modo) {
    case 'AGREGAR_SALDO':
      return `Factura solo el saldo: ${formatearDinero(saldo)} + IVA ${iva} = ${formatearDinero(facturado)}. Los artículos se ajustan a ese monto y la deuda pasa a ${formatearDinero(facturado)}.`
    case 'AGREGAR':
      if (eligeMonto(venta, modo))
        return `Factura ${formatearDinero(total)} + IVA ${iva} = ${formatearDinero(facturado)}. La deuda pasa de ${formatearDinero(saldo)} a ${formatearDinero(saldo + facturado - total)}.`
      return seFio(venta) && saldo > 0.009
        ? `Al timbrar, el total y la deuda suben ${iva} de IVA.`
        : `Cobra al cliente el IVA: ${formatearDinero(total)} + IVA ${iva} = ${formatearDinero(facturado)}. Entra hoy a la caja.`
    case 'DESGLOSAR_SALDO':
      return `Factura solo el saldo: ${formatearDinero(saldo)} con IVA incluido. Los artículos se ajustan a ese monto y la deuda no cambia.`
    case 'DESGLOSAR':
      return `La factura separa base + ${ivaDe(venta)} y el total queda igual al de la venta.`
    case 'SIN_IVA':
      return 'La factura saldrá con IVA tasa 0%: solo para productos que realmente tienen tasa 0.'
    default:
      return ''
  }
}

import { cobradoEn, formaDeCobro } from '#business/document/cobros'
import { type DetalleVenta, sePagaDespues } from '#business/document/DocumentoVenta'
import { claveInicialFormaPago, formaPagoPorClave } from '#business/document/FormaPagoElegida'
import { formaDePago } from '#business/document/formaDePago'
import { leerCobroSinVenta } from '#business/drawer/cobroSinVenta'
import { FORMA_SAT } from '#business/sat/CatalogosSat'

/**
 * The payment form of a sale whose larger part was a deposit: the till only asked how the rest was paid, and in cash where there was
 * none. Nothing where the sale says the same, or somebody has put it right.
 */
export async function formaDelAnticipo(venta: DetalleVenta): Promise<string | undefined> {
  const { encargo, formaPagoSat } = venta
  if (!encargo?.anticipo || sePagaDespues(venta)) return undefined
  const dejado = await leerCobroSinVenta(encargo.id)
  const pagado = {
    EFECTIVO: dejado.efectivo + cobradoEn(venta, 'EFECTIVO'),
    TARJETA: dejado.tarjeta + cobradoEn(venta, 'TARJETA'),
    TRANSFERENCIA: dejado.transferencia + cobradoEn(venta, 'TRANSFERENCIA'),
  }
  const formas = Object.keys(pagado) as (keyof typeof pagado)[]
  const mayor = formas.reduce((una, otra) => (pagado[otra] > pagado[una] ? otra : una))
  const corregida = encargo.anticipo >= venta.total && formaDePago(venta) !== 'Anticipo'
  const dicha = formaDeCobro(formaPagoPorClave(claveInicialFormaPago(formaPagoSat))!.formaInterna)
  return corregida || dicha === mayor || !pagado[mayor] ? undefined : FORMA_SAT[mayor]
}

import { PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import type { EncargoVenta } from '#business/document/EncargoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { calcularTotales, IVA_GENERAL } from '#business/document/totales'
import { precioSinIva } from '#business/price/precioConIva'
import type { ParteOperacion } from '#data/records/Registros'
import { elegirCobro } from '#features/card-terminal/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { despuesDeVender } from './despuesDeVender'
import { permiteVender } from './guardias'
import { lineaLibre } from './lines/lineas'
import { revisarReloj } from './revisarReloj'
import { ventaDeEncargo } from './ventaDeEncargo'

interface ConceptoPorCobrar {
  /** What ends with the sale, as a stay in the car park: however often it is charged, it is one sale. */
  readonly encargo: Omit<EncargoVenta, 'anticipo'>
  readonly concepto: string
  readonly notas?: string
  /** What the customer pays. */
  readonly importe: number
  /** What is saved together with the sale, once it is known how it was paid. */
  readonly ademas?: (tipoCobro: string) => ParteOperacion | undefined
}

/**
 * Charges one thing that isn't in the catalogue, as a stay in the car park, beside whatever is open on the till. Tells how the
 * customer paid; nothing where he didn't.
 */
export async function cobrarConcepto({
  encargo,
  concepto,
  notas = '',
  importe,
  ademas,
}: ConceptoPorCobrar): Promise<FormaPagoElegida | undefined> {
  if (!permiteVender() || !(await revisarReloj())) return
  const { uuid, documento } = await ventaDeEncargo(encargo)
  if (documento)
    return void mostrarAviso('Ventas', `${encargo.titulo} ya se cobró con la venta ${documento.folio}.`)
  const lineas = [lineaLibre(concepto, 1, precioSinIva(importe))]
  const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: IVA_GENERAL })
  const pago = await elegirCobro(uuid, totales.total)
  if (!pago) return
  const nuevo = {
    uuid,
    lineas,
    totales,
    nombreCliente: PUBLICO_GENERAL,
    descripcion: concepto,
    notas,
    aCredito: false,
    encargo: { ...encargo, anticipo: 0 },
  }
  const venta = await buscar('ServicioVentas').crearVenta(nuevo, pago, ademas?.(pago.tipoCobro))
  void despuesDeVender(venta)
  return pago
}

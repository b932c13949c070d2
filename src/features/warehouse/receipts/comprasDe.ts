import { costoSinIva, type Ingreso, type LineaIngreso } from './Ingreso'
import { obtenerIngresos } from './ServicioIngresos'

interface Compra {
  readonly ingreso: Ingreso
  readonly lineas: readonly LineaIngreso[]
  /** What it cost without VAT, and its VAT. */
  readonly neto: number
  readonly iva: number
}

/** What was received on these local days, both counted, the newest first. */
export async function comprasDe({
  desde,
  hasta,
}: {
  readonly desde: Date
  readonly hasta: Date
}): Promise<readonly Compra[]> {
  const servicio = obtenerIngresos()
  await Promise.all([servicio.ingresos.carga, servicio.lineas.carga])
  const fin = new Date(hasta).setHours(24, 0, 0, 0)
  return servicio.ingresos.todos
    .filter(({ fecha, cancelado }) => !cancelado && fecha && fecha >= desde && +fecha < fin)
    .sort((uno, otro) => Number(otro.fecha) - Number(uno.fecha))
    .map(ingreso => {
      const lineas = servicio.lineasDe(ingreso)
      const contado = { ...ingreso, ...servicio.totalesDe(ingreso) }
      return { ingreso: contado, lineas, ...costoSinIva(lineas, ingreso) }
    })
}

import { cargarCampanas, promocionVigente } from '#business/price/campanas'
import { redondear2 } from '#data/database/valores'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'

/** What one campaign has sold, and what it has cost the shop in discounts. */
export interface ResumenCampana {
  readonly id: string
  readonly nombre: string
  readonly ventas: number
  readonly vendido: number
  readonly descuento: number
  readonly desde?: Date
  readonly hasta?: Date
  readonly activa: boolean
}

const DESDE_SIEMPRE = new Date(2000, 0, 1)

/** Every campaign, also one that nobody has bought by yet. */
export async function resumirCampanas(): Promise<ResumenCampana[]> {
  const ahora = new Date()
  const campanas = await cargarCampanas()
  const sumas = await obtenerLineasVendidas().sumar({ desde: DESDE_SIEMPRE, hasta: ahora }, 'promocion')
  return campanas.map(campana => {
    const suma = sumas.find(({ clave }) => clave === campana.id)
    return {
      id: campana.id,
      nombre: campana.titulo,
      ventas: suma?.ventas ?? 0,
      vendido: suma?.pagado ?? 0,
      descuento: suma ? redondear2(suma.deLista - suma.pagado) : 0,
      desde: campana.desde,
      hasta: campana.hasta,
      activa: promocionVigente(campana, ahora),
    }
  })
}

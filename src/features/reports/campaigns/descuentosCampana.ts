import { promocionVigente } from '#business/price/campanas'
import { obtenerCampanas } from '#business/price/ListaCampanas'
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
  const lista = obtenerCampanas()
  await lista.carga
  const sumas = await obtenerLineasVendidas().porCampana({ desde: DESDE_SIEMPRE, hasta: ahora })
  const sumaDe = (id: string) => {
    const { ventas = 0, vendido = 0, descuento = 0 } = sumas.find(({ campana }) => campana === id) ?? {}
    return { id, ventas, vendido, descuento }
  }
  return [
    ...lista.todos.map(campana => ({
      ...sumaDe(campana.idUuid),
      nombre: campana.titulo,
      desde: campana.desde,
      hasta: campana.hasta,
      activa: promocionVigente(campana, ahora),
    })),
    // Its sales are here and it isn't, or not yet: what it took off was taken off all the same.
    ...sumas
      .filter(({ campana }) => !lista.porUuid(campana))
      .map(({ campana }) => ({ ...sumaDe(campana), nombre: 'Campaña sin datos', activa: false })),
  ]
}

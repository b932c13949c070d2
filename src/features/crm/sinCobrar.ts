import { leerJson, leerObjeto, leerRealFlexible, redondear6 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import { formatearCantidad } from '#ui/text/formato'
import { documentosDe, fueraDe, sigueEnPie, type VinculoHoja, vinculosDe } from './ListaDocumentosHoja'
import {
  esperaCobro,
  estaCerrada,
  type Hoja,
  type MaterialHoja,
  materialesComoLineas,
  materialesDe,
  obtenerListaHojas,
  obtenerMaterialesHoja,
} from './ListaHojas'

const leidos = new WeakMap<Hoja, Readonly<Record<string, unknown>>>()

/** Lists ask it of thousands, again with each change. */
function cantidades(hoja: Hoja, texto: string) {
  const leido = leidos.get(hoja) ?? leerObjeto(leerJson(texto))
  leidos.set(hoja, leido)
  return leido
}

function enDocumentos(hoja: Hoja, conCotizaciones = false) {
  const suyos = new Set(
    documentosDe(hoja).flatMap(uno =>
      (uno.esVenta || conCotizaciones) && sigueEnPie(uno) ? uno.vinculados : [],
    ),
  )
  return vinculosDe(hoja.idUuid).filter(({ documento }) => suyos.has(documento))
}

/** A document that was typed at the till has it all. */
const fueraDeEstos = (vinculos: readonly VinculoHoja[], materiales: readonly MaterialHoja[]) =>
  vinculos.some(vinculo => !vinculo.materiales) ? [] : fueraDe(vinculos, materiales)

/** What stands in no sale that is linked to the sheet. */
export const fueraDeVentas = (hoja: Hoja, materiales: readonly MaterialHoja[]): MaterialHoja[] =>
  fueraDeEstos(enDocumentos(hoja), materiales)

/** What the office still has to see to once the work is over: of what was only to be quoted, nothing that is. */
export const porAtender = (hoja: Hoja, materiales: readonly MaterialHoja[]): MaterialHoja[] =>
  fueraDeEstos(enDocumentos(hoja, hoja.tipo === 'COTIZACION'), materiales)

/** Its sales were made of its materials: what was typed at the till may be something else. */
export const seSabeVendido = (hoja: Hoja): boolean => enDocumentos(hoja).every(({ materiales }) => materiales)

/** What is charged with the sheet: a sale that was linked to it may have some already. One that may have all of it is asked about. */
export function materialesPorCobrar(id: string) {
  const hoja = obtenerListaHojas().porUuid(id)
  const todos = materialesDe(id)
  const faltan = hoja ? fueraDeVentas(hoja, todos) : todos
  return materialesComoLineas(faltan.length ? faltan : todos)
}

/**
 * What stands on a sheet that has ended, but wasn't there when it did: a phone without signal had added it, and it is in no sale.
 * Of a material of which there is more by now, only the rest.
 */
export function sinCobrar(hoja: Hoja): MaterialHoja[] {
  const { idUuid, venta, cobrados, alCerrar } = hoja
  if (esperaCobro(hoja)) return porAtender(hoja, materialesDe(idUuid))
  const vistos = venta ? cobrados : estaCerrada(hoja) ? alCerrar : ''
  if (!vistos) return []
  const pagado = cantidades(hoja, vistos)
  return materialesDe(idUuid).flatMap(material => {
    const cantidad = redondear6(material.cantidad - (leerRealFlexible(pagado[material.idUuid]) ?? 0))
    return cantidad > 0 ? { ...material, cantidad } : []
  })
}

/** What the office has to do with them: who was only visited hasn't bought anything. */
export const queFalta = ({ tipo, venta }: Pick<Hoja, 'tipo' | 'venta'>): 'cotizar' | 'cobrar' =>
  tipo === 'COTIZACION' && !venta ? 'cotizar' : 'cobrar'

export const textoMateriales = (materiales: readonly MaterialHoja[]): string =>
  materiales.map(({ cantidad, descripcion }) => `${formatearCantidad(cantidad)} × ${descripcion}`).join(', ')

/** They go onto a new sheet for the same customer, which is charged like any other. Nothing where nothing is left to charge. */
export async function pasarAOtraHoja(hoja: Hoja): Promise<Hoja | undefined> {
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const faltan = sinCobrar(hojas.porUuid(hoja.idUuid) ?? hoja)
  if (!faltan.length) return undefined
  const { titulo, tipo, cliente, nombreCliente, lugar, persona } = hoja
  const nueva = hojas.nuevo({
    titulo,
    tipo,
    cliente,
    nombreCliente,
    lugar,
    persona,
    fechaProgramada: new Date(),
  })
  const partes = faltan.flatMap(falta => {
    const visto = materiales.porUuid(falta.idUuid)!
    const resto = redondear6(visto.cantidad - falta.cantidad)
    if (!resto) return materiales.cambio({ ...visto, hoja: nueva.idUuid }, visto)
    const { idUuid: _, ...datos } = falta
    return [
      materiales.cambio({ ...visto, cantidad: resto }, visto),
      materiales.cambio(materiales.nuevo({ ...datos, hoja: nueva.idUuid })),
    ]
  })
  return hojas.guardar(nueva, undefined, unirPartes(partes))
}

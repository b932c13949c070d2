/** What other features may ask of the exchanges. */
import { redondear2 } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'
import { type LineaCambio, obtenerCambios } from './ListaCambios'

const sumar = (lineas: readonly LineaCambio[], cifra: 'sinIva' | 'costo') =>
  lineas.reduce((suma, linea) => suma + linea.cantidad * linea[cifra], 0)

/**
 * What exchanges and returns earned or cost on each of these days, without VAT: the money that was paid or given back, less what
 * the goods had cost. What came back damaged is worth nothing any more.
 */
export async function gananciaPorCambios({
  desde,
  hasta,
}: {
  readonly desde: Date
  readonly hasta: Date
}): Promise<ReadonlyMap<string, number>> {
  const lista = obtenerCambios()
  await lista.carga
  const porDia = new Map<string, number>()
  const [primero, ultimo] = [fechaIso(desde), fechaIso(hasta)]
  for (const { fecha, entro, salio, danada } of lista.todos) {
    const dia = fecha ? fechaIso(fecha) : ''
    if (dia < primero || dia > ultimo) continue
    const dinero = sumar(salio, 'sinIva') - sumar(entro, 'sinIva')
    const mercancia = sumar(salio, 'costo') - (danada ? 0 : sumar(entro, 'costo'))
    porDia.set(dia, redondear2((porDia.get(dia) ?? 0) + dinero - mercancia))
  }
  return porDia
}

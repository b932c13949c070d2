import { sinCosto } from '#business/article/Articulo'
import type { RenglonDevuelto } from '#business/document/RenglonVendido'
import { redondear2 } from '#data/database/valores'
import { buscarOpcional } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { type Cambio, type LineaCambio, obtenerCambios } from './ListaCambios'

type Importes = Pick<RenglonDevuelto, 'pagado' | 'iva' | 'costo' | 'deLista' | 'rebajado'>

/** Older ones, and what was sold without anybody knowing its cost, take that of today, as their sale does. */
function costoDe({ articulo, costo }: LineaCambio): number | undefined {
  const suyo = buscarOpcional('ListaArticulos')?.porUuid(articulo)
  return costo || (suyo && !sinCosto(suyo) ? suyo.precioCompra : undefined)
}

/** Its pieces that belong to a batch stand apart, as in a sale: a producer's, or those of one cost. */
function renglonesDe(linea: LineaCambio, signo: 1 | -1, { danada, ...cambio }: Cambio): RenglonDevuelto[] {
  const { articulo, nombre, cantidad, precio, sinIva, vendedor, promocion, rebajado, lotes } = linea
  /** What came back damaged is worth nothing any more. */
  const vale = danada && signo < 0 ? 0 : signo
  const importesDe = (piezas: number, pagado: number, costo: number | undefined): Importes => {
    const total = signo * redondear2(pagado * piezas)
    const neto = signo * redondear2((precio ? (pagado * sinIva) / precio : 0) * piezas)
    const rebaja = signo * redondear2(rebajado * piezas)
    return {
      pagado: total,
      iva: redondear2(total - neto),
      costo: vale && costo === undefined ? undefined : vale * redondear2((costo ?? 0) * piezas),
      deLista: redondear2(total + rebaja),
      rebajado: rebaja,
    }
  }
  const entera = {
    articulo,
    nombre,
    sku: '',
    lote: '',
    vendedor,
    promocion,
    dia: cambio.fecha ? fechaIso(cambio.fecha) : '',
    sucursal: cambio.sucursal,
    cantidad: signo * cantidad,
  }
  const todo = importesDe(cantidad, precio, costoDe(linea))
  const deLotes = lotes
    .filter(({ lote }) => lote)
    .map(({ lote, cantidad: piezas, costo, pagado }) => ({
      ...entera,
      ...importesDe(piezas, pagado, costo),
      lote,
      cantidad: 0,
      piezas: signo * piezas,
    }))
  const resto = (de: keyof Importes) =>
    todo[de] === undefined
      ? undefined
      : redondear2(deLotes.reduce((queda, parte) => queda - (parte[de] ?? 0), todo[de] ?? 0))
  const importes = Object.fromEntries(
    (Object.keys(todo) as (keyof Importes)[]).map(de => [de, resto(de)]),
  ) as unknown as Importes
  return [{ ...entera, ...importes, ...(deLotes.length && { piezas: 0 }) }, ...deLotes]
}

/** What customers brought back in these days, and what they got for it. */
export async function loDevuelto({
  desde,
  hasta,
}: {
  readonly desde: Date
  readonly hasta: Date
}): Promise<RenglonDevuelto[]> {
  const lista = obtenerCambios()
  await lista.carga
  const [primero, ultimo] = [fechaIso(desde), fechaIso(hasta)]
  return lista.todos
    .filter(({ fecha }) => fecha && fechaIso(fecha) >= primero && fechaIso(fecha) <= ultimo)
    .flatMap(cambio => [
      ...cambio.entro.flatMap(linea => renglonesDe(linea, -1, cambio)),
      ...cambio.salio.flatMap(linea => renglonesDe(linea, 1, cambio)),
    ])
}

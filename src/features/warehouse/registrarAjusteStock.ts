import type { Articulo } from '#business/article/Articulo'
import { conCostoDeHoy } from '#business/goods/costoConsignado'
import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Parte } from '#business/goods/Lote'
import { moverMercancia, uuidMovimiento } from '#business/goods/moverMercancia'
import { abrirLotes } from '#business/goods/tomarDeLotes'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import { exigirMismaBase } from '#data/records/exigirMismaBase'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { conCambio } from '#ui/text/formato'

interface LineaAjuste {
  readonly articulo: Pick<Articulo, 'idArticulo' | 'idUuid' | 'nombre'>
  /** UUID of its size or colour, where that was said. */
  readonly variante?: string
  /** UUID of its batch; else goods go out of the same ones as at the till. */
  readonly lote?: string
  /** The numbers of these pieces. */
  readonly series?: readonly string[]
  /** Above 0 comes in, below 0 goes out. */
  readonly delta: number
  readonly nota?: string
}

interface ResultadoAjuste {
  readonly stockAntes: number
  readonly stockDespues: number
}

/** Goods that go out, by the batches that they are of: what belonged to a producer is owed to him. */
function enLotes(
  { articulo, variante, lote, delta }: LineaAjuste,
  tomar: Awaited<ReturnType<typeof abrirLotes>>,
): readonly Parte[] {
  if (lote) {
    const suyo = obtenerLotes().porUuid(lote)
    return [{ lote, cantidad: delta, costo: (suyo && conCostoDeHoy(suyo).costoUnitario) || undefined }]
  }
  if (delta >= 0) return [{ cantidad: delta }]
  return tomar(articulo, -delta, variante).map(parte => ({ ...parte, cantidad: -parte.cantidad }))
}

/**
 * Changes the stock of one or several products for one reason ("MERMA", "CONTEO" …), all or none. The answer tells of each
 * line what there was before and what there is now: of its size, where it names one.
 */
export async function registrarAjusteStock(
  lineas: readonly LineaAjuste[],
  motivo: string,
  { uuid = nuevoUuid() } = {},
): Promise<ResultadoAjuste[]> {
  const stock = () =>
    lineas.map(({ articulo, variante }) => {
      const suyo = variante
        ? obtenerListaVariantes().porUuid(variante)
        : buscar('ListaArticulos').porUuid(articulo.idUuid)
      return suyo?.stock ?? 0
    })
  const base = exigirBase()
  await buscar('ListaArticulos').carga
  const antes = stock()
  const [primera] = lineas
  const tomar = await abrirLotes()
  const partes = await Promise.all(
    lineas.map((linea, lugar) =>
      moverMercancia(
        enLotes(linea, tomar).map(({ lote, cantidad, costo }, i) => ({
          articulo: linea.articulo.idUuid,
          cantidad: redondear3(cantidad),
          variante: linea.variante,
          lote,
          costo,
          series: i ? [] : linea.series,
          uuid: uuidMovimiento(uuid, lugar + i * lineas.length),
        })),
        { documento: uuid, motivo, nota: linea.nota ?? '' },
      ),
    ),
  )
  const parte = unirPartes(partes)
  if (primera && parte.filas.length) {
    const { articulo, delta } = primera
    const una = conCambio(articulo.nombre, delta)
    exigirMismaBase(base)
    await registrarOperacion({
      uuid,
      tipo: 'inventario.ajuste',
      descripcion: lineas.length === 1 ? una : `${una} y ${lineas.length - 1} más`,
      ...parte,
    })
  }
  const despues = stock()
  return antes.map((stockAntes, i) => ({ stockAntes, stockDespues: despues[i]! }))
}

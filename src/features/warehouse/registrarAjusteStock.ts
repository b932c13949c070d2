import type { Articulo } from '#business/article/Articulo'
import { ajusteExistencia } from '#business/article/ajusteExistencia'
import { uuidMovimiento } from '#business/goods/moverMercancia'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { formatearCantidad } from '#ui/text/formato'
import { gastarLotes } from './lots/cambiosLotes'

interface LineaAjuste {
  readonly articulo: Pick<Articulo, 'idArticulo' | 'idUuid' | 'nombre'>
  /** UUID of its size or colour, where that was said. */
  readonly variante?: string
  /** Above 0 comes in, below 0 goes out. */
  readonly delta: number
  readonly nota?: string
}

interface ResultadoAjuste {
  readonly stockAntes: number
  readonly stockDespues: number
}

/** Whether that operation, one with movements of its own, came about: the power may go out before anybody learns of it. */
export async function ajusteRegistrado(uuid: string): Promise<boolean> {
  const filas = await exigirBase().consultar('SELECT 1 FROM libro WHERE id = ?', [uuidMovimiento(uuid, 0)])
  return filas.length > 0
}

/**
 * Changes the stock of one or several products for one reason ("MERMA", "CONTEO" …), all or none. The answer tells of each
 * line what there was before and what there is now.
 */
export async function registrarAjusteStock(
  lineas: readonly LineaAjuste[],
  motivo: string,
  { uuid = nuevoUuid() } = {},
): Promise<ResultadoAjuste[]> {
  const stock = () =>
    lineas.map(({ articulo }) => buscar('ListaArticulos').porUuid(articulo.idUuid)?.stock ?? 0)
  const antes = stock()
  const ajustes = lineas.map(({ articulo, variante, delta, nota = '' }, lugar) =>
    ajusteExistencia(articulo, redondear3(delta), nota, motivo, {
      uuid: uuidMovimiento(uuid, lugar),
      variante,
    }),
  )
  const [primera] = lineas
  const filas = ajustes.flatMap(ajuste => ajuste.filas)
  if (primera && filas.length) {
    const { articulo, delta } = primera
    const salen = await gastarLotes(lineas.map(linea => ({ ...linea, cantidad: -linea.delta })))
    const una = `${articulo.nombre} (${delta > 0 ? '+' : ''}${formatearCantidad(delta)})`
    await registrarOperacion({
      uuid,
      tipo: 'inventario.ajuste',
      descripcion: lineas.length === 1 ? una : `${una} y ${lineas.length - 1} más`,
      enEquipo: tx => {
        for (const ajuste of ajustes) ajuste.enEquipo(tx)
        salen(tx)
      },
      filas,
    })
  }
  const despues = stock()
  return antes.map((stockAntes, i) => ({ stockAntes, stockDespues: despues[i]! }))
}

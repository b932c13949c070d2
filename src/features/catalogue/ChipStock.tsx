import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { ASPECTO_STOCK, nivelStock } from '#business/article/nivelStock'
import { existenciaDe } from '#business/goods/apartadas'
import { EtiquetaColor } from '#ui/text/EtiquetaColor'

/** How much there is of a product, with a badge where that isn't enough. A service has none to show. */
export const ChipStock = observer(({ articulo }: { articulo: Articulo }) => {
  if (articulo.esServicio) return null
  const [nivel, texto] = [nivelStock(articulo), `stock: ${existenciaDe(articulo)}`]
  return nivel === 'ok' ? <span>{texto}</span> : <EtiquetaColor {...ASPECTO_STOCK[nivel]} texto={texto} />
})

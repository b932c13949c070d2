import { obtenerUniones } from '#business/article/ListaUniones'
import type { Cliente } from '#business/customer/Cliente'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { netoDeLista, precioSinIva, tasaPropia } from '#business/price/precioConIva'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { elegirVariante } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { lineaLibre, sumarArticulo } from './lines/lineas'

interface ArticuloEncargado {
  /** UUIDs of the product, and of its size or colour. */
  readonly articulo: string
  readonly variante?: string
  readonly cantidad: number
  /** What the customer pays for one. Whoever asks knows whose price it is: a workshop has its own. */
  readonly precio: number
  readonly nombre?: string
}

/** What the catalogue lacks. */
interface TrabajoEncargado {
  readonly nombre: string
  readonly cantidad: number
  readonly precio: number
}

export type LineaEncargada = ArticuloEncargado | TrabajoEncargado

/** A mere text. What was a product until it was deleted is taxed as it was. */
function lineaSinArticulo(pedida: LineaEncargada): LineaDocumento {
  const { nombre, cantidad } = pedida
  const precio = precioSinIva(pedida.precio)
  const eliminado = 'articulo' in pedida && buscar('ListaArticulos').guardado(pedida.articulo)
  if (!eliminado) return lineaLibre(nombre || 'Artículo', cantidad, precio)
  return {
    ...lineaLibre(nombre || eliminado.nombre, cantidad, netoDeLista(precio, eliminado)),
    claveProdServ: eliminado.claveProdServ,
    claveUnidad: eliminado.claveUnidad,
    objetoImp: eliminado.objetoImp,
    tasaIva: tasaPropia(eliminado),
  }
}

/** As the till has them. */
export function lineasDe(pedida: LineaEncargada): readonly LineaDocumento[] {
  const { cantidad, nombre } = pedida
  const articulo = 'articulo' in pedida && buscar('ListaArticulos').porUuid(pedida.articulo)
  if (!articulo) return [lineaSinArticulo(pedida)]
  const variante = pedida.variante ? obtenerListaVariantes().porUuid(pedida.variante) : undefined
  const precioUnitario = netoDeLista(precioSinIva(pedida.precio), articulo)
  // The record's name tells the size, too: the line does so by itself, and he may take another one.
  const suyo = variante ? undefined : nombre
  return sumarArticulo([], { articulo, cantidad, variante, nombre: suyo }).map(linea => ({
    ...linea,
    precioUnitario,
  }))
}

/** A product that was joined to another one since is that one now. */
async function conUnidos(lineas: readonly LineaEncargada[]): Promise<readonly LineaEncargada[]> {
  const uniones = obtenerUniones()
  await uniones.carga
  return lineas.map(linea =>
    'articulo' in linea
      ? {
          ...linea,
          articulo: uniones.quedaDe(linea.articulo),
          variante: linea.variante && uniones.quedaDe(linea.variante),
        }
      : linea,
  )
}

/** Of what was agreed without a size or colour somebody says now which one he gets; nothing where he went back. */
export async function conVariantes(
  pedidas: readonly LineaEncargada[],
): Promise<readonly LineaEncargada[] | undefined> {
  const lineas = await conUnidos(pedidas)
  if (!moduloEnUso('variantes')) return lineas
  const dichas = []
  for (const linea of lineas) {
    const articulo =
      'articulo' in linea && !linea.variante ? buscar('ListaArticulos').porUuid(linea.articulo) : undefined
    const variante = articulo && (await elegirVariante(articulo))
    if (variante === 'cancelada') return undefined
    dichas.push(variante ? { ...linea, variante: variante.idUuid } : linea)
  }
  return dichas
}

export const comprador = (cliente: Cliente) => ({
  idCliente: cliente.idCliente,
  nombreCliente: cliente.aliasCliente.trim() || cliente.nombreCliente.trim(),
})

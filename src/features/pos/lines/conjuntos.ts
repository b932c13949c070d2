import type { Articulo } from '#business/article/Articulo'
import type { Kit } from '#business/article/Kit'
import type { LineaPrecargaVenta } from '#business/article/PrecargaVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { articuloDeKit } from '#business/price/articuloDeKit'
import { netoDeLista } from '#business/price/precioConIva'
import { precioDeVenta } from '#business/price/precioDeVenta'

type BuscarArticulo = (numero: number) => Articulo | undefined

/** A kit as one line that names its parts. A part that nobody can name is left out and counted. */
export function lineaDeKit(
  kit: Kit,
  articulo: BuscarArticulo,
): { linea: LineaDocumento | undefined; omitidos: number; eliminados: readonly string[] } {
  // The shop has them no longer: a ticket that named them would promise what nobody can hand over.
  const seFue = (item: Kit['items'][number]) => item.idArticulo > 0 && !articulo(item.idArticulo)
  const eliminados = kit.items
    .filter(seFue)
    .map(({ nombreArticulo }) => nombreArticulo.trim() || 'un artículo')
  const componentes = kit.items
    .filter(item => !seFue(item))
    .map(item => {
      const deCatalogo = articulo(item.idArticulo)
      return {
        idArticulo: deCatalogo?.idArticulo,
        cantidad: item.cantidad,
        nombre: deCatalogo?.nombre.trim() || item.nombreArticulo.trim(),
        sku: item.skuArticulo.trim() || (deCatalogo?.sku.trim() ?? ''),
      }
    })
  const componentesKit = componentes.filter(componente => componente.nombre)
  const omitidos = kit.items.length - componentesKit.length
  if (componentesKit.length === 0) return { linea: undefined, omitidos, eliminados }
  const partes = componentesKit.map(({ idArticulo, cantidad }) => ({
    articulo: idArticulo === undefined ? undefined : articulo(idArticulo),
    cantidad,
  }))
  const linea: LineaDocumento = {
    idKit: kit.idKit,
    // Its own text would still promise what is gone.
    nombreArticulo: (eliminados.length === 0 && kit.descripcionCotizacion.trim()) || kit.nombreKit,
    nombreArticuloCatalogo: kit.nombreKit,
    nombreArticuloEsHtml: false,
    sku: kit.sku.trim(),
    skuProveedor: kit.skuProveedor.trim() || undefined,
    claveProdServ: kit.claveProdServ,
    claveUnidad: kit.claveUnidad,
    objetoImp: kit.objetoImp,
    ...precioDeVenta(articuloDeKit(kit, partes), { cantidad: 1 }).deLinea,
    cantidad: 1,
    esDineroPersonal: false,
    componentesKit,
  }
  return { linea, omitidos, eliminados }
}

export interface LineaPrecarga {
  readonly articulo: Articulo
  readonly cantidad: number
  /** Without VAT. */
  readonly precio: number
  /** Empty: its own, or what somebody has written on its line already. */
  readonly nombre: string
}

/** What of a template can be sold here; the rest is counted. */
export function lineasDePrecarga(
  items: readonly LineaPrecargaVenta[],
  buscar: BuscarArticulo,
): { lineas: readonly LineaPrecarga[]; omitidos: number } {
  const lineas = items.flatMap(({ idArticulo, cantidad, precioUnitario, nombreLinea }) => {
    const articulo = buscar(idArticulo)
    const nombre = nombreLinea.trim()
    if (!articulo || cantidad <= 0) return []
    return [{ articulo, cantidad, precio: netoDeLista(precioUnitario, articulo), nombre }]
  })
  return { lineas, omitidos: items.length - lineas.length }
}

import type { Articulo } from '#business/article/Articulo'
import { enSuUnidad } from '#business/article/enSuUnidad'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { apartadasDe, sumarApartadas } from '#business/goods/apartadas'
import { textoPorMedida } from '#business/price/textoPorMedida'
import { redondear3 } from '#data/database/valores'
import type { Ajustes } from '#data/settings/ajustes'
import { buscarOpcional } from '#registry'

/** What a customer reads of a product, in a chat or under its photo. What is empty is left out. */
export interface DatosCompartir {
  readonly nombre: string
  readonly sku: string
  readonly precio: string
  readonly descripcion: string
  readonly disponible: string
}

type Opciones = Pick<Ajustes, 'compartirMostrarDescripcion' | 'compartirMostrarDisponibilidad'>

/** A document knows how many were sold of one that is out of the catalogue: they aren't to be had. */
const estaEnCatalogo = ({ idArticulo }: Articulo): boolean => {
  const lista = buscarOpcional('ListaArticulos')
  return !lista || lista.porNumero(idArticulo) !== undefined
}

/** What is put aside for one customer is promised to no other. */
const libres = ({ idUuid, stock }: Articulo): number =>
  Math.max(redondear3(stock - sumarApartadas(apartadasDe(idUuid))), 0)

/** `pagado` is what he will pay, VAT and all. */
export const datosParaCompartir = (
  articulo: Articulo,
  pagado: number,
  { compartirMostrarDescripcion, compartirMostrarDisponibilidad }: Opciones,
): DatosCompartir => ({
  nombre: articulo.nombre.trim(),
  sku: articulo.sku.trim() && `SKU: ${articulo.sku.trim()}`,
  precio: `Precio: ${textoPorMedida(pagado, articulo)}`,
  descripcion: compartirMostrarDescripcion ? textoPlanoDescripcion(articulo.descripcion) : '',
  disponible:
    compartirMostrarDisponibilidad && !articulo.esServicio && estaEnCatalogo(articulo)
      ? `Disponible: ${enSuUnidad(libres(articulo), articulo)}`
      : '',
})

/** With the marks that chats show as bold and italics. `foto`: where it can be seen, when it doesn't come along. */
export const textoCompartir = (
  { nombre, sku, precio, descripcion, disponible }: DatosCompartir,
  foto = '',
): string =>
  [
    `*${nombre}*`,
    sku && `_${sku}_`,
    `*${precio}*`,
    descripcion,
    disponible.replace(/^.+?:/, '*$&*'),
    foto && `*Imagen:* ${foto}`,
  ]
    .filter(Boolean)
    .join('\n')

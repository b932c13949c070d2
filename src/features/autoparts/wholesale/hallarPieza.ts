import type { Articulo } from '#business/article/Articulo'
import { compactarCodigo } from '#business/article/textosBusqueda'
import { buscar } from '#registry'
import { obtenerRefacciones } from '../IndiceRefacciones'

/** How a list names a part. */
interface SenasPieza {
  readonly numeroParte: string
  /** Empty where the list tells none. */
  readonly marcaPieza?: string
  /** The shop's own codes, where the list has them. */
  readonly codigos?: readonly string[]
}

/**
 * The product that a row of a list means: the one of that maker with this part number, else one with that barcode or SKU.
 * Another maker's part of the same number is another part; where several can be meant, none is.
 */
export function hallarPieza({
  numeroParte,
  marcaPieza = '',
  codigos = [],
}: SenasPieza): Articulo | undefined {
  const refacciones = obtenerRefacciones()
  const lista = buscar('ListaArticulos')
  const numero = compactarCodigo(numeroParte)
  const marca = marcaPieza.trim().toUpperCase()
  const conNumero = refacciones.fichas
    .por('codigo', numero)
    .filter(ficha => numero && compactarCodigo(ficha.numero_parte) === numero)
    .flatMap(ficha => {
      const articulo = lista.porUuid(ficha.id_producto)
      return articulo ? [{ articulo, marca: ficha.marca_pieza }] : []
    })
  const deMarca = marca ? conNumero.filter(uno => uno.marca === marca) : conNumero
  const posibles = deMarca.length ? deMarca : conNumero.filter(uno => !uno.marca)
  if (posibles.length) return posibles.length === 1 ? posibles[0]!.articulo : undefined
  const esOtra = (articulo: Articulo) => {
    const { numero_parte = '', marca_pieza = '' } = refacciones.fichaDe(articulo) ?? {}
    return (
      (numero_parte !== '' && compactarCodigo(numero_parte) !== numero) ||
      (marca !== '' && marca_pieza !== '' && marca_pieza !== marca)
    )
  }
  for (const codigo of [...codigos, numeroParte]) {
    if (!codigo.trim()) continue
    const suyos = new Set([...lista.conBarras(codigo), ...lista.conClave(codigo, ['sku'])])
    const [articulo, otro] = [...suyos].filter(uno => !esOtra(uno))
    if (articulo && !otro) return articulo
  }
  return undefined
}

import type { Articulo } from '#business/article/Articulo'
import { compactarCodigo } from '#business/article/textosBusqueda'
import { buscar } from '#registry'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerRefacciones } from '../IndiceRefacciones'

/** How a list names a part. */
interface SenasPieza {
  readonly numeroParte: string
  /** Empty where the list tells none. */
  readonly marcaPieza?: string
  /** The shop's own codes, where the list has them. */
  readonly codigos?: readonly string[]
  /** What the list calls it. */
  readonly nombre?: string
}

interface PiezaHallada {
  readonly articulo: Articulo
  /** Only the shop's own key is the same: "1020" may be its oil and the wholesaler's pump. */
  readonly dudosa: boolean
}

const palabras = (nombre: string) => sinAcentos(nombre).match(/[a-z]{4,}/g) ?? []

/** Whether two names have a word in common; nothing where the list tells none. */
function seParecen(nombre: string, { nombre: suyo }: Articulo): boolean | undefined {
  const suyas = new Set(palabras(suyo))
  const otras = palabras(nombre)
  return otras.length ? otras.some(palabra => suyas.has(palabra)) : undefined
}

/**
 * The product that a row of a list means: the one of that maker with this part number, else one with that barcode or SKU.
 * Another maker's part of the same number is another part; where several can be meant, none is.
 */
export function hallarConDuda({
  numeroParte,
  marcaPieza = '',
  codigos = [],
  nombre = '',
}: SenasPieza): PiezaHallada | undefined {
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
  const [unica] = posibles
  if (unica) return posibles.length === 1 ? { articulo: unica.articulo, dudosa: false } : undefined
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
    if (!articulo || otro) continue
    const seSabe = codigos.includes(codigo) || lista.conBarras(codigo).includes(articulo)
    // A figure alone is anybody's; "PH-2870" isn't.
    return { articulo, dudosa: !seSabe && !(seParecen(nombre, articulo) ?? /[a-z]/i.test(codigo)) }
  }
  return undefined
}

/** The same for whoever can't ask: what is called something else altogether is another part. */
export function hallarPieza(senas: SenasPieza): Articulo | undefined {
  const hallada = hallarConDuda(senas)
  return hallada?.dudosa && seParecen(senas.nombre ?? '', hallada.articulo) === false
    ? undefined
    : hallada?.articulo
}

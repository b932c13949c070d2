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

const AGRUPAN = new Set(['juego', 'paquete', 'pieza', 'piezas'])
const palabras = (nombre: string) =>
  (sinAcentos(nombre).match(/[a-z]{4,}/g) ?? [])
    .filter(palabra => !AGRUPAN.has(palabra))
    .map(palabra => palabra.replace(/s$/, ''))

/**
 * Whether two names are of one kind of thing; nothing where the list tells none. What a name begins with is the thing itself: oil
 * is no oil pump.
 */
function seParecen(nombre: string, { nombre: suyo }: Articulo): boolean | undefined {
  const [suyas, otras] = [palabras(suyo), palabras(nombre)]
  const [cosa, otra] = [suyas[0], otras[0]]
  return otra ? cosa !== undefined && otras.includes(cosa) && suyas.includes(otra) : undefined
}

/** Makers give out such codes; a shorter one, or a mere figure, may be anybody's. */
const esDeFabricante = (codigo: string) => codigo.trim().length >= 8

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
    const iguales = seParecen(nombre, articulo)
    const conLetras = /[a-z]/i.test(codigo)
    const seSabe = lista.conBarras(codigo).includes(articulo) && esDeFabricante(codigo)
    // A figure alone is anybody's, whatever its column is called; "PH-2870" isn't.
    const esSuya = codigos.includes(codigo) ? conLetras || iguales !== false : (iguales ?? conLetras)
    return { articulo, dudosa: !seSabe && !esSuya }
  }
  return undefined
}

/** The same for whoever can't ask: what may be another part is another part. */
export function hallarPieza(senas: SenasPieza): Articulo | undefined {
  const { articulo, dudosa = false } = hallarConDuda(senas) ?? {}
  return dudosa ? undefined : articulo
}

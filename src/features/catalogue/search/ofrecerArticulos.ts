import type { Articulo } from '#business/article/Articulo'
import { buscarEscrito, notaDeResultados } from './buscarEscrito'
import { hallarEntero, partirLectura } from './codigoEntero'
import { pareceCodigo, seRefiereA } from './coincidencias'
import { enDescripciones } from './enDescripciones'

interface Ofrecidos {
  readonly articulos: readonly Articulo[]
  /** Where they aren't what was asked for. */
  readonly nota?: string
  /** Enter may take the first one: it was meant, and not only guessed. */
  readonly seguro: boolean
  /** Codes of theirs begin like what was typed: it is no code of a new product. */
  readonly deCodigo: boolean
  /** Where there is none: why the one that was meant isn't there, so that nobody takes it for missing. */
  readonly fuera?: string
}

interface Opciones {
  maximo: number
  /** Services have no stock to receive, adjust, count or give back. */
  conServicios?: boolean
  /** Which ones can be meant at all. */
  entra?: (articulo: Articulo) => boolean
}

/** The products to choose from for what is typed into a field, so that every field takes the same ones by itself. */
export function ofrecerArticulos(
  texto: string,
  { maximo, conServicios = false, entra = () => true }: Opciones,
): Ofrecidos {
  const { codigo, nombre } = partirLectura(texto)
  const resultado = buscarEscrito(texto)
  const porDescripcion =
    resultado.articulos.length > 0 || pareceCodigo(codigo) ? undefined : enDescripciones(nombre)
  const hallados = porDescripcion ?? resultado.articulos
  const articulos = hallados
    .filter(articulo => (conServicios || !articulo.esServicio) && entra(articulo))
    .slice(0, maximo)
  const [[primero], [otro]] = [articulos, hallados]
  const entero = hallarEntero(codigo)?.articulos
  const seguro = entero ? entero.length === 1 : primero && seRefiereA(nombre, primero, articulos.length)
  return {
    articulos,
    nota: !primero
      ? undefined
      : porDescripcion
        ? 'Lo dice su descripción:'
        : notaDeResultados(texto, resultado),
    seguro: Boolean(codigo && seguro && !porDescripcion),
    deCodigo: articulos.length > 0 && resultado.como === 'codigo',
    fuera:
      codigo && !primero && otro && (entero || seRefiereA(nombre, otro, hallados.length))
        ? `${otro.nombre} ${otro.esServicio && !conServicios ? 'es un servicio: no tiene existencias' : 'no se puede elegir aquí'}.`
        : undefined,
  }
}

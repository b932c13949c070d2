import type { Articulo } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { formaClave } from '#business/article/textosBusqueda'
import { fechaDeUuid } from '#data/database/ids'
import { buscar } from '#registry'

/** Two products with one code. Whichever till decides, the one that was there first stays. */
export interface Repetidos {
  readonly queda: Articulo
  readonly sobra: Articulo
  readonly codigo: string
}

/** Whoever has lived with two products of one code for longer means it. */
const RECIENTE_MS = 30 * 86_400_000

export const esReciente = ({ idUuid }: Articulo): boolean =>
  Math.abs(Date.now() - Number(fechaDeUuid(idUuid))) < RECIENTE_MS

const codigosDe = ({ codigoBarras, sku }: Articulo) => [codigoBarras, sku].filter(normalizarCodigo)

/** What both answer to, as the first one has it. */
const codigoComun = (uno: Articulo, otro: Articulo) => {
  const suyos = codigosDe(otro).map(normalizarCodigo)
  return codigosDe(uno).find(codigo => suyos.includes(normalizarCodigo(codigo)))
}

export function repetidoDe(articulo: Articulo): Repetidos | undefined {
  const lista = buscar('ListaArticulos')
  const otro = codigosDe(articulo)
    .flatMap(codigo => lista.conCodigo(codigo))
    .find(({ idUuid }) => idUuid !== articulo.idUuid)
  if (!otro) return undefined
  const [queda, sobra] = articulo.idUuid < otro.idUuid ? [articulo, otro] : [otro, articulo]
  return esReciente(sobra) ? { queda, sobra, codigo: codigoComun(queda, sobra)! } : undefined
}

/** As they are now; nothing once it has been settled, here or at another till. */
export function siguenRepetidos({ queda, sobra }: Repetidos): Repetidos | undefined {
  const lista = buscar('ListaArticulos')
  const [uno, otro] = [lista.porUuid(queda.idUuid), lista.porUuid(sobra.idUuid)]
  const codigo = uno && otro && codigoComun(uno, otro)
  return codigo ? { queda: uno, sobra: otro, codigo } : undefined
}

/** Nobody needs to look: a key may be given twice by chance, a name with it hardly. */
export const sonElMismo = ({ queda, sobra }: Repetidos): boolean =>
  formaClave(queda.nombre) === formaClave(sobra.nombre)

import type { VarianteProducto } from '#business/article/VarianteProducto'
import { redondear3 } from '#data/database/valores'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import type { DatosArticulo } from './DatosArticulo'

type Datos = Partial<Pick<DatosArticulo, 'existencia' | 'variantes'>>

/** One size as it is now, with what somebody has changed of it; what he emptied, a draft doesn't name. */
function conCambios(escrita: VarianteProducto, vista: VarianteProducto, ahora: VarianteProducto) {
  const campos = Object.keys({ ...vista, ...escrita }) as (keyof VarianteProducto)[]
  const cambios = campos.filter(campo => escrita[campo] !== vista[campo])
  return {
    ...ahora,
    ...Object.fromEntries(cambios.map(campo => [campo, escrita[campo]])),
    stock: redondear3(ahora.stock + escrita.stock - vista.stock),
  }
}

/**
 * What was typed of a product's stock and sizes before the program ended. Some may have been sold since, and are gone: what counts is
 * how many more or less somebody has written.
 */
export function existenciaDeBorrador<D extends Datos>(escrito: D, visto: Datos, ahora: Required<Datos>): D {
  const nuevo = { ...escrito }
  const [dichas, antes, hay] = [escrito, visto, ahora].map(({ existencia = '' }) => leerDinero(existencia))
  if (dichas !== undefined && antes !== undefined && hay !== undefined && hay !== antes)
    nuevo.existencia = formatearCantidad(redondear3(hay + dichas - antes))
  const { variantes: vistas } = visto
  if (escrito.variantes && vistas) {
    const de = (lista: readonly VarianteProducto[], { idUuid }: VarianteProducto) =>
      lista.find(otra => otra.idUuid === idUuid)
    nuevo.variantes = [
      ...escrito.variantes.flatMap(escrita => {
        const [vista, actual] = [de(vistas, escrita), de(ahora.variantes, escrita)]
        if (!vista) return actual ?? escrita
        return actual ? conCambios(escrita, vista, actual) : []
      }),
      ...ahora.variantes.filter(otra => !de([...vistas, ...nuevo.variantes!], otra)),
    ]
  }
  return nuevo
}

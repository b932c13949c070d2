import type { Promocion } from '#business/price/Promocion'
import { buscarOpcional } from '#registry'

/** For what a campaign counts: most name their products, older ones a department, or all there is. */
export function textoAlcance({ reglas, alcance, idDepartamento, idsProductos }: Promocion): string {
  if (reglas.length > 0) return `${reglas.length} prod.`
  if (alcance === 'todos') return 'Todos los productos'
  if (alcance === 'productos') return `${idsProductos.length} prod.`
  const departamento = buscarOpcional('ListaTaxonomia')?.porUuid(idDepartamento)
  return departamento ? `Todo ${departamento.nombre}` : 'Un departamento'
}

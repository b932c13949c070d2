import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { buscarEscrito } from '#features/catalogue/puertas'
import { losPedidos } from '#features/catalogue/search/puertas'
import { veTotalesDeTodos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaDiaMes } from '#ui/text/formato'
import type { PreguntaEntendida } from './entenderPregunta'

export const NO_SE_VE = 'Tu perfil no ve esa cifra. El dueño decide quién la ve.'

/** So many are named one by one. */
export const MUESTRA = 5

type Dias = PreguntaEntendida['dias']

/** "del 1 ene al 5 feb", or one day; with its year where that isn't the present one. */
export function textoDias({ desde, hasta }: Dias): string {
  const dia = (fecha: Date) =>
    fecha.getFullYear() === new Date().getFullYear()
      ? fechaDiaMes(fecha)
      : `${fechaDiaMes(fecha)} ${fecha.getFullYear()}`
  return +desde === +hasta ? `del ${dia(desde)}` : `del ${dia(desde)} al ${dia(hasta)}`
}

/** Each on a line of its own, and how many more there are. */
export function enumerar<T>(todos: readonly T[], linea: (uno: T) => string): string {
  const mas = todos.length - MUESTRA
  return [
    ...todos.slice(0, MUESTRA).map(uno => `• ${linea(uno)}`),
    ...(mas > 0 ? [`y ${contar(mas, ['más', 'más'])}`] : []),
  ].join('\n')
}

/** Who may not see what the shop sold reads his own figures, and that they are his. */
export const quien = (todos: string, propias: string) => (veTotalesDeTodos() ? todos : propias)

/** The products that these words mean, or all of the department that is called so; none where nothing has them all. */
export function articulosDe(de: string): readonly Articulo[] {
  const { todos } = buscar('ListaArticulos')
  const departamentos = [...new Set(todos.map(({ nombreDepartamento }) => nombreDepartamento))]
  const suyo = departamentos.find(nombre => nombre && normalizarTexto(nombre) === de)
  if (suyo) return todos.filter(({ nombreDepartamento }) => nombreDepartamento === suyo)
  return losPedidos(buscarEscrito(de))
}

export const tieneTodas = (texto: string, de: string) => {
  const suyo = normalizarTexto(texto)
  return de.split(' ').every(palabra => suyo.includes(palabra))
}

export const sinNombre = (de: string) => `No encontré «${de}» entre tus productos.`

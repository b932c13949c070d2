/*
 * Answers a search field in two ways at once: partirLectura splits the text, its code is looked up
 * whole, its name goes to the index, and both answers become one list. Now and then the time this
 * took goes to the telemetry queue, if there is one. From the same result notaDeResultados words a
 * heading.
 */
import { buscar, buscarOpcional } from '#registry'
import { hallarEntero, partirLectura } from './codigoEntero'
import { pareceCodigo } from './coincidencias'
import { type OpcionesBusqueda, obtenerIndiceBusqueda, type ResultadoBusqueda } from './IndiceBusqueda'

const MS_ENTRE_MEDIDAS = 5000
/**
 * Lower than any clock reading, so the first text that isn't blank is measured at once.
 */
let medida = Number.NEGATIVE_INFINITY

/** What a field shows for what is typed into it: first what has that whole code, then what a search finds. */
export function buscarEscrito(texto: string, opciones?: OpcionesBusqueda): ResultadoBusqueda {
  const inicio = performance.now()
  const resultado = buscarTodo(texto, opciones)
  if (texto.trim() && inicio - medida >= MS_ENTRE_MEDIDAS) {
    medida = inicio
    buscarOpcional('ColaTelemetria')?.registrarRendimiento('busqueda_articulo', performance.now() - inicio, {
      ok: true,
      resultados: resultado.articulos.length,
    })
  }
  return resultado
}

function buscarTodo(texto: string, opciones?: OpcionesBusqueda): ResultadoBusqueda {
  const { codigo, nombre } = partirLectura(texto)
  const resultado = obtenerIndiceBusqueda().buscar(buscar('ListaArticulos').todos, nombre, opciones)
  const entero = hallarEntero(codigo)?.articulos
  if (!entero) return resultado
  // Looser finds, such as 'parecido' or 'cerca', are dropped beside a whole code.
  const otros = resultado.como === 'codigo' || resultado.como === 'palabras' ? resultado.articulos : []
  // The Set keeps what was found both ways once, in front; two products that share the code leave
  // claro false.
  return { articulos: [...new Set([...entero, ...otros])], como: 'codigo', claro: entero.length === 1 }
}

/** Says so where the results aren't what was asked for. */
export function notaDeResultados(texto: string, { articulos, como }: ResultadoBusqueda): string | undefined {
  if (articulos.length === 0) return undefined
  if (como === 'contiene') return 'Lo tienen dentro de su código:'
  if (como === 'cerca') return 'Nada tiene todas las palabras; lo más parecido:'
  return como === 'parecido' && pareceCodigo(partirLectura(texto).codigo)
    ? 'Nada tiene ese código; lo más parecido:'
    : undefined
}

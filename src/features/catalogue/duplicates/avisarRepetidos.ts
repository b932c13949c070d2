import type { Articulo } from '#business/article/Articulo'
import { leerTexto } from '#data/database/valores'
import { alCambiarTabla, alReleerTablas } from '#data/sync/Cambios'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { esReciente, type Repetidos, repetidoDe, siguenRepetidos, sonElMismo } from './repetidos'
import { resolverRepetidos, unirTodos } from './resolverRepetidos'

/** The list follows a moment after the rows. */
const PAUSA_MS = 500

/** What was said, and of which products: once while the program runs. */
const avisados = new Map<string, readonly Repetidos[]>()
/** Those of which a scan has told, too: whoever has to choose may not have seen the notice that came before. */
const preguntados = new Set<string>()

function avisar(titulo: string, mensaje: string, pares: readonly Repetidos[], resolver: () => Promise<void>) {
  avisados.set(mensaje, pares)
  const accion = { etiqueta: 'Resolver', alPresionar: () => void resolver() }
  mostrarBannerAviso({ titulo, mensaje, tono: 'aviso', segundos: 15, insiste: true, accion })
}

/** Tells whoever may change products that the one just scanned has the code of another one. */
export function avisarRepetidoEscaneado(articulo: Articulo): void {
  avisarRepetidosDe([articulo], preguntados)
  const par = repetidoDe(articulo)
  if (par) preguntados.add(par.sobra.idUuid)
}

function avisarRepetidosDe(
  articulos: readonly Articulo[],
  dichos: ReadonlySet<string> = new Set([...avisados.values()].flat().map(({ sobra }) => sobra.idUuid)),
): void {
  if (!puedeEditarArticulos()) return
  const pares = new Map(
    articulos.flatMap(articulo => {
      const par = repetidoDe(articulo)
      return par && !dichos.has(par.sobra.idUuid) ? [[par.sobra.idUuid, par]] : []
    }),
  )
  const iguales = [...pares.values()].filter(sonElMismo)
  const [par] = pares.values()
  if (iguales.length > 1) {
    const mensaje = `${iguales.length} artículos se dieron de alta en dos cajas.`
    avisar('Artículos repetidos', mensaje, iguales, () => unirTodos(iguales))
  } else if (par) {
    // Of the others the next scan tells.
    const mensaje = `${par.queda.nombre} y ${par.sobra.nombre} tienen el código ${par.codigo}.`
    avisar('Dos artículos con un código', mensaje, [par], () => resolverRepetidos(par))
  }
}

/** What another till has settled needs nobody here. */
function retirarResueltos() {
  for (const [mensaje, pares] of avisados) if (!pares.some(siguenRepetidos)) avisos.retirar(mensaje)
}

/**
 * Two tills without a line between them may register one product twice, or give two products one code; from then on each scan
 * would ask which is meant. It is told as soon as the other till's arrives. The answer ends it.
 */
export function avisarRepetidos(): () => void {
  const lista = buscar('ListaArticulos')
  const soltar = [
    alCambiarTabla('articulo_cache', ({ guardadas }) => {
      const llegados = guardadas.filter(({ dirty, pendingDelete }) => !dirty && !pendingDelete)
      setTimeout(() => {
        retirarResueltos()
        avisarRepetidosDe(llegados.flatMap(({ localId }) => lista.porUuid(leerTexto(localId)) ?? []))
      }, PAUSA_MS)
    }),
    alReleerTablas(async tablas => {
      if (!tablas.has('articulo_cache')) return
      await lista.carga
      avisarRepetidosDe(lista.todos.filter(esReciente))
    }),
  ]
  return () => {
    for (const dejar of soltar) dejar()
  }
}

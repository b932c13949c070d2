import type { Articulo } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { fechaDeUuid } from '#data/database/ids'
import { leerTexto } from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { resolverRepetidos } from './resolverRepetidos'

/** The list follows a moment after the rows. */
const PAUSA_MS = 500
/** Whoever has lived with two products of one code for longer means it. */
const RECIENTE_MS = 30 * 86_400_000

/** What was said of which products, the older first. */
const avisados = new Map<string, readonly [Articulo, Articulo]>()

/** What both answer to, as the first one has it. */
const codigoComun = (uno: Articulo, otro: Articulo) =>
  [uno.codigoBarras, uno.sku].find(codigo => {
    const buscado = normalizarCodigo(codigo)
    return buscado && [otro.codigoBarras, otro.sku].map(normalizarCodigo).includes(buscado)
  })

/** Tells whoever may change products of another one with the same code, once while the program runs. */
export function avisarRepetido(articulo: Articulo): void {
  const lista = buscar('ListaArticulos')
  const otro = [articulo.codigoBarras, articulo.sku]
    .filter(normalizarCodigo)
    .flatMap(codigo => lista.conCodigo(codigo))
    .find(({ idUuid }) => idUuid !== articulo.idUuid)
  if (!otro || !puedeEditarArticulos()) return
  // Whichever till decides, the one that was there first stays.
  const [antiguo, nuevo] = articulo.idUuid < otro.idUuid ? [articulo, otro] : [otro, articulo]
  const mensaje = `${antiguo.nombre} y ${nuevo.nombre} tienen el código ${codigoComun(antiguo, nuevo)}.`
  const edad = Math.abs(Date.now() - Number(fechaDeUuid(nuevo.idUuid)))
  if (edad > RECIENTE_MS || avisados.has(mensaje)) return
  avisados.set(mensaje, [antiguo, nuevo])
  mostrarBannerAviso({
    titulo: 'Dos artículos con un código',
    mensaje,
    tono: 'aviso',
    segundos: 15,
    insiste: true,
    accion: { etiqueta: 'Resolver', alPresionar: () => void resolverRepetidos(antiguo, nuevo) },
  })
}

/** What another till has settled needs nobody here. */
function retirarResueltos() {
  const lista = buscar('ListaArticulos')
  for (const [mensaje, par] of avisados) {
    const [uno, otro] = par.map(({ idUuid }) => lista.porUuid(idUuid))
    if (!uno || !otro || !codigoComun(uno, otro)) avisos.retirar(mensaje)
  }
}

/**
 * Two tills without a line between them may register one product twice, or give two products one code; from then on each scan
 * would ask which is meant. It is told as soon as the other till's arrives. The answer ends it.
 */
export const avisarRepetidos = (): (() => void) =>
  alCambiarTabla('articulo_cache', ({ guardadas }) => {
    const llegados = guardadas.filter(({ dirty, pendingDelete }) => !dirty && !pendingDelete)
    setTimeout(() => {
      retirarResueltos()
      for (const { localId } of llegados) {
        const articulo = buscar('ListaArticulos').porUuid(leerTexto(localId))
        if (articulo) avisarRepetido(articulo)
      }
    }, PAUSA_MS)
  })

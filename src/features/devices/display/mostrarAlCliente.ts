import { compareStructural, observable, reaction, runInAction } from 'mobx'
import { datosEmpresaDocumento } from '#business/paper/base'
import type { ContenidoPantallaCliente } from '#platform/PantallaCliente'
import { plataforma } from '#platform/Plataforma'

/** Several changes at once are one for the eye. */
const MS_ENTRE_CAMBIOS = 100

interface Quien {
  /** Nothing while it has nothing to say. */
  readonly contenido: () => ContenidoPantallaCliente | undefined
  /** It speaks only where nobody else does. */
  readonly deFondo: boolean
}

const quienes = observable.array<Quien>([], { deep: false })
let siguiendo = false

function contenidoActual(): ContenidoPantallaCliente {
  for (const fondo of [false, true])
    for (const { deFondo, contenido } of quienes.toReversed()) {
      const suyo = deFondo === fondo && contenido()
      if (suyo) return suyo
    }
  return { titulo: datosEmpresaDocumento().nombre }
}

/**
 * Keeps the screen that faces the customer as `contenido` is. There is one for all pages: whoever stops gives it back to the one that had it
 * before, with what that one shows now.
 */
export function mostrarAlCliente(contenido: Quien['contenido'], { deFondo = false } = {}): () => void {
  if (!plataforma().pantallaCliente) return () => {}
  const quien = { contenido, deFondo }
  runInAction(() => quienes.push(quien))
  if (!siguiendo) {
    siguiendo = true
    reaction(
      contenidoActual,
      // Whoever pays reads the till's own figures, too.
      actual =>
        void plataforma()
          .pantallaCliente?.mostrar(actual)
          .catch(() => {}),
      { delay: MS_ENTRE_CAMBIOS, equals: compareStructural, fireImmediately: true },
    )
  }
  return () => runInAction(() => void quienes.remove(quien))
}

/*
 * Offers the visible templates in a choice dialog and resolves to the chosen one. When none is
 * left to offer, it shows a notice instead and resolves to undefined.
 */
import type { PrecargaVenta } from '#business/article/PrecargaVenta'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerListaPrecargas } from '../ListaPrecargas'

/** A template whose products are wanted elsewhere; `menos` (UUID) is the one that wants them. */
export async function elegirPrecarga(
  titulo: string,
  { menos, mensaje }: { menos?: string; mensaje?: string } = {},
): Promise<PrecargaVenta | undefined> {
  const lista = obtenerListaPrecargas()
  // Filtering before the load ends could find nothing and wrongly report that no templates exist.
  await lista.carga
  // Of three templates, one hidden and one being `menos`, a single one is offered.
  const otras = lista.todos.filter(({ idUuid, oculto }) => !oculto && idUuid !== menos)
  if (otras.length === 0) {
    mostrarAviso(
      'Precargas',
      menos ? 'No hay otras precargas para usar de base.' : 'No hay precargas creadas.',
    )
    return undefined
  }
  return elegirOpcion(
    titulo,
    otras.map(valor => ({
      valor,
      etiqueta: valor.nombrePrecarga,
      detalle: contar(valor.items.length, ['artículo', 'artículos']),
      icono: 'checklist',
    })),
    undefined,
    { mensaje },
  )
}

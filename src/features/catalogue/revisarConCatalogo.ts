import { buscar } from '#registry'
import type { Falla, Formulario } from '#ui/forms/Formulario'

/**
 * Right after a start nobody knows which codes are taken, nor what the parts of a kit cost: what was typed is checked once more when
 * the catalogue is there. False where something is wrong with it then.
 */
export async function revisarConCatalogo<D extends object, R>(
  f: Formulario<D, R>,
  revisar: (datos: D) => Falla<D> | undefined,
): Promise<boolean> {
  const articulos = buscar('ListaArticulos')
  if (articulos.cargada) return true
  await articulos.carga
  const falla = revisar(f.datos)
  f.marcar(falla)
  return !falla
}

import type { Articulo } from '#business/article/Articulo'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { cargarCodigos } from '../search/codigoEntero'
import { leerCodigo } from '../search/leerCodigo'
import { avisarDesconocido } from './avisarDesconocido'
import { elegirArticulo } from './elegirArticulo'

/**
 * What to do with the scanned code of goods: `alHallar` gets its product at once, or when the user has picked it where it
 * isn't plain which one is meant, or has added it where nobody knows it. Meanwhile the next one can be scanned.
 */
export async function escanearArticulo(
  titulo: string,
  texto: string,
  alHallar: (articulo: Articulo) => unknown,
  { conServicios = false } = {},
): Promise<void> {
  await cargarCodigos()
  const { articulos, exacto, codigo } = leerCodigo(texto)
  const [articulo, otro] = articulos
  if (!articulo) {
    avisarDesconocido(texto, alHallar)
  } else if (!exacto || otro) {
    const elegido = await elegirArticulo(titulo, codigo, { conServicios })
    if (elegido) await alHallar(elegido)
  } else if (articulo.esServicio && !conServicios) {
    await avisoValidacion('Es un servicio: no tiene existencias.', { titulo: articulo.nombre })
  } else await alHallar(articulo)
}

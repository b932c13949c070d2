/*
 * Wraps the prompt for serial numbers in a check of where each one lies, and repeats it until the
 * numbers are accepted or the prompt is closed.
 */
import type { Articulo } from '#business/article/Articulo'
import { confirmar } from '#ui/dialogs/dialogos'
import { obtenerSeries } from './ListaSeries'
import { type OpcionesSeries, pedirSeries } from './pedirSeries'

async function estanAqui(articulo: Pick<Articulo, 'idUuid'>, series: readonly string[]): Promise<boolean> {
  const lejos = obtenerSeries().enOtraSucursal(articulo, series)
  return (
    !lejos.length ||
    confirmar('¿Es la serie correcta?', `Está en otra sucursal: ${lejos.join(', ')}.`, {
      confirmar: 'La tengo aquí',
      cancelar: 'Corregir',
    })
  )
}

/** Asks for the numbers of units that leave from here: one that lies in another branch was mostly misread. */
export async function pedirSeriesDeAqui(
  articulo: Pick<Articulo, 'idUuid' | 'nombre' | 'codigoBarras'>,
  piezas: number,
  opciones: OpcionesSeries = {},
): Promise<string[] | undefined> {
  // Has to end first: `enOtraSucursal` answers at once, from the list as it stands.
  await obtenerSeries().carga
  let dichas = await pedirSeries(articulo, piezas, opciones)
  // Closing the prompt gives undefined and ends the loop; "Corregir" opens it again with the
  // numbers just typed.
  while (dichas && !(await estanAqui(articulo, dichas)))
    dichas = await pedirSeries(articulo, piezas, { ...opciones, escritas: dichas })
  return dichas
}

import { hayAlguien } from '#data/sync/hayAlguien'
import { buscarOpcional } from '#registry'
import { navegador } from './routes/navegador'

const MS_ENTRE_MIRADAS = 1000

export const ventaAbierta = () =>
  buscarOpcional('ControladorVenta')?.pestanas.some(pestana => pestana.tieneContenido) === true

/** Nobody works here, no customer waits, and no question is open. */
export const enCalma = () => !hayAlguien() && !ventaAbierta() && navegador.tope?.esPagina !== false

/** For what comes up by itself: it takes the screen from nobody, unless by now it `urge`. */
export async function esperarCalma(urge = () => false): Promise<void> {
  while (!enCalma() && !urge()) await new Promise(seguir => setTimeout(seguir, MS_ENTRE_MIRADAS))
}

import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'

/** Where the user is: the tabs of the shell are pages, too. */
export function paginaActual(): string | undefined {
  const { tope, shell } = navegador
  return tope && tope === shell ? buscar('EstadoPestanasVentas').pestanaActual : tope?.nombre
}

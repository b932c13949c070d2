import { volverAPublicarFichas } from '#features/catalogue/puertas'
import { buscar } from '#registry'

/** The cloud of this business had been deleted, and is there again, empty: all that this device holds goes up once more. */
export async function recuperarNube(): Promise<void> {
  await volverAPublicarFichas()
  await buscar('ServicioSincronizacion').volverASubirTodo()
}

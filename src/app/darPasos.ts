import { buscar, type NombreServicio, registrar, type Servicios } from '#registry'

export interface PasoArranque {
  nombre: string
  hacer: () => unknown
  /** The next step waits until this one has ended. */
  esperar?: true
}

export const servicio = <N extends NombreServicio>(
  nombre: N,
  hacer: () => Servicios[N],
  opciones?: { fijo: true },
): PasoArranque => ({
  nombre,
  hacer: () => registrar(nombre, hacer(), opciones),
})

/** A step that fails is logged, and the rest goes on: a till without one service still sells. */
export async function darPasos(pasos: readonly PasoArranque[]): Promise<void> {
  for (const { nombre, hacer, esperar } of pasos) {
    const fallar = (error: unknown) => {
      const anotacion = { fuente: 'Arranque', mensaje: `Falló el paso "${nombre}": ${error}`, traza: error }
      try {
        buscar('ConsolaSistema').logError(anotacion)
      } catch {
        console.error(anotacion.mensaje, error)
      }
    }
    try {
      const hecho = Promise.resolve(hacer()).catch(fallar)
      if (esperar) await hecho
    } catch (error) {
      fallar(error)
    }
  }
}

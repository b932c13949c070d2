import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import { ajustesMonitoreo } from './AjustesMonitoreo'
import { diaLocal } from './diaLocal'
import { leerPuntos } from './empacarPuntos'
import type { PuntoGps } from './PuntoGps'
import { columnasUbicacion, type Ubicacion } from './Ubicacion'

declare module '#registry' {
  interface Servicios {
    ListaUbicaciones: ListaUbicaciones
  }
}

/** Where people are and were, as far as this device was told. */
export class ListaUbicaciones extends RegistrosNube<Ubicacion> {
  constructor() {
    super({
      tabla: 'ubicaciones_usuario',
      tipo: 'ubicacion',
      titulo: 'Ubicación',
      nombre: ({ dia }) => `Ubicación del ${dia}`,
      sinNumero: true,
      ...columnasUbicacion,
      claves: { persona: ({ persona }) => [persona] },
    })
  }

  /** Of his devices, the one that was last heard of. */
  vivoDe(persona: string): Ubicacion | undefined {
    const vivos = this.por('persona', persona).filter(({ clase }) => clase === 'vivo')
    return vivos.reduce<Ubicacion | undefined>(
      (uno, otro) => (uno && uno.ms >= otro.ms ? uno : otro),
      undefined,
    )
  }

  /** The whole way of a day; of two devices that went along, the one that knows more of it. */
  recorrido(persona: string, dia: string): PuntoGps[] {
    const filas = this.por('persona', persona)
    const ajustes = ajustesMonitoreo()
    let mejor: PuntoGps[] = []
    for (const dispositivo of new Set(filas.map(fila => fila.dispositivo))) {
      const suyas = filas.filter(fila => fila.dispositivo === dispositivo)
      const delDia = leerPuntos(suyas.find(fila => fila.clase === 'dia' && fila.dia === dia)?.puntos ?? '')
      const hasta = delDia.at(-1)?.ms ?? 0
      const vivos = leerPuntos(suyas.find(({ clase }) => clase === 'vivo')?.puntos ?? '')
      const puntos = [...delDia, ...vivos.filter(({ ms }) => ms > hasta && diaLocal(ms) === dia)]
      const valen = puntos.filter(({ ms }) => !ajustes.fueLimpiado(persona, ms))
      if (valen.length > mejor.length) mejor = valen
    }
    return mejor
  }
}

export const obtenerListaUbicaciones = (): ListaUbicaciones =>
  obtener('ListaUbicaciones', () => new ListaUbicaciones())

import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import { fechaCorta } from '#ui/text/formato'
import { ajustesMonitoreo, seLimpio } from './AjustesMonitoreo'
import { diaLocal } from './diaLocal'
import { leerPuntos } from './empacarPuntos'
import type { PuntoGps } from './PuntoGps'
import { columnasUbicacion, type Ubicacion } from './Ubicacion'

declare module '#registry' {
  interface Servicios {
    ListaUbicaciones: ListaUbicaciones
  }
}

/** So many days stay at hand. */
const RECORRIDOS = 128

/** A device has all of a day, and what came later. */
function caminoDe(suyas: readonly Ubicacion[]): PuntoGps[] {
  const delDia = leerPuntos(suyas.find(({ clase }) => clase === 'dia')?.puntos ?? '')
  const hasta = delDia.at(-1)?.ms ?? 0
  const vivos = leerPuntos(suyas.find(({ clase }) => clase === 'vivo')?.puntos ?? '')
  return [...delDia, ...vivos.filter(({ ms }) => ms > hasta)]
}

/** Of devices that went along together one knows enough; who went on with another one has both ways. */
export function unirRecorrido(filas: readonly Ubicacion[], vale: (punto: PuntoGps) => boolean): PuntoGps[] {
  const caminos = [...new Set(filas.map(fila => fila.dispositivo))]
    .map(uno => caminoDe(filas.filter(({ dispositivo }) => dispositivo === uno)).filter(vale))
    .sort((a, b) => b.length - a.length)
  let unido: PuntoGps[] = []
  for (const camino of caminos) {
    const [primero, ultimo] = [camino[0]?.ms ?? 0, camino.at(-1)?.ms ?? 0]
    if (primero > (unido.at(-1)?.ms ?? 0)) unido = [...unido, ...camino]
    else if (unido[0] && ultimo < unido[0].ms) unido = [...camino, ...unido]
  }
  return unido
}

/** Where people are and were, as far as this device was told. */
export class ListaUbicaciones extends RegistrosNube<Ubicacion> {
  private recorridos = new Map<string, { de: readonly unknown[]; puntos: readonly PuntoGps[] }>()

  constructor() {
    super({
      tabla: 'ubicaciones_usuario',
      tipo: 'ubicacion',
      titulo: 'Ubicación',
      nombre: ({ dia }) => `Ubicación del ${fechaCorta(dia)}`,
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

  private filasDe(persona: string, dia: string): Ubicacion[] {
    return this.por('persona', persona).filter(fila => fila.clase === 'vivo' || fila.dia === dia)
  }

  /** All that came of a day: last what this device told, though another one of his went along with it. */
  llegados(persona: string, dia: string, dispositivo: string): readonly PuntoGps[] {
    const ajuste = ajustesMonitoreo().ajusteDe(persona)
    const vale = ({ ms }: PuntoGps) => diaLocal(ms) === dia && !seLimpio(ajuste, ms)
    const filas = this.filasDe(persona, dia)
    const deEste = (fila: Ubicacion) => fila.dispositivo === dispositivo
    return [
      ...unirRecorrido(
        filas.filter(fila => !deEste(fila)),
        vale,
      ),
      ...unirRecorrido(filas.filter(deEste), vale),
    ]
  }

  /**
   * The whole way of a day. As long as nothing has come of it, it is the same list: a map has nothing to draw anew.
   */
  recorrido(persona: string, dia: string): readonly PuntoGps[] {
    const filas = this.filasDe(persona, dia)
    const ajuste = ajustesMonitoreo().ajusteDe(persona)
    const clave = `${persona} ${dia}`
    const de = [...filas, ajuste.limpiados]
    const antes = this.recorridos.get(clave)
    if (antes?.de.length === de.length && antes.de.every((uno, i) => uno === de[i])) return antes.puntos
    const puntos = unirRecorrido(filas, ({ ms }) => diaLocal(ms) === dia && !seLimpio(ajuste, ms))
    this.recorridos.delete(clave)
    this.recorridos.set(clave, { de, puntos })
    const [primera] = this.recorridos.keys()
    if (this.recorridos.size > RECORRIDOS && primera) this.recorridos.delete(primera)
    return puntos
  }
}

export const obtenerListaUbicaciones = (): ListaUbicaciones =>
  obtener('ListaUbicaciones', () => new ListaUbicaciones())

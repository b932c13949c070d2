import { leerObjeto, leerRealFlexible, leerTexto } from '#data/database/valores'
import { RegistrosNube } from '#data/records/RegistrosNube'
import type { Registro } from '#data/sync/Coleccion'
import { idFilaUnica } from '#data/sync/filasUnicas'
import { tienePermiso } from '#nav/access/permisos'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaAjustesMonitoreo: ListaAjustesMonitoreo
  }
}

const TIPO = 'monitoreo_persona'
/** Seconds between two positions where the office has said nothing. */
export const INTERVALO_USUAL = 300
export const TIEMPO_REAL = 5

const claveDe = (persona: string) => `${TIPO}.${persona}`

/** How the office follows one person. He can't write it himself. */
export interface AjusteMonitoreo extends Registro {
  readonly persona: string
  /** Seconds: 5 is real time, else from 60 to 900. */
  readonly intervalo: number
  /** By day: what came before this moment was cleared. */
  readonly limpiados: Readonly<Record<string, number>>
}

/** Anything below a minute is real time; what can't be is nothing. */
export function normalizarIntervalo(segundos: number): number | undefined {
  if (segundos >= 1 && segundos < 60) return TIEMPO_REAL
  return segundos >= 60 && segundos <= 900 ? Math.round(segundos) : undefined
}

class ListaAjustesMonitoreo extends RegistrosNube<AjusteMonitoreo> {
  constructor() {
    super({
      tabla: 'configuracion',
      tipo: TIPO,
      titulo: 'Seguimiento de una persona',
      nombre: () => 'Seguimiento por GPS',
      // An entry with its own id in its key can be written by everybody who works here.
      es: ({ id, clave, persona }) => leerTexto(clave) === claveDe(leerTexto(persona)) && id !== persona,
      leer: ({ id, persona, intervalo, limpiados }) => ({
        idUuid: leerTexto(id),
        persona: leerTexto(persona),
        intervalo: normalizarIntervalo(leerRealFlexible(intervalo) ?? 0) ?? INTERVALO_USUAL,
        limpiados: Object.fromEntries(
          Object.entries(leerObjeto(limpiados)).map(([dia, ms]) => [dia, leerRealFlexible(ms) ?? 0]),
        ),
      }),
      escribir: ({ persona, intervalo, limpiados }) => ({
        clave: claveDe(persona),
        persona,
        intervalo,
        limpiados,
      }),
      claves: { persona: ({ persona }) => [persona] },
    })
  }

  ajusteDe(persona: string): AjusteMonitoreo {
    const idUuid = idFilaUnica(buscar('BaseLocal').claveEmpresa ?? '', claveDe(persona))
    return this.por('persona', persona)[0] ?? { idUuid, persona, intervalo: INTERVALO_USUAL, limpiados: {} }
  }

  async fijarIntervalo(persona: string, segundos: number): Promise<void> {
    if (!tienePermiso('acc.monitoreo.config'))
      throw new Error('Cada cuánto se sigue a alguien lo dice quien administra el monitoreo')
    const intervalo = normalizarIntervalo(segundos) ?? INTERVALO_USUAL
    const antes = this.ajusteDe(persona)
    await this.guardar({ ...antes, intervalo }, this.porUuid(antes.idUuid))
  }

  /** Until when a day of his was cleared; 0 for never. */
  limpiadoHasta(persona: string, dia: string): number {
    return this.ajusteDe(persona).limpiados[dia] ?? 0
  }
}

export const ajustesMonitoreo = (): ListaAjustesMonitoreo =>
  obtener('ListaAjustesMonitoreo', () => new ListaAjustesMonitoreo())

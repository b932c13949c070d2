import type { Permiso } from '#business/consent/pedirPermiso'
import { leerObjetos, leerRealFlexible, leerTexto } from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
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

/** Between two positions, as the office chooses it; 0 is real time. */
export const MINUTOS = [0, 1, 5, 8, 10, 15] as const

/** Which of them holds: the nearest one, where another program has set something between two. */
export const minutosDe = (intervalo: number): (typeof MINUTOS)[number] => {
  const lejos = (minutos: number) => Math.abs(minutos - intervalo / 60)
  const [vivo, ...otros] = MINUTOS
  return intervalo <= TIEMPO_REAL
    ? vivo
    : otros.reduce((uno, otro) => (lejos(otro) < lejos(uno) ? otro : uno))
}

const NADA: readonly Limpieza[] = []
const claveDe = (persona: string) => `${TIPO}.${persona}`

/** How the office follows one person. He can't write it himself. */
interface AjusteMonitoreo extends Registro {
  readonly persona: string
  /** Seconds: 5 is real time, else from 60 to 900. */
  readonly intervalo: number
  /** Stretches of time whose positions were cleared. */
  readonly limpiados: readonly Limpieza[]
}

export interface Limpieza {
  readonly dia: string
  /** Milliseconds, both included. */
  readonly desde: number
  readonly hasta: number
  /** Who agreed to it. */
  readonly constancia: string
}

/** Whether nothing from that moment is to show any more. */
export const seLimpio = ({ limpiados }: AjusteMonitoreo, ms: number): boolean =>
  limpiados.some(({ desde, hasta }) => ms >= desde && ms <= hasta)

const LIMPIAN = ['acc.flota.limpiar_gps', 'pag.flota.unidades', 'acc.flota.asignar'] as const
type DerechoLimpiar = (typeof LIMPIAN)[number]

/** By which right whoever works here may clear where a vehicle was: who runs the fleet may, too. */
export const derechoLimpiarGps = (): DerechoLimpiar | undefined => LIMPIAN.find(clave => tienePermiso(clave))

/** Anything below a minute is real time; what can't be is nothing. */
function normalizarIntervalo(segundos: number): number | undefined {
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
        limpiados: leerObjetos(limpiados).map(({ dia, desde, hasta, constancia }) => ({
          dia: leerTexto(dia),
          desde: leerRealFlexible(desde) ?? 0,
          hasta: leerRealFlexible(hasta) ?? 0,
          constancia: leerTexto(constancia),
        })),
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
    return this.por('persona', persona)[0] ?? { idUuid, persona, intervalo: INTERVALO_USUAL, limpiados: NADA }
  }

  async fijarIntervalo(persona: string, segundos: number): Promise<void> {
    if (!tienePermiso('acc.monitoreo.config'))
      throw new ErrorExplicado('Cada cuánto se sigue a alguien lo dice quien administra el monitoreo.')
    await this.carga
    const intervalo = normalizarIntervalo(segundos) ?? INTERVALO_USUAL
    const antes = this.ajusteDe(persona)
    await this.guardar({ ...antes, intervalo }, this.porUuid(antes.idUuid))
  }

  /** His phone drops these, too, as soon as it hears of it. */
  async limpiar(
    persona: string,
    tramo: Omit<Limpieza, 'constancia'>,
    permiso: Permiso<DerechoLimpiar>,
  ): Promise<void> {
    await this.carga
    const antes = this.ajusteDe(persona)
    const limpiados = [...antes.limpiados, { ...tramo, constancia: permiso.constancia }]
    await this.guardar({ ...antes, limpiados }, this.porUuid(antes.idUuid))
  }
}

export const ajustesMonitoreo = (): ListaAjustesMonitoreo =>
  obtener('ListaAjustesMonitoreo', () => new ListaAjustesMonitoreo())

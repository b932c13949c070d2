import { leerObjeto } from '#data/database/valores'

type Valor = string | number | boolean

export interface EventoTelemetria {
  readonly tipo: 'uso' | 'rendimiento' | 'error'
  readonly nombre: string
  readonly valor_ms?: number
  /** Counts, durations, kinds of devices; never what a shop sells, or to whom. */
  readonly props?: Readonly<Record<string, Valor>>
  /** The same for one failure that repeats. */
  readonly huella?: string
}

const TIPOS: readonly unknown[] = ['uso', 'rendimiento', 'error'] satisfies EventoTelemetria['tipo'][]

/** As it was kept; nothing where it isn't one. */
export function leerEvento(valor: unknown): EventoTelemetria | undefined {
  const { tipo, nombre, valor_ms, props, huella } = leerObjeto(valor)
  if (!TIPOS.includes(tipo) || typeof nombre !== 'string') return undefined
  const simples = Object.entries(leerObjeto(props)).filter(([, uno]) =>
    ['string', 'number', 'boolean'].includes(typeof uno),
  )
  return {
    tipo: tipo as EventoTelemetria['tipo'],
    nombre,
    ...(typeof valor_ms === 'number' && { valor_ms: Math.trunc(valor_ms) }),
    ...(simples.length > 0 && { props: Object.fromEntries(simples) as Record<string, Valor> }),
    ...(typeof huella === 'string' && { huella }),
  }
}

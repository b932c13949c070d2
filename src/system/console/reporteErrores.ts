import { enmascararDatosPersonales } from './enmascarar'

/** An anonymous report of a failure, as it leaves the device. */
export interface EventoError {
  tipo: 'error'
  nombre: string
  props: { mensaje: string; fuente: string; traza?: string }
  huella: string
}

/** Takes the reports; it counts for this run how often each failure was seen. */
export interface ColaReportes {
  readonly vistos: Map<string, number>
  encolarEvento(evento: EventoError): void
}

export interface Fallo {
  fuente: string
  mensaje: string
  traza?: string
}

/** Only failures of these sources are reported, under these names. */
const CLASES: Record<string, string> = {
  ReactError: 'react',
  PlatformError: 'plataforma',
  'HTTP !!': 'http',
  Offline: 'sync',
  OfflinePull: 'sync',
}

const REPORTES_POR_HUELLA = 5
const BASES = [2166136261, 16777619, 2654435761, 2246822507]

function fnv1a(texto: string, base: number): string {
  let hash = base
  for (let i = 0; i < texto.length; i++) hash = Math.imul(hash ^ texto.charCodeAt(i), 16777619)
  return (hash >>> 0).toString(16).padStart(8, '0')
}

/** The same for one failure that repeats, whatever its numbers, lines and addresses. */
export function calcularHuella(clase: string, mensaje: string, traza = ''): string {
  const igual = enmascararDatosPersonales(mensaje, 300).replace(/[0-9]+/g, '#')
  const firma = traza
    .split('\n')
    .map(linea => linea.trim())
    .filter(Boolean)
    .slice(0, 6)
    .map(linea =>
      linea
        .replace(/^#\d+\s+/, '')
        .replace(/:\d+(:\d+)?/g, '')
        .replace(/0x[0-9a-fA-F]+/g, ''),
    )
    .join('|')
  return BASES.map(base => fnv1a(`${clase}|${igual}|${firma}`, base)).join('')
}

const CODIGO = String.raw`['"]?[a-z_$#][\w$.]*['"]?`
/**
 * What engines say of the program alone. Their other words may repeat what a shop has typed: "Cannot use 'in' operator to
 * search for 'id' in Juan Pérez", or the key that wasn't there. Before them stands where it was caught.
 */
const DEL_MOTOR = new RegExp(
  `^(?:Error crudo: |Al cerrar una pantalla: |VavoErrorBoundary\\[[\\w/-]*\\]: )?(?:TypeError|RangeError|ReferenceError): (?:${[
    String.raw`Cannot (?:read|set) properties of (?:undefined|null)(?: \((?:reading|setting) ${CODIGO}\)$)?`,
    `${CODIGO} is not (?:a function|a constructor|an object|defined|iterable)`,
    `Cannot access ${CODIGO} before initialization`,
    'Failed to fetch|Load failed|Invalid time value|Invalid array length|Assignment to constant variable',
    'Maximum call stack size exceeded',
  ].join('|')})`,
)
/** A line of a trace that names a place in the program, as the engines write it. */
const LUGAR = /^\s*at\s|^[^\s@]*@\S+:\d+/
/** Masking takes long where a text does, and nobody reads on so far. */
const A_LO_MAS = 10_000

const nombreDeError = (traza = '') => /^[A-Z]\w*(?=[:\n]|$)/.exec(traza)?.[0] ?? 'Error'

/** What a failure tells without anybody's name in it. */
function sinNombres({ fuente, mensaje, traza }: Fallo): Fallo {
  const corta = traza?.slice(0, A_LO_MAS)
  return {
    fuente,
    mensaje: DEL_MOTOR.exec(mensaje.slice(0, A_LO_MAS))?.[0] ?? nombreDeError(corta),
    traza: corta
      ?.split('\n')
      .filter(linea => LUGAR.test(linea))
      .join('\n'),
  }
}

function reportarError(cola: ColaReportes, clase: string, { fuente, mensaje, traza }: Fallo) {
  const huella = calcularHuella(clase, mensaje, traza)
  const veces = (cola.vistos.get(huella) ?? 0) + 1
  cola.vistos.set(huella, veces)
  if (veces > REPORTES_POR_HUELLA) return
  const trazaLimpia = enmascararDatosPersonales(traza ?? '', 1500)
  cola.encolarEvento({
    tipo: 'error',
    nombre: clase,
    props: {
      mensaje: enmascararDatosPersonales(mensaje, 300),
      fuente: enmascararDatosPersonales(fuente, 80),
      ...(trazaLimpia && { traza: trazaLimpia }),
    },
    huella,
  })
}

/** Reports a failure when its source is one of those that the maker wants to know about. Never fails itself. */
export function clasificarFuenteError(cola: ColaReportes, fallo: Fallo): void {
  const clase = Object.hasOwn(CLASES, fallo.fuente) ? CLASES[fallo.fuente] : undefined
  if (!clase) return
  try {
    reportarError(cola, clase, sinNombres(fallo))
  } catch {
    // The console still has it.
  }
}

/*
 * Builds the plain text of a quote that offers one article in up to three qualities. The qualities
 * come in already sorted; gaps are filled first, then the same options are walked twice, once for
 * the parts and once for the totals.
 */
import type { Articulo } from '#business/article/Articulo'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { formatearDinero } from '#ui/text/formato'
import type { gamasDe } from './equivalentes'

interface Comparativa {
  negocio: string
  cliente: string
  vehiculo: string
  articulo: Articulo
  gamas: ReturnType<typeof gamasDe>
  /** What this customer pays. */
  pagaPor: (articulo: Articulo) => number
}

/** One part in three qualities, to be pasted into a chat, where stars make bold. */
export function textoCotizacionComparativa(de: Comparativa): string {
  const { economica, intermedia, original } = de.gamas
  // With only an original, that part stands under all three names; with only an economical one,
  // the original row is left out.
  const media = intermedia ?? original ?? economica
  const opciones = [
    ['Económica', economica ?? media],
    ['Intermedia', media],
    ['Original/Premium', original],
  ] as const
  const opcion = (articulo: Articulo) => {
    const { marca_pieza = '', numero_parte = '' } = obtenerRefacciones().fichaDe(articulo) ?? {}
    // Uses || because a blank brand or number must fall back too, which the defaults above, meant
    // for undefined, let through.
    return [marca_pieza || 'Estándar', numero_parte || articulo.sku].filter(Boolean).join(' ')
  }
  // An empty array from `dibujar` vanishes in flatMap, so a row can be skipped without leaving a
  // blank line.
  const lineas = (dibujar: (nombre: string, articulo: Articulo, precio: string) => string | never[]) =>
    opciones.flatMap(([nombre, articulo]) =>
      articulo ? dibujar(nombre, articulo, formatearDinero(de.pagaPor(articulo))) : [],
    )
  return [
    `*COTIZACIÓN COMPARATIVA — ${de.negocio}*`,
    `Cliente: ${de.cliente.trim() || 'Mostrador'}`,
    ...(de.vehiculo ? [`Vehículo: ${de.vehiculo}`] : []),
    '',
    `*1× ${de.articulo.nombre}*`,
    ...lineas((nombre, articulo, precio) => `  • ${nombre} (${opcion(articulo)}): ${precio}`),
    '',
    '*Totales por opción:*',
    // "$0.00" would be a promise: that part only waits for its price.
    ...lineas((nombre, articulo, precio) =>
      de.pagaPor(articulo) > 0 ? `• Opción ${nombre}: ${precio}` : [],
    ),
    'Precios sujetos a disponibilidad · Vigencia 7 días.',
    '',
  ].join('\n')
}

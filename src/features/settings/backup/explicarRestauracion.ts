import { esVenta } from '#business/document/DocumentoVenta'
import { type ManifiestoRespaldo, totalFilas } from '#data/backup/respaldoLocal'
import { buscar } from '#registry'
import { contar, type NombreRegistros } from '#ui/lists/NombreRegistros'
import { formatearFechaHora } from '#ui/text/formato'

const contenidoDe = ({ tablas, ventas }: ManifiestoRespaldo): [cuantos: number, NombreRegistros][] => [
  [tablas.articulo_cache ?? 0, ['artículo', 'artículos']],
  [tablas.cliente_cache ?? 0, ['cliente', 'clientes']],
  [ventas, ['venta o cotización', 'ventas y cotizaciones']],
]

const conNube = () => Boolean(buscar('EstadoSesion').token)

/** Sales of this device that are in no backup that old; what the cloud has comes back by itself. */
function ventasPorPerder({ creadoEn }: ManifiestoRespaldo): number {
  return buscar('ListaVentas').todos.filter(
    venta =>
      esVenta(venta) &&
      venta.guardadaAqui &&
      (venta.pendienteSubir || !conNube()) &&
      venta.fechaDocumento &&
      venta.fechaDocumento > creadoEn,
  ).length
}

/** What a backup brings and what it takes, before it takes the place of the shop's data. */
export function explicarRestauracion(manifiesto: ManifiestoRespaldo): string {
  const trae = contenidoDe(manifiesto).flatMap(([cuantos, nombre]) =>
    cuantos ? contar(cuantos, nombre) : [],
  )
  const otros = totalFilas(manifiesto) > 0 ? 'sin artículos, clientes ni ventas' : '(vacío)'
  const perdidas = ventasPorPerder(manifiesto)
  return [
    'Al restaurar se REEMPLAZARÁN o CAMBIARÁN los datos actuales de este equipo (artículos, ventas, clientes y operaciones locales).',
    `Creado: ${formatearFechaHora(manifiesto.creadoEn)}\nTrae: ${trae.join(', ') || otros}`,
    ...(perdidas
      ? [
          `Desde entonces hiciste aquí ${contar(perdidas, ['venta', 'ventas'])} que el respaldo no tiene: se ${perdidas === 1 ? 'perderá' : 'perderán'}.`,
        ]
      : []),
    // Who wants yesterday's prices back would look for them in vain.
    ...(conNube() ? ['Después baja otra vez lo que tu nube tiene más nuevo.'] : []),
    'Esta acción no se puede deshacer desde la app.',
  ].join('\n\n')
}

import { esVenta } from '#business/document/DocumentoVenta'
import { type ManifiestoRespaldo, totalFilas } from '#data/backup/respaldoLocal'
import { buscar } from '#registry'
import { contar, type NombreRegistros } from '#ui/lists/NombreRegistros'
import { formatearFechaHora } from '#ui/text/formato'

const CONTENIDO: Readonly<Record<string, NombreRegistros>> = {
  articulo_cache: ['artículo', 'artículos'],
  cliente_cache: ['cliente', 'clientes'],
  venta_local: ['venta o cotización', 'ventas y cotizaciones'],
}

/** Sales of this device that are in no backup that old; what the cloud has comes back by itself. */
function ventasPorPerder({ creadoEn }: ManifiestoRespaldo): number {
  const conNube = Boolean(buscar('EstadoSesion').token)
  return buscar('ListaVentas').todos.filter(
    venta =>
      esVenta(venta) &&
      venta.guardadaAqui &&
      (venta.pendienteSubir || !conNube) &&
      venta.fechaDocumento &&
      venta.fechaDocumento > creadoEn,
  ).length
}

/** What a backup brings and what it takes, before it takes the place of the shop's data. */
export function explicarRestauracion(manifiesto: ManifiestoRespaldo): string {
  const trae = Object.entries(CONTENIDO).flatMap(([tabla, nombre]) => {
    const filas = manifiesto.tablas[tabla] ?? 0
    return filas ? contar(filas, nombre) : []
  })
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
    'Esta acción no se puede deshacer desde la app.',
  ].join('\n\n')
}

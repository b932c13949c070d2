import { createElement } from 'react'
import { regresosDeVenta } from '#business/document/conVentas'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'

const DetalleVentaGuardada = vistaPerezosa(
  async () => (await import('./DetalleVentaGuardada')).DetalleVentaGuardada,
)

/** Until its window is there, nothing keeps a row from being pressed again. */
const leyendo = new Set<string>()

async function leerDetalle(idUuid: string) {
  leyendo.add(idUuid)
  try {
    const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
    return venta && { venta, regresos: await regresosDeVenta(venta) }
  } finally {
    leyendo.delete(idUuid)
  }
}

/** Shows a sale or quote in full. */
export async function mostrarDetalleDocumento({
  idUuid,
  folio,
}: Pick<ResumenVenta, 'idUuid' | 'folio'>): Promise<void> {
  if (leyendo.has(idUuid)) return
  try {
    const detalle = await leerDetalle(idUuid)
    if (!detalle)
      return await avisoError(`El documento ${folio} no está en este equipo.`, { titulo: 'Ventas' })
    await abrirDialogo<void>(
      cerrar => createElement(DetalleVentaGuardada, { ...detalle, cerrar }),
      'detalle-venta',
    )
  } catch (error) {
    await avisoError(`No se pudo abrir el documento ${folio}.`, { titulo: 'Ventas', error })
  }
}

/** The button of a dialog that speaks of a sale: it leaves for that. */
export const botonVerVenta = (venta: ResumenVenta | undefined, cerrar: () => void) =>
  venta && {
    etiqueta: `Ver ${venta.folio}`,
    icono: 'receipt_long_outlined',
    alPresionar: () => {
      cerrar()
      return mostrarDetalleDocumento(venta)
    },
  }

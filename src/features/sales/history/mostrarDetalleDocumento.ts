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

/** Shows a sale or quote in full. */
export async function mostrarDetalleDocumento({
  idUuid,
  folio,
}: Pick<ResumenVenta, 'idUuid' | 'folio'>): Promise<void> {
  try {
    const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
    if (!venta) return await avisoError(`La venta ${folio} no está en este equipo.`, { titulo: 'Ventas' })
    const regresos = await regresosDeVenta(venta)
    await abrirDialogo<void>(
      cerrar => createElement(DetalleVentaGuardada, { venta, regresos, cerrar }),
      'detalle-venta',
    )
  } catch (error) {
    await avisoError(`No se pudo abrir la venta ${folio}.`, { titulo: 'Ventas', error })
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

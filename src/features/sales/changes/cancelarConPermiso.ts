import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { ofrecerReembolsos } from '#features/card-terminal/puertas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { otraCajaDe } from './cajaQueDevuelve'
import { cancelarVenta, consecuencias, efectivoDe, fallaAlCancelar } from './cancelarVenta'

/** Somebody may cancel from the office, or from home, what a till has to pay back. */
const elegirCaja = (otra: string, efectivo: number) =>
  elegirOpcion(`¿De qué caja salen los ${formatearDinero(efectivo)}?`, [
    {
      valor: true,
      etiqueta: otra,
      detalle: 'Donde se cobró: allá se le devuelve al cliente',
      icono: 'point_of_sale',
    },
    {
      valor: false,
      etiqueta: 'De la caja de este equipo',
      detalle: faltaEnCaja(efectivo) || 'Aquí se le devuelve al cliente',
      icono: 'devices',
    },
  ])

/** Tells what it means, and asks who may. False where the sale stays. */
export async function cancelarConPermiso(venta: DetalleVenta, motivo = ''): Promise<boolean> {
  const falla = await fallaAlCancelar(venta)
  if (falla) {
    mostrarAviso('Ventas', falla)
    return false
  }
  const acepta = await confirmar('Cancelar venta', motivo + consecuencias(venta), {
    confirmar: 'Sí, cancelar',
    cancelar: 'No',
    destructiva: true,
  })
  if (!acepta) return false
  const otraCaja = efectivoDe(venta) > 0.009 ? otraCajaDe(venta) : ''
  const devuelveOtraCaja = otraCaja && (await elegirCaja(otraCaja, efectivoDe(venta)))
  if (devuelveOtraCaja === undefined) return false
  const lineas = [`Cancelar venta ${venta.folio}`, venta.nombreCliente]
  const permiso = await pedirPermiso('acc.ventas.cancelar', { titulo: 'Cancelar venta', lineas })
  if (!permiso) return false
  await cancelarVenta(venta, permiso, { devuelveOtraCaja: devuelveOtraCaja === true })
  mostrarAviso('Ventas', 'Venta cancelada; stock y deuda actualizados')
  void ofrecerReembolsos(venta, permiso)
  return true
}

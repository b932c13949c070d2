import { pedirPermiso } from '#business/consent/pedirPermiso'
import { type AbonoVenta, dineroDe, efectoEnSaldo } from '#business/document/AbonoVenta'
import { formaDeCobro } from '#business/document/cobros'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { nombreMovimiento } from '#business/document/textosDocumento'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { elegirCajaQueDevuelve, otraCajaDe } from '#business/drawer/cajaDeCobro'
import { ofrecerReembolsos } from '#features/card-terminal/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { anularAbono, conSuDescuento } from '../changes/anularAbono'
import { DEVUELTO } from '../changes/cancelarVenta'

/** What the user reads before and after it: an adjustment may have raised what is owed. */
export function dichoAlEliminar({ folio }: Pick<ResumenVenta, 'folio'>, abono: AbonoVenta) {
  const que = nombreMovimiento(abono)
  const efecto = conSuDescuento(abono).reduce((suma, uno) => suma + efectoEnSaldo(uno), 0)
  const importe = formatearDinero(Math.abs(efecto))
  const dinero = dineroDe(abono)
  const forma = formaDeCobro(abono.metodoPago)
  const efectivo = forma === 'EFECTIVO' ? dinero : 0
  const consecuencias = [
    `De la venta ${folio} ${efecto > 0 ? `se deberán ${importe} menos` : `se volverán a deber ${importe}`}.`,
    dinero && `Devuélvele ${formatearDinero(dinero)} ${DEVUELTO[forma]}.`,
    otraCajaDe(abono) ? '' : faltaEnCaja(efectivo),
  ]
  return {
    titulo: `Eliminar ${que.toLowerCase()}`,
    mensaje: consecuencias.filter(Boolean).join(' '),
    importe,
    efectivo,
    hecho: `${que} ${que === 'Liquidación' ? 'eliminada' : 'eliminado'}: ${efecto > 0 ? `se deben ${importe} menos` : `${importe} se vuelven a deber`}`,
  }
}

/** Takes a payment back, or a discount or an adjustment, once whoever may has agreed. */
export async function eliminarAbono(venta: ResumenVenta, abono: AbonoVenta): Promise<void> {
  const { titulo, mensaje, importe, efectivo, hecho } = dichoAlEliminar(venta, abono)
  if (!(await confirmar(titulo, mensaje, { confirmar: 'Eliminar', destructiva: true }))) return
  const devuelveOtraCaja = await elegirCajaQueDevuelve(abono, efectivo)
  if (devuelveOtraCaja === undefined) return
  const lineas = [titulo, `Venta ${venta.folio} · ${importe}`]
  const permiso = await pedirPermiso('acc.ventas.eliminar_abono', { titulo, lineas })
  if (!permiso) return
  await anularAbono(abono, permiso, { devuelveOtraCaja })
  mostrarAviso('Abonos', hecho)
  const detalle = dineroDe(abono) > 0 && (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))
  if (detalle) await ofrecerReembolsos(detalle, permiso, abono)
}

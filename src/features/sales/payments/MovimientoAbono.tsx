import { pedirPermiso } from '#business/consent/pedirPermiso'
import { type AbonoVenta, dineroDe, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { formaDeCobro } from '#business/document/cobros'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { importeMovimiento, nombreMovimiento } from '#business/document/textosDocumento'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { elegirCajaQueDevuelve, otraCajaDe } from '#business/drawer/cajaDeCobro'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { ofrecerReembolsos } from '#features/card-terminal/puertas'
import { entregarComprobanteAbono } from '#features/documents/puertas'
import {
  admiteComplemento,
  cancelarComplementoPago,
  seFactura,
  timbrarComplementoPago,
} from '#features/invoicing/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { anularAbono, complementoTimbrado } from '../changes/anularAbono'
import { DEVUELTO } from '../changes/cancelarVenta'

export const entregarComprobante = async (
  venta: ResumenVenta,
  abono: AbonoVenta,
  forma: 'abrir' | 'compartir',
) => {
  const detalle = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
  if (detalle) await entregarComprobanteAbono(detalle, abono, forma)
}

export async function eliminarAbono(venta: ResumenVenta, abono: AbonoVenta): Promise<void> {
  const importe = formatearDinero(abono.montoAbono + abono.montoDescuento)
  const dinero = dineroDe(abono)
  const forma = formaDeCobro(abono.metodoPago)
  const devolver = dinero ? ` Devuélvele ${formatearDinero(dinero)} ${DEVUELTO[forma]}.` : ''
  const efectivo = forma === 'EFECTIVO' ? dinero : 0
  const falta = otraCajaDe(abono) ? '' : faltaEnCaja(efectivo)
  const acepta = await confirmar(
    'Eliminar abono',
    `${importe} de la venta ${venta.folio} se volverán a deber.${devolver} ${falta}`.trim(),
    { confirmar: 'Eliminar', destructiva: true },
  )
  if (!acepta) return
  const devuelveOtraCaja = await elegirCajaQueDevuelve(abono, efectivo)
  if (devuelveOtraCaja === undefined) return
  const lineas = ['Eliminar abono', `Venta ${venta.folio} · ${importe}`]
  const permiso = await pedirPermiso('acc.ventas.eliminar_abono', { titulo: 'Eliminar abono', lineas })
  if (!permiso) return
  await anularAbono(abono, permiso, { devuelveOtraCaja })
  mostrarAviso('Abonos', `Abono eliminado: ${importe} se vuelven a deber`)
  const detalle = dinero > 0 && (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))
  if (detalle) await ofrecerReembolsos(detalle, permiso, abono)
}

interface PropsMovimiento {
  venta: ResumenVenta
  abono: AbonoVenta
  numero: number
  /** Of its sale, where it is known. */
  cfdi?: CfdiLeido
}

export const MovimientoAbono = ({ venta, abono, numero, cfdi }: PropsMovimiento) => {
  const anulado = estaAnulado(abono)
  const timbrado = complementoTimbrado(abono)
  return (
    <div style={{ height: 46 }}>
      <FilaLista
        titulo={`#${numero} ${nombreMovimiento(abono)}`}
        datos={[
          formatearFechaHora(abono.fechaAbono),
          textoMetodoPago(abono),
          abono.motivoAjuste,
          abono.nota,
          abono.constancia,
          abono.anulacion,
        ]}
        cifra={importeMovimiento(abono)}
        estado={anulado ? 'Anulado' : timbrado ? 'CFDI P timbrado' : undefined}
        tono={anulado ? 'error' : 'normal'}
        anulada={anulado}
        final={
          <MenuMasOpciones
            etiqueta={`Más del abono ${numero}`}
            opciones={[
              {
                icono: 'receipt_long_outlined',
                etiqueta: 'Abrir comprobante',
                alPresionar: () => entregarComprobante(venta, abono, 'abrir'),
              },
              {
                icono: 'share_outlined',
                etiqueta: 'Compartir comprobante',
                alPresionar: () => entregarComprobante(venta, abono, 'compartir'),
              },
              admiteComplemento(venta, abono, cfdi) && {
                icono: 'verified_outlined',
                etiqueta: 'Timbrar complemento de pago',
                separadorAntes: true,
                alPresionar: () => timbrarComplementoPago(abono.idUuid),
              },
              timbrado &&
                seFactura() && {
                  icono: 'block',
                  etiqueta: 'Cancelar complemento de pago',
                  separadorAntes: true,
                  alPresionar: () => cancelarComplementoPago(abono, venta.folio),
                },
              !(anulado || timbrado) && {
                icono: 'delete_outline',
                etiqueta: 'Eliminar',
                separadorAntes: true,
                alPresionar: () => eliminarAbono(venta, abono),
              },
            ]}
          />
        }
      />
    </div>
  )
}

import type { Cliente } from '#business/customer/Cliente'
import {
  type DetalleVenta,
  estaCancelada,
  estaTimbrada,
  esVenta,
  folioCfdiTexto,
  seFio,
} from '#business/document/DocumentoVenta'
import { politicaListaSat } from '#business/sat/listaSat'
import { ErrorApi, mensajeDeError } from '#data/cloud/errores'
import { sinConexion } from '#data/sync/MonitorConexion'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisoAdvertencia, avisoError, mostrarBannerAviso, mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { PedidoTimbrado, ResultadoFactura } from '../ApiFacturacion'
import { esBloqueoEfos, mensajeErrorFacturacion } from '../mensajeErrorFacturacion'
import { revisarFacturacion, soloFaltanClaves } from '../revisarFacturacion'
import type { EleccionFactura } from './ControladorFactura'
import { completarClaves } from './clavesRenglon'
import { cobrarIvaAgregado, pedirPermisoDeIva } from './cobrarIvaAgregado'
import { DialogoFactura, type RespuestaFactura } from './DialogoFactura'
import { elegirReceptor, type Receptor } from './elegirReceptor'
import { liquidarTrasFactura } from './liquidarTrasFactura'
import { PanelFaltantes, type SalidaFaltantes } from './PanelFaltantes'
import type { PreajusteFactura } from './PreajusteFactura'
import { pedidoDe } from './solicitudDe'
import { terminarIntento, timbrarHastaSaber } from './timbrarVenta'

const TITULO = { titulo: 'Facturar' }

/** Why this document can't have an invoice at all. */
function impedimento(venta: DetalleVenta): string | undefined {
  if (!esVenta(venta)) return 'Confirma la cotización como venta antes de facturar'
  if (estaCancelada(venta)) return 'No se puede facturar un documento cancelado'
  if (estaTimbrada(venta)) return 'Este documento ya tiene CFDI timbrado'
  if (venta.uuidCfdi.trim())
    return 'La factura de esta venta se canceló. Para facturar otra vez, cancela la venta y cóbrala de nuevo.'
  return sinConexion() ? 'Para facturar se necesita internet. La venta queda igual.' : undefined
}

/** The cloud stamps what it has: sale, customer and keys go up first. */
async function subirAntes(venta: DetalleVenta): Promise<boolean> {
  await buscar('ServicioSincronizacion').sincronizar({ bajar: false, forzar: true })
  return buscar('ListaVentas').porUuid(venta.idUuid)?.pendienteSubir !== true
}

const mostrarBloqueo = ({ folio }: DetalleVenta, mensaje: string, rfc?: string) =>
  mostrarDialogoAviso(
    'Facturación bloqueada',
    [
      `Venta ${folio}`,
      mensaje,
      rfc && `Receptor: ${rfc}`,
      'No se abrió el timbrado. Corrija el RFC o use otro cliente.',
    ]
      .filter(Boolean)
      .join('\n\n'),
  )

const SIN_RESPUESTA =
  'No se sabe si la factura quedó hecha. Más tarde elige "Facturar" en esta venta para terminarla: no saldrán dos.'

async function contarFalla(venta: DetalleVenta, error: unknown): Promise<void> {
  if (!(error instanceof ErrorApi)) return avisoError(mensajeDeError(error), { ...TITULO, error })
  const mensaje = mensajeErrorFacturacion(error)
  if (esBloqueoEfos(error)) return mostrarBloqueo(venta, mensaje)
  const aMedias = buscar('IntentosFactura').de(venta) && SIN_RESPUESTA
  return avisoError([mensaje, aMedias].filter(Boolean).join('\n\n'), { ...TITULO, error })
}

function contarTimbrada(venta: DetalleVenta, { serie, folio }: ResultadoFactura) {
  const cfdi = folioCfdiTexto({ ...venta, serieFactura: serie, folioCfdi: folio })
  // The customer is waiting for it.
  const entregar = async () => {
    const facturada = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
    if (facturada) await (await import('../print/entregarFactura')).abrirFactura(facturada)
  }
  mostrarBannerAviso({
    titulo: 'CFDI timbrado',
    mensaje: [`Venta ${venta.folio}`, cfdi && `Factura ${cfdi}`].filter(Boolean).join(' · '),
    tono: 'exito',
    segundos: 10,
    accion: { etiqueta: 'Ver factura', alPresionar: () => void entregar() },
  })
}

/** What an invoice brings with it: VAT that was put on top, and the question whether it is paid now. */
async function trasTimbrar(
  venta: DetalleVenta,
  eleccion: EleccionFactura,
  resultado: ResultadoFactura,
  permiso: Awaited<ReturnType<typeof pedirPermisoDeIva>>,
) {
  contarTimbrada(venta, resultado)
  await cobrarIvaAgregado(venta, eleccion, resultado, permiso)
  await liquidarTrasFactura(venta, eleccion, resultado)
}

const eleccionDe = ({ forma_pago, uso_cfdi = 'S01', modo_iva }: PedidoTimbrado): EleccionFactura => ({
  metodoPago: forma_pago === '99' ? 'PPD' : 'PUE',
  formaPago: forma_pago,
  usoCfdi: uso_cfdi,
  modoIva: modo_iva,
})

/** A request was lost on its way: nobody knows whether there is an invoice. That comes first. */
async function terminarPendiente(venta: DetalleVenta, pedido: PedidoTimbrado): Promise<boolean> {
  const si = await confirmar(
    'Factura a medias',
    `La factura de ${venta.folio} se envió y no llegó respuesta. Se revisará en la nube y, si no está, se timbra tal como se pidió.`,
    { confirmar: 'Terminarla', icono: 'receipt_long_outlined' },
  )
  if (!si) return false
  const eleccion = eleccionDe(pedido)
  const permiso = await pedirPermisoDeIva(venta, eleccion)
  if (permiso === false) return false
  try {
    const hecha = await ejecutarConProgreso('Revisando la factura…', () => terminarIntento(venta))
    await trasTimbrar(venta, eleccion, hecha, permiso)
    return true
  } catch (error) {
    await contarFalla(venta, error)
    return false
  }
}

async function timbrar(
  venta: DetalleVenta,
  { cliente }: Receptor,
  eleccion: EleccionFactura,
): Promise<ResultadoFactura | undefined> {
  try {
    return await ejecutarConProgreso('Timbrando factura…', () =>
      timbrarHastaSaber(venta, pedidoDe(cliente, eleccion)),
    )
  } catch (error) {
    await contarFalla(venta, error)
    return undefined
  }
}

async function corregir(salida: SalidaFaltantes | undefined, cliente: Cliente | undefined) {
  if (salida === 'emisor') await abrirRuta('/configuracion-sat')
  if (salida === 'cliente' && cliente) await abrirRegistro('/actualizar-cliente', cliente)
}

const esContado = (venta: DetalleVenta) => !seFio(venta)

async function receptorDe(venta: DetalleVenta): Promise<Receptor | undefined> {
  const cliente = venta.idCliente ? buscar('ListaClientes').porNumero(venta.idCliente) : undefined
  if (cliente) return { cliente }
  // A credit sale always names somebody; of any other it is asked.
  return seFio(venta) ? {} : elegirReceptor(venta.folio)
}

/** With all SAT keys that are known by now. */
async function leerVenta(idUuid: string): Promise<DetalleVenta | undefined> {
  const ventas = buscar('ServicioVentas')
  const leida = await ventas.cargarVentaLocal(idUuid)
  const sinFactura = leida && esVenta(leida) && !leida.uuidCfdi.trim()
  return sinFactura && (await completarClaves(leida)) ? ventas.cargarVentaLocal(idUuid) : leida
}

interface OpcionesFacturar {
  preajuste?: PreajusteFactura
  /** Chosen on the way. */
  receptor?: Receptor
}

/**
 * The road of one invoice: checks, receiver, review, stamp and what follows. True when there is one in the end; whatever
 * goes wrong is told, and leaves the sale as it was.
 */
export async function facturarDocumento(
  idUuid: string,
  { preajuste, receptor: elegido }: OpcionesFacturar = {},
): Promise<boolean> {
  const leida = await leerVenta(idUuid)
  if (!leida) {
    await avisoError('La venta no está en este equipo.', TITULO)
    return false
  }
  await buscar('IntentosFactura').carga
  const aMedias = buscar('IntentosFactura').de(leida)
  if (aMedias && !sinConexion()) return terminarPendiente(leida, aMedias)
  const falla = impedimento(leida)
  if (falla) {
    await avisoAdvertencia(falla, TITULO)
    return false
  }
  const receptor = elegido ?? (await receptorDe(leida))
  if (!receptor) return false
  const { cliente } = receptor
  const bloqueo = politicaListaSat('facturar', cliente?.severidadListaSat ?? '')
  if (bloqueo.bloquea) {
    await mostrarBloqueo(leida, bloqueo.mensaje, cliente?.rfcCliente)
    return false
  }
  const emisor = await ejecutarConProgreso('Preparando factura…', () => buscar('EmisorFacturas').leer())

  const otro = async () => {
    const nuevo = await elegirReceptor(leida.folio)
    return nuevo ? facturarDocumento(idUuid, { preajuste, receptor: nuevo }) : false
  }
  const revision = revisarFacturacion({
    venta: leida,
    cliente,
    publico: !cliente && esContado(leida),
    emisor,
  })
  if (!soloFaltanClaves(revision)) {
    const salida = await abrirDialogo<SalidaFaltantes>(
      cerrar => (
        <PanelFaltantes
          folio={leida.folio}
          revision={revision}
          otroReceptor={esContado(leida)}
          cerrar={cerrar}
        />
      ),
      'faltantes-factura',
    )
    if (salida === 'otroReceptor') return otro()
    await corregir(salida, cliente)
    return false
  }

  const respuesta = await abrirDialogo<RespuestaFactura>(
    cerrar => (
      <DialogoFactura
        datos={{ venta: leida, cliente, emisor, preajuste }}
        otroReceptor={esContado(leida)}
        cerrar={cerrar}
      />
    ),
    'revision-factura',
  )
  if (respuesta === 'otroReceptor') return otro()
  if (!respuesta) return false

  const permiso = await pedirPermisoDeIva(leida, respuesta)
  if (permiso === false) return false
  const subida = await ejecutarConProgreso('Subiendo la venta…', () => subirAntes(leida))
  if (!subida) {
    await avisoError('La venta aún no llega a la nube. Revisa internet e intenta de nuevo.', TITULO)
    return false
  }
  const resultado = await timbrar(leida, receptor, respuesta)
  if (!resultado) return false
  await trasTimbrar(leida, respuesta, resultado, permiso)
  return true
}

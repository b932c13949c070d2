import { bloqueadoPorListaSat, type Cliente } from '#business/customer/Cliente'
import { devueltoDeVenta } from '#business/document/conVentas'
import {
  type DetalleVenta,
  esCredito,
  esDeCinta,
  estaCancelada,
  estaTimbrada,
  esVenta,
  folioCfdiTexto,
  nombrarVenta,
  seDebe,
} from '#business/document/DocumentoVenta'
import { politicaListaSat } from '#business/sat/listaSat'
import { ErrorApi, mensajeDeError } from '#data/cloud/errores'
import { exigirBase } from '#data/database/BaseLocal'
import { apurarCola } from '#data/sync/cuidarCola'
import { abiertasDe, sinEnviar } from '#data/sync/entradasCola'
import { sinConexion } from '#data/sync/MonitorConexion'
import { debeEnCinta } from '#features/accounts/enCinta'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { listasLeidas } from '#features/sales/listasLeidas'
import { buscar } from '#registry'
import { avisoAdvertencia, avisoError, mostrarBannerAviso, mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import type { PedidoTimbrado, ResultadoFactura } from '../ApiFacturacion'
import type { ConfiguracionFacturacion } from '../ConfiguracionFacturacion'
import { esBloqueoEfos, mensajeErrorFacturacion, mensajeFalla } from '../mensajeErrorFacturacion'
import {
  conceptosPendientes,
  type RevisionFacturacion,
  revisarFacturacion,
  seFacturaAlPublico,
  soloFaltanClaves,
} from '../revisarFacturacion'
import type { EleccionFactura } from './ControladorFactura'
import { completarClaves } from './clavesRenglon'
import { cobrarIvaAgregado, pedirPermisoDeIva } from './cobrarIvaAgregado'
import { corregir, dondeSeCorrige, queSePuedenAbrir } from './corregirFactura'
import { DialogoFactura, type RespuestaFactura } from './DialogoFactura'
import { elegirReceptor, type Receptor } from './elegirReceptor'
import { formaPropuesta } from './formaPropuesta'
import { liquidarTrasFactura } from './liquidarTrasFactura'
import { type Faltantes, mostrarFaltantes } from './PanelFaltantes'
import { type PreajusteFactura, sinUsoAjeno } from './PreajusteFactura'
import { previaFactura } from './previaFactura'
import { pedidoDe } from './solicitudDe'
import { terminarIntento, timbrarHastaSaber } from './timbrarVenta'

const TITULO = { titulo: 'Facturar' }

const SE_CANCELO =
  'La factura de esta venta se canceló. Para facturar otra vez, cancela la venta y cóbrala de nuevo.'

/** Why this document can't have an invoice at all. */
function impedimento(venta: DetalleVenta): string | undefined {
  if (!esVenta(venta) && !esDeCinta(venta)) return 'Confirma la cotización como venta antes de facturar'
  if (estaCancelada(venta)) return 'No se puede facturar un documento cancelado'
  if (estaTimbrada(venta)) return 'Este documento ya tiene CFDI timbrado'
  if (venta.uuidCfdi.trim()) return SE_CANCELO
  return sinConexion() ? 'Para facturar se necesita internet. La venta queda igual.' : undefined
}

/** The cloud stamps what it has: sale, customer and keys go up first, also what would wait for its next try. */
async function subirAntes(venta: DetalleVenta): Promise<boolean> {
  await apurarCola()
  await buscar('ServicioSincronizacion').sincronizar({ bajar: false, forzar: true })
  return !(await abiertasDe(exigirBase(), [venta.idUuid])).some(sinEnviar)
}

const mostrarBloqueo = (venta: DetalleVenta, mensaje: string, rfc?: string) =>
  mostrarDialogoAviso(
    'Facturación bloqueada',
    [
      nombrarVenta(venta),
      mensaje,
      rfc && `Receptor: ${rfc}`,
      'No se abrió el timbrado. Corrija el RFC o use otro cliente.',
    ]
      .filter(Boolean)
      .join('\n\n'),
    'aviso',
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

function contarTimbrada(venta: DetalleVenta, { serie, folio, receptor }: ResultadoFactura) {
  const cfdi = folioCfdiTexto({ ...venta, serieFactura: serie, folioCfdi: folio })
  // The customer is waiting for it.
  const entregar = async () => {
    const facturada = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
    if (facturada) await (await import('../print/entregarFactura')).abrirFactura(facturada)
  }
  mostrarBannerAviso({
    titulo: 'CFDI timbrado',
    mensaje: [nombrarVenta(venta), cfdi && `Factura ${cfdi}`, receptor && `A nombre de ${receptor}`]
      .filter(Boolean)
      .join(' · '),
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
    // Somebody on another device has seen it, and cancelled it since.
    if (hecha.estado.trim().toUpperCase() === 'CANCELADA') {
      await avisoAdvertencia(SE_CANCELO, TITULO)
      return false
    }
    await trasTimbrar(venta, eleccion, hecha, permiso)
    return true
  } catch (error) {
    await contarFalla(venta, error)
    return false
  }
}

/** What the cloud said of him is known at the till from then on: he gets no credit. That it can't be kept stops no invoice. */
const anotarListaSat = (cliente: Cliente, severidadListaSat: 'bloquea' | 'limpio', mensajeListaSat = '') =>
  obtenerServicioClientes()
    .guardarCliente(cliente, { severidadListaSat, mensajeListaSat, fechaChequeoListaSat: new Date() })
    .catch(() => undefined)

/** Of these, somebody else may be named on the invoice. */
const esContado = (venta: DetalleVenta) => !(esCredito(venta) || seDebe(venta)) || esDeCinta(venta)

async function receptorDe(venta: DetalleVenta): Promise<Receptor | undefined> {
  const cliente = venta.idCliente ? buscar('ListaClientes').porNumero(venta.idCliente) : undefined
  if (cliente) return { cliente }
  // A credit sale always names somebody; of any other it is asked.
  return esContado(venta) ? elegirReceptor(venta) : {}
}

/** The invoice names all that was sold: whoever got some of his money back should know. */
async function aceptaLoVendido(venta: DetalleVenta): Promise<boolean> {
  const devuelto = await devueltoDeVenta(venta)
  if (!devuelto.length) return true
  return confirmar(
    `${venta.folio} ya cambió`,
    `${devuelto.join('\n')}\n\nLa factura dirá todo lo que se vendió al principio: ${formatearDinero(venta.total)}.`,
    { confirmar: 'Facturar de todos modos' },
  )
}

/** With all SAT keys that are known by now. */
async function leerVenta(idUuid: string): Promise<DetalleVenta | undefined> {
  const ventas = buscar('ServicioVentas')
  const leida = await ventas.cargarVentaLocal(idUuid)
  const sinFactura = leida && (esVenta(leida) || esDeCinta(leida)) && !leida.uuidCfdi.trim()
  return sinFactura && (await completarClaves(leida)) ? ventas.cargarVentaLocal(idUuid) : leida
}

interface OpcionesFacturar {
  preajuste?: PreajusteFactura
  /** Chosen on the way. */
  receptor?: Receptor
}

/** An invoice on its way: what it is for, and whom it names. */
interface FacturaEnCamino {
  readonly venta: DetalleVenta
  readonly receptor: Receptor
  readonly emisor: ConfiguracionFacturacion | undefined
  readonly preajuste?: PreajusteFactura
}

/** The whole road again, with whoever was chosen or put right on it. */
const seguirCon = async (
  { venta, receptor: antes, preajuste }: FacturaEnCamino,
  receptor: Receptor | undefined,
  conEleccion = preajuste,
): Promise<boolean> =>
  receptor
    ? facturarDocumento(venta.idUuid, {
        preajuste: sinUsoAjeno(conEleccion, antes.cliente, receptor.cliente),
        receptor,
      })
    : false

/** Says what is missing, and goes on once it was put right. */
async function completar(
  enCamino: FacturaEnCamino,
  {
    campoCliente,
    ...panel
  }: Omit<Faltantes, 'folio' | 'pagada' | 'verPrevia'> & Pick<RevisionFacturacion, 'campoCliente'>,
  conEleccion?: PreajusteFactura,
): Promise<boolean> {
  const { venta, receptor } = enCamino
  const salida = await mostrarFaltantes({
    folio: venta.folio,
    pagada: !esDeCinta(venta),
    verPrevia: () => previaFactura(venta, receptor, { conFaltantes: false }),
    receptores: esContado(venta)
      ? [...(seFacturaAlPublico(receptor.cliente) ? [] : (['publico'] as const)), 'catalogo' as const]
      : [],
    ...panel,
  })
  return seguirCon(enCamino, await corregir(salida, receptor, campoCliente), conEleccion)
}

async function timbrar(
  enCamino: FacturaEnCamino,
  { eleccion, preajuste }: RespuestaFactura,
): Promise<boolean> {
  const { venta, receptor } = enCamino
  const { cliente } = receptor
  const permiso = await pedirPermisoDeIva(venta, eleccion)
  if (permiso === false) return false
  const subida = await ejecutarConProgreso('Subiendo la venta…', () => subirAntes(venta))
  if (!subida) {
    await avisoError('La venta aún no llega a la nube. Revisa internet e intenta de nuevo.', TITULO)
    return false
  }
  let resultado: ResultadoFactura
  try {
    resultado = await ejecutarConProgreso('Timbrando factura…', () =>
      timbrarHastaSaber(venta, pedidoDe(cliente, eleccion)),
    )
  } catch (error) {
    if (cliente && error instanceof ErrorApi && esBloqueoEfos(error))
      await anotarListaSat(cliente, 'bloquea', mensajeErrorFacturacion(error))
    const salidas = queSePuedenAbrir(dondeSeCorrige(error, receptor))
    if (!salidas.length) {
      await contarFalla(venta, error)
      return false
    }
    return completar(
      enCamino,
      {
        faltantes: [mensajeFalla(error)],
        salidas,
        ...(salidas.includes('emisor') && { receptores: [] }),
      },
      { ...preajuste, usoCfdi: eleccion.usoCfdi },
    )
  }
  if (cliente && bloqueadoPorListaSat(cliente)) await anotarListaSat(cliente, 'limpio')
  await trasTimbrar(venta, eleccion, resultado, permiso)
  return true
}

/** What is missing comes first, then the user looks it over. */
async function revisarYTimbrar(enCamino: FacturaEnCamino): Promise<boolean> {
  const { venta, receptor, emisor, preajuste } = enCamino
  const { cliente } = receptor
  const revision = revisarFacturacion({ venta, cliente, publico: !cliente && esContado(venta), emisor })
  if (!soloFaltanClaves(revision)) {
    const { faltantes, campoCliente } = revision
    const deCliente = faltantes.some(falta => falta.startsWith('Cliente'))
    const deEmisor = faltantes.some(falta => falta.startsWith('Facturación'))
    return completar(enCamino, {
      faltantes,
      campoCliente,
      conceptos: conceptosPendientes(revision),
      salidas: queSePuedenAbrir([
        ...(cliente && deCliente ? ['cliente' as const] : []),
        ...(deEmisor ? ['emisor' as const] : []),
      ]),
      // Whoever else is named on it, the same would be missing.
      ...(!deCliente && { receptores: [] }),
    })
  }

  const enCinta = await debeEnCinta(venta)
  const propuesta = { formaPagoSat: await formaPropuesta(venta), ...preajuste }
  const respuesta = await abrirDialogo<RespuestaFactura>(
    cerrar => (
      <DialogoFactura
        datos={{ venta, cliente, emisor, preajuste: propuesta, enCinta }}
        otroReceptor={esContado(venta)}
        cerrar={cerrar}
      />
    ),
    'revision-factura',
  )
  if (!respuesta) return false
  if (respuesta.otroReceptor) return seguirCon(enCamino, await elegirReceptor(venta), respuesta.preajuste)
  return timbrar(enCamino, respuesta)
}

/**
 * The road of one invoice: checks, receiver, review, stamp and what follows. True when there is one in the end; whatever
 * goes wrong is told, and leaves the sale as it was.
 */
export async function facturarDocumento(
  idUuid: string,
  { preajuste, receptor: elegido }: OpcionesFacturar = {},
): Promise<boolean> {
  // Until then a sale of somebody's looks like one of nobody's.
  await listasLeidas()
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
  if (!elegido && !(await aceptaLoVendido(leida))) return false
  const receptor = elegido ?? (await receptorDe(leida))
  if (!receptor) return false
  const { cliente } = receptor
  const bloqueo = politicaListaSat('facturar', cliente?.severidadListaSat ?? '')
  // He may be on that list no longer: only the cloud can tell, once a day.
  if (bloqueo.bloquea && fechaIso(cliente?.fechaChequeoListaSat) === fechaIso(new Date())) {
    await mostrarBloqueo(leida, bloqueo.mensaje, cliente?.rfcCliente)
    return false
  }
  const emisor = await ejecutarConProgreso('Preparando factura…', () => buscar('EmisorFacturas').leer())
  return revisarYTimbrar({ venta: leida, receptor, emisor, preajuste })
}

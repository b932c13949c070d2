import { limiteCredito } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { type AbonoCobrado, deSaldoFavor, dineroDe, estaAnulado } from '#business/document/AbonoVenta'
import {
  estaCancelada,
  esVenta,
  fiado,
  nombreComprador,
  type ResumenVenta,
  seDebe,
  sigueAbierta,
} from '#business/document/DocumentoVenta'
import { anticipoDe } from '#business/document/EncargoVenta'
import { uuidDevuelto } from '#business/drawer/anotarEnCaja'
import { idDeRegreso } from '#business/drawer/anticipos'
import { esEsteEquipo } from '#business/drawer/cajaDeCobro'
import {
  idDeCambioAnulado,
  idDeCompraDevuelta,
  idDeDevolucionCancelada,
  idDePagoAnulado,
} from '#business/drawer/dineroQuitado'
import { leerPayload, movimientoDesdeFila } from '#business/drawer/MovimientoCaja'
import { exigirBase } from '#data/database/BaseLocal'
import {
  leerCantidad,
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerTexto,
  redondear2,
} from '#data/database/valores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import { abrirVentasDelCorte } from './cash/abrirCaja'
import { esCotizacionComun } from './cotizacionesComunes'
import { mostrarDetalleDocumento } from './history/mostrarDetalleDocumento'
import { cabeceraDeFilaNube } from './ventaGuardada'

/** Debts follow a moment after the rows. */
const PAUSA_MS = 500
const UN_DIA = 86_400_000
const MINIMO = 0.009
/** Much may be looked up between the moment that a record tells and the one at which its money is noted. */
const ECO_MS = 60_000
const DE_DINERO = ['ventas', 'abonos', 'movimientos_caja']

export interface Coincidencia {
  titulo: string
  /** What is long, as some names are, comes last: a notice cuts it off. */
  mensaje: string
  /** Where the rest of it is told. */
  ver: () => unknown
}

/** Of what a row tells another area may know more, once its lists have followed. */
export type BuscadorCoincidencias = (
  tabla: string,
  id: string,
  json: string,
) => Promise<readonly (Coincidencia | undefined)[]>

const abrir = (ruta: string, id: string) => () => abrirRuta(ruta, { consulta: { id } })
const pagosDe = ({ idUuid }: ResumenVenta) => abrir('/abonos-venta', idUuid)

/** Money that two tills have taken for one debt, this one among them. */
function cobradaDosVeces(uuidAbono: string): Coincidencia | undefined {
  const ventas = buscar('ListaVentas')
  const pago = ventas.abono(uuidAbono)
  if (!pago?.deNube) return undefined
  if (!pago.uuidVenta) return cintaCobradaDosVeces(pago)
  const venta = ventas.porUuid(pago.uuidVenta)
  if (!venta || estaCancelada(venta)) return undefined
  const deMas = ventas.pagadoDeMas(venta)
  const aqui = ventas.abonosDe(venta).some(({ deNube, abono }) => !deNube && !estaAnulado(abono))
  if (deMas <= MINIMO || !aqui) return undefined
  return {
    titulo: 'Cobrada en dos cajas',
    mensaje: `Sobran ${formatearDinero(deMas)} en la venta ${venta.folio}: también se cobró en otra caja. Cliente: ${nombreComprador(venta)}`,
    ver: pagosDe(venta),
  }
}

/** What is paid on a tape has no copy of its own here: the drawer tells where the money is. */
function cintaCobradaDosVeces({ idUuid, idCliente = 0, abono }: AbonoCobrado): Coincidencia | undefined {
  const cliente = buscar('ListaClientes').porNumero(idCliente)
  const deMas = cliente ? -buscar('ListaClientes').cuentaDe(cliente) : 0
  // What was too much before that payment has been told already; a charge that was put right is none.
  const pagado = deSaldoFavor(abono) ? abono.montoAbono : dineroDe(abono)
  if (!cliente || deMas <= MINIMO || deMas > pagado + MINIMO) return undefined
  const enCaja = new Set(buscar('ServicioCaja').movimientos.map(movimiento => movimiento.idUuid))
  const aqui = buscar('ListaVentas').abonos.some(
    otro => otro.idCliente === idCliente && enCaja.has(otro.idUuid) && !estaAnulado(otro.abono),
  )
  if (!aqui || enCaja.has(idUuid)) return undefined
  return {
    titulo: 'Cobrado en dos cajas',
    mensaje: `Sobran ${formatearDinero(deMas)} en una cinta: también se cobró en otra caja. Cliente: ${nombreVisible(cliente)}`,
    ver: abrir('/cobranza/cinta', cliente.idUuid),
  }
}

/** A note that two tills have joined with others: it stands in both, and is owed twice. */
function unidaDosVeces(uuidVenta: string): Coincidencia | undefined {
  const ventas = buscar('ListaVentas')
  const union = ventas.porUuid(uuidVenta)
  if (!union?.unionDe || union.guardadaAqui || estaCancelada(union)) return undefined
  const enOtra = (nota: string) =>
    ventas
      .deCliente(union.idCliente ?? 0)
      .find(otra => otra !== union && !estaCancelada(otra) && otra.unionDe?.includes(nota))
  const nota = ventas.porUuid(union.unionDe.find(enOtra) ?? '')
  const otra = nota && enOtra(nota.idUuid)
  if (!otra) return undefined
  return {
    titulo: 'Unida en dos cajas',
    mensaje: `La nota ${nota.folio} (${formatearDinero(nota.total)}) se debe dos veces: en ${otra.folio} y en ${union.folio}. Cliente: ${nombreComprador(union)}`,
    ver: pagosDe(otra),
  }
}

/** A note that was cancelled here while another till joined it with others: in the new one it is owed on. */
function unidaYCancelada(uuidVenta: string): Coincidencia | undefined {
  const ventas = buscar('ListaVentas')
  const union = ventas.porUuid(uuidVenta)
  if (!union?.unionDe || union.guardadaAqui || estaCancelada(union) || !seDebe(union)) return undefined
  const nota = union.unionDe
    .map(uuid => ventas.porUuid(uuid))
    .find(una => una?.cambios?.some(({ que }) => que === 'Cancelada'))
  if (!nota) return undefined
  return {
    titulo: 'Cancelada y unida',
    mensaje: `${nota.folio} se canceló, pero otra caja la unió en ${union.folio}: sus ${formatearDinero(nota.total)} se siguen debiendo. Cliente: ${nombreComprador(union)}`,
    ver: pagosDe(union),
  }
}

/** Credit that went beyond its limit because another till gave some at the same time. */
function fiadaDosVeces(uuidVenta: string): Coincidencia | undefined {
  const ventas = buscar('ListaVentas')
  const venta = ventas.porUuid(uuidVenta)
  const cliente = buscar('ListaClientes').porNumero(venta?.idCliente ?? 0)
  // What invoices a tape was owed before.
  if (!venta || !cliente || venta.guardadaAqui || estaCancelada(venta) || !esVenta(venta)) return undefined
  const { deudaCliente, creditoCliente, idCliente } = cliente
  const limite = limiteCredito(cliente)
  // Without that sale he was within it.
  const porElla = deudaCliente > limite + MINIMO && deudaCliente - fiado(venta) <= limite + MINIMO
  const aqui = ventas
    .deCliente(idCliente)
    .some(otra => otra.guardadaAqui && fiado(otra) > 0 && Number(otra.fechaDocumento) > Date.now() - UN_DIA)
  if (!porElla || !aqui) return undefined
  return {
    titulo: 'Pasó su límite de crédito',
    mensaje: `${nombreComprador(venta)} debe ${formatearDinero(deudaCliente)} y su límite es ${formatearDinero(creditoCliente)}: le fiaron aquí y en otra caja.`,
    ver: pagosDe(venta),
  }
}

/** A record that ended with a sale at two tills: it is one sale, and there is the money of two. */
function encargoCobradoDosVeces(uuidVenta: string, json: unknown): Coincidencia | undefined {
  const venta = buscar('ListaVentas').porUuid(uuidVenta)
  if (!venta?.encargo || !esVenta(venta) || !venta.guardadaAqui || estaCancelada(venta)) return undefined
  const otra = cabeceraDeFilaNube({ ...leerObjeto(leerJson(json)), id: uuidVenta })
  const cobrado = otra.total - fiado(otra) - anticipoDe(otra)
  if (cobrado <= MINIMO || !otra.fechaDocumento || !venta.fechaDocumento) return undefined
  // Its own echo tells the very moment.
  if (Math.abs(otra.fechaDocumento.getTime() - venta.fechaDocumento.getTime()) < 1000) return undefined
  return {
    titulo: 'Cobrado en dos cajas',
    mensaje: `Sobran ${formatearDinero(cobrado)}: ${venta.encargo.titulo} también se cobró en otra caja. Cliente: ${nombreComprador(venta)}`,
    ver: () => mostrarDetalleDocumento(venta),
  }
}

/** Handed over at one till while another one cancelled it, and gave the deposit back that the sale counts as paid. */
async function entregadoSinAnticipo(venta: ResumenVenta | undefined): Promise<Coincidencia | undefined> {
  if (!venta?.encargo?.anticipo || !esVenta(venta) || estaCancelada(venta)) return undefined
  const id = idDeRegreso(venta.encargo.id)
  const [regreso] = await exigirBase().consultar<{ aqui: number; alla: number }>(
    `SELECT EXISTS (SELECT 1 FROM caja_mov_local WHERE uuid = ?) aqui, EXISTS (SELECT 1 FROM sync_hecho
       WHERE tabla = 'movimientos_caja' AND borradoEn IS NULL AND id = ?) alla`,
    [id, id],
  )
  if (!regreso?.aqui && !(regreso?.alla && venta.guardadaAqui)) return undefined
  const { titulo, anticipo } = venta.encargo
  return {
    titulo: 'Entregado sin su anticipo',
    mensaje: `Faltan ${formatearDinero(anticipo)}: ${titulo} se entregó en una caja, y otra devolvió su anticipo. Cliente: ${nombreComprador(venta)}`,
    ver: () => mostrarDetalleDocumento(venta),
  }
}

/** The same, heard of by the deposit that another till gave back. */
async function anticipoDevuelto(id: string, json: unknown): Promise<Coincidencia | undefined> {
  const { tipo, categoria } = leerObjeto(leerJson(json))
  if (tipo !== 'salida' || categoria !== 'Anticipos') return undefined
  const esDe = ({ guardadaAqui, encargo }: ResumenVenta) =>
    guardadaAqui && encargo && idDeRegreso(encargo.id) === id
  return entregadoSinAnticipo(buscar('ListaVentas').todos.find(esDe))
}

/** A quote that was charged here and at another till: it is one sale, the other one, and there is the money of two. */
function cotizacionCobradaDosVeces(uuidVenta: string): Coincidencia | undefined {
  const venta = buscar('ListaVentas').porUuid(uuidVenta)
  if (!venta?.edicion || venta.guardadaAqui || estaCancelada(venta)) return undefined
  const aqui = buscarOpcional('ServicioCaja')?.movimientos.find(({ idUuid }) => idUuid === uuidVenta)
  const cobrado = aqui ? aqui.efectivo + aqui.tarjeta + aqui.transferencia : 0
  // Changed later it is still the sale of that moment.
  const esOtra = Math.abs(Number(aqui?.fecha) - Number(venta.fechaDocumento)) > 1000
  if (cobrado <= MINIMO || !esOtra) return undefined
  return {
    titulo: 'Cobrada en dos cajas',
    mensaje: `Sobran ${formatearDinero(cobrado)}: ${venta.folio} también se cobró en otra caja, y vale esa venta. Cliente: ${nombreComprador(venta)}`,
    ver: () => mostrarDetalleDocumento(venta),
  }
}

/** A quote that two devices have changed at once: the later version holds, and another one was known here. */
function cotizacionCambiadaDosVeces(uuid: string, json: unknown): Coincidencia | undefined {
  const antes = buscar('ListaVentas').porUuid(uuid)
  const campos = leerObjeto(leerJson(json))
  const { edicion, anteriores } = campos
  if (!antes?.edicion || !sigueAbierta(antes) || !esCotizacionComun(campos)) return undefined
  if ([edicion, ...leerTexto(anteriores).split(' ')].includes(antes.edicion)) return undefined
  const { folio, total, nombreUsuarioCreador: quien } = antes
  return {
    titulo: 'Cotización cambiada en dos equipos',
    mensaje: `De ${folio} vale la última versión. La otra${quien && `, de ${quien},`} era de ${formatearDinero(total)}`,
    ver: () => mostrarDetalleDocumento({ idUuid: uuid, folio }),
  }
}

/** A quote that was cancelled on another device while it was changed here: nobody there has seen what it became. */
function cotizacionCanceladaAlCambiarla(uuid: string, json: unknown): Coincidencia | undefined {
  const antes = buscar('ListaVentas').porUuid(uuid)
  const campos = leerObjeto(leerJson(json))
  const terminada = leerTexto(campos.terminada)
  if (!antes?.edicion || !sigueAbierta(antes) || !terminada || !esCotizacionComun(campos)) return undefined
  if ([terminada, ...leerTexto(campos.anteriores).split(' ')].includes(antes.edicion)) return undefined
  return {
    titulo: 'Cotización cancelada en otro equipo',
    mensaje: `${antes.folio} se acababa de cambiar: era de ${formatearDinero(antes.total)}. Cliente: ${nombreComprador(antes)}`,
    ver: () => mostrarDetalleDocumento(antes),
  }
}

/** When something was taken back, and the movement (UUID) that its money has in the drawer of whoever did it. */
const QUITADO: Readonly<
  Record<string, (id: string, fila: Record<string, unknown>) => readonly [cuando: unknown, enCaja: string]>
> = {
  ventas: (id, fila) => [fila.cancelada_en, uuidDevuelto(id)],
  abonos: (id, fila) => [fila.borrado_en, uuidDevuelto(id)],
  compras: (id, fila) => [fila.cancelada_en, idDeCompraDevuelta(id)],
  devoluciones_proveedor: (id, fila) => [
    fila.cancelada_en,
    idDeDevolucionCancelada(leerTexto(fila.id_devolucion ?? id)),
  ],
  movimientos_deuda: (id, fila) => [fila.borrado_en, idDePagoAnulado(id)],
  configuracion: (id, fila) => [
    leerTexto(fila.clave).startsWith('cambio.') && fila.borrado_en,
    idDeCambioAnulado(id),
  ],
}

/** Whether another device has told this till to move that money, which it may have done by itself before. */
async function loPidioOtra(enCaja: string): Promise<boolean> {
  const [fila] = await exigirBase().consultar<{ json: string }>(
    "SELECT json FROM sync_hecho WHERE tabla = 'movimientos_caja' AND id = ?",
    [enCaja],
  )
  return esEsteEquipo(leerObjeto(leerObjeto(leerJson(fila?.json)).devuelve).equipo)
}

/**
 * What was taken back once moved the money of this drawer and of another one: two tills cancelled that sale or receipt, or took its payment
 * back. The one whose word the cloud didn't keep hears of it.
 */
async function devueltoDosVeces(tabla: string, id: string, json: unknown): Promise<Coincidencia | undefined> {
  const fila = leerObjeto(leerJson(json))
  const [quitado, enCaja] = QUITADO[tabla]?.(id, fila) ?? []
  const cuando = leerFechaFlexible(quitado)
  // What another one told this drawer to give back is that same money.
  if (!cuando || !enCaja || esEsteEquipo(leerObjeto(fila.devuelve).equipo)) return undefined
  const [aqui] = await exigirBase().consultar(
    'SELECT uuid, tipo, descripcion, payloadJson, createdAt FROM caja_mov_local WHERE uuid = ?',
    [enCaja],
  )
  if (!aqui || leerPayload(aqui).origen_equipo_id || (await loPidioOtra(enCaja))) return undefined
  const { efectivo, tarjeta, transferencia, fecha, concepto } = movimientoDesdeFila(aqui)
  const movido = redondear2(efectivo + tarjeta + transferencia)
  // Its own echo tells the moment at which it was written here.
  if (Math.abs(movido) <= MINIMO || Math.abs(Number(fecha) - Number(cuando)) < ECO_MS) return undefined
  const venta = buscar('ListaVentas').porUuid(tabla === 'ventas' ? id : leerTexto(fila.id_venta))
  const [titulo, hizo] = movido < 0 ? ['Devuelto', 'salieron'] : ['Anulado', 'entraron']
  return {
    titulo: `${titulo} en dos cajas`,
    mensaje: `${formatearDinero(Math.abs(movido))} ${hizo} aquí y también en otra caja. ${concepto}${venta ? `, de ${nombreComprador(venta)}` : ''}`,
    ver: () => (venta ? mostrarDetalleDocumento(venta) : abrirVentasDelCorte()),
  }
}

const PAGINAS: Readonly<Record<string, string>> = { Consignación: '/consignacion', Cascos: '/cascos-cambio' }

/** What is paid out once, to a producer or for an old part, and went out of this drawer and of another one's. */
async function pagadoDosVeces(json: unknown): Promise<Coincidencia | undefined> {
  const { id_registro, tipo, origen_equipo_id: equipo, ...alla } = leerObjeto(leerJson(json))
  if (!id_registro || tipo !== 'salida' || !equipo || esEsteEquipo(equipo)) return undefined
  const [aqui] = await exigirBase().consultar<{ veces: number }>(
    `SELECT sum(iif(tipo = 'salida', 1, -1)) veces FROM caja_mov_local
     WHERE tipo IN ('salida', 'entrada') AND json_valid(payloadJson) AND payloadJson ->> '$.id_registro' = ?`,
    [leerTexto(id_registro)],
  )
  if (!aqui?.veces || aqui.veces < 1) return undefined
  const monto = [alla.monto, alla.tarjeta, alla.transferencia].map(leerCantidad).find(Boolean) ?? 0
  const pagina = PAGINAS[leerTexto(alla.categoria)]
  return {
    titulo: 'Pagado en dos cajas',
    mensaje: `${formatearDinero(Math.abs(monto))} salieron aquí y también en otra caja. ${leerTexto(alla.concepto)}`,
    ver: () => pagina && abrirRuta(pagina),
  }
}

/**
 * Two tills without a line between them may collect one note, join it with others, or give credit up to the same limit. Nobody can keep them from
 * it; each of them is told as soon as it hears of the other. The answer ends it.
 */
export function avisarCoincidencias(buscadores: readonly BuscadorCoincidencias[] = []): () => void {
  const vistas = new Set<string>()
  const revisar = (tabla: string, uuid: string, json: unknown) =>
    decir(
      tabla === 'abonos'
        ? cobradaDosVeces(uuid)
        : (encargoCobradoDosVeces(uuid, json) ??
            cotizacionCobradaDosVeces(uuid) ??
            unidaDosVeces(uuid) ??
            unidaYCancelada(uuid) ??
            fiadaDosVeces(uuid)),
    )
  const decir = (coincidencia: Coincidencia | undefined) => {
    if (!coincidencia || vistas.has(coincidencia.mensaje)) return
    vistas.add(coincidencia.mensaje)
    const { ver, ...aviso } = coincidencia
    mostrarBannerAviso({
      ...aviso,
      tono: 'aviso',
      segundos: 15,
      insiste: true,
      accion: {
        etiqueta: 'Ver',
        alPresionar: ver,
      },
    })
  }
  /** Who has gone to another business meanwhile isn't told of this one. */
  const decirSiSigue = (hallada: Promise<Coincidencia | undefined>) => void hallada.then(decir, () => {})
  const preguntar = async (tabla: string, id: string, json: string) => {
    for (const hallar of buscadores) for (const hallada of await hallar(tabla, id, json)) decir(hallada)
  }
  return alCambiarTabla('sync_hecho', ({ guardadas }) => {
    if (buscadores.length)
      setTimeout(() => {
        for (const { tabla, id, json, borradoEn } of guardadas)
          if (!borradoEn) preguntar(leerTexto(tabla), leerTexto(id), leerTexto(json)).catch(() => {})
      }, PAUSA_MS)
    // The list still has the version that was here until now.
    for (const { tabla, id, json, borradoEn } of guardadas)
      if (tabla === 'configuracion')
        decir((borradoEn ? cotizacionCanceladaAlCambiarla : cotizacionCambiadaDosVeces)(leerTexto(id), json))
    const vivas = guardadas
      .filter(({ tabla, borradoEn }) => DE_DINERO.includes(leerTexto(tabla)) && !borradoEn)
      .map(({ tabla, id, json }) => [leerTexto(tabla), leerTexto(id), json] as const)
    const quitadas = guardadas.filter(
      ({ tabla, json, borradoEn }) =>
        leerTexto(tabla) in QUITADO && (borradoEn || leerTexto(json).includes('cancelada_en')),
    )
    // Their money comes in a table of its own.
    if (quitadas.length)
      setTimeout(() => {
        for (const { tabla, id, json } of quitadas)
          decirSiSigue(devueltoDosVeces(leerTexto(tabla), leerTexto(id), json))
      }, PAUSA_MS)
    if (!vivas.length) return
    for (const [tabla, , json] of vivas)
      if (tabla === 'movimientos_caja') void pagadoDosVeces(json).then(decir)
    setTimeout(() => {
      for (const fila of vivas) if (fila[0] !== 'movimientos_caja') revisar(...fila)
      for (const [tabla, uuid, json] of vivas) {
        if (tabla === 'ventas') decirSiSigue(entregadoSinAnticipo(buscar('ListaVentas').porUuid(uuid)))
        // Its sale may have been cancelled along with it.
        if (tabla === 'movimientos_caja') decirSiSigue(anticipoDevuelto(uuid, json))
      }
    }, PAUSA_MS)
  })
}

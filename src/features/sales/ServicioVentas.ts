import { abonosEnOrden, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import type { CambioDocumento } from '#business/document/CambioDocumento'
import { partesConVenta } from '#business/document/conVentas'
import { conCostoDeProductor } from '#business/document/costoDeProductor'
import { conPagos, type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import type { EncargoVenta } from '#business/document/EncargoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { folioCortoOffline } from '#business/document/folioCortoOffline'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { lineaVendida } from '#business/document/lineaVendida'
import { idsConUnidas } from '#business/document/notasUnidas'
import type { TotalesDocumento } from '#business/document/totales'
import { anotarVenta } from '#business/drawer/anotarEnCaja'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { asignarNumero, buscarLocalId, nuevoUuid } from '#data/database/ids'
import { ventaDeRenglon } from '#data/database/indices'
import { leerDocumento } from '#data/database/leerDocumento'
import { textoONulo } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Sentencia } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { marcarVendida } from './changes/cotizacionAbierta'
import { alistarTerminar, compartir, terminar } from './cotizacionesComunes'
import { conPartesDeKits, enSuOrden, filasDeVenta } from './filasVenta'
import { listasLeidas } from './listasLeidas'
import { documentoAFilaLocal, documentoDesdeFilaVentas, documentoDesdeVentaLocal } from './ventaGuardada'

declare module '#registry' {
  interface Servicios {
    ServicioVentas: ServicioVentas
  }
}

/** What a document needs to be saved. */
export interface NuevoDocumento {
  /** Its identity: saved a second time, it is still one document. */
  readonly uuid: string
  readonly lineas: readonly LineaDocumento[]
  readonly totales: TotalesDocumento
  readonly idCliente?: number
  readonly nombreCliente: string
  readonly telefono?: string
  readonly descripcion: string
  readonly notas: string
  readonly aCredito: boolean
  /** The day on which a credit sale has to be paid. */
  readonly vence?: Date
  /** To what somebody had to agree: a discount, a lower price, credit. */
  readonly autorizaciones?: readonly CambioDocumento[]
  /** The open quote from which its articles were taken. */
  readonly deCotizacion?: string
  /** The record that ends with this sale, and what was paid on it before. */
  readonly encargo?: EncargoVenta
  /** What a quote needs to come back to the till as it was. */
  readonly mostrador?: DetalleVenta['mostrador']
}

const FORMA_DE_COBRO: Record<string, string> = {
  TARJETA_CREDITO: 'TARJETA',
  TARJETA_DEBITO: 'TARJETA',
  TRANSFERENCIA: 'TRANSFERENCIA',
  DEPOSITO: 'TRANSFERENCIA',
  MIXTO: 'MIXTO',
}

function formaPagoDe(aCredito: boolean, pago?: FormaPagoElegida): string {
  if (aCredito) return 'CREDITO'
  // Where his balance pays all, nothing else does.
  if (pago?.aFavor && !pago.tipoCobro) return METODO_SALDO_FAVOR
  return FORMA_DE_COBRO[pago?.tipoCobro ?? ''] ?? 'CONTADO'
}

/** No UUID: that names lines which came to a sale on a later day. */
const edicionDeCobro = () => `cobro.${nuevoUuid()}`

const YA_COBRADA = 'Esta cotización ya no está abierta: se cobró, se canceló o se unió con otra.'

/** Who sells, as documents keep it. */
function autor() {
  const usuario = buscarOpcional('EstadoSesion')?.usuarioActual
  return {
    idUsuarioCreador: usuario?.idUsuario || undefined,
    usuarioCreador: usuario?.usuario ?? '',
    nombreUsuarioCreador: usuario?.nombreCompleto ?? '',
  }
}

/** Which device of the shop it comes from; the folios of tills that share a network begin with their own letters. */
function origen(uuid: string) {
  const red = buscarOpcional('ServicioRedLocal')
  if (!red) return { folio: folioCortoOffline(uuid), origenCanal: 'local', ramaVersion: 'servidor_local' }
  const { origenCanal, ramaVersion, origenEquipoId, origenNombre, folioPrefijo } = red.origenActual
  const folio = folioCortoOffline(uuid, red.config.modo === 'nubeDirecto' ? '' : folioPrefijo)
  return { folio, origenCanal, ramaVersion, origenEquipoId, origenNombre }
}

/** It may have been deleted elsewhere while it lay on the counter. */
function articuloVendido(idArticulo: number) {
  const articulos = buscarOpcional('ListaArticulos')
  return articulos?.porNumero(idArticulo) ?? articulos?.guardado(buscarLocalId('articulo', idArticulo) ?? '')
}

/** What a product without a cost had cost, nobody knows. */
const costoDe = (idArticulo: number) => articuloVendido(idArticulo)?.precioCompra || undefined

const precioDe = (idArticulo: number) => articuloVendido(idArticulo)?.precioVenta ?? 0

/** A document as it is stored, from what is on the counter. */
export function armarDocumento(
  nuevo: NuevoDocumento,
  tipo: 'VENTA' | 'COTIZACION',
  pago?: FormaPagoElegida,
): DetalleVenta {
  const { uuid, totales, lineas } = nuevo
  if ((pago?.cobrarConTerminal || pago?.cobrarConLink) && !pago.idPagoTerminal)
    throw new Error('Falta cobrar esta venta en la terminal.')
  const { encargo } = nuevo
  const base = leerDocumentoVenta({
    idVenta: asignarNumero('venta', uuid),
    idUuid: uuid,
    tipoDocumento: tipo,
    estadoDocumento: tipo === 'VENTA' ? 'CERRADA' : 'ABIERTA',
    ...origen(uuid),
    idSucursal: idSucursalActual(),
    ...autor(),
    ...pago,
  })
  const alVender = { vendedor: base.nombreUsuarioCreador, equipo: base.origenNombre, costoDe, precioDe }
  const documento = conPagos(
    {
      ...base,
      formaPago: formaPagoDe(nuevo.aCredito, pago),
      ...(!nuevo.aCredito && pago?.aFavor && { montoCredito: pago.aFavor }),
      idCliente: nuevo.idCliente || undefined,
      nombreCliente: nuevo.nombreCliente,
      ...(nuevo.telefono && { telefono: nuevo.telefono }),
      descripcion: nuevo.descripcion.trim().toUpperCase(),
      notas: nuevo.notas,
      ...(nuevo.vence && { vence: nuevo.vence }),
      ...(encargo && { encargo }),
      ...(nuevo.autorizaciones?.length && { cambios: nuevo.autorizaciones }),
      subtotal: totales.subtotal,
      ivaPorcentaje: totales.tasaIva,
      ivaMonto: totales.iva,
      descuentoMonto: totales.descuento,
      total: totales.total,
      fechaDocumento: new Date(),
      // Quotes have no table in the cloud, see `compartir`.
      pendienteSubir: tipo === 'VENTA',
      ...(tipo === 'VENTA'
        ? nuevo.deCotizacion && { deCotizacion: nuevo.deCotizacion }
        : nuevo.mostrador && { mostrador: nuevo.mostrador }),
      items: tipo === 'VENTA' ? lineas.map(linea => lineaVendida(linea, alVender)) : lineas,
    },
    0,
  )
  return tipo === 'VENTA' ? conCostoDeProductor(documento) : documento
}

/** The document takes the place of the open quote that it was, and never that of a sale. */
const quitarCotizacion = (uuid: string): Sentencia => ({
  sql: "DELETE FROM venta_local WHERE localId = ? AND tipoDocumento = 'COTIZACION'",
  args: [uuid],
})

/** Unless it was cancelled or joined meanwhile, or its articles were sold in another document. */
const venderCotizacion = (uuid: string): Sentencia => {
  const { sql, args } = quitarCotizacion(uuid)
  const terminada = `json_valid(payloadJson)
    AND (payloadJson ->> '$.folioVentaGenerada' IS NOT NULL OR payloadJson ->> '$.estadoDocumento' = 'CANCELADA')`
  return { sql: `${sql} AND NOT (${terminada})`, args, exigirCambio: YA_COBRADA }
}

/** The only door to sales and quotes. Everything is saved on this device; the cloud learns of it later. */
export class ServicioVentas {
  /** Saves a whole sale: document, stock, balance, what the cloud must learn and what is saved along with it, or nothing. */
  async crearVenta(
    nuevo: NuevoDocumento,
    pago?: FormaPagoElegida,
    ademas?: ParteOperacion,
  ): Promise<DetalleVenta> {
    await listasLeidas()
    return this.guardar(armarDocumento(nuevo, 'VENTA', pago), quitarCotizacion(nuevo.uuid), ademas)
  }

  /** Reads what saving this sale will need to know, while the customer still pays. */
  alistarVenta({ uuid, deCotizacion }: Pick<NuevoDocumento, 'uuid' | 'deCotizacion'>): void {
    if (baseLocalAbierta()) alistarTerminar([uuid, deCotizacion])
  }

  /**
   * A new quote, or the new state of one that is still open: all devices can go on with it, as with what was put aside. Only what
   * belongs to a record waits where that is charged.
   */
  async guardarCotizacion(nuevo: NuevoDocumento, anterior?: DetalleVenta): Promise<DetalleVenta> {
    await listasLeidas()
    const uuid = anterior?.idUuid ?? nuevo.uuid
    const folio = anterior?.folio ?? folioCortoOffline(uuid)
    const armada = { ...armarDocumento({ ...nuevo, uuid }, 'COTIZACION'), folio }
    const deTodos = anterior?.edicion || !nuevo.encargo
    const { cotizacion, parte } = deTodos ? await compartir(armada) : { cotizacion: armada, parte: undefined }
    try {
      await registrarOperacion({
        tipo: 'cotizacion.guardar',
        descripcion: `${folio} · ${cotizacion.nombreCliente}`,
        registro: uuid,
        enEquipo: tx => {
          tx.sql(quitarCotizacion(uuid))
          tx.insertar('venta_local', documentoAFilaLocal(cotizacion))
          parte?.enEquipo(tx)
        },
        filas: parte?.filas,
      })
      return cotizacion
    } catch (error) {
      // It may be a sale by now, charged from another tab of the till.
      throw (await leerVentaGuardada(uuid).catch(() => undefined)) ? new Error(YA_COBRADA) : error
    }
  }

  /** The quote becomes a sale and keeps its folio. It can do so once. */
  async confirmarCotizacion(cotizacion: DetalleVenta, nuevo: NuevoDocumento, pago?: FormaPagoElegida) {
    await listasLeidas()
    const uuid = cotizacion.idUuid
    const venta = { ...armarDocumento({ ...nuevo, uuid }, 'VENTA', pago), folio: cotizacion.folio }
    return this.guardar(venta, venderCotizacion(uuid))
  }

  /** A sale or quote in full, as it stands now; nothing when this device doesn't have it. */
  async cargarVentaLocal(uuid: string): Promise<DetalleVenta | undefined> {
    const documento = (await leerDeEquipo(uuid)) ?? (await leerDeNube(uuid))
    if (!documento) return undefined
    const lista = buscar('ListaVentas')
    // An old one joins the list, so that it follows what is done with it.
    await lista.traer(idsConUnidas(documento))
    // The list knows what was paid, cancelled and invoiced since.
    const actual = lista.porUuid(uuid) ?? documento
    const abonos = abonosEnOrden(lista.abonosDe(actual).map(({ abono }) => abono))
    return { ...documento, ...actual, abonos }
  }

  private async guardar(
    armada: DetalleVenta,
    antes: Sentencia,
    ademas?: ParteOperacion,
  ): Promise<DetalleVenta> {
    const terminadas = await terminar([armada.idUuid, armada.deCotizacion])
    const deTodos = terminadas.some(({ id }) => id === armada.idUuid)
    // Another till may be charging the same quote, with other lines: one version of the sale will hold.
    const venta = deTodos ? { ...armada, edicion: edicionDeCobro() } : armada
    const conVenta = await partesConVenta({ ahora: venta })
    try {
      await registrarOperacion({
        tipo: 'venta.crear',
        descripcion: `${venta.folio} · ${venta.nombreCliente}`,
        uuid: venta.idUuid,
        enEquipo: tx => {
          tx.sql(antes)
          tx.insertar('venta_local', documentoAFilaLocal(venta))
          if (venta.deCotizacion) marcarVendida(tx, venta.deCotizacion, venta)
          anotarVenta(tx, venta)
          conVenta.enEquipo(tx)
          ademas?.enEquipo(tx)
        },
        filas: [...filasDeVenta(venta), ...terminadas, ...conVenta.filas, ...(ademas?.filas ?? [])],
      })
      return venta
    } catch (error) {
      // The answer may have been lost on its way: what is in the database was saved.
      const guardada = String(error).includes(YA_COBRADA)
        ? undefined
        : await leerVentaGuardada(venta.idUuid).catch(() => undefined)
      if (guardada) return guardada
      throw error
    }
  }
}

async function leerVentaGuardada(uuid: string): Promise<DetalleVenta | undefined> {
  const filas = await baseLocalAbierta()?.consultar<{ payloadJson: string }>(
    "SELECT payloadJson FROM venta_local WHERE localId = ? AND tipoDocumento = 'VENTA'",
    [uuid],
  )
  const documento = filas?.[0] && leerDocumento('venta_local', uuid, filas[0].payloadJson)
  return documento && leerDocumentoVenta(documento)
}

async function leerDeEquipo(uuid: string): Promise<DetalleVenta | undefined> {
  const [fila] =
    (await baseLocalAbierta()?.consultar('SELECT * FROM venta_local WHERE localId = ?', [uuid])) ?? []
  return fila && documentoDesdeVentaLocal(fila)
}

/** Made on another station: its lines have rows of their own. */
async function leerDeNube(uuid: string): Promise<DetalleVenta | undefined> {
  const leer = async (condicion: string) => {
    const sql = `SELECT id, json FROM sync_hecho WHERE borradoEn IS NULL AND ${condicion}`
    const filas = (await baseLocalAbierta()?.consultar(sql, [uuid])) ?? []
    return filas.flatMap<Record<string, unknown>>(
      ({ id, json }) => leerDocumento('sync_hecho', id, json) ?? [],
    )
  }
  const [venta] = await leer("tabla = 'ventas' AND id = ?")
  if (!venta) return undefined
  const items = await leer(`tabla = 'venta_detalle' AND ${ventaDeRenglon} = ?`)
  const detalle = enSuOrden({ idUuid: uuid, edicion: textoONulo(venta.edicion) }, items)
  return conPartesDeKits(documentoDesdeFilaVentas({ ...venta, detalle }))
}

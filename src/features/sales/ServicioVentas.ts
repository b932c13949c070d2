import { buscar, buscarOpcional } from '#app/registry'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { asignarNumero } from '#data/database/ids'
import { ventaDeRenglon } from '#data/database/indices'
import { isoUtc } from '#data/database/tiempo'
import { leerObjeto } from '#data/database/valores'
import type {} from '#data/session/EstadoSesion'
import type {} from '#data/settings/PreferenciasApp'
import type { Cambios } from '#data/sync/Cambios'
import { registrarOperacion } from '#data/sync/operaciones'
import type { FormaPagoElegida } from '#features/card-terminal/FormaPagoElegida'
import { folioCortoOffline } from '#features/documents/folioCortoOffline'
import { abonosDelEquipo, listarDocumentosVenta } from './consultasVentas'
import { conPagos, type DetalleVenta, leerDocumentoVenta } from './DocumentoVenta'
import { filasDeVenta } from './filasVenta'
import type { LineaDocumento } from './LineaDocumento'
import type {} from './ListaVentas'
import type { TotalesDocumento } from './totales'
import { documentoAFilaLocal, documentoDesdeFilaVentas, documentoDesdeVentaLocal } from './ventaGuardada'

declare module '#app/registry' {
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
  readonly descripcion: string
  readonly notas: string
  readonly aCredito: boolean
}

const FORMA_DE_COBRO: Record<string, string> = {
  TARJETA_CREDITO: 'TARJETA',
  TARJETA_DEBITO: 'TARJETA',
  TRANSFERENCIA: 'TRANSFERENCIA',
  DEPOSITO: 'TRANSFERENCIA',
  MIXTO: 'MIXTO',
}

const formaPagoDe = (aCredito: boolean, pago?: FormaPagoElegida) =>
  aCredito ? 'CREDITO' : (FORMA_DE_COBRO[pago?.tipoCobro ?? ''] ?? 'CONTADO')

const YA_COBRADA = 'Esta cotización ya se había cobrado.'

/** Who sells, as documents keep it. */
function autor() {
  const usuario = buscarOpcional('EstadoSesion')?.usuarioActual
  return {
    idUsuarioCreador: usuario?.idUsuario || undefined,
    usuarioCreador: usuario?.usuario ?? '',
    nombreUsuarioCreador: usuario?.nombreCompleto ?? '',
  }
}

function armarDocumento(
  nuevo: NuevoDocumento,
  tipo: 'VENTA' | 'COTIZACION',
  pago?: FormaPagoElegida,
): DetalleVenta {
  const { uuid, totales } = nuevo
  const base = leerDocumentoVenta({
    idVenta: asignarNumero('venta', uuid),
    idUuid: uuid,
    folio: folioCortoOffline(uuid),
    tipoDocumento: tipo,
    estadoDocumento: tipo === 'VENTA' ? 'CERRADA' : 'ABIERTA',
    origenCanal: 'local',
    ramaVersion: 'servidor_local',
    ...autor(),
    ...pago,
  })
  return conPagos(
    {
      ...base,
      formaPago: formaPagoDe(nuevo.aCredito, pago),
      idCliente: nuevo.idCliente || undefined,
      nombreCliente: nuevo.nombreCliente,
      descripcion: nuevo.descripcion.trim().toUpperCase(),
      notas: nuevo.notas,
      subtotal: totales.subtotal,
      ivaPorcentaje: totales.tasaIva,
      ivaMonto: totales.iva,
      descuentoMonto: totales.descuento,
      total: totales.total,
      fechaDocumento: new Date(),
      // Quotes have no table in the cloud.
      pendienteSubir: tipo === 'VENTA',
      items: nuevo.lineas,
    },
    0,
  )
}

/** Batches shrink with the sale, so that the next one takes the next batch and its cost. */
function consumirLotes(tx: Cambios, lineas: readonly LineaDocumento[]) {
  for (const { idLote, cantidad } of lineas) {
    if (!idLote || cantidad <= 0) continue
    tx.actualizarCon(
      'lotes_local',
      `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.existencia',
         max(0, round(coalesce(json ->> 'existencia', json ->> 'cantidadEntrada', 0) - ?, 3)))
       WHERE id = ?`,
      [isoUtc(), cantidad, idLote],
    )
  }
}

/** The only door to sales and quotes. Everything is saved on this device; the cloud learns of it later. */
export class ServicioVentas {
  readonly listarDocumentosVenta = listarDocumentosVenta
  readonly abonosDelEquipo = abonosDelEquipo

  /** Saves a whole sale: document, stock, balance and what the cloud must learn, or nothing. */
  async crearVenta(nuevo: NuevoDocumento, pago?: FormaPagoElegida): Promise<DetalleVenta> {
    const venta = armarDocumento(nuevo, 'VENTA', pago)
    return this.guardar(venta, tx => {
      tx.insertar('venta_local', documentoAFilaLocal(venta))
      consumirLotes(tx, venta.items)
    })
  }

  /** A new quote, or the new state of one that is still open. */
  async guardarCotizacion(nuevo: NuevoDocumento, anterior?: DetalleVenta): Promise<DetalleVenta> {
    const cotizacion = {
      ...armarDocumento(nuevo, 'COTIZACION'),
      folio: anterior?.folio ?? folioCortoOffline(nuevo.uuid),
    }
    await registrarOperacion({
      tipo: 'venta.crear',
      descripcion: `${cotizacion.folio} · ${cotizacion.nombreCliente}`,
      enEquipo: tx => tx.guardar('venta_local', documentoAFilaLocal(cotizacion)),
    })
    return cotizacion
  }

  /** The quote becomes a sale and keeps its folio. It can do so once. */
  async confirmarCotizacion(cotizacion: DetalleVenta, nuevo: NuevoDocumento, pago?: FormaPagoElegida) {
    const venta = {
      ...armarDocumento({ ...nuevo, uuid: cotizacion.idUuid }, 'VENTA', pago),
      folio: cotizacion.folio,
    }
    const abierta = { localId: venta.idUuid, tipoDocumento: 'COTIZACION' }
    return this.guardar(venta, tx => {
      tx.sql({
        sql: 'UPDATE venta_local SET error = NULL WHERE localId = ? AND tipoDocumento = ?',
        args: [abierta.localId, abierta.tipoDocumento],
        exigirCambio: YA_COBRADA,
      })
      tx.actualizar('venta_local', documentoAFilaLocal(venta), abierta)
      consumirLotes(tx, venta.items)
    })
  }

  /** A sale or quote in full, as it stands now; nothing when this device doesn't have it. */
  async cargarVentaLocal(uuid: string): Promise<DetalleVenta | undefined> {
    const documento = (await leerDeEquipo(uuid)) ?? (await leerDeNube(uuid))
    if (!documento) return undefined
    const lista = buscar('ListaVentas')
    // The list knows what was paid, cancelled and invoiced since.
    const actual = lista.porUuid(uuid) ?? documento
    return { ...documento, ...actual, abonos: lista.abonosDe(actual).map(({ abono }) => abono) }
  }

  private async guardar(venta: DetalleVenta, enEquipo: (tx: Cambios) => void): Promise<DetalleVenta> {
    const credito = venta.formaPago === 'CREDITO' && venta.idCliente
    try {
      await registrarOperacion({
        tipo: 'venta.crear',
        descripcion: `${venta.folio} · ${venta.nombreCliente}`,
        uuid: venta.idUuid,
        enEquipo,
        existencias: venta.items.flatMap(({ idArticulo, cantidad }) =>
          idArticulo !== undefined && cantidad > 0 ? [{ idArticulo, delta: -cantidad }] : [],
        ),
        saldos: credito ? [{ entidad: 'cliente', idEntidad: credito, delta: venta.total }] : [],
        filas: filasDeVenta(venta, buscar('PreferenciasApp').sucursalOperativa),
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
  return filas?.[0] && leerDocumentoVenta(leerObjeto(JSON.parse(filas[0].payloadJson)))
}

async function leerDeEquipo(uuid: string): Promise<DetalleVenta | undefined> {
  const [fila] =
    (await baseLocalAbierta()?.consultar('SELECT * FROM venta_local WHERE localId = ?', [uuid])) ?? []
  return fila && documentoDesdeVentaLocal(fila)
}

/** Made on another station: its lines have rows of their own. */
async function leerDeNube(uuid: string): Promise<DetalleVenta | undefined> {
  const leer = async (condicion: string) => {
    const sql = `SELECT json FROM sync_hecho WHERE borradoEn IS NULL AND ${condicion}`
    const filas = (await baseLocalAbierta()?.consultar<{ json: string }>(sql, [uuid])) ?? []
    return filas.map(({ json }) => leerObjeto(JSON.parse(json)))
  }
  const [venta] = await leer("tabla = 'ventas' AND id = ?")
  if (!venta) return undefined
  const detalle = await leer(`tabla = 'venta_detalle' AND ${ventaDeRenglon} = ?`)
  return documentoDesdeFilaVentas({ ...venta, detalle })
}

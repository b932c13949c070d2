import { asignarNumero, uuidDeNombre, uuidONulo } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import {
  leerFechaFlexible,
  leerObjeto,
  leerPositivoDecimal,
  leerRealFlexible,
  leerTexto,
  redondear2,
  textoONulo,
} from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { FilaLocal } from '#data/sync/Cambios'
import type { FilaSql } from '#platform/BaseSqlite'
import {
  type CabeceraVenta,
  conPagos,
  type DetalleVenta,
  documentoAJson,
  esVenta,
  leerCabeceraVenta,
  leerDocumentoVenta,
  normalizarFormaPago,
} from './DocumentoVenta'
import { leerLineaDocumento, objetosDe } from './LineaDocumento'

type Json = Record<string, unknown>

/** The row of `venta_local` that keeps a sale or quote in full. */
export function documentoAFilaLocal(documento: DetalleVenta): FilaLocal {
  const pendiente = esVenta(documento) ? 'pendiente_confirmar' : 'pendiente_cotizar'
  return {
    localId: documento.idUuid,
    uuid: documento.idUuid,
    serverId: documento.idVenta,
    folio: documento.folio,
    tipoDocumento: documento.tipoDocumento,
    estadoSync: documento.pendienteSubir ? pendiente : 'sincronizado',
    payloadJson: JSON.stringify(documentoAJson(documento)),
    createdAt: isoLocal(documento.fechaDocumento),
    updatedAt: isoLocal(),
    idEmpresa: idEmpresaActiva(),
    origenCanal: documento.origenCanal,
    ramaVersion: documento.ramaVersion,
    origenEquipoId: documento.origenEquipoId,
    origenNombre: documento.origenNombre,
  }
}

/** What a row of `venta_local` says, over what its document does; a document of older form leaves more to the row. */
function jsonDeFilaLocal(fila: FilaSql | Json, documento: Json): Json {
  const idUuid = uuidONulo(fila.uuid) ?? uuidONulo(fila.localId) ?? uuidDeNombre(`venta:${fila.localId}`)
  const tipoDocumento = textoONulo(fila.tipoDocumento) ?? 'VENTA'
  return {
    ...documento,
    idUuid,
    idVenta: asignarNumero('venta', idUuid),
    folio: fila.folio,
    tipoDocumento,
    estadoDocumento: documento.estadoDocumento ?? (tipoDocumento === 'VENTA' ? 'CERRADA' : 'ABIERTA'),
    fechaDocumento: documento.fechaDocumento ?? fila.createdAt,
    pendienteSubir: fila.estadoSync !== 'sincronizado',
    origenCanal: fila.origenCanal ?? documento.origenCanal,
    ramaVersion: fila.ramaVersion ?? documento.ramaVersion,
    origenEquipoId: fila.origenEquipoId ?? documento.origenEquipoId,
    origenNombre: fila.origenNombre ?? documento.origenNombre,
  }
}

/** Without payments: see `conPagos`. */
export const cabeceraDeFilaLocal = (fila: FilaSql | Json, documento: Json): CabeceraVenta =>
  conPagos(leerCabeceraVenta(jsonDeFilaLocal(fila, documento)), 0)

export function documentoDesdeVentaLocal(fila: FilaSql): DetalleVenta {
  let documento: Json = {}
  try {
    documento = leerObjeto(JSON.parse(String(fila.payloadJson)))
  } catch {
    // The row itself still tells which sale it was.
  }
  return conPagos(leerDocumentoVenta(jsonDeFilaLocal(fila, documento)), 0)
}

/** Common to a sale's list entry and its full form, from a row of the cloud table "ventas". */
export function cabeceraDeFilaNube(fila: Json): CabeceraVenta {
  const texto = (...claves: string[]) => claves.map(c => leerTexto(fila[c]).trim()).find(Boolean) ?? ''
  const id = leerTexto(fila.id ?? fila.idUuid)
  const estado = texto('estado').toLowerCase()
  return conPagos(
    {
      ...leerCabeceraVenta({}),
      idVenta: asignarNumero('venta', id),
      idUuid: uuidONulo(id) ?? id.trim(),
      folio: texto('folio'),
      tipoDocumento: 'VENTA',
      estadoDocumento: estado === 'cancelada' ? 'CANCELADA' : 'CERRADA',
      formaPago: normalizarFormaPago(texto('forma_pago')),
      idCliente: uuidONulo(fila.id_cliente) ? asignarNumero('cliente', texto('id_cliente')) : undefined,
      nombreCliente: texto('nombre_cliente', 'nombre_cliente_factura'),
      descripcion: texto('nota'),
      total: leerRealFlexible(fila.total) ?? 0,
      montoCredito: leerPositivoDecimal(fila.pago_credito),
      fechaDocumento: leerFechaFlexible(fila.fecha_venta),
      uuidCfdi: texto('uuid_fiscal', 'uuid_cfdi'),
      estadoFactura: texto('estado_factura').toUpperCase(),
      serieFactura: texto('serie_factura'),
      folioCfdi: leerPositivoDecimal(fila.folio_cfdi),
      formaPagoSat: texto('forma_pago_sat'),
      origenCanal: texto('origen_canal'),
      ramaVersion: texto('rama_version'),
      origenEquipoId: texto('origen_equipo_id'),
      origenNombre: texto('origen_nombre'),
    },
    0,
  )
}

/** From a row of the cloud table "ventas" that has its rows of "venta_detalle" under "detalle". */
export function documentoDesdeFilaVentas(fila: Json): DetalleVenta {
  const lineas = objetosDe(fila.detalle)
  let conIva = 0
  let iva = 0
  let ivaPorcentaje = 0
  for (const linea of lineas) {
    const importe = leerRealFlexible(linea.importe) ?? 0
    const tasa = leerRealFlexible(linea.tasa_iva) ?? 0
    conIva += importe
    if (tasa <= 0) continue
    ivaPorcentaje = tasa
    iva += importe - importe / (1 + tasa / 100)
  }
  const ivaMonto = redondear2(iva)
  return {
    ...cabeceraDeFilaNube(fila),
    subtotal: redondear2(Math.max(conIva - ivaMonto, 0)),
    ivaPorcentaje,
    ivaMonto,
    descuentoMonto: leerRealFlexible(fila.descuento) ?? 0,
    metodoPagoSat: leerTexto(fila.metodo_pago_sat).trim(),
    notas: '',
    abonos: [],
    items: lineas.map(linea =>
      leerLineaDocumento({
        idArticulo: uuidONulo(linea.id_producto) && asignarNumero('articulo', leerTexto(linea.id_producto)),
        nombreArticulo: leerTexto(linea.nombre ?? linea.nombre_linea).trim(),
        sku: leerTexto(linea.sku_linea).trim(),
        claveProdServ: linea.clave_prod_serv,
        claveUnidad: linea.clave_unidad,
        precioUnitario: leerRealFlexible(linea.precio_unitario),
        cantidad: leerRealFlexible(linea.cantidad),
        id_variante: linea.id_variante,
        talla_variante: linea.talla ?? linea.talla_variante,
        color_variante: linea.color ?? linea.color_variante,
        costo_variante: linea.costo_unitario ?? linea.costo_variante,
      }),
    ),
  }
}

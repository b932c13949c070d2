import { type CampoVenta, RESUMEN } from '#business/document/camposVenta'
import { COLUMNAS_PAGO } from '#business/document/cobros'
import {
  conPagos,
  type DetalleVenta,
  documentoAJson,
  esVenta,
  leerCabeceraVenta,
  leerDocumentoVenta,
  type ResumenVenta,
} from '#business/document/DocumentoVenta'
import {
  type CampoLinea,
  CAMPOS as LINEA,
  type LineaDocumento,
  leerLineaDocumento,
} from '#business/document/LineaDocumento'
import { CENTAVOS, calcularTotales, IVA_GENERAL } from '#business/document/totales'
import { tasaPropia } from '#business/price/precioConIva'
import { asignarNumero, numeroDeFila, uuidDeNombre, uuidONulo } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { isoLocal } from '#data/database/tiempo'
import {
  leerEnteroFlexible,
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerObjetos,
  leerPositivoDecimal,
  leerRealFlexible,
  leerTexto,
  redondear2,
  textoONulo,
} from '#data/database/valores'
import type { FilaLocal } from '#data/sync/Cambios'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'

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
    origenCanal: documento.origenCanal,
    ramaVersion: documento.ramaVersion,
    origenEquipoId: documento.origenEquipoId,
    origenNombre: documento.origenNombre,
  }
}

/**
 * From a row of `venta_local` and its decoded document, or as much of both as a list needs. A document of older form
 * leaves more to the row. Payments count afterwards, see `conPagos`.
 */
export function cabeceraDeFilaLocal(fila: FilaSql | Json, documento: Json): ResumenVenta {
  const cabecera = leerCabeceraVenta(documento)
  const idUuid = uuidONulo(fila.uuid) ?? uuidONulo(fila.localId) ?? uuidDeNombre(`venta:${fila.localId}`)
  const tipoDocumento = textoONulo(fila.tipoDocumento) ?? 'VENTA'
  return conPagos(
    {
      ...cabecera,
      idUuid,
      idVenta: numeroDeFila('venta', idUuid, leerEnteroFlexible(fila.serverId) ?? cabecera.idVenta),
      folio: leerTexto(fila.folio),
      tipoDocumento,
      estadoDocumento: cabecera.estadoDocumento || (tipoDocumento === 'VENTA' ? 'CERRADA' : 'ABIERTA'),
      fechaDocumento: cabecera.fechaDocumento ?? leerFechaFlexible(fila.createdAt),
      pendienteSubir: fila.estadoSync !== 'sincronizado',
      guardadaAqui: true,
      origenCanal: leerTexto(fila.origenCanal ?? cabecera.origenCanal),
      ramaVersion: leerTexto(fila.ramaVersion ?? cabecera.ramaVersion),
      origenEquipoId: leerTexto(fila.origenEquipoId ?? cabecera.origenEquipoId),
      origenNombre: leerTexto(fila.origenNombre ?? cabecera.origenNombre),
    },
    0,
  )
}

export function documentoDesdeVentaLocal(fila: FilaSql): DetalleVenta {
  // Where it can't be read, the row itself still tells which sale it was.
  const documento = leerObjeto(leerJson(fila.payloadJson))
  return { ...leerDocumentoVenta(documento), ...cabeceraDeFilaLocal(fila, documento) }
}

function partesDeNube(fila: Json): Pick<ResumenVenta, 'partes'> {
  const partes = COLUMNAS_PAGO.flatMap(([tipoCobro, columna]) => {
    const monto = leerPositivoDecimal(fila[columna])
    return monto ? [{ formaPagoSat: '', tipoCobro, monto }] : []
  })
  return partes.length ? { partes } : {}
}

const leidas = Object.entries(RESUMEN as Record<string, CampoVenta<unknown>>).flatMap(
  ([campo, { nube, raro }]) => (nube === 'soloAqui' ? [] : [{ ...nube, campo, raro }]),
)

/** Common to a sale's list entry and its full form, from a row of the cloud table "ventas". */
export function cabeceraDeFilaNube(fila: Json): ResumenVenta {
  const id = leerTexto(fila.id ?? fila.idUuid)
  const leida: Json = { ...leerCabeceraVenta({}), ...partesDeNube(fila) }
  for (const { campo, columna, leer, raro } of leidas) {
    const valor = leer(fila[columna], fila)
    if (!raro || valor !== undefined) leida[campo] = valor
  }
  const venta = leida as unknown as ResumenVenta
  return conPagos({ ...venta, idVenta: asignarNumero('venta', id), idUuid: uuidONulo(id) ?? id.trim() }, 0)
}

const lugarDeFila = ({ id_sucursal }: Json) => uuidONulo(id_sucursal) ?? MATRIZ

const tasaDeFila = (linea: Json) => Math.max(leerRealFlexible(linea.tasa_iva) ?? 0, 0)

/** The rate of a line where it isn't the document's. Sold without VAT all lines have 0: what they would have had is told apart. */
function tasaDistinta(linea: Json, ivaPorcentaje: number): number | undefined {
  const tasa = tasaDeFila(linea)
  if (ivaPorcentaje > 0 || tasa > 0) return tasa === ivaPorcentaje ? undefined : tasa
  const propia = leerRealFlexible(linea.tasa_sin_cobrar)
  if (propia !== undefined) return propia === IVA_GENERAL ? undefined : propia
  const articulo = buscarOpcional('ListaArticulos')?.porUuid(leerTexto(linea.id_producto))
  return articulo && tasaPropia(articulo)
}

/**
 * The figures of the ticket as it was charged. Its lines know their net price to the last decimal, and its total is
 * told; only where these two don't fit together, as in rows of another make, VAT is taken out of each line's amount.
 */
function importesDeNube(
  fila: Json,
  lineas: readonly Json[],
  items: readonly LineaDocumento[],
  tasaIva: number,
) {
  const total = leerRealFlexible(fila.total) ?? 0
  const descuentoMonto = leerRealFlexible(fila.descuento) ?? 0
  const { subtotal, iva } = calcularTotales(items, { aplicaIva: tasaIva > 0, tasaIva })
  const ivaMonto = redondear2(total + descuentoMonto - subtotal)
  if (Math.abs(ivaMonto - iva) <= CENTAVOS) return { subtotal, ivaMonto, descuentoMonto }
  let conIva = 0
  let deImportes = 0
  for (const linea of lineas) {
    const importe = leerRealFlexible(linea.importe) ?? 0
    conIva += importe
    deImportes += importe - importe / (1 + tasaDeFila(linea) / 100)
  }
  deImportes = redondear2(deImportes)
  return { subtotal: redondear2(Math.max(conIva - deImportes, 0)), ivaMonto: deImportes, descuentoMonto }
}

/** A row of "venta_detalle" as the JSON of a line. */
const lineaDeFila = (fila: Json): Json =>
  Object.fromEntries(
    Object.entries(LINEA as Record<string, CampoLinea<unknown>>).flatMap(([campo, { nube }]) => {
      if (nube === 'soloAqui') return []
      const { columna, tambien = columna, leer } = nube
      const valor = fila[columna] ?? fila[tambien]
      return [[campo, leer ? leer(valor) : valor]]
    }),
  )

/** From a row of the cloud table "ventas" that has its rows of "venta_detalle" under "detalle". */
export function documentoDesdeFilaVentas(fila: Json): DetalleVenta {
  const lineas = leerObjetos(fila.detalle)
  // A ticket of food only had its VAT on, too: its own row says so.
  const ivaPorcentaje = leerRealFlexible(fila.tasa_iva) ?? Math.max(0, ...lineas.map(tasaDeFila))
  const items = lineas.map(linea =>
    leerLineaDocumento({
      ...lineaDeFila(linea),
      tasaIva: tasaDistinta(linea, ivaPorcentaje),
      sucursal: lugarDeFila(linea) === lugarDeFila(fila) ? undefined : lugarDeFila(linea),
    }),
  )
  return {
    ...cabeceraDeFilaNube(fila),
    ...importesDeNube(fila, lineas, items, ivaPorcentaje),
    ivaPorcentaje,
    metodoPagoSat: leerTexto(fila.metodo_pago_sat).trim(),
    notas: leerTexto(fila.notas),
    abonos: [],
    items,
  }
}

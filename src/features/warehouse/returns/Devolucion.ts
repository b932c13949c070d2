import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { type CajaDeCobro, otraCajaDe } from '#business/drawer/cajaDeCobro'
import { columnasMovidas } from '#business/goods/LineaMovida'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { folioDeUuid } from '#data/database/ids'
import { leerFechaFlexible, leerNumero, leerTexto, redondear2, textoONulo } from '#data/database/valores'
import { buscar } from '#registry'
import { formatearCantidad, formatearDinero, formatearFechaHora } from '#ui/text/formato'

/** One product that went back to whoever sold it. Those of one return share its `idDevolucion`. */
export interface LineaDevolucion {
  readonly idUuid: string
  /** UUID of the return. */
  readonly idDevolucion: string
  readonly idProveedor: string
  /** As he was called then; older returns don't say. */
  readonly nombreProveedor: string
  readonly idArticulo: string
  /** UUID of its size or colour, where that was said. */
  readonly idVariante?: string
  /** UUID of the batch that it was, where that was said. */
  readonly idLote?: string
  readonly nombre: string
  readonly sku: string
  readonly cantidad: number
  /** Of one piece, at what it cost. */
  readonly costo: number
  readonly series: string
  readonly motivo: string
  readonly referencia: string
  /** Taken off what is owed, for the whole return. */
  readonly aplicadoDeuda: number
  /** Given back in cash for the whole return: it went into the drawer. */
  readonly enEfectivo: number
  readonly usuario: string
  readonly fecha?: Date
  /** The goods never went, or came back. */
  readonly canceladaEn?: Date
  /** UUID of the branch that they went from. */
  readonly idSucursal?: string
}

/** A return as it is listed. */
export interface Devolucion extends LineaDevolucion {
  readonly lineas: readonly LineaDevolucion[]
  readonly totalPiezas: number
  readonly totalCosto: number
}

/** What the supplier gives for these lines: the sum of what stands behind each of them, to the cent. */
export const importeDevuelto = (lineas: readonly Pick<LineaDevolucion, 'cantidad' | 'costo'>[]): number =>
  redondear2(lineas.reduce((suma, { cantidad, costo }) => suma + redondear2(cantidad * costo), 0))

type Fila = Readonly<Record<string, unknown>>

export const lineaDesdeFila = (fila: Fila): LineaDevolucion => ({
  idUuid: leerTexto(fila.id),
  idDevolucion: leerTexto(fila.id_devolucion ?? fila.id),
  idProveedor: leerTexto(fila.id_proveedor),
  nombreProveedor: leerTexto(fila.nombre_proveedor),
  idArticulo: leerTexto(fila.id_producto),
  idVariante: textoONulo(fila.id_variante),
  idLote: textoONulo(fila.id_lote),
  nombre: leerTexto(fila.nombre),
  sku: leerTexto(fila.sku),
  cantidad: leerNumero(fila.cantidad),
  costo: leerNumero(fila.costo_unitario),
  series: leerTexto(fila.series),
  motivo: leerTexto(fila.motivo),
  referencia: leerTexto(fila.referencia),
  aplicadoDeuda: leerNumero(fila.aplicado_deuda),
  enEfectivo: leerNumero(fila.devuelto_efectivo),
  usuario: leerTexto(fila.nombre_usuario),
  fecha: leerFechaFlexible(fila.fecha_devolucion ?? fila.actualizado_en),
  canceladaEn: leerFechaFlexible(fila.cancelada_en),
  idSucursal: textoONulo(fila.id_sucursal),
})

export const lineaAFila = (linea: LineaDevolucion) => ({
  id_devolucion: linea.idDevolucion,
  id_proveedor: linea.idProveedor,
  nombre_proveedor: linea.nombreProveedor,
  id_producto: linea.idArticulo,
  ...columnasMovidas({
    variante: linea.idVariante,
    lote: linea.idLote,
    sucursal: linea.idSucursal,
    costo: linea.costo,
  }),
  nombre: linea.nombre,
  sku: linea.sku,
  cantidad: linea.cantidad,
  costo_total: redondear2(linea.cantidad * linea.costo),
  series: linea.series,
  motivo: linea.motivo,
  referencia: linea.referencia,
  aplicado_deuda: linea.aplicadoDeuda,
  devuelto_efectivo: linea.enEfectivo || undefined,
  nombre_usuario: linea.usuario,
  fecha_devolucion: linea.fecha?.toISOString(),
  cancelada_en: linea.canceladaEn?.toISOString(),
})

/** The lines of all returns as returns. */
export function agruparDevoluciones(lineas: readonly LineaDevolucion[]): Devolucion[] {
  const porDevolucion = new Map<string, LineaDevolucion[]>()
  for (const linea of lineas)
    porDevolucion.set(linea.idDevolucion, [...(porDevolucion.get(linea.idDevolucion) ?? []), linea])
  return [...porDevolucion].map(([idUuid, suyas]) => ({
    ...suyas[0]!,
    idUuid,
    lineas: suyas,
    totalPiezas: suyas.reduce((suma, { cantidad }) => suma + cantidad, 0),
    totalCosto: importeDevuelto(suyas),
  }))
}

/** What becomes of the money that was given for it, once it is taken back. */
export function dineroAlCancelar(devolucion: Devolucion, cobro: CajaDeCobro = {}): string[] {
  const { idProveedor, aplicadoDeuda, enEfectivo } = devolucion
  // He may have paid since what he owed for it.
  const { deuda = 0 } = buscar('ListaProveedores').porUuid(idProveedor) ?? {}
  return [
    aplicadoDeuda > 0
      ? `Cuenta de ${proveedorDe(devolucion)}: ${textoSaldo(deuda)} → ${textoSaldo(redondear2(deuda + aplicadoDeuda))}.`
      : '',
    enEfectivo > 0 ? `Salen ${formatearDinero(enEfectivo)} de la caja.` : '',
    otraCajaDe(cobro) ? '' : faltaEnCaja(enEfectivo),
  ].filter(Boolean)
}

const RAYA = '_'.repeat(20)

/** By it the supplier knows what has no other code. */
const codigoBarrasDe = ({ idArticulo, idVariante }: LineaDevolucion): string =>
  idVariante ? '' : (buscar('ListaArticulos').porUuid(idArticulo)?.codigoBarras ?? '')

/** The voucher that both sides sign. Whoever may not know costs prints it without them. */
export function reporteDevolucion(
  devolucion: Devolucion,
  { conCostos }: { conCostos: boolean },
): DocumentoReporte {
  const { fecha, referencia, motivo, usuario, aplicadoDeuda, enEfectivo } = devolucion
  const leerNumero = folioDeUuid(devolucion.idUuid)
  return {
    titulo: 'DEVOLUCIÓN A PROVEEDOR',
    subtitulo: `#${leerNumero}${devolucion.canceladaEn ? ' · CANCELADA' : ''}`,
    nombreArchivo: `devolucion_proveedor_${leerNumero}`,
    encabezados: [
      `Proveedor: ${proveedorDe(devolucion)}`,
      `Fecha: ${fecha ? formatearFechaHora(fecha) : ''}`,
      ...(referencia ? [`Referencia: ${referencia}`] : []),
      ...(motivo ? [`Motivo: ${motivo}`] : []),
      ...(usuario ? [`Capturó: ${usuario}`] : []),
    ],
    resumen: [
      ['Piezas', formatearCantidad(devolucion.totalPiezas)],
      ...(conCostos ? [['Total a costo', formatearDinero(devolucion.totalCosto)] as const] : []),
      ...(conCostos && aplicadoDeuda > 0
        ? [['A cuenta del proveedor', formatearDinero(aplicadoDeuda)] as const]
        : []),
      ...(conCostos && enEfectivo > 0
        ? [['Devuelto en efectivo', formatearDinero(enEfectivo)] as const]
        : []),
      ['Entregó', RAYA],
      ['Recibió (proveedor)', RAYA],
    ],
    secciones: [
      {
        columnas: [
          { etiqueta: 'SKU', clave: 'sku', formato: 'texto', ancho: 1.1 },
          { etiqueta: 'Artículo', clave: 'nombre', formato: 'texto', ancho: 3 },
          { etiqueta: 'Cant.', clave: 'cantidad', formato: 'cantidad', ancho: 0.6 },
          ...(conCostos
            ? ([
                { etiqueta: 'Costo', clave: 'costo', formato: 'moneda', ancho: 0.9 },
                { etiqueta: 'Importe', clave: 'importe', formato: 'moneda', ancho: 0.9 },
              ] as const)
            : []),
          { etiqueta: 'Series', clave: 'series', formato: 'texto', ancho: 1.6 },
        ],
        filas: devolucion.lineas.map(linea => ({
          ...linea,
          sku: linea.sku || codigoBarrasDe(linea),
          importe: redondear2(linea.cantidad * linea.costo),
        })),
      },
    ],
  }
}

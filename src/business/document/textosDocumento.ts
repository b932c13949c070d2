import { redondear2 } from '#data/database/valores'
import { fechaConHora, fechaCorta, formatearDinero, formatearHora } from '#ui/text/formato'
import { textoPlanoDescripcion } from '../article/textoDescripcion'
import { detalleVariante } from '../article/VarianteProducto'
import { type AbonoVenta, estaAnulado, textoMetodoPago } from './AbonoVenta'
import { type DetalleVenta, type DocumentoVenta, estaTimbrada, folioCfdiTexto } from './DocumentoVenta'
import type { LineaDocumento } from './LineaDocumento'
import { separarNotas } from './PieCotizacion'
import { baseGravada, IVA_GENERAL } from './totales'
import type { VehiculoVenta } from './VehiculoVenta'

/** What may stand in the name of a file; an empty text gives the number. */
export const limpiarNombreArchivo = (texto: string, respaldo: number | string = ''): string =>
  (texto.trim() || String(respaldo)).replace(/[<>:"\\/|?*\n\r\t]+/g, '_')

export const esCotizacion = ({ tipoDocumento }: Pick<DocumentoVenta, 'tipoDocumento'>) =>
  tipoDocumento.trim().toUpperCase() === 'COTIZACION'

export const nombreArchivoDocumento = (documento: DocumentoVenta): string =>
  `${esCotizacion(documento) ? 'cotizacion' : 'ticket'}_${limpiarNombreArchivo(documento.folio, documento.idVenta)}.pdf`

export const fechaDocumento = (fecha: Date | undefined): string => fechaCorta(fecha) || '--/--/----'

/** With its hour, where it is known: of some sales only the day came from the cloud. */
export function fechaHoraDocumento(fecha: Date | undefined): string {
  const hora = fecha && fecha.getHours() + fecha.getMinutes() + fecha.getSeconds() > 0 && formatearHora(fecha)
  return [fechaDocumento(fecha), hora].filter(Boolean).join(' ')
}

type TextoLinea = Pick<LineaDocumento, 'nombreArticulo' | 'nombreArticuloEsHtml'>

/** "A &amp; B" as it was meant; what went through several programs may have been written so more than once. */
function sinEntidades(texto: string, veces = 3): string {
  if (veces === 0 || !/&#?\w+;/.test(texto)) return texto
  const leido = textoPlanoDescripcion(`<p>${texto.replaceAll('<', '&lt;')}</p>`)
  return leido === texto ? texto : sinEntidades(leido, veces - 1)
}

/** What a line says, without markup. */
export const textoVisibleLinea = ({ nombreArticulo, nombreArticuloEsHtml }: TextoLinea): string =>
  sinEntidades(nombreArticuloEsHtml ? textoPlanoDescripcion(nombreArticulo) : nombreArticulo).trim()

type LineaConTalla = TextoLinea & Pick<LineaDocumento, 'tallaVariante' | 'colorVariante'>

/** The same with size and colour, unless the name ends with them: the "M" of "CAMISA" tells no size. */
export function nombreLineaConDetalle(linea: LineaConTalla): string {
  const nombre = textoVisibleLinea(linea)
  const detalle = detalleVariante(linea.tallaVariante, linea.colorVariante)
  const yaLoDice = ` ${nombre}`.toLowerCase().endsWith(` ${detalle}`.toLowerCase())
  return detalle && !yaLoDice ? `${nombre} · ${detalle}` : nombre
}

/** "NISSAN VERSA · Año 2015 · Placa: ABC123" */
export function lineaVehiculo({ etiquetaVehiculo, anio, placa, vin }: VehiculoVenta): string {
  return [
    etiquetaVehiculo.trim(),
    anio && `Año ${anio}`,
    placa.trim() && `Placa: ${placa.trim().toUpperCase()}`,
    vin.trim() && `VIN: ${vin.trim().toUpperCase()}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/** The notes with the vehicle in them, in place of another one; the footer of a quote stays as it is. */
export function notasConVehiculo(notas: string, vehiculo: VehiculoVenta): string {
  const linea = lineaVehiculo(vehiculo)
  if (!linea || notas.includes(linea)) return notas
  const { libres, pie } = separarNotas(notas)
  const propias = libres.replace(/^Vehículo: .*$/gim, '').trim()
  return [propias, `Vehículo: ${linea}`, pie].filter(Boolean).join('\n')
}

type Impuestos = Pick<DocumentoVenta, 'ivaMonto' | 'ivaPorcentaje' | 'subtotal'>

/**
 * On which part of a document 16 % was charged whose lines don't tell; nothing where its rate holds for all of it.
 */
function baseIvaParcial({ ivaMonto, ivaPorcentaje, subtotal }: Impuestos): number | undefined {
  const tasaEntera = Math.abs(ivaPorcentaje - Math.round(ivaPorcentaje)) < 0.005
  if (ivaMonto <= 0.009 || subtotal <= 0.009 || ivaPorcentaje <= 0 || tasaEntera) return undefined
  return redondear2(ivaMonto / 0.16)
}

export const cobraIva = ({ ivaMonto, ivaPorcentaje }: Pick<DocumentoVenta, 'ivaMonto' | 'ivaPorcentaje'>) =>
  ivaPorcentaje > 0 && ivaMonto > 0

/** Nothing was charged of the VAT that its goods bear: with an invoice they may cost more. Food at 0 % costs the same. */
export const faltaIva = (documento: Impuestos & Pick<DocumentoVenta, 'items'>): boolean =>
  !cobraIva(documento) &&
  (documento.ivaPorcentaje <= 0 || documento.items.some(({ tasaIva }) => tasaIva !== 0))

/** "IVA (16%)"; "IVA 16% sobre $15.50" where there is some on a part of the lines only. */
export function etiquetaIva(
  documento: Impuestos & Pick<DocumentoVenta, 'items'> & Partial<Pick<DocumentoVenta, 'descuentoMonto'>>,
): string {
  const { items, ivaMonto, subtotal, descuentoMonto = 0 } = documento
  const tasas = new Set(items.map(({ tasaIva }) => tasaIva ?? IVA_GENERAL).filter(tasa => tasa > 0))
  // Of two rates neither is that of all.
  if (tasas.size > 1) return 'IVA'
  const [propia = IVA_GENERAL] = tasas
  const deLineas = ivaMonto > 0 && items.some(({ tasaIva }) => tasaIva === 0)
  const base = deLineas ? baseGravada(items) : baseIvaParcial(documento)
  if (base === undefined)
    return `IVA (${(propia === IVA_GENERAL ? documento.ivaPorcentaje : propia).toFixed(0)}%)`
  const pagada = descuentoMonto > 0 ? base * (1 - descuentoMonto / (subtotal + ivaMonto)) : base
  return base > subtotal + 0.01 ? 'IVA' : `IVA ${propia}% sobre ${formatearDinero(pagada)}`
}

/** What he gave and got back, below the total of his ticket; nothing where he paid to the cent, or not in cash. */
export const renglonesCambio = ({ recibido = 0, cambio = 0 }: DetalleVenta): [string, string][] =>
  cambio > 0
    ? [
        ['Recibido', formatearDinero(recibido)],
        ['Cambio', formatearDinero(cambio)],
      ]
    : []

/** Says what the invoice covers, where part of the sale was paid before it. */
export function notaCoberturaFactura(documento: DocumentoVenta): string {
  const factura = estaTimbrada(documento) ? folioCfdiTexto(documento) : ''
  const base = baseIvaParcial(documento)
  if (!factura || base === undefined || base > documento.subtotal + 0.01) return ''
  const cubierto = redondear2(base + documento.ivaMonto)
  const antes = Math.max(0, redondear2(documento.total - cubierto))
  const nota = `La factura ${factura} cubre solo el saldo restante: ${formatearDinero(cubierto)} (${formatearDinero(base)} + IVA 16%).`
  return antes > 0.009
    ? `${nota} Lo pagado antes de facturar (${formatearDinero(antes)}) no lleva IVA.`
    : nota
}

export const esAjuste = ({ tipoMovimiento }: AbonoVenta) => tipoMovimiento.trim().toUpperCase() === 'AJUSTE'

const MOVIMIENTOS: Readonly<Record<string, string>> = {
  AJUSTE: 'Ajuste',
  LIQUIDACION: 'Liquidación',
  DESCUENTO: 'Descuento',
}
export const nombreMovimiento = ({ tipoMovimiento }: AbonoVenta): string =>
  MOVIMIENTOS[tipoMovimiento.trim().toUpperCase()] ?? 'Abono'

/** With its sign: what a payment takes off the balance, or an adjustment puts on it. */
export function importeMovimiento(abono: AbonoVenta): string {
  const { montoAbono, montoDescuento } = abono
  const sube = esAjuste(abono) && montoAbono > 0 && montoDescuento <= 0
  const importe = esAjuste(abono) && montoDescuento > 0 ? montoDescuento : montoAbono + montoDescuento
  return `${sube ? '+' : '-'}${formatearDinero(Math.abs(importe))}`
}

/** "#2 Abono · EFECTIVO · 05/03/2025 1:05 p. m. · [ACTIVO]"; `numero` is its place among the payments of the sale. */
export function lineaMovimiento(abono: AbonoVenta, numero: number, { conTerminal = true } = {}): string {
  const { folioPagoTerminal, last4Terminal } = abono
  const terminal = conTerminal && (folioPagoTerminal || last4Terminal)
  return [
    `#${numero} ${nombreMovimiento(abono)}`,
    textoMetodoPago(abono),
    terminal && 'Pagado con terminal MP',
    terminal && folioPagoTerminal && `Folio ${folioPagoTerminal}`,
    terminal && last4Terminal && `Tarjeta ****${last4Terminal}`,
    fechaConHora(abono.fechaAbono),
    estaAnulado(abono) ? '[ANULADO]' : '[ACTIVO]',
  ]
    .filter(Boolean)
    .join(' · ')
}

/** What stands under that line. */
export const detallesMovimiento = (abono: AbonoVenta): string[] =>
  [
    esAjuste(abono) && abono.motivoAjuste.trim() ? `Motivo: ${abono.motivoAjuste}` : '',
    abono.nota.trim() ? `Nota: ${abono.nota}` : '',
  ].filter(Boolean)

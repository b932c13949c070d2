import type { Articulo } from '#business/article/Articulo'
import { ivaDeCompra } from '#business/price/precioConIva'
import { redondear2, redondear3, redondear4 } from '#data/database/valores'
import { leerDinero } from '#ui/text/formato'
import type { CandidatoArticulo, DocumentoCompra, LineaLeida } from './DocumentoCompra'

/** One line of a document while the user looks it over. */
export interface LineaPrecarga extends Omit<LineaLeida, 'articuloSugerido'> {
  /** Its number within the review. */
  readonly uid: number
  readonly articulo?: CandidatoArticulo
  readonly confirmada: boolean
}

/** Red must be resolved, amber looked at; green is safe. */
type EstadoLineaPrecarga = 'verde' | 'amarillo' | 'rojo'

const IVA = 0.16

/** What the paper doesn't tell, the product does. */
export const tasaDe = ({ tasaIva, articulo }: LineaPrecarga): number =>
  tasaIva ?? (articulo?.sinIva ? 0 : IVA)

export const lineaPrecarga = ({ articuloSugerido, ...leida }: LineaLeida, uid: number): LineaPrecarga => ({
  ...leida,
  uid,
  articulo: articuloSugerido,
  confirmada: false,
})

export const candidatoDe = (articulo: Articulo): CandidatoArticulo => ({
  idArticulo: articulo.idArticulo,
  nombreArticulo: articulo.nombre,
  sku: articulo.sku,
  imagenUrl: articulo.imagenUrl,
  permiteDecimales: articulo.permiteDecimales,
  sinIva: ivaDeCompra(articulo) === 0,
})

/** What is weighed or measured has parts, and so may have what nobody has named yet. */
const conDecimales = ({ articulo }: LineaPrecarga) => articulo?.permiteDecimales ?? !articulo

/** Stock is counted in whole pieces. */
export function piezasEnteras(linea: LineaPrecarga): boolean {
  const piezas = linea.cantidad * linea.factorConversion
  return piezas > 0 && (conDecimales(linea) || Math.abs(piezas - Math.round(piezas)) < 0.0001)
}

export function piezas(linea: LineaPrecarga): number {
  const piezas = linea.cantidad * linea.factorConversion
  return conDecimales(linea) ? redondear3(piezas) : Math.round(piezas)
}

export function estadoLinea(linea: LineaPrecarga): EstadoLineaPrecarga {
  if (!linea.articulo || linea.articulo.idArticulo <= 0 || !piezasEnteras(linea)) return 'rojo'
  return linea.confirmada || linea.confianza === 'alta' ? 'verde' : 'amarillo'
}

/** To four decimals: screws cost less than a cent. */
export function costoPorPieza(
  linea: LineaPrecarga,
  preciosIncluyenIva: boolean,
  registrarConIva: boolean,
): number {
  const { costoUnitario, factorConversion } = linea
  const conIva = 1 + tasaDe(linea)
  const costo =
    preciosIncluyenIva === registrarConIva
      ? costoUnitario
      : registrarConIva
        ? costoUnitario * conIva
        : costoUnitario / conIva
  return redondear4(costo / factorConversion)
}

/** How far the lines are from what the document says it comes to; nothing where that is only rounding. */
export function diferenciaContraTotal(
  {
    total,
    retenido = 0,
    preciosIncluyenIva,
  }: Pick<DocumentoCompra, 'total' | 'retenido' | 'preciosIncluyenIva'>,
  lineas: readonly LineaPrecarga[],
): number | undefined {
  if (!total || total <= 0 || !lineas.length) return undefined
  const suma = lineas.reduce(
    (s, linea) => s + linea.cantidad * linea.costoUnitario * (preciosIncluyenIva ? 1 : 1 + tasaDe(linea)),
    0,
  )
  const diferencia = suma - retenido - total
  return Math.abs(diferencia) > Math.max(total * 0.01, 1) ? redondear2(diferencia) : undefined
}

/** Whole as it is, else with at most four decimals. */
export const formatoCorto = (numero: number): string => String(Number(numero.toFixed(4)))

/** Pesos and cents; what costs less than one keeps its fractions. */
export const textoPrecio = (precio: number): string =>
  precio >= 1 ? precio.toFixed(2) : formatoCorto(precio)

/** "12 caja x 24"; empty where the supplier counts in pieces too. */
export function notaConversion({
  cantidad,
  factorConversion,
  unidadProveedor,
  unidad,
}: LineaPrecarga): string {
  if (factorConversion === 1) return ''
  const nombre = (unidadProveedor ?? unidad).trim() || 'unidad'
  return `${formatoCorto(cantidad)} ${nombre} x ${formatoCorto(factorConversion)}`.slice(0, 250)
}

const FACTOR_MAXIMO = 1_000_000
const CAMPOS = {
  cantidad: (valor: number) => valor > 0,
  factorConversion: (valor: number) => valor > 0 && valor <= FACTOR_MAXIMO,
  costoUnitario: (valor: number) => valor >= 0,
}
export type CampoLinea = keyof typeof CAMPOS

/** The line with what was typed; the same one where that is no such number. */
export function conCampo(linea: LineaPrecarga, campo: CampoLinea, texto: string): LineaPrecarga {
  const valor = leerDinero(texto)
  if (valor === undefined || !CAMPOS[campo](valor)) return linea
  return { ...linea, [campo]: valor, ...(campo === 'factorConversion' && { factorDicho: true }) }
}

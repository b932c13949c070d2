import { textoFormaPago } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import {
  cobraIva,
  etiquetaIva,
  nombreLineaConDetalle,
  notaCoberturaFactura,
} from '#business/document/textosDocumento'
import { importesDeLineas, precioVisto } from '#business/document/totales'
import type { Ajustes } from '#data/settings/ajustes'
import { datosEmpresaDocumento } from '#features/documents/pdf/base'
import { formatearDinero } from '#ui/text/formato'
import type { Bloque } from './escpos'
import { caracteresPorLinea } from './impresora'

interface Estilo {
  centrada?: boolean
  negrita?: boolean
  /** 0 normal, 1 higher, 2 twice. */
  tamano?: number
}

const REEMPLAZOS: Record<string, string> = {
  '‘': "'",
  '’': "'",
  '“': '"',
  '”': '"',
  '–': '-',
  '—': '-',
  '…': '...',
  '•': '*',
  '€': 'EUR',
}

/** What the printer's alphabet has. Control characters in a name would be commands. */
const limpiar = (texto: string): string =>
  Array.from(texto, letra => REEMPLAZOS[letra] ?? letra)
    .join('')
    .replace(/[^\x20-\xff]/gu, letra => (letra < ' ' ? '' : '?'))

const codificar = (texto: string): number[] => Array.from(limpiar(texto), letra => letra.charCodeAt(0))

const linea = (texto: string, { centrada, negrita, tamano = 0 }: Estilo = {}): Bloque =>
  Uint8Array.from([
    ...[27, 116, 16, 27, 97, centrada ? 1 : 0],
    ...(negrita ? [27, 69, 1] : []),
    ...(tamano ? [29, 33, tamano] : []),
    ...codificar(texto),
    ...[10, 27, 64],
  ])

const anchosColumnas = (letras: number): [number, number, number, number] => {
  if (letras >= 32) return [8, 5, 9, 10]
  if (letras >= 28) return [7, 4, 8, 9]
  const cuarto = Math.floor(letras / 4)
  return [cuarto, cuarto, cuarto, cuarto + (letras % 4)]
}

/** A figure that was cut would be read as another one: a long one takes its room from the code. */
function renglon([sku, cant, ...cifras]: readonly [string, string, string, string], letras: number): string {
  const [a, b, ...anchos] = anchosColumnas(letras)
  const antes = Math.max(Math.floor((b - cant.length) / 2), 0)
  const resto = [
    ' '.repeat(antes) + cant.padEnd(b - antes),
    ...cifras.map((cifra, i) => ` ${cifra}`.padStart(anchos[i]!)),
  ].join('')
  const lugar = Math.max(Math.min(a, letras - resto.length), 0)
  return sku.slice(0, lugar).padEnd(lugar) + resto
}

/** At most two lines; what is longer ends in dots. */
function envolver(texto: string, letras: number): string[] {
  const filas: string[] = []
  for (const palabra of texto.split(/\s+/).filter(Boolean)) {
    const ultima = filas.at(-1)
    if (ultima !== undefined && ultima.length + 1 + palabra.length <= letras)
      filas[filas.length - 1] = `${ultima} ${palabra}`
    else for (let i = 0; i < palabra.length; i += letras) filas.push(palabra.slice(i, i + letras))
  }
  if (filas.length < 3) return filas.length ? filas : ['']
  return [
    filas[0]!,
    `${filas
      .slice(1)
      .join(' ')
      .slice(0, letras - 3)}...`,
  ]
}

const cantidadTexto = (cantidad: number) =>
  Math.abs(cantidad - Math.round(cantidad)) < 1e-6 ? String(Math.round(cantidad)) : cantidad.toFixed(2)

const partida = (uno: LineaDocumento, importe: number, letras: number): string[] => [
  ...envolver(limpiar(nombreLineaConDetalle(uno)), letras),
  renglon(
    [
      uno.sku.trim(),
      cantidadTexto(uno.cantidad),
      formatearDinero(precioVisto(uno, importe)),
      formatearDinero(importe),
    ],
    letras,
  ),
]

/** A sale in the printer's own letters: there at once, also on the slowest printer. */
export function ticketTexto(venta: DetalleVenta, p: Ajustes): Bloque[] {
  const perfil = p.impresoraDriverPerfil.trim().toUpperCase()
  const letras = caracteresPorLinea(p.impresoraAnchoMm, perfil)
  const separador = linea('-'.repeat(letras))
  const { nombre, tieneNombre, telefono, direccion, email, web } = datosEmpresaDocumento()
  const empresa = [
    tieneNombre && linea(nombre, { centrada: true, negrita: true }),
    ...[telefono && `Tel: ${telefono}`, direccion, email && `email: ${email}`, web && `web: ${web}`].map(
      texto => texto && linea(texto, { centrada: true }),
    ),
  ].filter(fila => typeof fila === 'object')
  const importes = importesDeLineas(venta.items)
  const nota = notaCoberturaFactura(venta)
  const avance = perfil === 'EPSON_TM_P20' ? 2 : /^(EPSON_TM_M30|XPRINTER_GENERIC)$/.test(perfil) ? 4 : 3
  return [
    ...empresa,
    ...(empresa.length ? [separador] : []),
    linea(`TICKET ${venta.tipoDocumento}`, {
      centrada: true,
      negrita: true,
      tamano: perfil === 'EPSON_TM_P20' ? 1 : 2,
    }),
    linea(`Folio: ${venta.folio}`),
    linea(`Cliente: ${venta.nombreCliente}`),
    linea(`Forma pago: ${textoFormaPago(venta)}`),
    linea(`Estado cobro: ${venta.estadoCobro}`),
    separador,
    linea(renglon(['SKU', 'CANT', 'P.UNIT', 'IMPORTE'], letras), { negrita: true }),
    separador,
    ...venta.items.flatMap((uno, i) => [
      ...(i ? [separador] : []),
      ...partida(uno, importes[i]!, letras).map(texto => linea(texto)),
    ]),
    separador,
    linea(`Subtotal: ${formatearDinero(venta.subtotal)}`),
    cobraIva(venta)
      ? linea(`${etiquetaIva(venta)}: ${formatearDinero(venta.ivaMonto)}`)
      : linea('PRECIOS SIN IVA', { negrita: true }),
    ...(venta.descuentoMonto > 0 ? [linea(`Descuento: ${formatearDinero(venta.descuentoMonto)}`)] : []),
    linea(`TOTAL: ${formatearDinero(venta.total)}`, { negrita: true }),
    ...(nota ? [separador, linea(`NOTA: ${nota}`)] : []),
    Uint8Array.of(27, 100, avance, 29, 86, 0),
  ]
}

import { cifrasVistas } from '#business/document/cifrasVistas'
import { textoFormaPago } from '#business/document/cobros'
import { comoSeLee } from '#business/document/comoSeLee'
import { compradorEnPapel, type DetalleVenta, seDebe } from '#business/document/DocumentoVenta'
import { desgloseDocumento } from '#business/document/desglose'
import { renglonesAnticipo } from '#business/document/EncargoVenta'
import { codigoDeLinea, type LineaDocumento } from '#business/document/LineaDocumento'
import { leerPieCotizacion } from '#business/document/PieCotizacion'
import {
  faltaIva,
  fechaDocumento,
  fechaHoraDocumento,
  nombreLineaConDetalle,
  notaCoberturaFactura,
  renglonesCambio,
} from '#business/document/textosDocumento'
import { datosEmpresaDocumento } from '#business/paper/base'
import type { Ajustes } from '#data/settings/ajustes'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { cobroEnPapel } from '#features/accounts/traspaso'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import type { Bloque } from './escpos'
import { caracteresPorLinea, perfilTexto } from './impresora'

interface Estilo {
  centrada?: boolean
  negrita?: boolean
  /** 1 is twice as high, 17 as wide, too. */
  tamano?: 1 | 17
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

/**
 * What the printer's alphabet has. Control characters in a name would be commands; a new line still parts two words. What was copied out
 * of a PDF has its accents as letters of their own.
 */
const limpiar = (texto: string): string =>
  Array.from(texto.normalize('NFC').replace(/\s/g, ' '), letra => REEMPLAZOS[letra] ?? letra)
    .join('')
    .replace(/[^\x20-\xff]/gu, letra => (letra < ' ' ? '' : '?'))

const codificar = (texto: string): number[] => Array.from(limpiar(texto), letra => letra.charCodeAt(0))

const linea = (texto: string, { centrada, negrita, tamano }: Estilo = {}): Bloque =>
  Uint8Array.from([
    ...[27, 116, 16, 27, 97, centrada ? 1 : 0],
    ...(negrita ? [27, 69, 1] : []),
    ...(tamano ? [29, 33, tamano] : []),
    ...codificar(texto),
    ...[10, 27, 64],
  ])

/** Rows of so many letters, broken between words. */
function envolver(texto: string, letras: number): string[] {
  const filas: string[] = []
  for (const palabra of texto.split(/\s+/).filter(Boolean)) {
    const ultima = filas.at(-1)
    if (ultima !== undefined && ultima.length + 1 + palabra.length <= letras)
      filas[filas.length - 1] = `${ultima} ${palabra}`
    else for (let i = 0; i < palabra.length; i += letras) filas.push(palabra.slice(i, i + letras))
  }
  return filas
}

/** At most two rows; what is longer ends in dots. */
function enDosFilas(texto: string, letras: number): string[] {
  const [primera = '', ...otras] = envolver(texto, letras)
  return otras.length < 2 ? [primera, ...otras] : [primera, `${otras.join(' ').slice(0, letras - 3)}...`]
}

/**
 * The figures stand under each other at the right; the code has all that is left. Cut, it would be that of another article:
 * one that is too long has a row of its own.
 */
function renglon(
  [sku, cant, ...cifras]: readonly [string, string, string, string],
  letras: number,
): string[] {
  const [ancho, ...anchos] = letras < 32 ? [4, 8, 9] : [5, 9, 10]
  const antes = Math.max(Math.floor((ancho! - cant.length) / 2), 0)
  const resto = [
    cant.padEnd(ancho! - antes),
    ...cifras.map((cifra, i) => ` ${cifra}`.padStart(anchos[i]!)),
  ].join('')
  const cabe = sku.length < letras - resto.length
  return cabe
    ? [sku + resto.padStart(letras - sku.length)]
    : [...envolver(sku, letras), resto.padStart(letras)]
}

const partida = (uno: LineaDocumento, precio: number, importe: number, letras: number): string[] => [
  ...enDosFilas(limpiar(nombreLineaConDetalle(uno)), letras),
  ...renglon(
    [
      limpiar(codigoDeLinea(uno)),
      cantidadPesada(uno.cantidad),
      formatearDinero(precio),
      formatearDinero(importe),
    ],
    letras,
  ),
]

/** A sale in the printer's own letters: there at once, also on the slowest printer. */
export function ticketTexto(guardada: DetalleVenta, p: Ajustes): Bloque[] {
  const venta = comoSeLee(guardada)
  const letras = caracteresPorLinea(p)
  const separador = linea('-'.repeat(letras))
  const parrafo = (texto: string, estilo?: Estilo) =>
    envolver(limpiar(texto), letras).map(fila => linea(fila, estilo))
  const { nombre, tieneNombre, telefono, direccion, email, web } = datosEmpresaDocumento()
  const datos = [
    ...(tieneNombre ? parrafo(nombre, { centrada: true, negrita: true }) : []),
    ...[telefono && `Tel: ${telefono}`, direccion, email && `email: ${email}`, web && `web: ${web}`].flatMap(
      texto => parrafo(texto, { centrada: true }),
    ),
  ]
  const empresa = p.ticketMostrarLogoYDatosEmpresa ? datos : []
  const { precios, importes, sinIva } = cifrasVistas(venta.items, venta)
  const nota = notaCoberturaFactura(venta)
  // For whom a part was, too: a warranty asks for it.
  const { notas } = leerPieCotizacion(venta.notas)
  const sucursal = lugarDe(venta.idSucursal)
  return [
    ...empresa,
    ...(empresa.length ? [separador] : []),
    linea(`TICKET ${venta.tipoDocumento}`, {
      centrada: true,
      negrita: true,
      tamano: letras < 32 ? 1 : 17,
    }),
    ...parrafo(`Folio: ${venta.folio}`),
    ...parrafo(`Cliente: ${compradorEnPapel(venta)}`),
    ...parrafo(`Forma pago: ${textoFormaPago(venta)}`),
    ...parrafo(`Estado cobro: ${cobroEnPapel(venta)}`),
    ...(sucursal ? parrafo(`Sucursal: ${sucursal}`) : []),
    ...parrafo(`Fecha: ${fechaHoraDocumento(venta.fechaDocumento)}`),
    ...(venta.vence ? parrafo(`Vence: ${fechaDocumento(venta.vence)}`) : []),
    separador,
    ...renglon(['SKU', 'CANT', sinIva ? 'P.S/IVA' : 'P.UNIT', 'IMPORTE'], letras).map(texto =>
      linea(texto, { negrita: true }),
    ),
    separador,
    ...venta.items.flatMap((uno, i) => [
      ...(i ? [separador] : []),
      ...partida(uno, precios[i]!, importes[i]!, letras).map(texto => linea(texto)),
    ]),
    separador,
    // The printer breaks a line that is too long anywhere, in the middle of an amount, too.
    ...desgloseDocumento(venta).flatMap(([etiqueta, monto]) =>
      parrafo(`${etiqueta}: ${formatearDinero(monto)}`),
    ),
    ...(faltaIva(venta) ? [linea('PRECIOS SIN IVA', { negrita: true })] : []),
    linea(`TOTAL: ${formatearDinero(venta.total)}`, { negrita: true }),
    ...[...renglonesAnticipo(venta), ...renglonesCambio(venta)].flatMap(([etiqueta, importe]) =>
      parrafo(`${etiqueta}: ${importe}`),
    ),
    ...(seDebe(venta) ? parrafo(`Saldo pendiente: ${formatearDinero(venta.saldoPendiente)}`) : []),
    ...(nota ? [separador, ...parrafo(`NOTA: ${nota}`)] : []),
    ...(notas ? [separador, ...`Notas: ${notas}`.split('\n').flatMap(uno => parrafo(uno))] : []),
    Uint8Array.of(27, 100, perfilTexto(p).avance, 29, 86, 0),
  ]
}

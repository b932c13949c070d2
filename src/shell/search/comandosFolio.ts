import { nombrarVenta, nombreComprador, type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerFechaFlexible } from '#data/database/valores'
import { verPdfCorte } from '#features/sales/cash/abrirCaja'
import type { ListaVentas } from '#features/sales/ListaVentas'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { puedeVer } from '#nav/access/permisos'
import { seLeOfrece } from '#nav/routes/lugares'
import { buscarOpcional } from '#registry'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import type { ComandoPaleta } from './comandosPaleta'

/** Fewer signs are a word on its way. */
const MINIMO = 4
const MAXIMO = 5

/** Somebody stands there with his note: what it owes is paid, any other is shown. */
function comandoDe(venta: ResumenVenta): ComandoPaleta {
  const seAbona = seDebe(venta) && seLeOfrece('/abonos-venta')
  return {
    titulo: `${nombrarVenta(venta)} · ${nombreComprador(venta)}`,
    seccion: seDebe(venta)
      ? `Debe ${formatearDinero(venta.saldoPendiente)} · ${fechaCorta(venta.fechaDocumento)}`
      : `${formatearDinero(venta.total)} · ${fechaCorta(venta.fechaDocumento)}`,
    palabrasClave: '',
    icono: 'receipt_long_outlined',
    accion: () => (seAbona ? abrirRegistro('/abonos-venta', venta) : mostrarDetalleDocumento(venta)),
  }
}

let conNotas: unknown

/** However old, what is owed can be asked for: it is read when somebody first types what may be a folio. */
function traerNotas(lista: ListaVentas) {
  const base = baseLocalAbierta()
  if (conNotas === base) return
  conNotas = base
  // Not while a search is being drawn.
  queueMicrotask(() =>
    lista.traerPorCobrar().catch(() => {
      conNotas = undefined
    }),
  )
}

/** "venta 125" and "folio no. 88": a number that is called so needn't be long. */
const NOMBRADO =
  /^(?:(?:ver|buscar|la|el)\s+)*(?:venta|folio|ticket|nota|remisi[oó]n|cotizaci[oó]n|factura)\s*(?:n[oº°]\.?|n[uú]m(?:ero)?\.?|#)?\s*(?=\S*\d)/i
/** "$1,250", "1250.50"; without any sign it may be a folio, too. */
const MONTO = /^\$?\s*(\d{1,3}(?:,\d{3})+|\d{2,6})(\.\d{1,2})?$/

const numeroDe = (folio: string) => Number(/(\d+)$/.exec(folio)?.[1] ?? Number.NaN)

/** Sales by their folio or a part of it, or by what they came to, the newest first; those that are owed however old. */
export function comandosFolio(texto: string): ComandoPaleta[] {
  const dicho = texto.trim()
  const folio = dicho.replace(NOMBRADO, '').toUpperCase()
  const nombrado = folio.length < dicho.length
  const lista = buscarOpcional('ListaVentas')
  if (!/\d/.test(folio) || (folio.length < MINIMO && !nombrado) || !lista?.cargada || !puedeVer('ventas'))
    return []
  traerNotas(lista)
  const exacta = lista.porCodigo(folio)
  if (exacta) return [comandoDe(exacta)]
  const numero = /^\d+$/.test(folio) ? Number(folio) : Number.NaN
  const [, enteros, centavos = ''] = MONTO.exec(folio) ?? []
  const monto = enteros ? Number(enteros.replaceAll(',', '') + centavos) : Number.NaN
  const esSuya = (venta: ResumenVenta) =>
    (folio.length >= MINIMO && venta.folio.toUpperCase().includes(folio)) ||
    (nombrado && (numeroDe(venta.folio) === numero || venta.folioCfdi === numero)) ||
    Math.abs(venta.total - monto) < 0.005
  return lista.recientes.filter(esSuya).slice(0, MAXIMO).map(comandoDe)
}

/** "corte 88" opens that one. */
export function comandosCorte(texto: string): ComandoPaleta[] {
  const [, folio] = /^(?:ver\s+)?corte\s*(?:de caja\s*)?#?\s*(\d+)$/i.exec(texto.trim()) ?? []
  if (!folio || !seLeOfrece('/historial-cortes')) return []
  const cortes = buscarOpcional('ServicioCaja')?.cortes ?? []
  return cortes
    .filter(corte => corte.folio === Number(folio))
    .map(corte => ({
      titulo: `Corte #${corte.folio}`,
      seccion: `${fechaCorta(leerFechaFlexible(corte.cerradoEn))} · ${corte.nombreUsuarioCierre}`,
      palabrasClave: '',
      icono: 'point_of_sale_outlined',
      accion: () => verPdfCorte(corte),
    }))
}

import { nombrarVenta, type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { baseLocalAbierta } from '#data/database/BaseLocal'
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
    titulo: `${nombrarVenta(venta)} · ${venta.nombreCliente}`,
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

/** Sales by their folio or a part of it, the newest first; those that are owed however old. */
export function comandosFolio(texto: string): ComandoPaleta[] {
  const folio = texto.trim().toUpperCase()
  const lista = buscarOpcional('ListaVentas')
  if (folio.length < MINIMO || !/\d/.test(folio) || !lista?.cargada || !puedeVer('ventas')) return []
  traerNotas(lista)
  const exacta = lista.porCodigo(folio)
  if (exacta) return [comandoDe(exacta)]
  return lista.todos
    .filter(venta => venta.folio.toUpperCase().includes(folio))
    .sort((a, b) => Number(b.fechaDocumento ?? 0) - Number(a.fechaDocumento ?? 0))
    .slice(0, MAXIMO)
    .map(comandoDe)
}

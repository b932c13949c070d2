/*
 * Answers what old parts mean for a sale: whether a change to it must be refused, what to save
 * along with it, what was already given back, and which sales still have a core to come. The
 * record list is awaited before it is asked, and some answers skip it when no line carries
 * cascoDe.
 */
import type { ConVenta } from '#business/document/conVentas'
import { buscarLocalId } from '#data/database/ids'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { formatearDinero } from '#ui/text/formato'
import { obtenerCascos } from './ListaCascos'

const deben = () => (moduloEnUso('cascos_cambio') ? obtenerCascos().deben.get() : NADIE)
const NADIE: ReadonlySet<string> = new Set()

/** The customer owes a used part for each deposit that he paid. */
export const cascosConVenta: ConVenta = {
  async falla({ antes, ahora }) {
    await obtenerCascos().carga
    return antes && obtenerCascos().fallaSin(antes, ahora?.items)
  },
  async parte({ antes, ahora }) {
    // An existing sale may have records even if its deposit lines are gone, so it is always looked
    // up.
    if (antes) await obtenerCascos().carga
    else if (!ahora?.items.some(({ cascoDe }) => cascoDe)) return undefined
    const venta = ahora ?? antes
    // Without ahora the items are empty, so the sale owes no core any more.
    return venta && obtenerCascos().deVenta(venta, ahora?.items ?? [])
  },
  async alFacturar(venta) {
    if (!venta.items.some(({ cascoDe }) => cascoDe)) return undefined
    await obtenerCascos().carga
    const devuelto = obtenerCascos().devueltoDe(venta)
    return devuelto > 0 ? `Ya se devolvieron ${formatearDinero(devuelto)} de depósito por casco.` : undefined
  },
  async regresos(venta) {
    if (!venta.items.some(({ cascoDe }) => cascoDe)) return []
    await obtenerCascos().carga
    return obtenerCascos()
      .traidosDe(venta)
      .map(({ idUuid, cantidad, nombrePieza, importeReembolsado }) => ({
        idUuid,
        folio: '',
        entro: [{ cantidad, nombre: `casco de ${nombrePieza}` }],
        salio: [],
        diferencia: -importeReembolsado,
        aTarjeta: 0,
      }))
  },
  filtros: [
    {
      clave: 'cascos',
      etiqueta: 'Casco pendiente',
      icono: 'autorenew',
      visible: () => deben().size > 0,
      pasa({ idUuid, folio, idCliente = 0 }) {
        // One set holds sale ids, folios and customer ids alike.
        const suyos = deben()
        const cliente = buscarLocalId('cliente', idCliente) ?? ''
        return suyos.has(idUuid) || suyos.has(folio.toUpperCase()) || suyos.has(cliente)
      },
    },
  ],
}

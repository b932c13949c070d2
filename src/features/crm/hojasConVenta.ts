/*
 * Ties sheets of work to sales: a sale closes its sheet, and taking the sale back opens it again.
 * The shared rules come from a common builder, and the exported object adds what is particular to
 * sheets, such as quotes, joined documents and the way back. The check before payment notes the
 * quantities on the sheet, and the completed sale stores them as charged, so the check has to come
 * first.
 */
import { type ConVenta, textoPedido } from '#business/document/conVentas'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { encargoConVenta } from '#business/document/encargoConVenta'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { obtenerDocumentosHoja, traerDocumentos, vincularUnida } from './ListaDocumentosHoja'
import {
  anotarCliente,
  cantidadesDe,
  clienteDeSuVenta,
  esperaCobro,
  estaCerrada,
  type Hoja,
  obtenerListaHojas,
  obtenerMaterialesHoja,
} from './ListaHojas'
import { materialesPorCobrar } from './sinCobrar'

const HOJA = '/crm-servicio-detalle'

/** What stood on a sheet when the customer was asked to pay: another device may add to it while he does. */
const alCobrar = new Map<string, string>()

const conVenta = encargoConVenta('hoja', obtenerListaHojas, {
  // A closing day that is already there is kept; only a sheet without one gets the present moment.
  // Without noted quantities, those of the moment are taken.
  vendido: ({ idUuid, encargo, idCliente }): Partial<Hoja> => ({
    cliente: clienteDeSuVenta(encargo!.id, { idCliente }),
    estado: 'CERRADA',
    venta: idUuid,
    fechaCierre: obtenerListaHojas().porUuid(encargo!.id)?.fechaCierre ?? new Date(),
    cobrados: alCobrar.get(encargo!.id) ?? cantidadesDe(encargo!.id),
  }),
  abierto: { estado: 'ABIERTA', fechaCierre: undefined, venta: '', cobrados: '' },
  // An open sheet with a sale noted isn't charged again, unless it is still waiting for payment.
  seCobra: hoja => (!estaCerrada(hoja) && !hoja.venta) || esperaCobro(hoja),
})

/** A quote that is linked to a sheet may get its customer only at the till. */
async function seguirCliente(documento: DetalleVenta): Promise<void> {
  // All that are linked have one: the other devices know them, too.
  if (!documento.idCliente || !documento.edicion) return
  const vinculos = obtenerDocumentosHoja()
  await vinculos.carga
  // One document may be linked to several sheets, so the search goes on after the first.
  for (const vinculo of vinculos.todos)
    if (vinculo.documento === documento.idUuid) await anotarCliente(vinculo.hoja, documento)
}

export const hojasConVenta: ConVenta = {
  ...conVenta,
  despues: ({ ahora }) => ahora && seguirCliente(ahora),
  alCotizar: async cotizacion => {
    // The link comes first: passing on the customer searches the links and would miss this quote
    // otherwise.
    if (cotizacion.encargo?.tipo === 'hoja')
      await (await import('./cotizarMateriales')).vincularCotizacion(cotizacion.encargo.id, cotizacion)
    await seguirCliente(cotizacion)
  },
  alPagar({ tipo, id }) {
    const hoja = tipo === 'hoja' ? obtenerListaHojas().porUuid(id) : undefined
    return hoja && !estaCerrada(hoja)
      ? 'Venta de CONTADO. Elige cómo pagó el cliente; luego se cierra la hoja.'
      : undefined
  },
  volver({ encargo }) {
    if (encargo?.tipo !== 'hoja' || !seLeOfrece(HOJA)) return undefined
    return {
      etiqueta: 'Volver a la hoja',
      alPresionar: () => abrirRegistro(HOJA, { idUuid: encargo.id }),
    }
  },
  alUnir: (documentos, unida) => vincularUnida(documentos, unida),
  async fallaAlCobrar(encargo, pedido) {
    // The common check goes first; its refusal ends the matter, and no quantities are noted.
    const falla = await conVenta.fallaAlCobrar?.(encargo, pedido)
    if (falla || encargo.tipo !== 'hoja') return falla
    const hoja = obtenerListaHojas().porUuid(encargo.id)
    await Promise.all([obtenerMaterialesHoja().carga, hoja && traerDocumentos(hoja)])
    // Noted after loading and before the comparison, so a material added during payment doesn't
    // count as charged.
    alCobrar.set(encargo.id, cantidadesDe(encargo.id))
    // Without an order text there is nothing to compare. If one camera was brought and a second
    // added since, the texts differ and the message appears.
    return !pedido || pedido === textoPedido(materialesPorCobrar(encargo.id))
      ? undefined
      : `Los materiales de ${encargo.titulo} cambiaron desde que la trajiste a la caja. Ábrela y elige otra vez “Cerrar hoja”: aquí se ponen al día.`
  },
}

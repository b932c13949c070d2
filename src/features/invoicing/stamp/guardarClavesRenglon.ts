/*
 * Gives one line of a sale its chosen SAT keys and records that as a single operation. The
 * device's part rewrites the stored sale and, where the line has an article in the catalogue, that
 * article within the same `tx`; the rows beside it carry the same keys to the cloud.
 */
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { lineaAJson } from '#business/document/LineaDocumento'
import { registrarOperacion } from '#data/sync/operaciones'
import { cambioArticulo } from '#features/catalogue/ServicioArticulos'
import { idsDeRenglones } from '#features/sales/filasVenta'
import { buscar } from '#registry'

export interface ClavesRenglon {
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
}

/** A line of a sale gets its SAT keys; so does what was sold, for the next time. */
export async function guardarClavesRenglon(
  venta: DetalleVenta,
  lugar: number,
  claves: ClavesRenglon,
): Promise<void> {
  const linea = venta.items[lugar]!
  // `lugar` counts from 0 and must name an existing line: past the end `with` throws a RangeError
  // before anything is recorded.
  const items = venta.items.with(lugar, { ...linea, ...claves })
  const articulo = linea.idArticulo && buscar('ListaArticulos').porNumero(linea.idArticulo)
  const deArticulo = articulo ? cambioArticulo(articulo, claves) : undefined
  await registrarOperacion({
    tipo: 'venta.crear',
    descripcion: `Claves SAT de ${venta.folio}`,
    registro: venta.idUuid,
    enEquipo: tx => {
      // The whole list of items replaces the stored one, and a payload that isn't valid JSON is
      // left as it stands.
      tx.actualizarCon(
        'venta_local',
        `UPDATE venta_local SET payloadJson = json_set(payloadJson, '$.items', json(?))
         WHERE localId = ? AND json_valid(payloadJson)`,
        [JSON.stringify(items.map(lineaAJson)), venta.idUuid],
      )
      deArticulo?.enEquipo(tx)
    },
    filas: [
      {
        tabla: 'venta_detalle',
        id: idsDeRenglones(venta)[lugar]!,
        campos: {
          clave_prod_serv: claves.claveProdServ,
          clave_unidad: claves.claveUnidad,
          objeto_imp: claves.objetoImp,
        },
      },
      ...(deArticulo?.filas ?? []),
    ],
  })
}

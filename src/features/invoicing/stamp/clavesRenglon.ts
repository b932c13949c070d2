import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { type LineaDocumento, lineaAJson } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { registrarOperacion } from '#data/sync/operaciones'
import { cambioArticulo } from '#features/catalogue/partesArticulo'
import { idsDeRenglones } from '#features/sales/filasVenta'
import { buscar } from '#registry'
import { type ClavesRenglon, obtenerListaConceptos } from '../keys/ListaConceptos'

/** The product of the catalogue that was sold. */
export const articuloDe = ({ idArticulo }: LineaDocumento) =>
  idArticulo === undefined ? undefined : buscar('ListaArticulos').porNumero(idArticulo)

/** Lines of a sale, by their place in it, get their SAT keys; so do the products that were sold. */
async function guardarClaves(venta: DetalleVenta, claves: ReadonlyMap<number, ClavesRenglon>): Promise<void> {
  const items = venta.items.map((linea, lugar) => ({ ...linea, ...claves.get(lugar) }))
  const ids = idsDeRenglones(venta)
  const articulos = [...claves].flatMap(([lugar, suyas]) => {
    const articulo = articuloDe(venta.items[lugar]!)
    return (articulo && cambioArticulo(articulo, suyas)) ?? []
  })
  await registrarOperacion({
    tipo: 'venta.crear',
    descripcion: `Claves SAT de ${venta.folio}`,
    registro: venta.idUuid,
    enEquipo: tx => {
      tx.actualizarCon(
        'venta_local',
        `UPDATE venta_local SET payloadJson = json_set(payloadJson, '$.items', json(?))
         WHERE localId = ? AND json_valid(payloadJson)`,
        [JSON.stringify(items.map(lineaAJson)), venta.idUuid],
      )
      for (const { enEquipo } of articulos) enEquipo(tx)
    },
    filas: [
      ...[...claves].map(([lugar, { claveProdServ, claveUnidad, objetoImp }]) => ({
        tabla: 'venta_detalle',
        id: ids[lugar]!,
        campos: { clave_prod_serv: claveProdServ, clave_unidad: claveUnidad, objeto_imp: objetoImp },
      })),
      ...articulos.flatMap(({ filas }) => filas),
    ],
  })
}

/** What somebody chose for one line holds for the next sale of the same, too. */
export async function guardarClavesRenglon(
  venta: DetalleVenta,
  lugar: number,
  claves: ClavesRenglon,
): Promise<void> {
  const linea = venta.items[lugar]!
  await guardarClaves(venta, new Map([[lugar, claves]]))
  if (!articuloDe(linea)) await obtenerListaConceptos().aprender(textoVisibleLinea(linea), claves)
}

function clavesConocidas(linea: LineaDocumento): ClavesRenglon | undefined {
  const { claveProdServ, claveUnidad, objetoImp } =
    articuloDe(linea) ?? obtenerListaConceptos().conTexto(textoVisibleLinea(linea)) ?? linea
  return /^\d{8}$/.test(claveProdServ) ? { claveProdServ, claveUnidad, objetoImp } : undefined
}

/** Lines that were sold before anybody knew their keys get those that are known by now. True where there were any. */
export async function completarClaves(venta: DetalleVenta): Promise<boolean> {
  await obtenerListaConceptos().carga
  const conocidas = venta.items.flatMap((linea, lugar) => {
    const claves = linea.claveProdServ.trim() ? undefined : clavesConocidas(linea)
    return claves ? [[lugar, claves] as const] : []
  })
  if (conocidas.length) await guardarClaves(venta, new Map(conocidas))
  return conocidas.length > 0
}

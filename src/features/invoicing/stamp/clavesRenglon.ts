import { type DetalleVenta, esDeCinta } from '#business/document/DocumentoVenta'
import { type LineaDocumento, lineaAJson } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { registrarOperacion } from '#data/sync/operaciones'
import { cambioArticulo } from '#features/catalogue/partesArticulo'
import { idsDeRenglones } from '#features/sales/filasVenta'
import { buscar } from '#registry'
import { type ClavesRenglon, obtenerListaConceptos } from '../keys/ListaConceptos'

/** The product of the catalogue that was sold. Lines of a tape only name theirs: with its number they would sell it once more. */
export function articuloDe(venta: DetalleVenta, { idArticulo, nombreArticulo, sku }: LineaDocumento) {
  const articulos = buscar('ListaArticulos')
  if (idArticulo !== undefined) return articulos.porNumero(idArticulo)
  return esDeCinta(venta)
    ? articulos.todos.find(uno => uno.nombre === nombreArticulo && uno.sku === sku)
    : undefined
}

/** Lines of a sale, by their place in it, get their SAT keys; so do the products that were sold. */
async function guardarClaves(venta: DetalleVenta, claves: ReadonlyMap<number, ClavesRenglon>): Promise<void> {
  const items = venta.items.map((linea, lugar) => ({ ...linea, ...claves.get(lugar) }))
  const ids = idsDeRenglones(venta)
  const articulos = [...claves].flatMap(([lugar, suyas]) => {
    const articulo = articuloDe(venta, venta.items[lugar]!)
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
  if (!articuloDe(venta, linea)) await obtenerListaConceptos().aprender(textoVisibleLinea(linea), claves)
}

function clavesConocidas(venta: DetalleVenta, linea: LineaDocumento): ClavesRenglon | undefined {
  const concepto = obtenerListaConceptos().conTexto(textoVisibleLinea(linea))
  const conocidas = [articuloDe(venta, linea), concepto].find(una => una && /^\d{8}$/.test(una.claveProdServ))
  if (!conocidas) return undefined
  const { claveProdServ, claveUnidad, objetoImp } = conocidas
  return { claveProdServ, claveUnidad, objetoImp }
}

/** Lines that were sold before anybody knew their keys get those that are known by now. True where there were any. */
export async function completarClaves(venta: DetalleVenta): Promise<boolean> {
  await obtenerListaConceptos().carga
  const conocidas = venta.items.flatMap((linea, lugar) => {
    const claves = linea.claveProdServ.trim() ? undefined : clavesConocidas(venta, linea)
    return claves ? [[lugar, claves] as const] : []
  })
  if (conocidas.length) await guardarClaves(venta, new Map(conocidas))
  return conocidas.length > 0
}

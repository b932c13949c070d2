/*
 * Sums what was sold of each article by branch over the last days, and turns that into a request
 * for advice on moving and ordering stock. leerDemanda waits for the catalogue and the branch
 * list, groups the sold lines in nested maps and then joins them with the stock. pedirSugerencias
 * takes such a list, sends only its beginning and reads the reply into plain fields. It does not
 * sort again, so it relies on the descending order that leerDemanda gives.
 */
import type { Articulo } from '#business/article/Articulo'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto, leerObjetos, leerTexto, redondear3 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { ultimosDias } from '#ui/ultimosDias'

interface DemandaEnSucursal {
  readonly idSucursal: string
  readonly nombre: string
  readonly vendidas: number
  readonly existencia: number
}

/** How much of a product went in each branch, and what is left there. */
export interface DemandaArticulo {
  readonly articulo: Articulo
  readonly vendidas: number
  readonly sucursales: readonly DemandaEnSucursal[]
}

/** What was sold in the last days, the most first. Branches that are closed now only count for the sum. */
export async function leerDemanda(dias: number): Promise<readonly DemandaArticulo[]> {
  const [catalogo, lista] = [buscar('ListaArticulos'), buscar('ListaSucursales')]
  await Promise.all([catalogo.carga, lista.carga])
  // Article UUID outside, branch id inside, units sold as the value.
  const porArticulo = new Map<string, Map<string, number>>()
  for (const { articulo, sucursal, cantidad } of await obtenerLineasVendidas().porSucursal(
    ultimosDias(dias),
  )) {
    // Lines are added up under the id that duenaDe gives, so two branches with the same owner
    // share one figure: 2 and 3 units become 5.
    const id = lista.duenaDe(sucursal)
    const suyas = porArticulo.get(articulo) ?? new Map<string, number>()
    porArticulo.set(articulo, suyas.set(id, (suyas.get(id) ?? 0) + cantidad))
  }
  const existencia = await existenciasPorSucursal([...porArticulo.keys()])
  return [...porArticulo]
    .flatMap(([uuid, vendidas]): DemandaArticulo[] => {
      const articulo = catalogo.porUuid(uuid)
      // Adds up every branch in the map, also those not among the active ones. With 4 units in an
      // active branch and 3 in a closed one this is 7, though the listed branches show only 4.
      const total = redondear3([...vendidas.values()].reduce((suma, una) => suma + una, 0))
      // An empty array lets flatMap drop the article. That happens to what the catalogue no longer
      // knows, to services, and to sums that come to nothing, such as 2 and −2.
      if (!articulo || articulo.esServicio || total <= 0) return []
      // Built from the active branches and not from the sales, so a branch that sold nothing still
      // appears with 0 and its stock, and can be seen as a source to move from.
      const sucursales = lista.activas.map(({ idUuid, nombre }) => ({
        idSucursal: idUuid,
        nombre,
        vendidas: redondear3(vendidas.get(idUuid) ?? 0),
        existencia: existencia(uuid, idUuid),
      }))
      return [{ articulo, vendidas: total, sucursales }]
    })
    .sort((una, otra) => otra.vendidas - una.vendidas)
}

interface SugerenciaDemanda {
  readonly traspasar: boolean
  /** UUIDs; branches only where something is to be moved. */
  readonly producto: string
  readonly origen: string
  readonly destino: string
  readonly nombre: string
  readonly motivo: string
}

/** More would only tell the same. */
const PARA_LA_IA = 50

/** What to move and what to order, as the AI sees it. Fails with a message for the user. */
export async function pedirSugerencias(demanda: readonly DemandaArticulo[]) {
  const items = demanda.slice(0, PARA_LA_IA).map(({ articulo, vendidas, sucursales }) => ({
    id_producto: articulo.idUuid,
    nombre: articulo.nombre,
    u_total: vendidas,
    por_sucursal: sucursales.map(una => ({
      id_sucursal: una.idSucursal,
      nombre_sucursal: una.nombre,
      unidades: una.vendidas,
      existencia: una.existencia,
    })),
  }))
  const cliente = new ClienteApi({ recepcion: 45_000 })
  const respuesta = leerObjeto(await cliente.post('/v1/ia/demanda-sugerencias', { items }))
  // Only a literal true counts as success; a reply without the field is a failure too.
  if (respuesta.ok !== true) {
    // A missing or empty reason becomes the general code, which gets the general message. Any
    // other code is shown in brackets.
    const motivo = leerTexto(respuesta.motivo) || 'ia_no_disponible'
    throw new Error(
      motivo === 'ia_no_disponible' ? 'IA no disponible en este momento' : `Sin sugerencias (${motivo})`,
    )
  }
  // Whatever action is not exactly "traspasar" ends up with traspasar false, so an unknown one is
  // never taken for a move between branches.
  const sugerencias = leerObjetos(respuesta.sugerencias).map(
    (json): SugerenciaDemanda => ({
      traspasar: json.accion === 'traspasar',
      producto: leerTexto(json.id_producto),
      origen: leerTexto(json.id_origen),
      destino: leerTexto(json.id_destino),
      nombre: leerTexto(json.nombre).trim() || 'Producto',
      motivo: leerTexto(json.motivo).trim(),
    }),
  )
  return { resumen: leerTexto(respuesta.resumen).trim(), sugerencias }
}

/*
 * Takes a producer's goods through their course: consignar opens a consignment with new batches,
 * ligar adds a batch that is in stock already, and liquidar pays and closes it. In the notebook a
 * batch points to its consignment by id, and a consignment is open as long as pagado is undefined.
 * The program acts first, through its own forms and dialogs, and the notebook follows.
 */
import { obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { nuevoUuid } from '#data/database/ids'
import { cuentaDe } from '#features/modules/consignment/cuentaDe'
import { liquidar } from '#features/modules/consignment/liquidar'
import { ligarLote } from '#features/modules/consignment/moverConsignacion'
import { nuevaConsignacion } from '#features/modules/consignment/nuevaConsignacion'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import type { Consignacion, Movida } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLASES, type Clase } from './surtido'

/** What a producer leaves, and is paid for once it is sold. */
export const consignaciones = (p: Puesto) => {
  const { libreta, azar, caja } = p
  return {
    async consignar() {
      const llegan = azar
        .uno([['PLAYERA', 'CLAVO'], ['CREMA'], ['TALADRO', 'PLAYERA']] as const)
        .map((clase: Clase): Movida => {
          const cantidad = azar.entero(2, 6)
          const series = clase === 'TALADRO' ? Array.from({ length: cantidad }, libreta.nuevaSerie) : []
          return { clase, talla: azar.uno(CLASES[clase].tallas), cantidad, sucursal: p.sucursal, series }
        })
      // Out of which batch something goes only who knows what lies loose beside it can tell.
      if (!llegan.every(({ clase }) => libreta.sirve(`contado ${clase + p.sucursal}`, caja))) return
      // What he left before comes along: a till that hasn't heard of all that was sold can't tell how much that is.
      const anteriores = libreta.lotesPorSeguir()
      if (anteriores.length && !libreta.estaAlDia) return
      const [comision, gastos] = [azar.uno([0, 10, 25]), azar.uno([0, 30])]
      const { f } = nuevaConsignacion()
      // The number follows from the size of the map, so removing an entry would make a folio come
      // up twice.
      f.cambiar('folio', `C-${libreta.consignaciones.size + 1}`)
      f.cambiar('proveedor', p.proveedor('DON CHON').idUuid)
      f.cambiar('comision', String(comision))
      f.cambiar('gastos', String(gastos))
      f.cambiar(
        'lineas',
        llegan.map(({ clase, talla, cantidad, series }) => {
          const variante = p.varianteDe(clase, talla)?.idUuid
          return { clave: nuevoUuid(), articulo: p.articulo(clase).idUuid, variante, cantidad, series }
        }),
      )
      const { idUuid } = (await f.guardar())!
      libreta.consignaciones.set(idUuid, { comision, gastos })
      libreta.tocar(idUuid, caja)
      // Batches still to be followed up move to the new consignment, in the notebook too.
      for (const lote of anteriores) lote.consignacion = idUuid
      // The batches carried over bear the new id as well, so they are left out and only those of
      // this delivery remain.
      const suyos = obtenerLotes().todos.filter(
        ({ idConsignacion, idUuid: lote }) =>
          idConsignacion === idUuid && !anteriores.some(({ id }) => id === lote),
      )
      for (const movida of llegan) {
        // Matched by article and quantity, without the size. That is enough because no delivery
        // above holds the same class twice; with a repeated class, both could find the same batch.
        const { idUuid: lote } = suyos.find(
          ({ articulo, cantidadEntrada }) =>
            articulo === p.articulo(movida.clase).idUuid && cantidadEntrada === movida.cantidad,
        )!
        const { clase, talla } = movida
        libreta.lotes.push({
          id: lote,
          clase,
          talla,
          consignacion: idUuid,
          en: new Map(),
          vendido: 0,
          liquidado: 0,
        })
        // Stock goes up, but neither drawer nor debt moves: the producer is paid in liquidar.
        libreta.mover([{ ...movida, lote }], 1, caja)
      }
    },
    /** Goods that are there already are his. */
    async ligar() {
      // Compared with undefined, since a consignment settled for 0 is closed too.
      const abierta = (una?: Consignacion) => una !== undefined && una.pagado === undefined
      const [uuid] = p.mia(libreta.consignaciones, abierta) ?? []
      // A batch qualifies if some of it is in this branch and it isn't in an open consignment; one
      // from a settled consignment may be linked again.
      const lote = p.una(
        libreta.lotes.filter(
          ({ clase, en, consignacion = '' }) =>
            (en.get(p.sucursal) ?? 0) > 0 &&
            !abierta(libreta.consignaciones.get(consignacion)) &&
            [consignacion, ...p.sucursales.map(una => clase + una)].every(que => libreta.sirve(que, caja)),
        ),
      )
      if (!uuid || !lote) return
      const registro = obtenerLotes().porUuid(lote.id)!
      // Not awaited yet: it needs the answers given below, and waiting here would keep them from
      // being given.
      const ligando = ligarLote(obtenerConsignaciones().porUuid(uuid)!)
      await p.equipo.responder(['elegir-registro', registro])
      // A batch that came in with a receipt brings up a second question, which has to be
      // confirmed.
      if (registro.idIngreso) await p.equipo.responder([MODAL_COMPLETO, true])
      await ligando
      lote.consignacion = uuid
      for (const una of p.sucursales) libreta.tocar(lote.clase + una, caja)
    },
    /** He is paid at a till that knows of all that was sold. */
    async liquidar() {
      if (!libreta.estaAlDia) return
      const [uuid, suya] = p.mia(libreta.consignaciones, ({ pagado }) => pagado === undefined) ?? []
      if (!uuid || !suya) return
      const consignacion = obtenerConsignaciones().porUuid(uuid)!
      const forma = azar.uno(['efectivo', 'transferencia'] as const)
      await liquidar(consignacion, forma, await cuentaDe(consignacion), permiso)
      // The net is fixed before liquidado catches up with vendido. From then on compararLibreta
      // holds the producer's account against pagado instead of working it out again.
      suya.pagado = libreta.netoDe(uuid)
      for (const lote of libreta.lotesDe(uuid)) lote.liquidado = lote.vendido
      // A transfer settles the account without touching the drawer.
      if (forma === 'efectivo') p.efectivo(-suya.pagado)
    },
  }
}

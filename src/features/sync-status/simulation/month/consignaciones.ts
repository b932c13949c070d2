import { obtenerLotes } from '#business/goods/ListaLotes'
import { nuevoUuid } from '#data/database/ids'
import { cuentaDe } from '#features/modules/consignment/cuentaDe'
import { obtenerConsignaciones } from '#features/modules/consignment/ListaConsignaciones'
import { liquidar } from '#features/modules/consignment/liquidar'
import { nuevaConsignacion } from '#features/modules/consignment/nuevaConsignacion'
import type { Movida } from './Libreta'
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
      const [comision, gastos] = [azar.uno([0, 10, 25]), azar.uno([0, 30])]
      const { f } = nuevaConsignacion()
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
      libreta.consignaciones.set(idUuid, { comision, gastos, vendido: 0 })
      libreta.tocar(idUuid, caja)
      const suyos = obtenerLotes().todos.filter(({ idConsignacion }) => idConsignacion === idUuid)
      for (const movida of llegan) {
        const { idUuid: lote } = suyos.find(
          ({ articulo, cantidadEntrada }) =>
            articulo === p.articulo(movida.clase).idUuid && cantidadEntrada === movida.cantidad,
        )!
        const { clase, talla } = movida
        libreta.lotes.push({
          id: lote,
          clase,
          talla,
          costo: 100 - comision,
          consignacion: idUuid,
          en: new Map(),
        })
        libreta.mover([{ ...movida, lote }], 1, caja)
      }
    },
    /** He is paid at a till that knows of all that was sold. */
    async liquidar() {
      if (!libreta.estaAlDia) return
      const [uuid, suya] = p.mia(libreta.consignaciones, ({ pagado }) => pagado === undefined) ?? []
      if (!uuid || !suya) return
      const consignacion = obtenerConsignaciones().porUuid(uuid)!
      const forma = azar.uno(['efectivo', 'transferencia'] as const)
      await liquidar(consignacion, forma, await cuentaDe(consignacion), permiso)
      suya.pagado = libreta.netoDe(suya)
      if (forma === 'efectivo') p.efectivo(-Math.max(0, suya.pagado))
    },
  }
}

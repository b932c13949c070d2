/*
 * Transfers, adjusts, discards, reclassifies and counts stock through the app's own functions, and
 * repeats each result in libreta. Acts that need pieces take them from the puesto first and end
 * early when there are none; contar picks a class instead. The app is called before the matching
 * libreta entry, so a call that throws leaves its change unbooked. In libreta.mover a sign of 1
 * adds pieces where the movida says and -1 takes them away.
 */
import { obtenerLotes } from '#business/goods/ListaLotes'
import { regresarMercancia } from '#business/goods/moverMercancia'
import { folioDeUuid, nuevoUuid } from '#data/database/ids'
import { registrarOperacion } from '#data/sync/operaciones'
import { obtenerConteos } from '#features/warehouse/counts/ListaConteos'
import { reclasificarLote, registrarMermaLote } from '#features/warehouse/lots/cambiosLotes'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { ControladorTraspaso } from '#features/warehouse/transfers/ControladorTraspaso'
import { corregirLlegada, leerTraspasos } from '#features/warehouse/transfers/traspasosHechos'
import type { Movida } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLASES, TODAS } from './surtido'

/** Goods that are moved between branches, lost, found and counted. */
export const almacen = (p: Puesto) => {
  const { libreta, azar, cada, caja } = p
  /** Fewer came than went: the others are where they were, or nobody knows where. */
  const faltaron = async (id: string, salio: Movida, llego: Movida) => {
    // At least one piece is missing and at most all that arrived. If 5 arrived and 2 are missing,
    // the arrival is corrected to 3 and the destination loses 2 in libreta.
    const cantidad = azar.entero(1, llego.cantidad)
    const falta = { cantidad, series: llego.series.slice(0, cantidad) }
    const perdidas = cada(2) ? permiso : undefined
    const folio = `#${folioDeUuid(id)} `
    // The transfer is found again by its note, which has to start with the folio derived from its
    // id. The trailing space keeps a longer folio with the same beginning from matching.
    const traspaso = (await leerTraspasos()).find(({ nota }) => nota.startsWith(folio))!
    const { series } = falta
    await corregirLlegada(traspaso, traspaso.lineas[0]!, llego.cantidad - cantidad, { perdidas, series })
    libreta.mover([{ ...llego, ...falta }], -1, caja)
    // With perdidas set the missing pieces count as lost; without it they go back to the branch
    // they left, so the total stays the same.
    if (perdidas) libreta.perder({ ...llego, ...falta })
    else libreta.mover([{ ...salio, ...falta }], 1, caja)
  }
  return {
    async traspasar() {
      const movidas = p.tomarVarias()
      if (!movidas) return
      const { clase, talla } = movidas[0]!
      const origen = p.sucursal
      // Needs a second branch in p.sucursales.
      const destino = p.sucursales.find(otra => otra !== origen)!
      const traspaso = new ControladorTraspaso()
      await traspaso.empezar({ origen, destino })
      const cantidad = libreta.piezas(movidas)
      const series = movidas.flatMap(movida => movida.series)
      const variante = p.varianteDe(clase, talla)?.idUuid
      traspaso.f.cambiar('lineas', [
        { clave: nuevoUuid(), articulo: p.articulo(clase).idUuid, variante, cantidad, series },
      ])
      const id = (await traspaso.f.guardar())!
      traspaso.alCerrar()
      // Same pieces, lots and series, but standing at the destination. Keeping both lists lets a
      // later return undo the transfer exactly.
      const llegan = movidas.map(movida => ({ ...movida, sucursal: destino }))
      libreta.mover(movidas, -1, caja)
      libreta.mover(llegan, 1, caja)
      // A shortage is tried only with a single movida, because faltaron corrects just the first
      // line with one pair of movidas. It returns here, so a transfer with a shortage is not also
      // sent back.
      if (movidas.length === 1 && cada(3)) return faltaron(id, movidas[0]!, llegan[0]!)
      if (!cada(3)) return
      const parte = await regresarMercancia(id)
      // regresarMercancia gives the parts of the operation, and they are registered here under the
      // type of an inventory adjustment.
      await registrarOperacion({ tipo: 'inventario.ajuste', descripcion: '', ...parte })
      // The two entries made for the transfer, with their signs turned round.
      libreta.mover(llegan, -1, caja)
      libreta.mover(movidas, 1, caja)
    },
    async ajustar() {
      const movida = p.tomar()
      if (!movida) return
      const { clase, talla, cantidad, lote, series } = movida
      const motivo = azar.uno(['MERMA', 'CONTEO', 'ROBO_HORMIGA'])
      const linea = {
        articulo: p.articulo(clase),
        variante: p.varianteDe(clase, talla)?.idUuid,
        lote,
        series,
        delta: -cantidad,
      }
      await registrarAjusteStock([linea], motivo)
      libreta.mover([movida], -1, caja)
      // A loss from a count passes false here, unlike MERMA and ROBO_HORMIGA, which pass true.
      libreta.perder(movida, motivo !== 'CONTEO')
    },
    async tirarDeLote() {
      const movida = p.tomar(['CREMA'])
      // Empty when no CREMA was taken or the piece has no lot; either way the act stops before
      // changing anything.
      const lote = movida?.lote && obtenerLotes().porUuid(movida.lote)
      if (!lote) return
      await registrarMermaLote(lote, p.articulo('CREMA'), movida.cantidad, permiso)
      libreta.mover([movida], -1, caja)
      libreta.perder(movida)
    },
    /** Some of a batch is worth less from now on. */
    async reclasificar() {
      const movida = p.tomar(['CREMA'])
      const lote = movida?.lote && obtenerLotes().porUuid(movida.lote)
      if (!lote) return
      // The id of the new lot is not taken from the call below, so the ids known beforehand are
      // kept: the one lot not among them afterwards is the new one.
      const antes = new Set(obtenerLotes().todos.map(({ idUuid }) => idUuid))
      await reclasificarLote(lote, p.articulo('CREMA'), 'segunda', movida.cantidad)
      const { idUuid: id } = obtenerLotes().todos.find(({ idUuid }) => !antes.has(idUuid))!
      // Copies the data of the old lot but gets its own Map, so that the two don't share stock,
      // and starts with nothing sold or liquidated. It is added before pieces are moved to its id.
      libreta.lotes.push({
        ...libreta.lotes.find(uno => uno.id === movida.lote)!,
        id,
        en: new Map(),
        vendido: 0,
        liquidado: 0,
      })
      libreta.mover([movida], -1, caja)
      libreta.mover([{ ...movida, lote: id }], 1, caja)
    },
    /** Whoever closes the count stands elsewhere. */
    async contar() {
      // The difference is booked at the end without series or lot, so TALADRO and classes that
      // have lots in libreta are left out.
      const clases = TODAS.filter(
        clase => clase !== 'TALADRO' && !libreta.lotes.some(lote => lote.clase === clase),
      )
      const clase = p.una(clases.filter(una => libreta.sirve(`contado ${una + p.sucursal}`, caja)))
      if (!clase) return
      const talla = azar.uno(CLASES[clase].tallas)
      // Read before p.otroLugar, so the difference is booked at the counted branch even if the
      // puesto then stands at another.
      const { sucursal } = p
      const habia = libreta.existencia(clase, talla, sucursal)
      // A count can't go below zero: with 2 on the shelf and a draw of -3, 0 are counted and the
      // difference is -2.
      const contado = Math.max(0, habia + azar.entero(-3, 3))
      const uuid = p.varianteDe(clase, talla)?.idUuid
      const { idUuid } = p.articulo(clase)
      const conteo = await obtenerConteos().crear('', '')
      const linea = uuid ? { idUuid: uuid, articulo: idUuid } : idUuid
      await obtenerConteos().contar(conteo, linea, contado, { contados: 1, conDiferencia: 1 })
      await p.otroLugar()
      await obtenerConteos().cerrar(conteo)
      // The quantity carries the sign itself, so the entry is made with 1 even when fewer were
      // counted than expected.
      libreta.mover([{ clase, talla, sucursal, cantidad: contado - habia, series: [] }], 1, caja)
    },
  }
}

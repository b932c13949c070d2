/*
 * Puts goods taken by a customer on his tape as a debt, and can take that line off again. Stock,
 * pieces held by customers, earnings and debt change together in anotar, with the sign telling the
 * direction. The Llevado is kept in libreta.enCinta under the id of the tape line, which is how
 * quitarDeCinta finds the same line in the app.
 */
import { nuevoUuid } from '#data/database/ids'
import { sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, quitarRenglon } from '#features/accounts/tape/renglones'
import type { Llevado } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLIENTES, PAGA } from './surtido'

/** What customers take along and somebody writes on their tape. */
export const cintas = (p: Puesto) => {
  const { libreta, azar, caja } = p
  /** 1: he has them. */
  const anotar = ({ quien, movidas }: Llevado, signo: 1 | -1) => {
    libreta.mover(movidas, signo === 1 ? -1 : 1, caja)
    libreta.anotarAjenas(movidas, signo)
    // Earnings are 100 for each piece less its cost: 3 pieces that cost 180 in all add 120. The
    // sign is also passed to costoAlVender.
    for (const movida of movidas)
      libreta.ganadoEnCintas += signo * (movida.cantidad * 100 - libreta.costoAlVender(movida, signo))
    p.deber(quien, signo * libreta.importe(movidas))
  }

  return {
    async llevarACinta() {
      const movidas = p.tomarVarias()
      if (!movidas) return
      const { clase, talla } = movidas[0]!
      // The id is made up front because taking out the goods, the tape line and the libreta entry
      // must share it.
      const [quien, id] = [azar.uno(CLIENTES), nuevoUuid()]
      const piezas = libreta.piezas(movidas)
      const { articulo, partes } = await sacarArticulo(
        {
          articulo: p.articulo(clase),
          variante: p.varianteDe(clase, talla),
          piezas,
          series: movidas.flatMap(({ series }) => series),
        },
        id,
      )
      // The text is read as if typed on the tape; group, id and article are set after the spread,
      // so they win over what was read.
      const cargo = { ...leerCargo(`${piezas * PAGA} ${clase}`), grupo: 'Otros', id, articulo }
      await agregarRenglon(p.cliente(quien), cargo, undefined, partes)
      const llevado = { quien, movidas }
      anotar(llevado, 1)
      libreta.enCinta.set(id, llevado)
      libreta.tocar(id, caja)
    },
    async quitarDeCinta() {
      const [id, llevado] = p.mia(libreta.enCinta) ?? []
      if (!id || !llevado) return
      await p.otroLugar()
      const renglon = (await leerRenglones(p.cliente(llevado.quien))).find(uno => uno.id === id)!
      await quitarRenglon(renglon, permiso)
      // Forgotten once the app has removed the line, so it can't be picked for removal twice.
      libreta.enCinta.delete(id)
      anotar(llevado, -1)
    },
  }
}

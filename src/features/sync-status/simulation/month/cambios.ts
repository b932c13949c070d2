/*
 * Exchanges one piece of an earlier sale for another piece, cash or credit, and can undo that
 * exchange later. Both directions go through anotar, which books stock, pieces held by customers
 * and money with a sign of 1 or -1, so an undo mirrors the exchange. The Cambio kept in
 * libreta.cambios holds what the undo needs. The app is called first in both cases, and libreta
 * follows.
 */
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { nuevoUuid } from '#data/database/ids'
import { anularCambio } from '#features/modules/exchanges/anularCambio'
import { obtenerCambios } from '#features/modules/exchanges/ListaCambios'
import { loQueTiene } from '#features/modules/exchanges/loQueTiene'
import { registrarCambio } from '#features/modules/exchanges/registrarCambio'
import { type Cambio, centavos } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CUESTA, PAGA } from './surtido'

/** One piece comes back to wherever this till stands, for another one or for his money; or it was the wrong ticket. */
export const cambios = (p: Puesto) => {
  const { libreta, azar, cada, caja } = p
  const anotar = ({ vuelve, sale, danada, enSaldoDe }: Cambio, signo: 1 | -1) => {
    // What the customer pays, negative if he gets money. If a piece worth 100 comes back and none
    // goes out, this is -100; undoing it gives 100.
    const diferencia = signo * ((sale ? PAGA : 0) - libreta.importe([vuelve]))
    // A damaged piece doesn't return to stock, so an undo must not take it out either.
    if (!danada) {
      libreta.mover([vuelve], signo, caja)
      libreta.anotarAjenas([vuelve], signo === 1 ? -1 : 1)
    }
    if (sale) {
      libreta.mover([sale], signo === 1 ? -1 : 1, caja)
      libreta.anotarAjenas([sale], signo)
    }
    if (!enSaldoDe) return p.efectivo(diferencia)
    // Subtracting a negative difference raises the credit: -100 adds 100, and the undo takes it
    // away again.
    libreta.aFavor[enSaldoDe] = centavos(libreta.aFavor[enSaldoDe] - diferencia)
    libreta.tocar(`saldo ${enSaldoDe}`, caja)
  }

  return {
    async cambiar() {
      // Sales with a debt, and those that came from an apartado, are not exchanged.
      const [uuid, nota] = p.mia(libreta.notas, ({ debe, apartado }) => !debe && !apartado) ?? []
      if (!uuid || !nota) return
      const venta = await p.completa(uuid)
      const i = azar.entero(0, nota.movidas.length - 1)
      // The app names a line of the sale by its position as text, so index i has to mean the same
      // line here and in nota.movidas.
      const entra = loQueTiene(venta).find(({ de }) => de === `${i}`)!
      const suya = nota.movidas[i]!
      // One piece with at most one series, placed at the branch of this till and not where it was
      // sold.
      const vuelve = { ...suya, cantidad: 1, sucursal: p.sucursal, series: suya.series.slice(0, 1) }
      const otra = cada(2) ? p.tomar() : undefined
      const sale = otra && { ...otra, cantidad: 1, series: otra.series.slice(0, 1) }
      const danada = cada(4)
      // Credit is possible only when nothing goes out in return; otherwise the difference is
      // settled in cash.
      const enSaldoDe = !sale && cada(3) ? nota.quien : undefined
      const { idUuid } = await registrarCambio({
        idUuid: nuevoUuid(),
        venta,
        cliente: p.cliente(nota.quien).idUuid,
        nombreCliente: nota.quien,
        entra: { ...entra, cantidad: 1 },
        sale: sale && {
          de: '',
          articulo: p.articulo(sale.clase).idUuid,
          nombre: sale.clase,
          cantidad: 1,
          lotes: [],
          variante: p.varianteDe(sale.clase, sale.talla)?.idUuid ?? '',
          precio: PAGA,
          sinIva: 100,
          costo: CUESTA,
          vendedor: '',
          promocion: '',
          rebajado: 0,
        },
        series: { entran: vuelve.series, salen: sale?.series ?? [] },
        danada,
        forma: enSaldoDe ? 'abono_cuenta_taller' : 'efectivo',
        pago: EN_EFECTIVO,
        motivo: 'Talla',
        vehiculo: '',
        autorizo: '',
      })
      const cambio = { vuelve, sale, danada, enSaldoDe }
      anotar(cambio, 1)
      libreta.cambios.set(idUuid, cambio)
      libreta.tocar(idUuid, caja)
      // What was changed stays as it is.
      libreta.notas.delete(uuid)
    },
    async anularCambio() {
      // An undamaged piece went back to stock and must still be there to be handed out again. A
      // damaged one never did, so that isn't checked.
      const [uuid, cambio] =
        p.mia(libreta.cambios, ({ vuelve, danada }) => danada || libreta.siguenAhi(vuelve, caja)) ?? []
      if (!uuid || !cambio) return
      const { enSaldoDe, vuelve } = cambio
      // Undoing takes the credit back, so enough of it must be left: with 60 remaining of 100 the
      // act stops here.
      if (
        enSaldoDe &&
        !(libreta.mio(`saldo ${enSaldoDe}`, caja) && libreta.aFavor[enSaldoDe] >= libreta.importe([vuelve]))
      )
        return
      await p.otroLugar()
      await anularCambio(obtenerCambios().porUuid(uuid)!, permiso)
      libreta.cambios.delete(uuid)
      anotar(cambio, -1)
    },
  }
}

/*
 * Takes a deposit for goods, and later hands them over for the rest of the price or cancels the
 * order. The uuid given by the app is the key under which the puesto keeps the order, and
 * entregarApartado and cancelarApartado pick from those still open. Saving and cancelling wait on
 * dialogs, so each is started without awaiting it, the dialogs are answered, and only then is its
 * promise awaited.
 */
import { nuevoUuid } from '#data/database/ids'
import { encargos, obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { articulosDe, apartados as deRopa, obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { nuevoApartado } from '#features/modules/layaway/nuevoApartado'
import { abrirEncargo } from '#features/pos/abrirEncargo'
import { buscar } from '#registry'
import { cobrarEnCaja } from './cobrarEnCaja'
import type { Puesto } from './Puesto'
import { pagarEnVentana } from './pagarEnVentana'
import { CLIENTES, PAGA } from './surtido'

/** Goods put aside for a customer at one till, who takes them home, or doesn't, at another one. */
export const apartados = (p: Puesto) => {
  const { libreta, azar, caja } = p
  const { responder } = p.equipo
  return {
    async apartar() {
      const movida = p.tomar()
      if (!movida) return
      const { clase, talla, cantidad } = movida
      const quien = azar.uno(CLIENTES)
      // At least a fifth of the price, rounded up, and at least one below the full price, so
      // something is left to pay: for a price of 250, from 50 to 249.
      const anticipo = azar.entero(Math.ceil(cantidad * PAGA * 0.2), cantidad * PAGA - 1)
      const { efectivo, como } = p.pago(anticipo)
      const { f } = nuevoApartado()
      f.cambiar('cliente', p.cliente(quien).idUuid)
      f.cambiar('anticipo', String(anticipo))
      f.cambiar('lineas', [
        {
          clave: nuevoUuid(),
          articulo: p.articulo(clase).idUuid,
          variante: p.varianteDe(clase, talla)?.idUuid,
          cantidad,
        },
      ])
      // Awaiting this at once would block, since the payment window is answered by the next line.
      const guardando = f.guardar()
      await pagarEnVentana(p, como)
      const { idUuid } = (await guardando)!
      p.encargado(idUuid, 'apartado', { quien, clase, talla, cantidad }, anticipo)
      p.efectivo(efectivo)
    },
    async entregarApartado() {
      const [uuid, apartado] = p.abierto('apartado') ?? []
      if (!uuid || !apartado) return
      const { clase, talla, cantidad, anticipo, quien } = apartado
      // The pieces are chosen at the handover, not when the order was made. If they can't be
      // gathered here, the order stays open.
      const movidas = p.repartir(clase, talla, cantidad)
      if (!movidas) return
      const registro = obtenerApartados().porUuid(uuid)!
      const encargo = { tipo: 'apartado', id: uuid, titulo: deRopa.nombrar(registro), anticipo }
      await abrirEncargo({ encargo, cliente: registro.cliente, lineas: articulosDe(registro) })
      // The deposit goes along so that cobrarEnCaja asks for the remainder alone, while the note
      // keeps the full total.
      await cobrarEnCaja(p, { movidas, quien, anticipo, apartado: uuid })
      apartado.estado = 'entregado'
    },
    async cancelarApartado() {
      const [uuid, apartado] = p.abierto('apartado', 'encargo') ?? []
      if (!uuid || !apartado) return
      const { anticipo } = apartado
      const cancelando =
        apartado.tipo === 'encargo'
          ? encargos.cancelar(obtenerEncargos().porUuid(uuid)!)
          : deRopa.cancelar(obtenerApartados().porUuid(uuid)!)
      apartado.estado = 'cancelado'
      if (p.cada(3)) {
        await responder(['dialogo', 'nada'])
        // The customer gets nothing back: no drawer changes, and the deposit counts as retained.
        libreta.retenido += anticipo
      } else {
        await responder(['dialogo', 'EFECTIVO'])
        // otra tells that the order was made at a different till, alla that the refund comes out
        // of that till's drawer. The app is given alla as an answer only when the tills differ.
        const [otra, alla] = [apartado.caja !== caja, p.cada(2)]
        if (otra) await responder(['dialogo', alla])
        // One more confirmation is answered when this drawer has to pay more than it holds, as
        // with a deposit of 300 and 200 in cash.
        if (!(otra && alla) && anticipo > buscar('ServicioCaja').enCaja(new Date()))
          await responder(['dialogo', true])
        // If the order was made at this till, both choices name the same drawer, so alla makes no
        // difference.
        p.efectivo(-anticipo, alla ? apartado.caja : caja)
      }
      await cancelando
    },
  }
}

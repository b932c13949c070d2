/*
 * Buys from suppliers at one till: each act draws its goods, supplier and way of paying from the
 * seeded azar, has the program carry it out, and enters the same effect on stock, debt and drawer
 * in the notebook. Direct deliveries and those of an order share the inner recibir. Deliveries,
 * orders and returns are kept by id in the notebook's maps, with all that a later cancellation
 * needs to reverse them.
 */
import { nuevoUuid } from '#data/database/ids'
import { pagarDeuda } from '#features/accounts/moverDeuda'
import { recepcionDePedido } from '#features/suppliers/orders/puertas'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { buscar } from '#registry'
import { centavos, type Movida } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLASES, type Clase, COMPRA, CUESTA, PROVEEDORES, type Proveedor, TODAS } from './surtido'

/** What is ordered, comes, in parts and at whatever branch, goes back, and is paid. */
export const compras = (p: Puesto) => {
  const { libreta, azar, cada, caja } = p
  // Positive amounts raise what the shop owes, negative ones lower it, and it may fall below zero.
  const deber = (a: Proveedor, monto: number) => {
    libreta.debemos[a] = centavos(libreta.debemos[a] + monto)
  }
  // Only TALADRO has serial numbers, one for each piece. nuevaSerie is handed over without its
  // object, so it must work when called on its own.
  const llegada = (clase: Clase, talla: string, cantidad: number): Movida => {
    const series = clase === 'TALADRO' ? Array.from({ length: cantidad }, libreta.nuevaSerie) : []
    return { clase, talla, cantidad, sucursal: p.sucursal, series }
  }

  async function recibir(llegan: readonly Movida[], idPedido?: string) {
    // The order of the draws is part of what a seed means: adding, dropping or moving one changes
    // the rest of that month.
    const quien = azar.uno(PROVEEDORES)
    // Drawn independently, so both aCredito and deCaja can be true; credit then wins and the
    // drawer stays untouched.
    const [aCredito, deCaja, conIva] = [cada(2), cada(2), cada(2)]
    // Made beforehand, because recepcionDePedido needs the receipt's id while the receipt is still
    // being put together.
    const idUuid = nuevoUuid()
    const lineas = llegan.map(({ clase, talla, cantidad, series }) => ({
      articulo: p.articulo(clase),
      variante: p.varianteDe(clase, talla),
      costo: conIva ? COMPRA : CUESTA,
      cantidad,
      series,
      nota: '',
    }))
    const ingreso = await obtenerIngresos().crearIngreso(
      {
        idUuid,
        idPedido,
        idProveedor: p.proveedor(quien).idUuid,
        aCredito,
        deCaja,
        conIva,
        fecha: new Date(),
        ...SIN_PAPELES,
        lineas,
        ademas: await recepcionDePedido(
          idPedido,
          idUuid,
          lineas.map(({ articulo: { idArticulo }, variante, cantidad }) => ({
            idArticulo,
            variante: variante?.idUuid,
            cantidad,
          })),
        ),
      },
      { via: 'derecho' } as never,
    )
    // Lines without a batch drop out, which leaves the batch ids in the order of the lines.
    const suyos = obtenerIngresos()
      .lineasDe(ingreso)
      .flatMap(({ idLote }) => idLote ?? [])
    // Only CREMA comes in batches here. Both draws of a delivery may be CREMA, so each takes the
    // next id, which relies on lineasDe keeping the order of llegan. The returned movida carries
    // its batch, so that a cancellation takes the pieces out of the same one.
    const movidas = llegan.map(movida => {
      if (movida.clase !== 'CREMA') return movida
      const lote = suyos.shift()!
      const { clase, talla } = movida
      libreta.lotes.push({ id: lote, clase, talla, en: new Map(), vendido: 0, liquidado: 0 })
      return { ...movida, lote }
    })
    libreta.mover(movidas, 1, caja)
    // Whether the cost was entered with or without VAT, the supplier gets the price with it: 8
    // pieces make 8 × 11.6 = 92.8.
    const total = centavos(llegan.reduce((suma, { cantidad }) => suma + cantidad * COMPRA, 0))
    if (aCredito) deber(quien, total)
    else if (deCaja) p.efectivo(-total)
    // What a cancellation has to put back into the drawer: nothing if it was on credit or paid
    // from elsewhere.
    const deEfectivo = !aCredito && deCaja ? total : 0
    libreta.ingresos.set(idUuid, { quien, movidas, total, aCredito, deEfectivo, idPedido })
    libreta.tocar(idUuid, caja)
  }

  return {
    recibir: () =>
      recibir(
        [azar.uno(TODAS), azar.uno(TODAS)].map(clase =>
          llegada(clase, azar.uno(CLASES[clase].tallas), azar.entero(2, 9)),
        ),
      ),
    async pedir() {
      // A class drawn twice counts once, so an order has one to three lines and class and size
      // identify a line, which cancelarIngreso relies on.
      const clases = [...new Set([azar.uno(TODAS), azar.uno(TODAS), azar.uno(TODAS)])]
      const pedidas = clases.map(clase => ({
        clase,
        talla: azar.uno(CLASES[clase].tallas),
        cantidad: azar.entero(3, 9),
        recibida: 0,
      }))
      const { idUuid } = await buscar('ServicioPedidosProveedor').crear(
        '',
        pedidas.map(({ clase, talla, cantidad }) => ({
          articulo: p.articulo(clase),
          idVariante: p.varianteDe(clase, talla)?.idUuid,
          cantidad,
        })),
        permiso,
      )
      // The array itself is kept, not a copy: later deliveries and cancellations change recibida
      // in it.
      libreta.pedidos.set(idUuid, pedidas)
      libreta.tocar(`pedido ${idUuid}`, caja)
    },
    /** A part of an order comes; another till may get one at the same time. */
    async recibirPedido() {
      const [uuid, pedidas] =
        p.una([...libreta.pedidos].filter(([uuid]) => libreta.sirve(`pedido ${uuid}`, caja))) ?? []
      const faltan = pedidas?.filter(({ cantidad, recibida }) => cantidad > recibida) ?? []
      // Lines are left out by chance, so an order may come in parts. If none is left, nothing has
      // been touched yet.
      const vienen = faltan.filter(() => !cada(3))
      if (!uuid || !vienen.length) return
      const llegan = vienen.map(pedida => {
        const { clase, talla, cantidad, recibida } = pedida
        const movida = llegada(clase, talla, azar.entero(1, cantidad - recibida))
        // Of 9 ordered with 4 received, 1 to 5 may come, so recibida never passes cantidad here.
        pedida.recibida += movida.cantidad
        return movida
      })
      await recibir(llegan, uuid)
    },
    /** It was the wrong delivery. */
    async cancelarIngreso() {
      // Only a delivery whose pieces are all still there can be cancelled; otherwise the notebook
      // would take away goods that have gone.
      const [uuid, recibido] =
        p.mia(libreta.ingresos, ({ movidas }) => movidas.every(movida => libreta.siguenAhi(movida, caja))) ??
        []
      if (!uuid || !recibido) return
      await p.otroLugar()
      await obtenerIngresos().cancelarIngreso(obtenerIngresos().ingresos.porUuid(uuid)!, permiso)
      libreta.ingresos.delete(uuid)
      const { quien, movidas, total, aCredito, deEfectivo, idPedido = '' } = recibido
      libreta.mover(movidas, -1, caja)
      if (aCredito) deber(quien, -total)
      p.efectivo(deEfectivo)
      // Who doesn't know of it yet thinks that less is missing.
      if (idPedido) libreta.tocar(`pedido ${idPedido}`, caja)
      // The order misses these pieces again: 6 received less a cancelled 4 leaves 2. A delivery
      // that came without an order has no lines to go through.
      for (const pedida of libreta.pedidos.get(idPedido) ?? [])
        for (const { clase, talla, cantidad } of movidas)
          if (pedida.clase === clase && pedida.talla === talla) pedida.recibida -= cantidad
    },
    async devolver() {
      const movida = p.tomar()
      if (!movida) return
      const { clase, talla, cantidad, lote, series } = movida
      // The supplier is drawn anew and need not be the one who delivered, so a return against debt
      // can leave him owing the shop.
      const [quien, enEfectivo] = [azar.uno(PROVEEDORES), cada(2)]
      const { idUuid } = await obtenerDevoluciones().registrar({
        proveedor: p.proveedor(quien),
        motivo: '',
        referencia: '',
        descontarDeuda: !enEfectivo,
        enEfectivo,
        lineas: [
          {
            articulo: p.articulo(clase),
            variante: p.varianteDe(clase, talla),
            costo: COMPRA,
            cantidad,
            lote,
            series,
          },
        ],
      })
      const total = centavos(cantidad * COMPRA)
      libreta.mover([movida], -1, caja)
      if (enEfectivo) p.efectivo(total)
      else deber(quien, -total)
      // The movida is kept with its batch and serial numbers, so that cancelling brings back the
      // very same pieces.
      libreta.devoluciones.set(idUuid, { quien, movida, total, enEfectivo })
      libreta.tocar(idUuid, caja)
    },
    async cancelarDevolucion() {
      const [uuid, devuelta] = p.mia(libreta.devoluciones) ?? []
      if (!uuid || !devuelta) return
      await p.otroLugar()
      await obtenerDevoluciones().cancelar({ idUuid: uuid }, permiso)
      libreta.devoluciones.delete(uuid)
      libreta.mover([devuelta.movida], 1, caja)
      if (devuelta.enEfectivo) p.efectivo(-devuelta.total)
      else deber(devuelta.quien, devuelta.total)
    },
    async pagarProveedor() {
      const quien = azar.uno(PROVEEDORES)
      // Half the debt in whole units: 92.8 gives 46. Below 2, or when the supplier owes the shop,
      // there is nothing to pay.
      const monto = Math.floor(libreta.debemos[quien] / 2)
      if (monto <= 0) return
      const suyo = { ...p.proveedor(quien), esProveedor: true }
      const fuente = azar.uno(['CAJA', 'BANCO'] as const)
      await pagarDeuda(suyo, { monto, metodo: 'EFECTIVO', fuente }, permiso)
      deber(quien, -monto)
      // The debt falls either way, but a payment from the bank leaves the drawer as it was.
      if (fuente === 'CAJA') p.efectivo(-monto)
    },
  }
}

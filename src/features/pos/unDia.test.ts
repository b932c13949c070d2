/*
 * Plays a random, repeatable day at the till and keeps a simple notebook of it beside the real
 * services. A task does its work in the application, then writes the expected effect into the
 * notebook's stock, costs, batches, notes, debts and drawer. After each step the two are compared,
 * so a difference shows up at the step that caused it. The notebook works out prices and VAT by
 * its own short rules, from the shelf labels, instead of asking the application. At the end the
 * ledger is checked as a whole.
 */
import { expect, it } from 'vitest'
import { Azar } from '#bench/Azar'
import type { Permiso } from '#business/consent/pedirPermiso'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { SIN_PAGO } from '#business/document/FormaPagoElegida'
import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Promocion } from '#business/price/Promocion'
import { precioSinIva } from '#business/price/precioConIva'
import { guardarCampana } from '#business/price/pruebas'
import { redondear2, redondear6 } from '#data/database/valores'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { creditoEditable } from '#features/sales/changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import type { Ingreso } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { ponerDocumento } from './abrirDocumento'
import { conEntradas } from './existencias'
import { abrirCaja, type Paso, responder, teclear } from './pruebas'

/** `PASOS=5000 SEMILLA=7 npx vitest run unDia` makes it another day, with more to do. */
const PASOS = Number(process.env.PASOS ?? 150)
/**
 * The tasks take their draws from this one generator, in order. One draw more or less in a task
 * changes the rest of the day for the same seed.
 */
const azar = new Azar(Number(process.env.SEMILLA ?? 1))
/**
 * True about once in so many calls: uno(6) is one in six.
 */
const uno = (cada: number) => azar.entero(1, cada) === 1
/**
 * An empty object that only satisfies the type, so the services that want a consent can be called
 * without asking anybody.
 */
const permiso = <C extends string>() => ({}) as Permiso<C>

interface Etiqueta {
  /** What the customer pays, as it stands on the shelf. */
  readonly paga: number
  /**
   * Goods at 0 are also set up as perishable, which is what gives Queso and Leche their batches
   * here.
   */
  readonly iva: 0 | 16
  /**
   * From this quantity on, the second figure is paid for each unit instead of paga.
   */
  readonly mayoreo?: readonly [desde: number, paga: number]
  /**
   * The first is the cost the article starts with; receipts draw theirs from between the two, both
   * included.
   */
  readonly costos: readonly [number, number]
  /** While the offer is on. */
  readonly oferta?: {
    /**
     * What the campaign itself needs; it gets the article's id because a rule, as for Leche, has
     * to name it.
     */
    readonly extra: (articulo: string) => Partial<Promocion>
    /**
     * The same offer as the notebook reckons it, from the price the quantity already gave. It must
     * agree with extra: for Clavo valor 10 here means de * 0.9.
     */
    readonly paga: (de: number) => number
  }
}
const ESTANTE = {
  Martillo: { paga: 100, iva: 16, mayoreo: [10, 80], costos: [30, 50] },
  // Sold by weight.
  Clavo: {
    paga: 20,
    iva: 16,
    costos: [8, 13],
    oferta: { extra: () => ({ valor: 10 }), paga: de => de * 0.9 },
  },
  // Sold out of batches that cost differently, and never more than there is.
  Queso: {
    paga: 240,
    iva: 0,
    mayoreo: [5, 200],
    costos: [100, 130],
    oferta: { extra: () => ({ tipo: 'monto', valor: 5 }), paga: de => de - 5 },
  },
  // Sold before its receipt is entered, too.
  Leche: {
    paga: 30,
    iva: 0,
    costos: [22, 22],
    oferta: {
      extra: idProducto => ({ reglas: [{ id: 'r', idProducto, modo: 'precioFijo', valor: 25 }] }),
      paga: () => 25,
    },
  },
} satisfies Record<string, Etiqueta>
type Producto = keyof typeof ESTANTE
const PRODUCTOS = Object.keys(ESTANTE) as Producto[]
/**
 * Widens the entry to Etiqueta, so that mayoreo and oferta can be asked of a product that has
 * none.
 */
const etiqueta = (que: Producto): Etiqueta => ESTANTE[que]
/**
 * Has a price and VAT of its own: its parts would come to 2 × 100 + 3 × 30 = 290, and the Leche in
 * it alone has no VAT. Stock and cost still go by the parts.
 */
const KIT = { paga: 250, iva: 16, lleva: { Martillo: 2, Leche: 3 } }

/**
 * Percent off the shelf price. Beto's is written into his profile from here, but Taller Ruiz only
 * gets the level 'taller', so his 15 has to match what that level gives.
 */
const REBAJAS = { Ana: 0, 'Taller Ruiz': 15, Beto: 12 }
type Nombre = keyof typeof REBAJAS
const NOMBRES = Object.keys(REBAJAS) as Nombre[]

/**
 * The notebook's batch of Queso. Notes point to the same object, so what a cancelled sale returns
 * lands in the batch it came from.
 */
interface Lote {
  readonly costo: number
  queda: number
}
interface Salida {
  readonly que: Producto
  readonly cantidad: number
  /**
   * The cost when the goods left; a later receipt at another cost doesn't change it.
   */
  readonly costo: number
  readonly lote?: Lote
}
interface Renglon {
  readonly que: Producto | 'Flete' | 'Kit'
  readonly cantidad: number
  /**
   * For one unit, VAT included, unless the line went through sinIva.
   */
  readonly paga: number
  readonly iva: number
}
interface Nota {
  readonly total: number
  readonly iva: number
  readonly renglones: readonly Renglon[]
  readonly salidas: readonly Salida[]
  readonly descuento: number
  readonly conIva: boolean
  readonly cliente?: Nombre
  readonly aCredito: boolean
  /** Cash that came in for it. */
  readonly efectivo: number
}

/**
 * Takes the VAT out of the price without rounding: 58 at 16 percent becomes 50 at 0. Cents are
 * only settled on the sums.
 */
const sinIva = (renglon: Renglon): Renglon => ({
  ...renglon,
  paga: renglon.paga / (1 + renglon.iva / 100),
  iva: 0,
})
const sumar = (montos: readonly number[]) => montos.reduce((suma, monto) => suma + monto, 0)
/**
 * Rounds the sum and not the lines, so fractions of a cent in several lines can add up.
 */
const conIvaDe = (renglones: readonly Renglon[]) =>
  redondear2(sumar(renglones.map(({ cantidad, paga }) => cantidad * paga)))
/** Where VAT was taken off, prices aren't whole cents: the subtotal is, and so is what is paid. */
const ivaDe = ({ renglones }: Pick<Nota, 'renglones'>) => {
  const subtotal = sumar(renglones.map(({ cantidad, paga, iva }) => (cantidad * paga * 100) / (100 + iva)))
  // VAT is the difference of two rounded sums. For 1.5 Clavo at 20 that is 30 − 25.86 = 4.14. The
  // discount plays no part in it; only totalDe takes it off.
  return redondear2(conIvaDe(renglones) - redondear2(subtotal))
}
const totalDe = ({ renglones, descuento }: Pick<Nota, 'renglones' | 'descuento'>) =>
  redondear2(conIvaDe(renglones) - descuento)
const costoDe = ({ salidas }: Pick<Nota, 'salidas'>) =>
  redondear2(sumar(salidas.map(({ cantidad, costo }) => cantidad * costo)))

it(`${PASOS} steps of a day agree with a notebook: prices, VAT, costs, stock, batches, drawer and debts`, async () => {
  const { caja, articulo, cliente, ventas } = await abrirCaja({
    articulos: PRODUCTOS.map(nombre => {
      // Prices go into the catalogue through precioSinIva even for goods at 0 percent, so their
      // label too is reached by way of the catalogue price. A price typed at the till is
      // different: pedir passes it unchanged for those goods.
      const { paga, iva, mayoreo, costos } = etiqueta(nombre)
      return {
        nombre,
        stock: 0,
        precioVenta: precioSinIva(paga),
        precioCompra: costos[0],
        tasaIva: iva ? '16' : '0',
        perecedero: !iva,
        ...(mayoreo && { cantidadMinMayoreo: mayoreo[0], precioMayoreo: precioSinIva(mayoreo[1]) }),
      }
    }),
    clientes: NOMBRES.map(nombreCliente => ({ nombreCliente, creditoCliente: 1e9 })),
    modulos: { promociones: true, lotes: true, niveles_precio_cliente: true },
  })
  // Sales may take stock below zero, and the notebook's hay follows them there.
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: true })
  const cajas = registrar('ServicioCaja', new ServicioCaja())
  await cajas.lectura
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const { idUuid: idProveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const perfiles = obtenerPerfilesTaller()
  await perfiles.carga
  const perfil = (nombre: Nombre) => perfiles.deCliente(cliente(nombre))
  // The two customers get their reductions by different ways, a price level and a fixed
  // percentage, and precio expects the same kind of result from both.
  await perfiles.guardar({ ...perfil('Taller Ruiz'), nivelPrecio: 'taller' })
  await perfiles.guardar({ ...perfil('Beto'), descuentoFijoPct: REBAJAS.Beto })
  await obtenerListaKits().carga
  // The kit is written as a stored row and not through an editor. Its parts are named by article
  // id, so the articles must exist by now, and 'KIT' is the code by which vender finds it.
  await guardarEnEquipo(tx => {
    const componentes = Object.entries(KIT.lleva).map(([nombre, cantidad]) => ({
      id_producto: articulo(nombre).idUuid,
      cantidad,
    }))
    const json = { id: 'k', nombre: 'Kit', sku: 'KIT', precio: precioSinIva(KIT.paga), componentes }
    tx.guardar('sync_hecho', { tabla: 'kits', id: 'k', json: JSON.stringify(json), updatedAt: '' })
  })

  const hay: Record<Producto, number> = { Martillo: 0, Clavo: 0, Queso: 0, Leche: 0 }
  // The cost of the latest receipt, or the starting cost before there was one. Goods taken out of
  // no notebook batch leave at this cost.
  const costo = Object.fromEntries(PRODUCTOS.map(que => [que, etiqueta(que).costos[0]])) as typeof hay
  // Queso only, in order of receipt. Used-up batches stay in the list with 0, because the
  // comparison after each step goes by position.
  const lotes: Lote[] = []
  const ofertas = new Set<Producto>()
  // By the id of the sale. Cancelled and joined notes leave the map, which also keeps later tasks
  // from picking them.
  const notas = new Map<string, Nota>()
  const deben = { Ana: 0, 'Taller Ruiz': 0, Beto: 0 }
  let cajon = 0

  const fiar = (quien: Nombre, monto: number) => {
    deben[quien] = redondear2(deben[quien] + monto)
  }
  // Quantity price and offer build on each other, but the customer's reduction is taken from the
  // full label, and the lower of the two counts. For Taller Ruiz 9 Martillo cost 85 each (100
  // against 85), and 10 cost 80 (80 against 85).
  const precio = (que: Producto, cantidad: number, quien: Nombre | undefined) => {
    const { paga, mayoreo, oferta } = etiqueta(que)
    const deCantidad = mayoreo && cantidad >= mayoreo[0] ? mayoreo[1] : paga
    const deOferta = oferta && ofertas.has(que) ? oferta.paga(deCantidad) : deCantidad
    return Math.min(deOferta, paga * (1 - (quien ? REBAJAS[quien] : 0) / 100))
  }
  // Shelf and batch move together, −1 out and 1 back in. Rounding to six places keeps tenths of
  // Clavo from drifting.
  const mover = ({ que, cantidad, lote }: Salida, signo: 1 | -1) => {
    hay[que] = redondear6(hay[que] + signo * cantidad)
    if (lote) lote.queda = redondear6(lote.queda + signo * cantidad)
  }
  /** Takes goods off the shelf, cheese out of the oldest batch first. */
  const sacar = (que: Producto, cantidad: number): Salida[] => {
    const salidas: Salida[] = []
    let falta = cantidad
    // With 3 left in the first batch and 8 in the second, 5 of Queso become two entries, 3 and 2,
    // each at its batch's cost. Other products skip the loop and leave as one entry.
    for (const lote of que === 'Queso' ? lotes.filter(({ queda }) => queda > 0) : []) {
      const tomada = Math.min(falta, lote.queda)
      if (tomada > 0) salidas.push({ que, cantidad: tomada, costo: lote.costo, lote })
      falta = redondear6(falta - tomada)
    }
    if (falta > 0) salidas.push({ que, cantidad: falta, costo: costo[que] })
    // Nothing moves until the split is complete, so the loop reads the batches as they stood.
    for (const salida of salidas) mover(salida, -1)
    return salidas
  }
  const alSacar = ({ que, cantidad }: Renglon): Salida[] => {
    if (que === 'Flete') return []
    if (que !== 'Kit') return sacar(que, cantidad)
    return Object.entries(KIT.lleva).flatMap(([parte, n]) => sacar(parte as Producto, n * cantidad))
  }

  /** The till asks before it sells what isn't there. The shelf gives for all lines together, and for what is in the kits. */
  const respuestaSiFalta = async (renglones: readonly Renglon[]): Promise<[string, unknown][]> => {
    // The question is expected only for articles in this set; others may run short without one.
    const contados = await conEntradas(PRODUCTOS.map(que => articulo(que).idUuid))
    // Adds up what the lines need together: 9 Martillo and a kit make 11, too many for a shelf of
    // 10 although 9 alone would do.
    const pedidas = new Map<Producto, number>()
    for (const { que, cantidad } of renglones)
      for (const [parte, n] of Object.entries(que === 'Kit' ? KIT.lleva : { [que]: 1 }))
        pedidas.set(parte as Producto, (pedidas.get(parte as Producto) ?? 0) + n * cantidad)
    // The small margin keeps a rounding remainder from counting as a shortage.
    const faltan = [...pedidas].some(([que, n]) => n > hay[que] + 1e-6 && contados.has(articulo(que).idUuid))
    return faltan ? [[MODAL_COMPLETO, true]] : []
  }

  /** What somebody wants of it. */
  const pedir = (que: Producto, quien: Nombre | undefined) => {
    // Queso stops at what is there, so its batches never fall below zero. This needs at least one
    // on the shelf, which enVenta sees to.
    const hasta = que === 'Queso' ? Math.min(9, hay.Queso) : 14
    // Clavo goes by tenths, from 0.1 to 9.
    const cantidad = que === 'Clavo' ? azar.entero(1, 90) / 10 : azar.entero(1, hasta)
    // Never a price of the catalogue: that one would follow it.
    const tecleado = uno(6) ? azar.entero(10, 300) + 0.3 : undefined
    const { iva } = etiqueta(que)
    const pedido = {
      articulo: articulo(que),
      cantidad,
      ...(tecleado && { precio: iva ? precioSinIva(tecleado) : tecleado }),
    }
    return { pedido, renglon: { que, cantidad, iva, paga: tecleado ?? precio(que, cantidad, quien) } }
  }
  const enVenta = () => PRODUCTOS.filter(que => que !== 'Queso' || hay.Queso > 0)

  const completa = async (uuid: string) => (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
  const revisar = async (venta: Pick<DetalleVenta, 'idUuid'>, nota: Nota) => {
    const { total, ivaMonto, items } = await completa(venta.idUuid)
    // A line without a cost counts as 0, which is what Flete adds to the notebook as well.
    const costos = items.map(({ cantidad, costoUnitario = 0 }) => cantidad * costoUnitario)
    expect({ total, ivaMonto, costo: redondear2(sumar(costos)) }).toEqual({
      total: nota.total,
      ivaMonto: nota.iva,
      costo: costoDe(nota),
    })
  }
  const deCredito = () => ventas.todos.filter(venta => creditoEditable(venta) && notas.has(venta.idUuid))

  await obtenerLotes().carga
  // Sorted by id to set them beside lotes by position, so ids must sort in the order in which the
  // batches were made.
  const enLotes = (que: Producto) =>
    obtenerLotes()
      .todos.filter(lote => lote.articulo === articulo(que).idUuid)
      .sort((uno, otro) => (uno.idUuid < otro.idUuid ? -1 : 1))
      .map(({ existencia }) => existencia)
  const quedan = (que: Producto) => obtenerLotes().quedan(articulo(que))
  // Receipts of nothing but Leche, the only ones that get cancelled. Leche costs 22 each time, so
  // taking one back leaves the notebook's cost as it was.
  const deLeche: Ingreso[] = []

  const tareas: Record<string, () => Promise<unknown>> = {
    async vender() {
      const quien = uno(3) ? undefined : azar.uno(NOMBRES)
      // The set drops a repeated draw, so a ticket has one or two different products and Queso is
      // asked for once at most.
      const pedidos = [...new Set([azar.uno(enVenta()), azar.uno(enVenta())])].map(que => pedir(que, quien))
      const renglones: Renglon[] = pedidos.map(({ renglon }) => renglon)
      const ademas: Paso[] = [
        () => (quien ? caja.seleccionarCliente(cliente(quien)) : caja.actual.comprador.fijarPublicoGeneral()),
      ]
      // Put ahead of the real choice, so the lines have to follow a change of customer.
      if (uno(2)) ademas.unshift(() => caja.seleccionarCliente(cliente(azar.uno(NOMBRES))))
      if (uno(6)) {
        // 50 before VAT is typed below, and 58 is what the customer pays.
        renglones.push({ que: 'Flete', cantidad: 2, paga: 58, iva: 16 })
        ademas.push(() => caja.agregarLineaLibre('Flete', 2, 50))
      }
      if (uno(6)) {
        renglones.push({ que: 'Kit', cantidad: 1, paga: KIT.paga, iva: KIT.iva })
        ademas.push(() => caja.conjuntos.aplicarKit(caja.conjuntos.kitPorSku('KIT')!))
      }
      const deMostrador = pedidos.map(({ pedido }) => pedido)
      for (const paso of teclear(deMostrador, azar, ademas).pasos) await paso(caja)
      // Reductions come with the profile, so the totals can't be compared before it is there.
      await caja.actual.comprador.perfilListo
      const conIva = !uno(8)
      if (!conIva) caja.actual.cambiarIva(false)
      const descuento = uno(8) ? 1.5 : 0
      caja.actual.fijarDescuento(String(descuento))
      const aCredito = quien !== undefined && uno(2)
      if (aCredito) await caja.cambiarFormaPago('CREDITO')
      // A detour: the ticket becomes a quote and comes back to the till, and the totals expected
      // below stay the same.
      if (uno(5)) await ponerDocumento(caja, (await caja.cobro.accionCotizar())!, 'continuar')

      const cuenta = {
        renglones: conIva ? renglones : renglones.map(sinIva),
        descuento,
      }
      const total = totalDe(cuenta)
      const deEtiquetas = sumar(renglones.map(({ cantidad, paga }) => cantidad * paga))
      if (conIva) expect(total).toBe(redondear2(deEtiquetas - descuento))
      expect(caja.actual.totales).toMatchObject({ total, iva: ivaDe(cuenta) })
      const deTarjeta = uno(3)
      const pago = {
        formaPagoSat: deTarjeta ? '28' : '01',
        tipoCobro: deTarjeta ? 'TARJETA_DEBITO' : 'EFECTIVO',
      }
      // Has to be asked before alSacar, which takes these goods off the notebook's shelf.
      const siFalta = await respuestaSiFalta(renglones)
      // The sale waits for its answers, so both run side by side; awaiting the sale first would
      // never end. Credit and cash bring up different questions.
      const [venta] = await Promise.all([
        caja.cobrarVenta(),
        responder(
          ...siFalta,
          aCredito ? ['tipo-de-venta', true] : ['forma-de-pago', { ...SIN_PAGO, ...pago }],
        ),
      ])
      const efectivo = aCredito || deTarjeta ? 0 : total
      const salidas = renglones.flatMap(alSacar)
      const nota = {
        ...cuenta,
        total,
        iva: ivaDe(cuenta),
        salidas,
        conIva,
        cliente: quien,
        aCredito,
        efectivo,
      }
      notas.set(venta!.idUuid, nota)
      cajon = redondear2(cajon + efectivo)
      if (aCredito) fiar(quien, total)
      await revisar(venta!, nota)
    },

    async cancelar() {
      // Nothing is cancelled while there are no notes.
      const [uuid, nota] = azar.uno([...notas]) ?? []
      if (!uuid || !nota) return
      await cancelarVenta(await completa(uuid), permiso())
      notas.delete(uuid)
      for (const salida of nota.salidas) mover(salida, 1)
      // What came in for the note goes out again, later payments included. With a total of 100 and
      // 40 paid, the drawer loses 40 and the debt the remaining 60.
      cajon = redondear2(cajon - nota.efectivo)
      if (nota.aCredito) fiar(nota.cliente!, nota.efectivo - nota.total)
    },
    async abonar() {
      const venta = azar.uno(deCredito())
      if (!venta) return
      const monto = uno(2) ? venta.saldoPendiente : redondear2(venta.saldoPendiente / 2)
      await registrarAbono(venta, { monto, metodoPago: 'EFECTIVO' })
      const nota = notas.get(venta.idUuid)!
      // Kept with the note, so that cancelling it later gives back this payment too.
      notas.set(venta.idUuid, { ...nota, efectivo: redondear2(nota.efectivo + monto) })
      cajon = redondear2(cajon + monto)
      fiar(nota.cliente!, -monto)
    },
    /** The customer comes back for something else. */
    async agregarANota() {
      const venta = azar.uno(deCredito())
      const nota = venta && notas.get(venta.idUuid)!
      // Leaves out products the note already lists as a line of their own; parts inside a kit
      // don't count. Without a note the list is empty and the task ends.
      const nuevos = enVenta().filter(que => nota?.renglones.every(renglon => renglon.que !== que))
      if (!nota || nuevos.length === 0) return
      await ponerDocumento(caja, await completa(venta.idUuid), 'credito')
      const { pedido, renglon } = pedir(azar.uno(nuevos), nota.cliente)
      for (const paso of teclear([pedido], azar).pasos) await paso(caja)
      // Only the new line is checked against the shelf, since the older goods have left it
      // already.
      await Promise.all([caja.cobro.guardarNotaCredito(), responder(...(await respuestaSiFalta([renglon])))])
      // A note made without VAT stays so, and its new line loses the VAT as well.
      const renglones = [...nota.renglones, nota.conIva ? renglon : sinIva(renglon)]
      const salidas = [...nota.salidas, ...alSacar(renglon)]
      const total = totalDe({ ...nota, renglones })
      const cambiada = { ...nota, renglones, salidas, total, iva: ivaDe({ renglones }) }
      notas.set(venta.idUuid, cambiada)
      fiar(nota.cliente!, total - nota.total)
      await revisar(venta, cambiada)
    },
    async unir() {
      const dos = [azar.uno(deCredito()), azar.uno(deCredito())].flatMap(venta => venta ?? [])
      // Equal covers the same note drawn twice and also no note at all, where both are undefined.
      if (dos[0] === dos[1] || fallaAlUnir(dos)) return
      const suyas = dos.map(({ idUuid }) => notas.get(idUuid)!)
      const unida = await unirNotas(await Promise.all(dos.map(({ idUuid }) => completa(idUuid))))
      for (const { idUuid } of dos) notas.delete(idUuid)
      const nota = {
        ...suyas[0]!,
        renglones: suyas.flatMap(({ renglones }) => renglones),
        salidas: suyas.flatMap(({ salidas }) => salidas),
        descuento: sumar(suyas.map(({ descuento }) => descuento)),
        // Each with its own cents.
        total: redondear2(sumar(suyas.map(({ total }) => total))),
        iva: redondear2(sumar(suyas.map(({ iva }) => iva))),
        conIva: suyas.some(({ conIva }) => conIva),
      }
      // No debt is written: the joined total is the sum of the two, so the customer owes what he
      // owed.
      notas.set(unida.idUuid, nota)
      await revisar(unida, nota)
    },
    async recibir() {
      const lineas = [...new Set([azar.uno(PRODUCTOS), azar.uno(PRODUCTOS)])].map(que => {
        const [de, a] = etiqueta(que).costos
        return {
          que,
          articulo: articulo(que),
          cantidad: azar.entero(5, 40),
          costo: azar.entero(de, a),
          nota: '',
        }
      })
      const datos = { idProveedor, aCredito: false, conIva: false, referencia: '', observaciones: '' }
      const ingreso = await obtenerIngresos().crearIngreso(
        { ...datos, folioProveedor: '', uuidCfdi: '', lineas },
        permiso(),
      )
      for (const { que, cantidad, costo: nuevo } of lineas) {
        hay[que] = redondear6(hay[que] + cantidad)
        costo[que] = nuevo
        if (que === 'Queso') lotes.push({ costo: nuevo, queda: cantidad })
      }
      if (lineas.every(({ que }) => que === 'Leche')) deLeche.push(ingreso)
      // Leche sold ahead of its receipt comes out of the new batch. From −4, a receipt of 10
      // leaves 6 on the shelf and 6 in batches; while the shelf is still below zero the batches
      // hold 0.
      if (lineas.some(({ que }) => que === 'Leche'))
        expect(sumar(quedan('Leche').map(({ existencia }) => existencia))).toBe(Math.max(0, hay.Leche))
    },
    /** Of what never came some may have been sold. */
    async cancelarIngreso() {
      const ingreso = deLeche.pop()
      if (!ingreso) return
      await obtenerIngresos().cancelarIngreso(ingreso, permiso())
      // May take the shelf below zero when some of it has been sold.
      hay.Leche -= ingreso.totalPiezas
    },
    async ofrecer() {
      const que = azar.uno(PRODUCTOS)
      const { oferta } = etiqueta(que)
      if (!oferta) return
      const activa = !ofertas.has(que)
      if (activa) ofertas.add(que)
      else ofertas.delete(que)
      const { idUuid } = articulo(que)
      const suya = { alcance: 'productos', idsProductos: [idUuid], ...oferta.extra(idUuid) } as const
      // Saved under the product's name each time, switched on or off in turn. Martillo has no
      // offer and never gets here.
      await guardarCampana(que, { ...suya, apagada: !activa })
    },
    async gastar() {
      await cajas.registrarGasto({ monto: 3.5, categoria: 'Hielo', concepto: '' })
      cajon = redondear2(cajon - 3.5)
    },
    async entregar() {
      const montoEntregado = redondear2(cajas.resumen(new Date()).pendiente / 2)
      // With less than a cent there is nothing to hand over, and the drawer may even be below zero
      // after cancellations.
      if (montoEntregado < 0.01) return
      await cajas.registrarEntrega({ montoEntregado, montoReserva: 0, detalleReserva: '', observaciones: '' })
      cajon = redondear2(cajon - montoEntregado)
    },
    // Writes nothing in the notebook, so the comparison that follows demands that a cut leaves the
    // sum of the drawer alone.
    cortar: () => cajas.registrarCorte(permiso()),
  }
  await tareas.cortar!()
  // The repeats are weights: of 15 entries 4 are vender and 2 recibir.
  const nombres = [...Object.keys(tareas), 'vender', 'vender', 'vender', 'recibir']

  for (let paso = 1; paso <= PASOS; paso++) {
    const tarea = azar.uno(nombres)
    const donde = `step ${paso}: ${tarea}`
    await tareas[tarea]!().catch(error => {
      // Names the step and keeps the first error as its cause, so a failed day can be traced with
      // the same seed.
      throw new Error(donde, { cause: error })
    })
    const { pendiente, reserva } = cajas.resumen(new Date())
    expect(redondear2(pendiente + reserva), donde).toBe(cajon)
    expect(Object.fromEntries(PRODUCTOS.map(que => [que, articulo(que).stock])), donde).toEqual(hay)
    expect(Object.fromEntries(NOMBRES.map(quien => [quien, cliente(quien).deudaCliente])), donde).toEqual(
      deben,
    )
    // Emptied batches are compared too, as 0, so one that vanished or changed places is noticed.
    expect(enLotes('Queso'), donde).toEqual(lotes.map(({ queda }) => queda))
  }
  expect(await revisarLibro()).toEqual([])
}, 600_000)

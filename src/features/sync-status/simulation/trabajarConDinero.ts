/*
 * Plays the daily life of a shop at one till: surtirTienda gives it products, customers and a
 * supplier, and trabajarConDinero then does one random thing per call through the same services
 * the program uses. Each call reads the lists afresh, builds what it needs with small helpers such
 * as nueva and pagar, and runs one task out of a table by name. A task that finds nothing fitting
 * to work on mostly ends without doing anything. All choices come from the generator that is
 * passed in, so the order of the draws is part of what a seed means.
 */
import type { Articulo } from '#business/article/Articulo'
import { estaAnulado } from '#business/document/AbonoVenta'
import { type DetalleVenta, estaCancelada, fiado, seDebe } from '#business/document/DocumentoVenta'
import { type FormaPagoElegida, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { netoDeLista, precioSinIva, tasaPropia } from '#business/price/precioConIva'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { pagarDeuda } from '#features/accounts/moverDeuda'
import { reembolsable, registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { capturaDeArticulo, sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, quitarRenglon } from '#features/accounts/tape/renglones'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { pagarConSaldoFavor } from '#features/pos/pagarConSaldoFavor'
import { ajustarSaldo } from '#features/sales/changes/ajustarSaldo'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cambiarFormaPago, fallaAlCambiarPago } from '#features/sales/changes/cambiarFormaPago'
import { cancelarVenta, fallaAlCancelar } from '#features/sales/changes/cancelarVenta'
import { creditoEditable, guardarCredito } from '#features/sales/changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import type { NuevoDocumento } from '#features/sales/ServicioVentas'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { buscar } from '#registry'

type Azar = (hasta: number) => number

const permiso = {} as never
const FORMAS = ['EFECTIVO', 'TARJETA_DEBITO', 'TRANSFERENCIA'] as const
const PERDIDAS = ['MERMA', 'ROBO_HORMIGA', 'DESECHO', 'NO_SIRVE', 'CORRECCION', 'CONTEO']
const ARTICULOS = 12
/** What is only done where the others hear of it: a balance that is spent twice is asked about, and nobody answers here. */
const JUNTOS = new Set(['unir', 'venderConSaldo', 'perdonar', 'esconder'])

/**
 * Shared by all receipts of this process and never set back. Two asked for in the same millisecond
 * t get t - 1 and t - 2.
 */
let ingresos = 0
/** Two receipts of one moment would be one that was written down again. */
export const momentoDeIngreso = () => new Date(Date.now() - ++ingresos)

/** What a shop is before its first day. */
export async function surtirTienda(n: Azar): Promise<void> {
  // The index spreads the kinds: 0, 3, 6 and 9 carry no tax, 0, 4 and 8 may be sold in fractions,
  // and only 0 has no cost.
  for (let i = 0; i < ARTICULOS; i++) {
    // Between 5 and 304.99, with tax. The cost below is 40 to 99 percent of this, while the price
    // kept is without tax.
    const paga = 5 + n(30_000) / 100
    await new ServicioArticulos().crearArticuloLocal(
      {
        nombre: `Artículo ${i}`,
        precioVenta: precioSinIva(paga),
        // Some are sold at a loss, and of one nobody knows the cost.
        precioCompra: i ? redondear2((paga * (40 + n(60))) / 100) : 0,
        tasaIva: i % 3 ? '16' : '0',
        permiteDecimales: i % 4 === 0,
      },
      { deltaStock: 200 + n(200) },
    )
  }
  for (const aliasCliente of ['ANA', 'BETO', 'TALLER RUIZ'])
    await new ServicioClientes().crearClienteLocal({ aliasCliente })
  // The only supplier. Receipts, payments to him and returns do nothing at a till whose list
  // hasn't got him yet.
  const proveedores = buscar('ListaProveedores')
  await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
}

/**
 * Something that happens in a shop and moves goods or money, as one of its people does it at this till. `aparte`: the others
 * don't hear of it at once. A note that two of them join with others is owed twice, which they are told; here nobody minds.
 */
export async function trabajarConDinero(n: Azar, { aparte = false } = {}): Promise<void> {
  // Gives undefined for an empty list, so callers either check for it or use ! where the list
  // can't be empty.
  const una = <T>(lista: readonly T[]): T | undefined => lista[n(lista.length)]
  const [articulos, clientes, ventas, caja] = [
    buscar('ListaArticulos').todos,
    buscar('ListaClientes').todos,
    buscar('ListaVentas'),
    buscar('ServicioCaja'),
  ]
  // The last one was joined with another that hasn't come yet.
  if (!articulos.length) return
  // Tasks choose from the list but change a sale as it is loaded from the local database, with all
  // its details.
  const completa = async ({ idUuid }: { idUuid: string }) =>
    (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  // One to four draws, and a product drawn twice counts once: A, B, A gives two lines.
  const varios = () => [...new Set(Array.from({ length: n(4) + 1 }, () => una(articulos)!))]
  // From 0.001 to 4 where fractions are allowed, else 1 to 5 whole pieces; never zero.
  const cuantas = ({ permiteDecimales }: Articulo) => (permiteDecimales ? (n(4000) + 1) / 1000 : n(5) + 1)

  // Makes a sale that isn't stored yet. Lines come first, then tax, then a discount that needs the
  // total of both, and the totals last.
  const nueva = (aCredito: boolean): NuevoDocumento => {
    const lineas = varios().map(articulo => {
      const { idArticulo, nombre, sku } = articulo
      // The list price stays on the line also when one in six is sold for a tenth less: at 100
      // precioUnitario is 90 and precioLista still 100.
      const lista = netoDeLista(articulo.precioVenta, articulo)
      const linea = leerLineaDocumento({
        idArticulo,
        nombreArticulo: nombre,
        sku,
        precioUnitario: n(6) ? lista : redondear2(lista * 0.9),
        precioLista: lista,
        tasaIva: tasaPropia(articulo),
      })
      return { ...linea, cantidad: cuantas(articulo) }
    })
    // A line without idArticulo: it brings money, but there is no product behind it.
    if (n(8) === 0)
      lineas.push({ ...leerLineaDocumento({ nombreArticulo: 'Flete', precioUnitario: 50 }), cantidad: 1 })
    if (n(8) === 0) {
      // The kit has no idArticulo of its own; its products stand in componentesKit, 2 of each, and
      // the line sells 2 kits.
      const partes = varios().map(articulo => ({ ...articulo, cantidad: 2 }))
      const kit = leerLineaDocumento({ nombreArticulo: 'Kit', precioUnitario: 400, componentesKit: partes })
      lineas.push({ ...kit, cantidad: 2 })
    }
    const impuestos = { aplicaIva: n(8) > 0, tasaIva: 16 }
    // The till takes no discount that is larger than the sale.
    const rebaja = n(5) ? 0 : Math.min(n(400) / 100, calcularTotales(lineas, impuestos, 0).total / 2)
    const cliente = una(clientes)!
    return {
      uuid: nuevoUuid(),
      lineas,
      totales: calcularTotales(lineas, impuestos, rebaja),
      idCliente: cliente.idCliente,
      nombreCliente: cliente.aliasCliente,
      descripcion: '',
      notas: '',
      aCredito,
    }
  }
  const pagar = (total: number): FormaPagoElegida => {
    const pago = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro: una(FORMAS)! }
    if (n(4) || total < 2) return pago
    // The second part is what is left, not another rounded share, so both always add up to the
    // total: 100 is split into 33.33 and 66.67. Totals below 2 are never split.
    const parte = redondear2(total / 3)
    const partes = [
      { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: parte },
      { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO', monto: redondear2(total - parte) },
    ]
    return { ...pago, tipoCobro: 'MIXTO', partes }
  }
  // Asked anew by each task, since earlier ones change which notes can still be edited.
  const deCredito = () => ventas.todos.filter(creditoEditable)

  // The keys are more than labels: JUNTOS leaves tasks out by them, and an error carries the name.
  // A renamed task has to be renamed in JUNTOS too.
  const tareas: Record<string, () => Promise<unknown>> = {
    async vender() {
      const documento = nueva(n(3) === 0)
      const pago = documento.aCredito ? undefined : pagar(documento.totales.total)
      const servicio = buscar('ServicioVentas')
      // One in five is first kept as a quote and then confirmed with the same document, so both
      // ways have to end in the same kind of sale.
      if (n(5)) return servicio.crearVenta(documento, pago)
      return servicio.confirmarCotizacion(await servicio.guardarCotizacion(documento), documento, pago)
    },
    async venderConSaldo() {
      const documento = nueva(false)
      const { total } = documento.totales
      const { saldoFavor = 0 } = buscar('ListaClientes').porNumero(documento.idCliente ?? 0) ?? {}
      // With 30 in favour and a total of 100, 30 come from the balance and 70 are paid with pagar.
      // With 150 in favour nothing is left to pay, and the sale is made on credit until the
      // balance settles it.
      const aFavor = redondear2(Math.min(saldoFavor, total))
      if (!aFavor) return
      const resto = redondear2(total - aFavor)
      const pago = resto > 0 ? { ...pagar(resto), aFavor } : { ...SIN_PAGO, aFavor }
      const venta = await buscar('ServicioVentas').crearVenta({ ...documento, aCredito: !resto }, pago)
      // The balance is spent on a sale that exists, so this can only come after crearVenta.
      await pagarConSaldoFavor(venta, true)
    },
    async perdonar() {
      const venta = una(ventas.todos.filter(uno => seDebe(uno) && !estaCancelada(uno)))
      if (!venta) return
      // All of it or a third, but at least one cent: a third of 0.01 would be rounded to 0.
      const monto = n(2) ? venta.saldoPendiente : Math.max(0.01, redondear2(venta.saldoPendiente / 3))
      // Half of the time the balance of the note is adjusted, and one in five of those goes up.
      // Otherwise it is forgiven as a payment of 0 with a discount.
      if (n(2)) return ajustarSaldo(venta, { monto, sube: n(5) === 0, motivo: 'Redondeo' }, permiso)
      return registrarAbono(venta, { monto: 0, descuento: monto, metodoPago: 'EFECTIVO', permiso })
    },
    async esconder() {
      const cliente = una(clientes)!
      const servicio = new ServicioClientes()
      // Works as a switch: a customer that is hidden is shown again, any other is hidden.
      return cliente.eliminadoCliente === 'S'
        ? servicio.mostrarClientes([cliente])
        : servicio.ocultarClientes([cliente], permiso)
    },
    async abonar() {
      const venta = una(ventas.todos.filter(uno => seDebe(uno) && !estaCancelada(uno)))
      if (!venta) return
      const monto = n(2) ? venta.saldoPendiente : Math.max(0.01, redondear2(venta.saldoPendiente / 2))
      const { saldoFavor = 0 } = buscar('ListaClientes').porNumero(venta.idCliente ?? 0) ?? {}
      // The balance in favour is used only when it covers the whole payment; otherwise one of the
      // usual forms pays all of it.
      const metodoPago = saldoFavor >= monto ? 'SALDO_FAVOR' : una(FORMAS)!
      return registrarAbono(venta, { monto, metodoPago })
    },
    async cancelar() {
      const venta = una(ventas.todos)
      const entera: DetalleVenta | undefined = venta && (await completa(venta))
      // Asked first with the complete sale, so one that can't be cancelled is left alone and
      // raises no error.
      if (entera && !(await fallaAlCancelar(entera))) await cancelarVenta(entera, permiso)
    },
    async quitarAbono() {
      const pago = una(ventas.abonos.filter(({ abono }) => !estaAnulado(abono)))
      const venta = pago && ventas.porUuid(pago.uuidVenta)
      if (venta && !estaCancelada(venta)) await anularAbono(pago.abono, permiso)
    },
    async corregirPago() {
      const venta = una(ventas.todos.filter(uno => !fallaAlCambiarPago(uno)))
      if (!venta) return
      // Only what was paid at once can change its form: of 300 with 100 on credit, 200 are shared
      // out anew.
      const cobrado = redondear2(venta.total - fiado(venta))
      await cambiarFormaPago(await completa(venta), pagar(cobrado), permiso)
    },
    async cambiarCredito() {
      const venta = una(deCredito())
      const documento = nueva(true)
      // The new lines may not be worth less than what was already paid. With 300 sold and 120
      // still open, 180 are paid, so a document of 150 is dropped.
      if (!venta || documento.totales.total < venta.total - venta.saldoPendiente) return
      // Keeps the customer of the note, as nueva has drawn one of its own and the debt would move
      // to him.
      await guardarCredito(await completa(venta), { ...documento, idCliente: venta.idCliente }, permiso)
    },
    async unir() {
      const dos = [una(deCredito()), una(deCredito())].flatMap(venta => venta ?? [])
      // Equal means the same note drawn twice, or none at all, since then both are undefined.
      if (dos[0] === dos[1] || fallaAlUnir(dos)) return
      await unirNotas(await Promise.all(dos.map(completa)))
    },
    async moverSaldo() {
      const cliente = una(clientes)!
      const libre = reembolsable(cliente)
      // Money goes back only if there is some to give, and then all of it. Deposits are between 1
      // and 200.99.
      const tipo = libre > 0 && n(2) ? 'REEMBOLSO' : 'DEPOSITO'
      const monto = tipo === 'DEPOSITO' ? n(20_000) / 100 + 1 : libre
      await registrarSaldoFavor(cliente, { tipo, monto, metodoPago: 'EFECTIVO', nota: '' })
    },
    gastar: () =>
      caja.registrarGasto({ monto: 1 + n(9000) / 100, categoria: una(['Hielo', 'Luz'])!, concepto: '' }),
    async anularGasto() {
      // Only expenses under Hielo are taken back, so those under Luz stay in the till's accounts.
      const gasto = caja.movimientos.find(({ tipo, categoria }) => tipo === 'salida' && categoria === 'Hielo')
      if (gasto) await caja.anular(gasto)
    },
    async entregar() {
      // Half of what is pending, so that some is left for a later delivery or cut; with nothing
      // pending there is none.
      const montoEntregado = redondear2(caja.resumen(new Date()).pendiente / 2)
      const nada = { montoReserva: 0, detalleReserva: '', observaciones: '' }
      if (montoEntregado > 0) await caja.registrarEntrega({ montoEntregado, ...nada })
    },
    cortar: () => caja.registrarCorte(permiso),
    async ajustar() {
      const motivo = una(PERDIDAS)!
      // Always negative, whatever the reason says: in this simulation adjustments only take goods
      // away.
      const lineas = varios().map(articulo => ({ articulo, delta: -cuantas(articulo) }))
      await registrarAjusteStock(lineas, motivo)
    },
    async recibir() {
      const proveedor = una(buscar('ListaProveedores').todos)
      if (!proveedor) return
      // 10 to 49 pieces at 90 to 109 percent of the known cost, so 50 becomes 45 to 54.50. An
      // unknown cost of 0 stays 0.
      const lineas = varios().map(articulo => ({
        articulo,
        cantidad: 10 + n(40),
        costo: articulo.precioCompra && redondear2(articulo.precioCompra * (0.9 + n(20) / 100)),
        nota: '',
      }))
      await obtenerIngresos().crearIngreso(
        {
          idProveedor: proveedor.idUuid,
          aCredito: n(2) === 0,
          deCaja: lineas.length > 1,
          ...SIN_PAPELES,
          conIva: n(2) === 0,
          fecha: momentoDeIngreso(),
          lineas,
        },
        { via: 'derecho' } as never,
      )
    },
    async cancelarIngreso() {
      const ingreso = una(obtenerIngresos().ingresos.todos.filter(({ cancelado }) => !cancelado))
      if (ingreso) await obtenerIngresos().cancelarIngreso(ingreso, permiso)
    },
    async pagarProveedor() {
      const proveedor = una(buscar('ListaProveedores').todos)
      if (!proveedor) return
      // Never more than is owed, and without a debt nothing is paid.
      const monto = Math.min(proveedor.deuda, 1 + n(50_000) / 100)
      const pago = { monto, metodo: 'EFECTIVO', fuente: 'CAJA' } as const
      if (monto > 0) await pagarDeuda({ ...proveedor, esProveedor: true }, pago, permiso)
    },
    async llevarACinta() {
      // Made before both steps, as the goods that leave and the line on the tape have to carry the
      // same id.
      const id = nuevoUuid()
      const elegido = { articulo: una(articulos)!, piezas: n(3) + 1 }
      const { articulo, partes } = await sacarArticulo(elegido, id)
      const cargo = { ...capturaDeArticulo(elegido), grupo: 'Otros', id, articulo }
      await agregarRenglon(una(clientes)!, cargo, undefined, partes)
    },
    async quitarDeCinta() {
      const renglon = una(await leerRenglones(una(clientes)!))
      if (renglon) await quitarRenglon(renglon, permiso)
    },
    async devolver() {
      const articulo = una(articulos)!
      const proveedor = una(buscar('ListaProveedores').todos)
      if (!proveedor) return
      // The number also chooses the way: 2 are refunded in cash, 1 and 3 are taken off the debt,
      // and a return of 3 is cancelled again right after.
      const cantidad = n(3) + 1
      // Three pieces weren't faulty after all.
      const devolucion = await obtenerDevoluciones().registrar({
        proveedor,
        motivo: '',
        referencia: '',
        descontarDeuda: cantidad !== 2,
        enEfectivo: cantidad === 2,
        lineas: [{ articulo, cantidad, series: [] }],
      })
      if (cantidad === 3) await obtenerDevoluciones().cancelar(devolucion, permiso)
    },
  }
  const nombres = Object.keys(tareas).filter(tarea => !aparte || !JUNTOS.has(tarea))
  // Half of all calls sell, besides the times vender is drawn from the names, so the other tasks
  // have notes to work on. A task added to the table shifts what every seed draws here.
  const tarea = n(2) ? 'vender' : una(nombres)!
  await tareas[tarea]!().catch(causa => {
    // The old message stays inside the new one, so whoever tests the text for an expected refusal
    // still finds it, and sees which task it was.
    throw new Error(`${tarea}: ${causa}`, { cause: causa })
  })
}

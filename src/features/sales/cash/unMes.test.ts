import { afterEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { estaAnulado, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { type FormaCobro, formaDeCobro } from '#business/document/cobros'
import { estaCancelada, type ResumenVenta } from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { reembolsable, registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar, registrar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { ajustarSaldo } from '../changes/ajustarSaldo'
import { anularAbono } from '../changes/anularAbono'
import { cambiarFormaPago, fallaAlCambiarPago } from '../changes/cambiarFormaPago'
import { cancelarVenta, consecuencias, fallaAlCancelar } from '../changes/cancelarVenta'
import { creditoEditable, guardarCredito } from '../changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '../changes/unirNotas'
import { registrarAbono } from '../registrarAbono'
import type { NuevoDocumento } from '../ServicioVentas'
import { sumarVentas } from '../sumarVentas'
import { renglonesCajon } from './renglonesCaja'
import { ServicioCaja } from './ServicioCaja'

/** `PASOS=5000 SEMILLA=7 npx vitest run unMes` makes it another month, with more to do. */
const PASOS = Number(process.env.PASOS ?? 400)
const FORMAS = ['EFECTIVO', 'TARJETA_DEBITO', 'TRANSFERENCIA'] as const
const GENTE = [
  { idUsuario: -1, usuario: 'lupita', nombreCompleto: 'Lupita', rol: 'ADMINISTRADOR' },
  { idUsuario: -2, usuario: 'memo', nombreCompleto: 'Memo', rol: 'ADMINISTRADOR' },
  undefined,
]

let semilla = Number(process.env.SEMILLA ?? 1)
const n = (hasta: number) => {
  semilla = (Math.imul(semilla, 1664525) + 1013904223) >>> 0
  return Math.floor((semilla / 2 ** 32) * hasta)
}
const una = <T>(lista: readonly T[]): T | undefined => lista[n(lista.length)]
const permiso = <C extends string>() => ({}) as Permiso<C>

/** What a shopkeeper writes down since the last cut. The money itself knows no cuts. */
const paginaNueva = () => ({
  documentos: 0,
  contado: 0,
  credito: 0,
  saldoFavor: 0,
  abonos: 0,
  tarjeta: 0,
  transferencia: 0,
  entradas: 0,
  gastos: 0,
  devoluciones: 0,
  devueltoBanco: 0,
  entregado: 0,
})

afterEach(() => vi.useRealTimers())

it(`${PASOS} steps of a month leave in the drawer, on the slate and in each cut what a plain notebook says`, async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(new Date(2026, 9, 1, 8))
  const { articulo, cliente, ventas } = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 1e6 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }, { nombreCliente: 'Beto' }],
  })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  const servicio = buscar('ServicioVentas')

  let pagina = paginaNueva()
  let cajon = 0
  let quedo = 0
  const deben = { Ana: 0, Beto: 0 }
  const aFavor = { Ana: 0, Beto: 0 }
  let vendido = 0
  const mas = <T extends object>(donde: T, que: keyof T, monto: number) => {
    donde[que] = redondear2((donde[que] as number) + monto) as T[keyof T]
  }
  const entra = (forma: FormaCobro, monto: number) => {
    if (forma === 'EFECTIVO') cajon = redondear2(cajon + monto)
    else mas(pagina, forma === 'TARJETA' ? 'tarjeta' : 'transferencia', monto)
  }
  const regresa = (forma: FormaCobro, monto: number) => {
    if (forma === 'EFECTIVO') cajon = redondear2(cajon - monto)
    mas(pagina, forma === 'EFECTIVO' ? 'devoluciones' : 'devueltoBanco', monto)
  }

  /** How each sale was paid, and what came in since the last cut. */
  const pagos = new Map<string, { forma: FormaCobro; monto: number }[]>()
  let deEsteCorte = new Set<string>()
  /** Payments by which a balance paid what the same page has as sold. */
  const conSuSaldo = new Set<string>()
  const pagarConSaldo = (monto: number) => {
    mas(pagina, 'credito', -monto)
    mas(pagina, 'saldoFavor', monto)
  }

  const pagar = (total: number): FormaPagoElegida => {
    const tipoCobro = una(FORMAS)!
    const pago = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro }
    if (n(4) || total < 2) return pago
    const parte = redondear2(total / 3)
    const partes = [
      { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: parte },
      { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO', monto: redondear2(total - parte) },
    ]
    return { ...pago, tipoCobro: 'MIXTO', partes }
  }
  const partesDe = ({ tipoCobro, partes }: FormaPagoElegida, total: number) =>
    (partes ?? [{ tipoCobro, monto: total }]).map(parte => ({
      forma: formaDeCobro(parte.tipoCobro),
      monto: parte.monto,
    }))
  const nuevo = (nombre: string, aCredito: boolean): NuevoDocumento => {
    const { idArticulo } = articulo('Clavo')
    const precioUnitario = 1 + n(9999) / 100
    const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario })
    const lineas = [{ ...linea, cantidad: (1 + n(4000)) / 1000 }]
    return {
      uuid: nuevoUuid(),
      lineas,
      totales: calcularTotales(lineas, { aplicaIva: n(3) > 0, tasaIva: 16 }),
      idCliente: cliente(nombre).idCliente,
      nombreCliente: nombre,
      descripcion: '',
      notas: '',
      aCredito,
    }
  }
  const completa = async ({ idUuid }: ResumenVenta) => (await servicio.cargarVentaLocal(idUuid))!
  const quien = (venta: ResumenVenta) => venta.nombreCliente as 'Ana' | 'Beto'

  const tareas: Record<string, () => Promise<unknown>> = {
    async vender() {
      const documento = nuevo(una(['Ana', 'Beto'])!, n(3) === 0)
      const { total } = documento.totales
      const pago = documento.aCredito ? undefined : pagar(total)
      const cotizacion = n(4) ? undefined : await servicio.guardarCotizacion(documento)
      const venta = cotizacion
        ? await servicio.confirmarCotizacion(cotizacion, documento, pago)
        : await servicio.crearVenta(documento, pago)
      deEsteCorte.add(venta.idUuid)
      pagina.documentos++
      vendido = redondear2(vendido + total)
      mas(pagina, pago ? 'contado' : 'credito', total)
      if (!pago) return mas(deben, quien(venta), total)
      pagos.set(venta.idUuid, partesDe(pago, total))
      for (const { forma, monto } of partesDe(pago, total)) entra(forma, monto)
    },
    async abonar() {
      const venta = una(ventas.todos.filter(v => v.saldoPendiente > 0.01 && !estaCancelada(v)))
      if (!venta) return
      const monto = n(3) ? Math.max(0.01, redondear2(venta.saldoPendiente / 2)) : venta.saldoPendiente
      const deSaldo = aFavor[quien(venta)] >= monto
      const metodoPago = deSaldo ? METODO_SALDO_FAVOR : una(FORMAS)!
      const uuid = nuevoUuid()
      // Pressed twice.
      await Promise.allSettled([0, 1].map(() => registrarAbono(venta, { monto, metodoPago, uuid })))
      mas(deben, quien(venta), -monto)
      if (deSaldo) {
        mas(aFavor, quien(venta), -monto)
        if (!deEsteCorte.has(venta.idUuid)) return
        conSuSaldo.add(uuid)
        return pagarConSaldo(monto)
      }
      deEsteCorte.add(uuid)
      mas(pagina, 'abonos', monto)
      entra(formaDeCobro(metodoPago), monto)
    },
    async cancelar() {
      const elegida = una(ventas.todos)
      const venta = elegida && (await completa(elegida))
      if (!venta || (await fallaAlCancelar(venta))) return
      await cancelarVenta(venta, permiso())
      const deHoy = deEsteCorte.has(venta.idUuid)
      vendido = redondear2(vendido - venta.total)
      if (deHoy) pagina.documentos--
      const pagado = pagos.get(venta.idUuid)
      if (!pagado) {
        mas(pagina, 'credito', -venta.total)
        mas(deben, quien(venta), -venta.saldoPendiente)
      } else if (deHoy) mas(pagina, 'contado', -venta.total)
      for (const { forma, monto } of pagado ?? [])
        (deHoy ? (f: FormaCobro, m: number) => entra(f, -m) : regresa)(forma, monto)
      const abonos = venta.abonos.filter(a => !estaAnulado(a) && a.tipoMovimiento !== 'AJUSTE')
      for (const abono of abonos) devolverAbono(abono, quien(venta))
      const enDinero = abonos.filter(a => a.metodoPago !== METODO_SALDO_FAVOR)
      const devuelto = redondear2(enDinero.reduce((suma, { montoAbono }) => suma + montoAbono, 0))
      if (devuelto) expect(consecuencias(venta)).toContain(`Tiene ${formatearDinero(devuelto)} en abonos`)
    },
    async quitarAbono() {
      const pago = una(
        ventas.abonos.filter(p => !estaAnulado(p.abono) && p.abono.tipoMovimiento !== 'AJUSTE'),
      )
      const venta = pago && ventas.porUuid(pago.uuidVenta)
      if (!venta || estaCancelada(venta)) return
      await anularAbono(pago.abono, permiso())
      mas(deben, quien(venta), pago.abono.montoAbono)
      devolverAbono(pago.abono, quien(venta))
    },
    async corregirPago() {
      const venta = una(ventas.todos.filter(v => !fallaAlCambiarPago(v)))
      if (!venta) return
      const pago = pagar(venta.total)
      await cambiarFormaPago(await completa(venta), pago, permiso())
      for (const { forma, monto } of pagos.get(venta.idUuid)!) entra(forma, -monto)
      pagos.set(venta.idUuid, partesDe(pago, venta.total))
      for (const { forma, monto } of partesDe(pago, venta.total)) entra(forma, monto)
    },
    async cambiarCredito() {
      const venta = una(ventas.todos.filter(creditoEditable))
      const documento = venta && nuevo(venta.nombreCliente, true)
      if (!documento || documento.totales.total < venta.total - venta.saldoPendiente) return
      await guardarCredito(await completa(venta), documento, permiso())
      const diferencia = redondear2(documento.totales.total - venta.total)
      mas(deben, quien(venta), diferencia)
      mas(pagina, 'credito', diferencia)
      vendido = redondear2(vendido + diferencia)
    },
    async unir() {
      const dos = [una(ventas.todos), una(ventas.todos)].flatMap(venta => venta ?? [])
      if (dos[0] === dos[1] || fallaAlUnir(dos)) return
      await unirNotas(await Promise.all(dos.map(completa)))
    },
    async ajustar() {
      const venta = una(ventas.todos.filter(creditoEditable))
      if (!venta) return
      await ajustarSaldo(venta, { monto: 0.01, sube: true, motivo: 'Flete' }, permiso())
      mas(deben, quien(venta), 0.01)
    },
    async anticipar() {
      const nombre = una(['Ana', 'Beto'] as const)!
      const metodoPago = una(FORMAS)!
      const monto = 1 + n(30_000) / 100
      await registrarSaldoFavor(cliente(nombre), { tipo: 'DEPOSITO', monto, metodoPago, nota: '' })
      mas(aFavor, nombre, monto)
      if (metodoPago !== 'EFECTIVO') return
      cajon = redondear2(cajon + monto)
      mas(pagina, 'entradas', monto)
    },
    async reembolsar() {
      const nombre = una(['Ana', 'Beto'] as const)!
      const debeDeMas = Math.max(0, deben[nombre] - (nombre === 'Ana' ? 1000 : 0))
      const monto = redondear2(Math.max(0, aFavor[nombre] - debeDeMas))
      expect(reembolsable(cliente(nombre))).toBe(monto)
      if (!monto) return
      const reembolso = { tipo: 'REEMBOLSO', metodoPago: 'EFECTIVO', nota: '' } as const
      await expect(
        registrarSaldoFavor(cliente(nombre), { ...reembolso, monto: monto + 0.01 }),
      ).rejects.toThrow()
      await registrarSaldoFavor(cliente(nombre), { ...reembolso, monto })
      mas(aFavor, nombre, -monto)
      regresa('EFECTIVO', monto)
    },
    async gastar() {
      const monto = 1 + n(500) / 100
      await caja.registrarGasto({ monto, categoria: 'Hielo', concepto: '' })
      cajon = redondear2(cajon - monto)
      mas(pagina, 'gastos', monto)
    },
    async entregar() {
      const { pendiente } = caja.resumen(new Date())
      const montoEntregado = redondear2(pendiente / 2)
      if (montoEntregado < 0.01) return
      const montoReserva = n(2) ? redondear2(pendiente / 5) : 0
      await caja.registrarEntrega({ montoEntregado, montoReserva, detalleReserva: '', observaciones: '' })
      cajon = redondear2(cajon - montoEntregado)
      mas(pagina, 'entregado', montoEntregado)
    },
    async cortar() {
      const anteriores = caja.cortes
      const corte = await caja.registrarCorte(permiso())
      expect(corte).toMatchObject({ ...pagina, anterior: quedo })
      expect(redondear2(corte.pendiente + corte.reserva)).toBe(cajon)
      // On screen and paper one can add it up.
      const enColumna = renglonesCajon(corte).reduce((suma, { monto }) => suma + monto, 0)
      expect(redondear2(enColumna)).toBe(corte.pendiente)
      expect(caja.cortes).toEqual([corte, ...anteriores])
      pagina = paginaNueva()
      quedo = cajon
      deEsteCorte = new Set()
    },
  }
  function devolverAbono(
    { idUuid, metodoPago, montoAbono }: { idUuid: string; metodoPago: string; montoAbono: number },
    de: 'Ana' | 'Beto',
  ) {
    if (metodoPago === METODO_SALDO_FAVOR) {
      if (conSuSaldo.has(idUuid)) pagarConSaldo(-montoAbono)
      return mas(aFavor, de, montoAbono)
    }
    if (!deEsteCorte.has(idUuid)) return regresa(formaDeCobro(metodoPago), montoAbono)
    mas(pagina, 'abonos', -montoAbono)
    entra(formaDeCobro(metodoPago), -montoAbono)
  }

  const comunes = ['vender', 'vender', 'vender', 'abonar', 'abonar']
  const nombres = [...Object.keys(tareas).filter(tarea => tarea !== 'cortar'), ...comunes, ...comunes]
  // Until the first cut the sales of each day stand by themselves.
  await tareas.cortar!()

  for (let paso = 1; paso <= PASOS; paso++) {
    vi.setSystemTime(Date.now() + (1 + n(2 * 60 * 24 * (30 / PASOS))) * 60_000)
    buscar('EstadoSesion').activarUsuarioLocal(una(GENTE))
    const tarea = n(25) ? una(nombres)! : 'cortar'
    await tareas[tarea]!()
    const donde = `step ${paso}: ${tarea}`
    const { total, personas } = caja.cuentas(new Date())
    const debe = (nombre: string) => redondear2(cliente(nombre).deudaCliente)
    expect({ ...total, cajon: redondear2(total.pendiente + total.reserva) }, donde).toMatchObject({
      ...pagina,
      anterior: quedo,
      cajon,
    })
    expect({ Ana: debe('Ana'), Beto: debe('Beto') }, donde).toEqual(deben)
    const deGente = personas.reduce((suma, { pendiente }) => suma + pendiente, 0)
    expect(redondear2(deGente), donde).toBe(total.pendiente)
    const deNotas = ventas.todos.reduce((suma, v) => suma + (estaCancelada(v) ? 0 : v.saldoPendiente), 0)
    expect(redondear2(deNotas), donde).toBe(redondear2(deben.Ana + deben.Beto))
    expect(sumarVentas(ventas.todos).total, donde).toBe(vendido)
  }
  expect(await revisarLibro()).toEqual([])
  // The program is started again.
  const despues = new ServicioCaja()
  await despues.lectura
  expect(despues.cuentas(new Date()).total).toEqual(caja.cuentas(new Date()).total)
}, 120_000)

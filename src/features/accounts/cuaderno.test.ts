/*
 * Plays forty days in a shop at random and compares, after each step, every figure of a customer's
 * debt with a notebook kept apart from the program. A task works through the real services and
 * then notes what it should have changed; comprobar reads customer, statement, collections, tape,
 * period and drawer anew and expects the notebook's figures. A task that finds nothing to work on
 * returns without a note, and the comparison follows all the same. Tasks that must not change any
 * figure, such as a restart, note nothing either.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { dineroDe, efectoEnSaldo, estaAnulado } from '#business/document/AbonoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ajustarSaldo } from '#features/sales/changes/ajustarSaldo'
import { anularAbono, conSuDescuento } from '#features/sales/changes/anularAbono'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { NotasCliente } from '#features/sales/payments/NotasCliente'
import { anularJuntos, pagadoJunto, sumarPagado } from '#features/sales/payments/pagadoJunto'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar, registrar } from '#registry'
import { type CargoAuto, cobrarVencidos, obtenerCargosAuto } from './charges/ListaCargosAuto'
import { Cartera } from './collections/Cartera'
import { leerMovimientosPeriodo, sumaAbonos, sumaCargos, sumaCompras } from './movimientosPeriodo'
import { CintaCliente } from './tape/CintaCliente'
import { leerCargo } from './tape/leerCargo'
import { ivaDe, leerRenglones } from './tape/RenglonCinta'
import { agregarRenglon, corregirRenglon, quitarRenglon } from './tape/renglones'
import { cambiarIva, fusionar, seFusiona } from './tape/subgrupos'
import { idEnCinta } from './traspaso'

// Puts the real clock back even after a failed run; otherwise the next one would begin with a
// faked date.
afterEach(() => void vi.useRealTimers())

/**
 * Typed as never, an empty object fits wherever a permission is asked for.
 */
const permiso = {} as never
const siempre = async () => true
const NOMBRES = ['Ana', 'Beto', 'Carmen']

/**
 * Day 0 of the next month is the last day of this one. A charge for the 31st thus falls on 28
 * February 2026, as min(31, 28) is 28; in January it waits for the 31st.
 */
function tocaHoy(diaMes: number): boolean {
  const hoy = new Date()
  const ultimo = new Date(hoy.getFullYear(), hoy.getMonth() + 1, 0).getDate()
  return Math.min(diaMes, ultimo) === hoy.getDate()
}

/** What the owner writes into a notebook of his own, beside the program. */
class Cuaderno {
  /**
   * Above zero he owes, below zero the shop owes him. All names are entered from the start, which
   * is what the `!` in anotar relies on.
   */
  readonly debe = new Map(NOMBRES.map(nombre => [nombre, 0]))
  cajon = 0

  /**
   * Takes changes, not new totals. Rounding after each sum keeps binary remainders from piling up:
   * 0.1 + 0.2 is stored as 0.3, and the comparisons below are exact.
   */
  anotar(nombre: string, deuda: number, efectivo = 0) {
    this.debe.set(nombre, redondear2(this.debe.get(nombre)! + deuda))
    this.cajon = redondear2(this.cajon + efectivo)
  }
}

it.each([1, 6, 12])(
  'page, tape, statement, drawer and notebook have one figure, day after day (%i)',
  async semilla => {
    const azar = new Azar(semilla)
    const ahora = new Date(2026, 0, 28, 10)
    // Just Date is faked. Timers have to stay real, because vi.waitUntil needs them to go on
    // polling.
    vi.useFakeTimers({ now: ahora, toFake: ['Date'] })
    // Not a constant, since reiniciar puts a newly opened shop in its place. The stock outlasts
    // the run: 120 tasks of at most 7 pieces take 840.
    let tienda = await abrirCaja({
      articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 11.33, stock: 9999 }],
      clientes: NOMBRES.map(nombreCliente => ({ nombreCliente, creditoCliente: 1e6 })),
    })
    const { carpeta } = tienda.plataforma
    // Needed after each opening of the shop, the first one and the restarts. It waits until drawer
    // and automatic charges are loaded, so that no task meets them half read.
    const abrirServicios = async () => {
      const caja = registrar('ServicioCaja', new ServicioCaja())
      await Promise.all([caja.lectura, obtenerCargosAuto().carga])
    }
    await abrirServicios()
    // From the first cut on one drawer leads to the next.
    await buscar('ServicioCaja').registrarCorte(permiso)
    const cuaderno = new Cuaderno()
    // Looked up at each use and never kept, since after a restart the customer records are those
    // of the new shop.
    const cliente = (nombre: string) => tienda.cliente(nombre)
    // Drawn in whole cents, from 0.01 to 300: 12345 becomes 123.45.
    const monto = () => azar.entero(1, 30_000) / 100
    const grupo = () => azar.uno(['Otros', 'Renta', 'Recargas'])
    const notasDe = (nombre: string) => new NotasCliente(cliente(nombre)).pendientes

    // The run picks from the keys of this object, so a task added here takes part by itself; it
    // also changes what each seed plays.
    const tareas: Record<string, (nombre: string) => Promise<unknown>> = {
      async fiar(nombre) {
        const lineas = [
          leerLineaDocumento({
            idArticulo: 1,
            nombreArticulo: 'Café',
            precioUnitario: 11.33,
            cantidad: azar.entero(1, 7),
          }),
        ]
        // The notebook takes over this total, so what is tested is that it reaches every place
        // unchanged, not how it was reckoned.
        const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
        await buscar('ServicioVentas').crearVenta({
          uuid: nuevoUuid(),
          lineas,
          totales,
          idCliente: cliente(nombre).idCliente,
          nombreCliente: nombre,
          descripcion: '',
          notas: '',
          aCredito: true,
        })
        cuaderno.anotar(nombre, totales.total)
      },
      async cargar(nombre) {
        const cargo = leerCargo(`${monto()} recarga`)
        const id = nuevoUuid()
        // The same id is sent once or twice but noted once: a repeated sending must not charge
        // again. The group is drawn anew each time, so the repetition may even name another one.
        for (let vez = azar.entero(1, 2); vez > 0; vez--)
          await agregarRenglon(cliente(nombre), { ...cargo, id, grupo: grupo() })
        cuaderno.anotar(nombre, cargo.monto)
      },
      async pagarCinta(nombre) {
        const debe = cuaderno.debe.get(nombre)!
        // Never more than he owes: with a debt of 50 and 80 drawn he pays 50. If he is in credit
        // the result is negative, and the task ends.
        const pago = Math.min(monto(), debe)
        if (pago <= 0) return
        const metodoPago = azar.uno(['EFECTIVO', 'TRANSFERENCIA', ''])
        const id = nuevoUuid()
        for (let vez = azar.entero(1, 2); vez > 0; vez--)
          await agregarRenglon(
            cliente(nombre),
            { ...leerCargo(`-${pago} abono`), id, grupo: grupo(), metodoPago },
            metodoPago ? undefined : permiso,
          )
        // The debt falls with any method, but only EFECTIVO fills the drawer.
        cuaderno.anotar(nombre, -pago, metodoPago === 'EFECTIVO' ? pago : 0)
      },
      async corregir(nombre) {
        // Charges only; lines that lower the debt have a negative amount and are left out.
        const renglon = azar.uno((await leerRenglones(cliente(nombre))).filter(uno => uno.monto > 0))
        if (!renglon) return
        const cargo = leerCargo(`${monto()} corregido`)
        await corregirRenglon(renglon, cargo, permiso)
        // The amount of a line includes its VAT, so the new VAT has to be added before the old
        // amount is taken off. Without VAT, 100 corrected to 80 notes -20.
        const iva = renglon.iva ? ivaDe(cargo.monto) : 0
        cuaderno.anotar(nombre, cargo.monto + iva - renglon.monto)
      },
      async quitar(nombre) {
        const renglon = azar.uno(await leerRenglones(cliente(nombre)))
        if (!renglon) return
        await quitarRenglon(renglon, permiso)
        // The line is gone by now, so a second removal has to be refused; if it went through, the
        // debt would change twice.
        await expect(quitarRenglon(renglon, permiso)).rejects.toThrow('cambió mientras tanto')
        // The sign does the work: a charge of 30 taken away notes -30, a cash payment of -30 notes
        // +30 and takes 30 out of the drawer.
        cuaderno.anotar(nombre, -renglon.monto, renglon.metodoPago === 'EFECTIVO' ? renglon.monto : 0)
      },
      async abonar(nombre) {
        const nota = azar.uno(notasDe(nombre))
        if (!nota) return
        const pago = Math.min(monto(), nota.saldoPendiente)
        // Either none or up to 5, but no more than the payment leaves open: on a note of 20 with
        // 18 paid it is 2.
        const descuento = azar.entero(0, 1) && Math.min(5, redondear2(nota.saldoPendiente - pago))
        const uuid = nuevoUuid()
        for (let vez = azar.entero(1, 2); vez > 0; vez--)
          await registrarAbono(nota, { monto: pago, descuento, permiso, metodoPago: 'EFECTIVO', uuid })
        // Payment and discount both lower the debt, while only the payment is money in the drawer.
        cuaderno.anotar(nombre, -pago - descuento, pago)
      },
      async ajustar(nombre) {
        const nota = azar.uno(notasDe(nombre))
        if (!nota) return
        const sube = azar.entero(0, 1) === 1
        // Downwards the note's open balance is the limit; upwards there is none.
        const cuanto = sube ? monto() : Math.min(monto(), nota.saldoPendiente)
        await ajustarSaldo(nota, { monto: cuanto, sube, motivo: 'flete' }, permiso)
        cuaderno.anotar(nombre, sube ? cuanto : -cuanto)
      },
      async liquidar(nombre) {
        const notas = new NotasCliente(cliente(nombre))
        // Taken before settling, because the notebook needs what was open then. Afterwards a fresh
        // look at his notes must find none.
        const { porLiquidar } = notas
        if (porLiquidar <= 0) return
        await notas.liquidarTodo('EFECTIVO')
        expect(notasDe(nombre)).toEqual([])
        cuaderno.anotar(nombre, -porLiquidar, porLiquidar)
      },
      async descontar(nombre) {
        const notas = new NotasCliente(cliente(nombre))
        const cuanto = Math.min(monto(), notas.porLiquidar)
        if (cuanto <= 0) return
        await notas.descontar(cuanto, 'buen cliente', permiso)
        cuaderno.anotar(nombre, -cuanto)
      },
      // Moves at most two notes and one subgroup and writes nothing into the notebook: changing
      // places must leave the debt as it was.
      async pasarACinta(nombre) {
        const cinta = new CintaCliente(cliente(nombre).idUuid)
        await vi.waitUntil(() => cinta.cargada, { interval: 1 })
        const notas = cinta.notas.filter(seFusiona).slice(0, 2)
        const subgrupos = cinta.subgrupos.slice(0, 1)
        cinta.alCerrar()
        if (notas.length) await fusionar(cliente(nombre), { subgrupos, notas }, grupo())
      },
      async cambiarIva(nombre) {
        const [donde, con] = [grupo(), azar.entero(0, 1) === 1]
        const suma = async () =>
          (await leerRenglones(cliente(nombre))).reduce((total, uno) => total + uno.monto, 0)
        const antes = await suma()
        await cambiarIva(cliente(nombre), donde, con, permiso)
        // The change is measured on the tape before and after, and the other places then have to
        // agree with it.
        cuaderno.anotar(nombre, redondear2((await suma()) - antes))
      },
      async anular(nombre) {
        const { idCliente } = cliente(nombre)
        const uno = azar.uno(
          buscar('ListaVentas').abonos.filter(
            a => a.idCliente === idCliente && a.uuidVenta && !estaAnulado(a.abono),
          ),
        )
        if (!uno) return
        const juntos = pagadoJunto(uno.abono)
        // What was paid in one go is undone in one go: the debt comes back whole, and the money of
        // all its parts leaves the drawer.
        if (juntos.length > 1) {
          const dinero = juntos.reduce((suma, { abono }) => suma + dineroDe(abono), 0)
          await anularJuntos(juntos, permiso)
          return cuaderno.anotar(nombre, sumarPagado(juntos), -dinero)
        }
        // An effect below zero lowered the debt. A payment of 100 with a discount of 5 gives -105,
        // so undoing it notes +105 but takes just the 100 out of the drawer.
        const efecto = conSuDescuento(uno.abono).reduce((suma, abono) => suma + efectoEnSaldo(abono), 0)
        // He may have paid already what was put on top.
        if (efecto > 0) return
        // Of a note that had moved to his tape, that line goes.
        const enCinta = (await leerRenglones(cliente(nombre))).find(({ id }) => id === idEnCinta(uno.idUuid))
        await anularAbono(uno.abono, permiso)
        cuaderno.anotar(nombre, -efecto - (enCinta?.monto ?? 0), -dineroDe(uno.abono))
      },
      async cancelar(nombre) {
        // Only notes whose whole total is still open, give or take a rounding remainder.
        const nota = azar.uno(notasDe(nombre).filter(n => Math.abs(n.saldoPendiente - n.total) < 0.001))
        const venta = nota && (await buscar('ServicioVentas').cargarVentaLocal(nota.idUuid))
        // An open balance equal to the total is not enough: a sale with any abono on it is left
        // alone.
        if (!venta || venta.abonos.length) return
        await cancelarVenta(venta, permiso)
        cuaderno.anotar(nombre, -venta.total)
      },
      // The days drawn are 29 to 31, so that February has to move them to its last day. The single
      // 0 before the month is enough because the run ends in March. What is due today is charged
      // at once and has to be noted here, as this morning's round is over.
      async programar(nombre) {
        const cargo = leerCargo(`${monto()} renta`)
        await obtenerCargosAuto().guardar({
          idUuid: nuevoUuid(),
          cliente: cliente(nombre).idUuid,
          grupo: 'Renta',
          monto: cargo.monto,
          concepto: cargo.concepto,
          captura: cargo.texto,
          frecuencia: 'MENSUAL',
          diaMes: 29 + azar.entero(0, 2),
          diaSemana: 1,
          inicio: `2026-0${new Date().getMonth() + 1}-${String(new Date().getDate()).padStart(2, '0')}`,
          fin: '',
          conIva: false,
          ivaDesde: '',
          saltados: '',
          cancelado: false,
          pausado: false,
          creo: '',
        })
        await cobrarVencidos(siempre)
        const [ultimo] = obtenerCargosAuto().todos.slice(-1)
        if (tocaHoy(ultimo!.diaMes)) await anotarCargo(ultimo!)
      },
      // Nothing is noted: a cut must leave the pending cash as the notebook has it.
      async cortar() {
        await buscar('ServicioCaja').registrarCorte(permiso)
      },
      // Opens the same folder again, so from here on every figure has to come from what was
      // stored.
      async reiniciar() {
        tienda = await abrirCaja({ carpeta })
        await abrirServicios()
      },
    }

    const comprobar = async (paso: string) => {
      const cartera = new Cartera()
      for (const [nombre, debe] of cuaderno.debe) {
        const suyo = cliente(nombre)
        const cinta = new CintaCliente(suyo.idUuid)
        await vi.waitUntil(() => cinta.cargada, { interval: 1 })
        const cuenta = await leerEstadoCuenta('cliente', suyo.idUuid)
        // Whoever owes nothing may be missing from the collections and counts as 0. So with -20 in
        // the notebook, customer and statement must show -20 but the collections 0.
        const enCartera = cartera.deudores.find(uno => uno.idUuid === suyo.idUuid)?.deudaCliente ?? 0
        expect(
          {
            cliente: redondear2(suyo.deudaCliente - suyo.saldoFavor),
            cuenta: redondear2(cuenta.at(-1)?.saldo ?? 0),
            cartera: enCartera,
            fueraDeCinta: cinta.anterior,
          },
          `${paso}: ${nombre}`,
        ).toEqual({ cliente: debe, cuenta: debe, cartera: Math.max(0, debe), fueraDeCinta: 0 })
        const todo = await leerMovimientosPeriodo(suyo, { desde: new Date(2026, 0, 1), hasta: new Date() })
        // Only tape amounts below zero are added here; for the sum to match, the positive ones
        // must already be in the others.
        const enCinta = todo.cinta.reduce((suma, uno) => suma + Math.min(0, uno.monto), 0)
        const enPapel = sumaCompras(todo) + sumaCargos(todo) - sumaAbonos(todo) + enCinta
        expect(redondear2(enPapel), `${paso}: estado de cuenta de ${nombre}`).toBe(debe)
        cinta.alCerrar()
      }
      cartera.alCerrar()
      // The drawer belongs to the whole shop, so it is compared once per step and not per
      // customer.
      expect(buscar('ServicioCaja').resumen(new Date()).pendiente, `${paso}: cajón`).toBe(cuaderno.cajon)
    }

    // Runs from 28 January to 8 March, as Date carries day 28 + dia over into the next month; two
    // month ends fall within it. Charges come at ten and tasks from eleven on, so time never goes
    // back.
    for (let dia = 0; dia < 40; dia++) {
      vi.setSystemTime(new Date(2026, 0, 28 + dia, 10))
      await cobrarVencidos(siempre)
      // Has to come before the first task, or the notebook would lack this morning's charges at
      // the next comparison.
      await comprobarCargos()
      for (let n = 0; n < 3; n++) {
        vi.setSystemTime(new Date(2026, 0, 28 + dia, 11 + n))
        const tarea = azar.uno(Object.keys(tareas))
        const nombre = azar.uno(NOMBRES)
        await tareas[tarea]!(nombre)
        await comprobar(`día ${dia}, ${tarea} ${nombre}`)
      }
    }
    expect(await revisarLibro()).toEqual([])

    /** Charged into a subgroup with VAT, it has some on top. */
    async function anotarCargo({ idUuid, cliente: de, monto: neto }: CargoAuto) {
      const nombre = NOMBRES.find(uno => cliente(uno).idUuid === de)!
      const hoy = new Date().toDateString()
      const suyo = (await leerRenglones(cliente(nombre))).find(
        uno => uno.cargoAuto === idUuid && uno.fecha?.toDateString() === hoy,
      )
      // Both net and net plus VAT are right, depending on the subgroup. If today's line is
      // missing, undefined is in neither, and the test fails here.
      expect([neto, redondear2(neto + ivaDe(neto))]).toContain(suyo?.monto)
      cuaderno.anotar(nombre, suyo!.monto)
    }

    /** Whatever fell due this morning is in the notebook, too. */
    async function comprobarCargos() {
      for (const cargo of obtenerCargosAuto().todos) if (tocaHoy(cargo.diaMes)) await anotarCargo(cargo)
      await comprobar('cargos del día')
    }
  },
)

/*
 * Runs a shop with two branches through random operations and keeps a simple notebook beside it,
 * made of maps and plain sums. The tasks in `tareas` do something through the real services and
 * then write down what should have changed. After each step `comparar` sets stock, lots, serial
 * numbers, cash and debts of the program against the notebook, so a failure names the step where
 * they part. All tasks share `aqui`, the branch where the till stands, which must change together
 * with the app's own setting through `operarEn`. At the end the ledger is checked and the reports
 * are compared with the notebook's totals.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import type { Articulo } from '#business/article/Articulo'
import { estaAnulado } from '#business/document/AbonoVenta'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { type LineaDocumento, leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { regresarMercancia } from '#business/goods/moverMercancia'
import { fechaDeUuid, nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { redondear2 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { registrarOperacion } from '#data/sync/operaciones'
import { pagarDeuda } from '#features/accounts/moverDeuda'
import { sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, quitarRenglon } from '#features/accounts/tape/renglones'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { anularCambio } from '#features/modules/exchanges/anularCambio'
import { loQueTiene } from '#features/modules/exchanges/loQueTiene'
import { registrarCambio } from '#features/modules/exchanges/registrarCambio'
import { abrirCaja } from '#features/pos/pruebas'
import { leerResumenNegocio } from '#features/reports/menu/resumenNegocio'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cambiarFormaPago } from '#features/sales/changes/cambiarFormaPago'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { creditoEditable, guardarCredito } from '#features/sales/changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { obtenerConteos } from '#features/warehouse/counts/ListaConteos'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { ControladorTraspaso } from '#features/warehouse/transfers/ControladorTraspaso'
import { buscar, registrar } from '#registry'
import { leerCuentas } from './leerCuentas'

/** `PASOS=2000 SEMILLAS=7,8 npx vitest run dosSucursales` makes them others, with more to do. */
const PASOS = Number(process.env.PASOS ?? 150)
/**
 * Each seed is a test of its own, and its number drives the choices of what is done and how much.
 */
const SEMILLAS = (process.env.SEMILLAS ?? '1,2').split(',').map(Number)
const permiso = {} as never

/** What a customer pays for any piece, and what it costs the shop, with and without VAT. */
const PAGA = 116
/**
 * 10 plus 16 % VAT is 11.6, as the price of 100 becomes 116. Suppliers' returns are reckoned with
 * 11.6, losses and the cost of sales with 10.
 */
const COMPRA = 11.6
const CUESTA = 10

/**
 * An empty size means that the article has no variants. CREMA is kept in lots, TALADRO by serial
 * number, and BROCA is sold as the component of a set.
 */
const SURTIDO = {
  CLAVO: { tallas: [''] },
  PLAYERA: { tallas: ['M', 'G'] },
  CREMA: { tallas: [''], de: { perecedero: true } },
  TALADRO: { tallas: [''], de: { controlaSerie: true } },
  // Sold in sets of two.
  BROCA: { tallas: ['8 MM', '10 MM'] },
}
type Clase = keyof typeof SURTIDO
/**
 * The same object under a wider type, so that `de` can be read from any kind, while `Clase` still
 * comes from the exact keys.
 */
const CLASES: Record<Clase, { tallas: readonly string[]; de?: Partial<Articulo> }> = SURTIDO
const TODAS = Object.keys(CLASES) as Clase[]
const NOMBRES = ['ANA', 'BETO'] as const
type Nombre = (typeof NOMBRES)[number]

/** Pieces that went from a shelf, and are put back there when it is taken back. */
interface Movida {
  readonly clase: Clase
  readonly talla: string
  readonly sucursal: string
  readonly cantidad: number
  readonly lote?: string
  readonly series: readonly string[]
}
/**
 * `total - debe` is what has been paid by whatever means; `efectivo` is the part of it that went
 * into the drawer, and so the part that leaves it on cancelling.
 */
interface Nota {
  movidas: Movida[]
  quien: Nombre
  total: number
  debe: number
  efectivo: number
}

afterEach(() => void vi.useRealTimers())

it.each(SEMILLAS)(
  'all kinds of goods in two branches agree with a notebook, whatever is done with them (%i)',
  async semilla => {
    // Records know their time by their numbers, which never go back: other tests may have been ahead.
    vi.useFakeTimers({ now: fechaDeUuid(nuevoUuid()), toFake: ['Date'] })
    // Taken before anything is recorded, so the reports asked from here on cover the whole run.
    const desde = new Date()
    const azar = new Azar(semilla)
    // True once in `cuantas` times on average: `cada(4)` is one in four.
    const cada = (cuantas: number) => azar.entero(1, cuantas) === 1
    // Stock starts at 0 because the notebook starts empty, and the credit limit is so high that no
    // sale on credit runs into it.
    const tienda = await abrirCaja({
      modulos: { variantes: true, lotes: true, almacen: true, compras: true, reportes: true },
      articulos: TODAS.map(nombre => ({
        nombre,
        precioVenta: 100,
        precioCompra: CUESTA,
        stock: 0,
        ...CLASES[nombre].de,
      })),
      clientes: NOMBRES.map(nombreCliente => ({ nombreCliente, creditoCliente: 1e9 })),
    })
    const { articulo, cliente, ventas } = tienda
    const caja = registrar('ServicioCaja', new ServicioCaja())
    const proveedores = registrar('ListaProveedores', new ListaProveedores())
    const sucursales = registrar('ListaSucursales', new ListaSucursales())
    await Promise.all([caja.lectura, sucursales.carga, proveedores.carga])
    const { idUuid: norte } = await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
    const idProveedor = (await proveedores.guardar(proveedores.nuevo({ nombre: 'SURTIDORA' }))).idUuid
    const tallas = obtenerListaVariantes()
    await Promise.all([tallas.carga, obtenerLotes().carga, obtenerSeries().carga])
    for (const clase of TODAS)
      for (const talla of CLASES[clase].tallas)
        if (talla) await tallas.guardar(tallas.nuevo({ idProducto: articulo(clase).idUuid, talla }))
    // Undefined for kinds without sizes, which the services then get as "no variant".
    const varianteDe = (clase: Clase, talla: string) =>
      talla ? tallas.deArticulo(articulo(clase).idUuid).find(una => una.talla === talla) : undefined
    // Until the first cut nobody keeps books of a drawer.
    await caja.registrarCorte(permiso)

    let aqui = MATRIZ
    // Pieces by shelf, under the key that `estante` builds from kind, size and branch. A shelf
    // that is missing here counts as 0.
    const hay = new Map<string, number>()
    // In the order of receipt, which matters: `tomar` picks the first lot that still has pieces in
    // the branch.
    const lotes: { id: string; en: Map<string, number> }[] = []
    // Serial number to the branch where it lies; a piece that was sold or sent back is not in
    // here.
    const series = new Map<string, string>()
    // Notes that may still be worked on. Cancelled, merged and exchanged ones are removed, while
    // their effect on the sums stays.
    const notas = new Map<string, Nota>()
    const deben: Record<Nombre, number> = { ANA: 0, BETO: 0 }
    let [cajon, debemos, vendido, merma, gastos, comprado, numero] = [0, 0, 0, 0, 0, 0, 0]
    /** Pieces that were sold and kept, by kind. */
    const vendidas = new Map<Clase, number>()

    const estante = (clase: Clase, talla: string, sucursal: string) => [clase, talla, sucursal].join('|')
    // Rounds to cents after each addition, so that floating-point remainders don't pile up and
    // spoil the exact comparison at the end of a step.
    const sumar = <C>(donde: Map<C, number>, cual: C, cuanto: number) =>
      donde.set(cual, redondear2((donde.get(cual) ?? 0) + cuanto))
    /** 1 puts them there, -1 takes them away. */
    const mover = (movidas: readonly Movida[], signo: 1 | -1) => {
      for (const { clase, talla, sucursal, cantidad, lote, series: suyas } of movidas) {
        sumar(hay, estante(clase, talla, sucursal), signo * cantidad)
        if (lote) sumar(lotes.find(({ id }) => id === lote)!.en, sucursal, signo * cantidad)
        for (const serie of suyas) signo > 0 ? series.set(serie, sucursal) : series.delete(serie)
      }
    }
    /** What somebody takes off a shelf of this branch. */
    const tomar = (de: readonly Clase[] = TODAS): Movida | undefined => {
      const llenos = de.flatMap(clase =>
        CLASES[clase].tallas
          .map(talla => ({ clase, talla, quedan: hay.get(estante(clase, talla, aqui)) ?? 0 }))
          .filter(({ quedan }) => quedan > 0),
      )
      if (!llenos.length) return undefined
      const { clase, talla, quedan } = azar.uno(llenos)
      // Pieces come from a single lot, so the quantity is capped by what that lot has here: with 2
      // in the lot and 7 on the shelf, 1 or 2 are taken.
      const lote = clase === 'CREMA' ? lotes.find(({ en }) => (en.get(aqui) ?? 0) > 0) : undefined
      const cantidad = azar.entero(1, Math.min(4, lote?.en.get(aqui) ?? quedan))
      const suyas = [...series].flatMap(([serie, donde]) => (donde === aqui ? serie : []))
      return {
        ...{ clase, talla, cantidad, sucursal: aqui, lote: lote?.id },
        series: clase === 'TALADRO' ? suyas.slice(0, cantidad) : [],
      }
    }
    // A set has no article on the line itself, just in its component. The component's quantity is
    // that of the whole line: 3 on the line and 3 in the component take 3 off the shelf.
    const renglon = ({ clase, talla, cantidad, lote: idLote }: Movida): LineaDocumento => {
      const { idArticulo, nombre } = articulo(clase)
      const idVariante = varianteDe(clase, talla)?.idUuid
      const linea: LineaDocumento = {
        ...leerLineaDocumento({ nombreArticulo: clase, precioUnitario: 100 }),
        cantidad,
      }
      return clase === 'BROCA'
        ? {
            ...linea,
            componentesKit: [{ idArticulo, idVariante, nombre, sku: '', cantidad }],
          }
        : { ...linea, idArticulo, idVariante, idLote }
    }
    const documento = (movidas: readonly Movida[], quien: Nombre, aCredito: boolean) => {
      const lineas = movidas.map(renglon)
      return {
        ...{ uuid: nuevoUuid(), lineas, aCredito, descripcion: '', notas: '', nombreCliente: quien },
        totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
        idCliente: cliente(quien).idCliente,
      }
    }
    // 116 a piece, a whole number, so sums of sales need no rounding.
    const importe = (movidas: readonly Movida[]) =>
      movidas.reduce((suma, { cantidad }) => suma + cantidad * PAGA, 0)
    // A sale on credit counts in full when it is made, not when it is paid.
    const alVender = (movidas: readonly Movida[], signo: 1 | -1) => {
      vendido += signo * importe(movidas)
      for (const { clase, cantidad } of movidas) sumar(vendidas, clase, signo * cantidad)
    }
    const pago = () => {
      const enEfectivo = !cada(3)
      const forma = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '' }
      return { enEfectivo, como: { ...forma, tipoCobro: enEfectivo ? 'EFECTIVO' : 'TARJETA_DEBITO' } }
    }
    const completa = async (uuid: string) => (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
    // Also asks the notebook, since a note that was exchanged there is out of play even if the
    // program would still let it be edited.
    const deCredito = () => ventas.todos.filter(venta => creditoEditable(venta) && notas.has(venta.idUuid))
    // Like `azar.uno`, but an empty list gives undefined, which the tasks take as nothing to do.
    const una = <T>(lista: readonly T[]): T | undefined => (lista.length ? azar.uno(lista) : undefined)

    // The service is called first and the notebook written afterwards. A task that finds nothing
    // suitable returns without touching either, and the comparison still runs.
    const tareas: Record<string, () => Promise<unknown>> = {
      async vender() {
        const una = tomar()
        // The second article is of another kind because `tomar` reserves nothing: two draws from
        // one shelf could count on the same pieces.
        const otra = una && tomar(TODAS.filter(clase => clase !== una.clase))
        const movidas = [una, otra].flatMap(movida => movida ?? [])
        if (!movidas.length) return
        const [quien, aCredito, { enEfectivo, como }] = [azar.uno(NOMBRES), cada(2), pago()]
        const nuevo = documento(movidas, quien, aCredito)
        const servicio = buscar('ServicioVentas')
        const pagado = aCredito ? undefined : como
        // One in four sales starts as a quotation that is then confirmed; both ways must end in
        // the same figures.
        const venta: DetalleVenta = cada(4)
          ? await servicio.confirmarCotizacion(await servicio.guardarCotizacion(nuevo), nuevo, pagado)
          : await servicio.crearVenta(nuevo, pagado)
        // Serial numbers are handed over after the sale, since `vender` needs the finished sale to
        // tie them to.
        for (const { clase, series } of movidas)
          if (series.length)
            await obtenerSeries().vender({ articulo: articulo(clase), series, mesesGarantia: 0 }, venta)
        const total = importe(movidas)
        expect(venta.total).toBe(total)
        const efectivo = !aCredito && enEfectivo ? total : 0
        notas.set(venta.idUuid, { movidas, quien, total, debe: aCredito ? total : 0, efectivo })
        mover(movidas, -1)
        alVender(movidas, 1)
        cajon += efectivo
        if (aCredito) deben[quien] += total
      },
      async cancelar() {
        const [uuid, nota] = una([...notas]) ?? []
        if (!uuid || !nota) return
        await cancelarVenta(await completa(uuid), permiso)
        notas.delete(uuid)
        // The pieces return to the branch they were taken from, wherever the till stands now.
        mover(nota.movidas, 1)
        alVender(nota.movidas, -1)
        cajon -= nota.efectivo
        deben[nota.quien] -= nota.debe
      },
      async abonar() {
        const venta = una(deCredito())
        if (!venta) return
        const nota = notas.get(venta.idUuid)!
        // Either all of it or half, rounded up to whole pesos: of 29 owed, 15 are paid and 14
        // remain.
        const monto = cada(2) ? nota.debe : Math.ceil(nota.debe / 2)
        const enEfectivo = !cada(3)
        await registrarAbono(venta, { monto, metodoPago: enEfectivo ? 'EFECTIVO' : 'TRANSFERENCIA' })
        nota.debe -= monto
        deben[nota.quien] -= monto
        if (!enEfectivo) return
        nota.efectivo += monto
        cajon += monto
      },
      async quitarAbono() {
        const elegido = una(
          ventas.abonos.filter(({ abono, uuidVenta }) => !estaAnulado(abono) && notas.has(uuidVenta)),
        )
        if (!elegido) return
        const { abono, uuidVenta } = elegido
        await anularAbono(abono, permiso)
        const nota = notas.get(uuidVenta)!
        nota.debe += abono.montoAbono
        deben[nota.quien] += abono.montoAbono
        if (abono.metodoPago !== 'EFECTIVO') return
        nota.efectivo -= abono.montoAbono
        cajon -= abono.montoAbono
      },
      // Takes notes that owe nothing, and skips those sold on credit even when they are paid off.
      async corregirPago() {
        const [uuid, nota] = una([...notas].filter(([, { debe }]) => !debe)) ?? []
        const venta = uuid && (await completa(uuid))
        if (!venta || !nota || venta.formaPago === 'CREDITO') return
        const { enEfectivo, como } = pago()
        await cambiarFormaPago(venta, como, permiso)
        const efectivo = enEfectivo ? nota.total : 0
        // Books just the difference: 232 changed from cash to card gives 0 - 232, and from card to
        // card nothing.
        cajon += efectivo - nota.efectivo
        nota.efectivo = efectivo
      },
      /** Pieces come back, or others are added, wherever this till stands by now. */
      async cambiarNota() {
        const venta = una(deCredito())
        const nota = venta && notas.get(venta.idUuid)!
        // Notes with serial numbers are left out, and further down TALADRO isn't offered as an
        // addition.
        if (!nota || nota.movidas.some(({ series }) => series.length)) return
        const anterior = await completa(venta.idUuid)
        // Either a new article is added from this branch, or the first line loses one piece.
        const nueva = cada(2) ? tomar(TODAS.filter(clase => clase !== 'TALADRO')) : undefined
        const [primera, ...resto] = nota.movidas
        const quedan = nueva
          ? [...nota.movidas, nueva]
          : [{ ...primera!, cantidad: primera!.cantidad - 1 }, ...resto].filter(
              ({ cantidad }) => cantidad > 0,
            )
        const total = importe(quedan)
        // The note may not become smaller than what has been paid on it: with 232 in total and 174
        // paid, dropping a piece would leave 116, so it is skipped.
        if (!quedan.length || total < nota.total - nota.debe) return
        // Items and `movidas` are matched by position, so both must keep the same order. Here a
        // first line that falls to 0 disappears from both, and a new line goes to the end of both.
        const conservadas = anterior.items.flatMap((item, i) => {
          const cantidad = nueva || i ? item.cantidad : item.cantidad - 1
          // A set has its pieces in it.
          const { componentesKit } = renglon({ ...nota.movidas[i]!, cantidad })
          return cantidad > 0 ? { ...item, cantidad, componentesKit } : []
        })
        const lineas = [...conservadas, ...(nueva ? [renglon(nueva)] : [])]
        const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
        await guardarCredito(anterior, { ...documento([], nota.quien, true), lineas, totales }, permiso)
        // Putting everything back and taking the new set leaves the net difference on the shelves,
        // with each line in its own branch.
        mover(nota.movidas, 1)
        mover(quedan, -1)
        alVender(nota.movidas, -1)
        alVender(quedan, 1)
        deben[nota.quien] += total - nota.total
        // The new values are worked out before anything is assigned, so `nota.total` is still the
        // old total here, as it has to be in the line above.
        Object.assign(nota, { movidas: quedan, debe: nota.debe + total - nota.total, total })
      },
      async unir() {
        // The two draws may hit the same note, or two that can't be merged; then nothing is done.
        const dos = [una(deCredito()), una(deCredito())].flatMap(venta => venta ?? [])
        if (dos.length < 2 || dos[0] === dos[1] || fallaAlUnir(dos)) return
        const suyas = dos.map(({ idUuid }) => notas.get(idUuid)!)
        const unida = await unirNotas(await Promise.all(dos.map(({ idUuid }) => completa(idUuid))))
        for (const { idUuid } of dos) notas.delete(idUuid)
        const total = (cual: 'total' | 'debe' | 'efectivo') =>
          suyas.reduce((suma, nota) => suma + nota[cual], 0)
        // The sums of both notes go into one. Cash, debts, revenue and shelves aren't touched, as
        // merging moves neither money nor goods; `movidas` keeps the order of the notes for the
        // matching by position.
        notas.set(unida.idUuid, {
          movidas: suyas.flatMap(({ movidas }) => movidas),
          quien: suyas[0]!.quien,
          ...{ total: total('total'), debe: total('debe'), efectivo: total('efectivo') },
        })
      },
      async recibir() {
        const llegan = [azar.uno(TODAS), azar.uno(TODAS)].map((clase): Movida => {
          const cantidad = azar.entero(2, 9)
          // The counter runs through the whole test, so no serial number comes twice.
          const nuevas = Array.from({ length: clase === 'TALADRO' ? cantidad : 0 }, () => `T-${++numero}`)
          return { clase, talla: azar.uno(CLASES[clase].tallas), cantidad, sucursal: aqui, series: nuevas }
        })
        const total = redondear2(llegan.reduce((suma, { cantidad }) => suma + cantidad * COMPRA, 0))
        const [aCredito, deCaja] = [cada(2), cada(2)]
        // The cost is typed with VAT (11.6) or without it (10), and what is owed or paid follows
        // from that.
        const conIva = cada(2)
        const ingreso = await obtenerIngresos().crearIngreso(
          {
            ...{ idProveedor, aCredito, deCaja, conIva, fecha: new Date() },
            ...{ referencia: '', observaciones: '', folioProveedor: '', uuidCfdi: '' },
            lineas: llegan.map(({ clase, talla, cantidad, series }) => ({
              articulo: articulo(clase),
              variante: varianteDe(clase, talla),
              costo: conIva ? COMPRA : CUESTA,
              ...{ cantidad, series, nota: '' },
            })),
          },
          { via: 'derecho' } as never,
        )
        const suyos = obtenerIngresos()
          .lineasDe(ingreso)
          .flatMap(({ idLote }) => idLote ?? [])
        // The new lots enter the notebook empty, before `mover` looks them up and fills them.
        for (const id of suyos) lotes.push({ id, en: new Map() })
        // Lots are dealt out in line order, so two lines of CREMA in one delivery get one each.
        const conLote = llegan.map(movida =>
          movida.clase === 'CREMA' ? { ...movida, lote: suyos.shift() } : movida,
        )
        mover(conLote, 1)
        comprado = redondear2(comprado + ingreso.totalCosto)
        const pagado = conIva ? total : redondear2(ingreso.totalCosto)
        // On credit the debt grows, from the drawer the cash falls; if it is neither, the money
        // came from elsewhere and the notebook books nothing.
        if (aCredito) debemos = redondear2(debemos + pagado)
        else if (deCaja) cajon = redondear2(cajon - pagado)
        if (!cada(3)) return
        // It was the wrong delivery.
        if (cada(2)) await operarEn(azar.uno([MATRIZ, norte]))
        // Perhaps done from the other branch, but the pieces must leave the shelf where they were
        // received.
        await obtenerIngresos().cancelarIngreso(ingreso, permiso)
        mover(conLote, -1)
        comprado = redondear2(comprado - ingreso.totalCosto)
        if (aCredito) debemos = redondear2(debemos - pagado)
        else if (deCaja) cajon = redondear2(cajon + pagado)
      },
      async devolver() {
        const movida = tomar()
        if (!movida) return
        const { clase, talla, cantidad, lote, series } = movida
        const enEfectivo = cada(2)
        const devolucion = await obtenerDevoluciones().registrar({
          proveedor: proveedores.porUuid(idProveedor)!,
          ...{ motivo: '', referencia: '', descontarDeuda: !enEfectivo, enEfectivo },
          lineas: [
            {
              articulo: articulo(clase),
              variante: varianteDe(clase, talla),
              costo: COMPRA,
              cantidad,
              lote,
              series,
            },
          ],
        })
        const total = redondear2(cantidad * COMPRA)
        // 1 writes the return, -1 undoes it. Three pieces are 34.8: in cash the drawer gains them,
        // otherwise the debt falls by them and may drop below zero.
        const anotar = (signo: 1 | -1) => {
          mover([movida], signo === 1 ? -1 : 1)
          if (enEfectivo) cajon = redondear2(cajon + signo * total)
          else debemos = redondear2(debemos - signo * total)
        }
        anotar(1)
        if (!cada(3)) return
        if (cada(2)) await operarEn(azar.uno([MATRIZ, norte]))
        await obtenerDevoluciones().cancelar(devolucion, permiso)
        anotar(-1)
      },
      async pagarProveedor() {
        // Half in whole pesos, so 34.8 owed gives 17. A debt at or below zero ends here.
        const monto = Math.floor(debemos / 2)
        if (monto <= 0) return
        const suyo = { ...proveedores.porUuid(idProveedor)!, esProveedor: true }
        await pagarDeuda(suyo, { monto, metodo: 'EFECTIVO', fuente: 'CAJA' }, permiso)
        debemos = redondear2(debemos - monto)
        cajon = redondear2(cajon - monto)
      },
      async traspasar() {
        const movida = tomar()
        if (!movida) return
        const destino = aqui === MATRIZ ? norte : MATRIZ
        const traspaso = new ControladorTraspaso()
        await traspaso.empezar({ origen: aqui, destino })
        const { clase, talla, cantidad, series } = movida
        const variante = varianteDe(clase, talla)?.idUuid
        // The line names no lot, yet the notebook expects the pieces from the one `tomar` chose,
        // the first with any left in this branch.
        const linea = { clave: nuevoUuid(), articulo: articulo(clase).idUuid, variante, cantidad, series }
        traspaso.f.cambiar('lineas', [linea])
        const id = (await traspaso.f.guardar())!
        traspaso.alCerrar()
        // Away first, then down at the destination, or the serial numbers would vanish from the
        // notebook.
        mover([movida], -1)
        mover([{ ...movida, sucursal: destino }], 1)
        if (!cada(3)) return
        // `regresarMercancia` gives the parts of the way back, and `registrarOperacion` is what
        // records them.
        const parte = await regresarMercancia(id)
        await registrarOperacion({ tipo: 'inventario.ajuste', descripcion: '', ...parte })
        mover([{ ...movida, sucursal: destino }], -1)
        mover([movida], 1)
      },
      async ajustar() {
        const movida = tomar()
        if (!movida) return
        const { clase, talla, cantidad, lote, series } = movida
        const motivo = azar.uno(['MERMA', 'CONTEO', 'ROBO_HORMIGA'])
        const variante = varianteDe(clase, talla)?.idUuid
        const linea = { articulo: articulo(clase), variante, lote, series, delta: -cantidad }
        await registrarAjusteStock([linea], motivo)
        mover([movida], -1)
        // Losses are valued at cost without VAT, 4 pieces being 40. A difference from counting
        // changes the stock but isn't counted as loss.
        if (motivo !== 'CONTEO') merma += cantidad * CUESTA
      },
      /** While it is counted the shop sells there, and whoever closes the count stands elsewhere. */
      async contar() {
        const clase = azar.uno(['CLAVO', 'PLAYERA'] as const)
        const talla = azar.uno(CLASES[clase].tallas)
        const sucursal = aqui
        const conteo = await obtenerConteos().crear('', '')
        const habia = hay.get(estante(clase, talla, sucursal)) ?? 0
        // Up to three more or fewer than the notebook has, but never below 0.
        const contado = Math.max(0, habia + azar.entero(-3, 3))
        const uuid = varianteDe(clase, talla)?.idUuid
        const linea = uuid ? { idUuid: uuid, articulo: articulo(clase).idUuid } : articulo(clase).idUuid
        await obtenerConteos().contar(conteo, linea, contado, { contados: 1, conDiferencia: 1 })
        await tareas.vender!()
        if (cada(2)) await operarEn(azar.uno([MATRIZ, norte]))
        await obtenerConteos().cerrar(conteo)
        // Closing applies the difference found, not the counted number: with 5 there, 7 counted
        // and 2 sold meanwhile, 5 - 2 + 2 = 5 remain. With 2 counted and 4 sold it ends at -2,
        // which is why `tomar` asks for more than 0.
        mover([{ clase, talla, sucursal, cantidad: contado - habia, series: [] }], 1)
      },
      async llevarACinta() {
        const movida = tomar()
        if (!movida) return
        const { clase, talla, cantidad: piezas, lote, series } = movida
        const [quien, id] = [azar.uno(NOMBRES), nuevoUuid()]
        const elegido = {
          articulo: articulo(clase),
          variante: varianteDe(clase, talla),
          piezas,
          lote,
          series,
        }
        const { articulo: suyo, partes } = await sacarArticulo(elegido, id)
        // The id is chosen beforehand, so that the same line can be found again below to be
        // removed.
        const cargo = { ...leerCargo(`${piezas * PAGA} ${clase}`), grupo: 'Otros', id, articulo: suyo }
        await agregarRenglon(cliente(quien), cargo, undefined, partes)
        mover([movida], -1)
        // The customer owes more, but revenue and sold pieces stay as they are: a charge on the
        // tape isn't a sale in the notebook.
        deben[quien] += piezas * PAGA
        if (!cada(2)) return
        if (cada(2)) await operarEn(azar.uno([MATRIZ, norte]))
        const renglonSuyo = (await leerRenglones(cliente(quien))).find(uno => uno.id === id)!
        await quitarRenglon(renglonSuyo, permiso)
        mover([movida], 1)
        deben[quien] -= piezas * PAGA
      },
      /** One piece comes back to wherever this till stands, for another one or for his money; or it was the wrong ticket. */
      async cambiar() {
        const [uuid, nota] = una([...notas].filter(([, { debe }]) => !debe)) ?? []
        if (!uuid || !nota) return
        const venta = await completa(uuid)
        const i = azar.entero(0, nota.movidas.length - 1)
        // `de` is the position of the line as text, so this too relies on items and `movidas`
        // being in the same order.
        const entra = loQueTiene(venta).find(({ de }) => de === `${i}`)!
        const suya = nota.movidas[i]!
        // Comes back to the branch where the till is now, which needn't be the one that sold it.
        const vuelve = { ...suya, cantidad: 1, sucursal: aqui, series: suya.series.slice(0, 1) }
        const otra = cada(2) ? tomar() : undefined
        const sale = otra && { ...otra, cantidad: 1, series: otra.series.slice(0, 1) }
        const cambio = await registrarCambio({
          ...{ idUuid: nuevoUuid(), venta, cliente: cliente(nota.quien).idUuid, nombreCliente: nota.quien },
          entra: { ...entra, cantidad: 1 },
          sale: sale && {
            ...{ de: '', articulo: articulo(sale.clase).idUuid, nombre: sale.clase, cantidad: 1, lotes: [] },
            variante: varianteDe(sale.clase, sale.talla)?.idUuid ?? '',
            ...{ precio: PAGA, sinIva: 100, costo: CUESTA },
          },
          series: { entran: vuelve.series, salen: sale?.series ?? [] },
          ...{ danada: false, forma: 'efectivo', motivo: 'Talla', vehiculo: '', autorizo: '' },
        })
        // No lot was named for the piece that goes out, so the notebook takes it from what the
        // exchange reports.
        const [lote] = cambio.salio[0]?.lotes ?? []
        // Piece for piece is even at 116 each and moves no money; without a piece in return 116
        // leave the drawer. Revenue and sold pieces are left alone in both cases.
        const anotar = (signo: 1 | -1) => {
          mover([vuelve], signo)
          if (sale) mover([{ ...sale, lote: lote?.lote }], signo === 1 ? -1 : 1)
          else cajon -= signo * PAGA
        }
        anotar(1)
        // An undone exchange leaves the note as it was, free for other tasks. One that stands
        // takes it out of play, because its `movidas` no longer say what the customer has.
        if (cada(2)) {
          if (cada(2)) await operarEn(azar.uno([MATRIZ, norte]))
          await anularCambio(cambio, permiso)
          anotar(-1)
        }
        // What was changed stays as it is.
        else notas.delete(uuid)
      },
      async gastar() {
        const monto = azar.entero(1, 300)
        await caja.registrarGasto({ monto, categoria: 'Hielo', concepto: '' })
        cajon -= monto
        gastos += monto
      },
      async entregar() {
        const { pendiente } = caja.resumen(new Date())
        // Half of the pending cash in whole pesos; an empty or negative drawer hands over nothing.
        const montoEntregado = Math.floor(pendiente / 2)
        if (montoEntregado < 1) return
        await caja.registrarEntrega({
          montoEntregado,
          montoReserva: 0,
          detalleReserva: '',
          observaciones: '',
        })
        cajon = redondear2(cajon - montoEntregado)
      },
      // Writes nothing in the notebook: a cut must leave all compared figures as they were.
      cortar: () => caja.registrarCorte(permiso),
    }
    // The notebook and the program must agree on the branch, or `tomar` would pick from one shelf
    // and the services take from another.
    async function operarEn(sucursal: string) {
      aqui = sucursal
      await buscar('PreferenciasApp').cambiar({ sucursalOperativa: sucursal })
    }

    /** What the program says of all that, and the notebook. */
    const comparar = async (donde: string) => {
      const uuids = TODAS.map(clase => articulo(clase).idUuid)
      const [deArticulo, deTalla, deLote] = await Promise.all([
        existenciasPorSucursal(uuids),
        existenciasPorSucursal(
          tallas.todos.map(({ idUuid }) => idUuid),
          'variante',
        ),
        existenciasPorSucursal(
          lotes.map(({ id }) => id),
          'lote',
        ),
      ])
      const dicho: Record<string, unknown> = {}
      const anotado: Record<string, unknown> = {}
      for (const sucursal of [MATRIZ, norte]) {
        for (const clase of TODAS) {
          const suyas = CLASES[clase].tallas.map(talla => hay.get(estante(clase, talla, sucursal)) ?? 0)
          // The whole article first, then its sizes: PLAYERA with 3 in M and 2 in G gives [5, 3,
          // 2], CLAVO with 4 gives [4]. The notebook's list is built in the same shape.
          dicho[`${clase} ${sucursal}`] = [
            deArticulo(articulo(clase).idUuid, sucursal),
            ...CLASES[clase].tallas.flatMap(talla => {
              const variante = varianteDe(clase, talla)
              return variante ? deTalla(variante.idUuid, sucursal) : []
            }),
          ]
          anotado[`${clase} ${sucursal}`] = [
            suyas.reduce((suma, una) => suma + una, 0),
            ...(suyas.length > 1 ? suyas : []),
          ]
        }
        dicho[`lotes ${sucursal}`] = lotes.map(({ id }) => deLote(id, sucursal))
        anotado[`lotes ${sucursal}`] = lotes.map(({ en }) => en.get(sucursal) ?? 0)
        // Both sides are sorted, since the order in which serial numbers are listed means nothing.
        dicho[`series ${sucursal}`] = obtenerSeries()
          .enSucursal(articulo('TALADRO'), sucursal)
          .map(({ serie }) => serie)
          .sort()
        anotado[`series ${sucursal}`] = [...series]
          .flatMap(([serie, suya]) => (suya === sucursal ? serie : []))
          .sort()
      }
      const { total } = caja.cuentas(new Date())
      const { total: cuentas } = await leerResumenNegocio({ desde, hasta: new Date() })
      dicho.dinero = {
        vendido: cuentas.pagado,
        cajon: redondear2(total.pendiente + total.reserva),
        deben: NOMBRES.map(nombre => redondear2(cliente(nombre).deudaCliente)),
        debemos: redondear2(proveedores.porUuid(idProveedor)!.deuda),
      }
      anotado.dinero = {
        vendido,
        cajon: redondear2(cajon),
        deben: NOMBRES.map(nombre => deben[nombre]),
        debemos,
      }
      // One comparison for everything, so a failure shows all figures that differ at once, under
      // the name of the step.
      expect(dicho, donde).toEqual(anotado)
    }

    // Selling and receiving are listed three times in all, the other tasks once, so that there is
    // enough stock and enough notes to work on.
    const nombres = [...Object.keys(tareas), 'vender', 'vender', 'recibir', 'recibir']
    // Two deliveries in each branch to begin with, so that the first steps find goods on either
    // side.
    for (let i = 0; i < 4; i++) {
      await operarEn(i % 2 ? norte : MATRIZ)
      await tareas.recibir!()
    }
    for (let paso = 1; paso <= PASOS; paso++) {
      // Moves the clock by up to three seconds, so that records made in different steps differ in
      // time.
      vi.setSystemTime(Date.now() + azar.entero(1, 3000))
      if (cada(4)) await operarEn(azar.uno([MATRIZ, norte]))
      const tarea = azar.uno(nombres)
      await tareas[tarea]!()
      await comparar(`step ${paso}: ${tarea}`)
    }
    expect(await revisarLibro()).toEqual([])

    const cuentas = await leerCuentas({ desde, hasta: new Date() })
    // Reduces what the various places say to the distinct values. A list of one value that equals
    // the notebook's means that they all agree and are right; a second value would show a place
    // that doesn't.
    const enTodos = (lugares: Record<string, unknown>) => [...new Set(Object.values(lugares))]
    expect({
      vendido: enTodos(cuentas.vendido),
      costo: enTodos(cuentas.costo),
      merma: enTodos(cuentas.merma),
      gastos: enTodos(cuentas.gastos),
      malSumados: cuentas.malSumados,
    }).toEqual({
      vendido: [vendido],
      costo: [[...vendidas.values()].reduce((suma, piezas) => suma + piezas * CUESTA, 0)],
      merma: [merma],
      gastos: [gastos],
      malSumados: [],
    })
  },
  300_000,
)

/*
 * Drives a test shop through random sales, cancellations, receipts, adjustments, returns and
 * counts, and keeps a plain sum per article beside it. Each action first goes through the real
 * services and then, where goods moved, tells `mover` by how much. `ventas` and `ingresos` hold
 * the documents that a later action may still change, join or cancel, so an action takes out what
 * it has used up. The loop runs until enough movements are counted, and then stock, kardex balance
 * and sum must be the same for each article.
 */
import { expect, test } from 'vitest'
import { Azar } from '#bench/Azar'
import type { Articulo } from '#business/article/Articulo'
import type { Permiso } from '#business/consent/pedirPermiso'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { type LineaDocumento, leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import { leerKardex } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { creditoEditable, guardarCredito } from '#features/sales/changes/guardarCredito'
import { unirNotas } from '#features/sales/changes/unirNotas'
import type { NuevoDocumento } from '#features/sales/ServicioVentas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { ListaConteos } from './counts/ListaConteos'
import { type Ingreso, SIN_PAPELES } from './receipts/Ingreso'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { registrarAjusteStock } from './registrarAjusteStock'
import { ServicioDevoluciones } from './returns/ServicioDevoluciones'

/** `MOVIMIENTOS=10000` tries a whole month. */
const MOVIMIENTOS = Number(process.env.MOVIMIENTOS ?? 250)

test('after weeks of everything that moves goods, list, kardex and a plain sum agree', async () => {
  const azar = new Azar(20)
  const nombres = Array.from({ length: 12 }, (_, i) => `ARTICULO ${i}`)
  const caja = await abrirCaja({
    articulos: nombres.map(nombre => ({ nombre, stock: 50 })),
    clientes: [{ nombreCliente: 'ANA' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const proveedor = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const conteos = new ListaConteos()
  const devoluciones = new ServicioDevoluciones()
  // Starts at 50 because `abrirCaja` gave each article that stock; the two numbers must change
  // together.
  const suma = new Map(nombres.map(nombre => [caja.articulo(nombre).idUuid, 50]))
  const ventas: DetalleVenta[] = []
  const ingresos: Ingreso[] = []
  let hechos = 0
  // Counts article lines, not actions: a sale of three articles is three movements. The sum is
  // rounded each time, so that no binary remainder builds up.
  const mover = ({ idUuid }: Pick<Articulo, 'idUuid'>, delta: number) => {
    suma.set(idUuid, redondear3(suma.get(idUuid)! + delta))
    hechos++
  }
  const articulo = () => caja.articulo(azar.uno(nombres))
  // An article drawn twice falls out through the Set, so a document has one line per article and
  // may have fewer lines than were drawn.
  const varios = () => [...new Set(Array.from({ length: azar.entero(1, 4) }, articulo))]

  /** Four of ten on credit: those can be changed later, and joined. */
  const nueva = (): NuevoDocumento => {
    const lineas = varios().map(uno => ({
      ...leerLineaDocumento({ idArticulo: uno.idArticulo, nombreArticulo: uno.nombre, precioUnitario: 10 }),
      cantidad: azar.entero(1, 5),
    }))
    return {
      uuid: nuevoUuid(),
      lineas,
      totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
      idCliente: caja.cliente('ANA').idCliente,
      nombreCliente: 'ANA',
      descripcion: '',
      notas: '',
      aCredito: azar.siguiente() < 0.4,
    }
  }
  // Sale lines name their article by number while the sum is kept by UUID, hence the lookup.
  // `signo` is -1 for goods that leave and 1 for goods that come back.
  const moverLineas = (lineas: readonly LineaDocumento[], signo: 1 | -1) => {
    for (const { idArticulo, cantidad } of lineas)
      mover(buscar('ListaArticulos').porNumero(idArticulo!)!, signo * cantidad)
  }
  // Takes the sale out of the list, so a cancelled one is not drawn again. With no sales left the
  // answer is undefined.
  const sacar = () => ventas.splice(azar.entero(0, ventas.length - 1), 1)[0]
  // Asks the shop's present record of each sale, since the object kept in `ventas` is the one from
  // its creation.
  const deCredito = () => ventas.filter(({ idUuid }) => creditoEditable(caja.ventas.porUuid(idUuid)!))
  // `cambiarCredito` leaves the old object in `ventas`, so the lines have to be loaded anew before
  // they are counted back.
  const entera = async ({ idUuid }: DetalleVenta) =>
    (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!

  const acciones = {
    async vender() {
      const documento = nueva()
      ventas.push(await buscar('ServicioVentas').crearVenta(documento))
      moverLineas(documento.lineas, -1)
    },
    /** Pressed twice, it is still one. */
    async cancelar() {
      const venta = sacar()
      if (!venta) return
      // Read before cancelling: these are the lines whose goods come back.
      const { items } = await entera(venta)
      // Loads the sale again at each call, so the second press meets the sale as the first one
      // left it and must be refused.
      const cancelar = async () => cancelarVenta(await entera(venta), {} as Permiso<'acc.ventas.cancelar'>)
      await cancelar()
      await expect(cancelar()).rejects.toThrow()
      moverLineas(items, 1)
    },
    async cambiarCredito() {
      const venta = deCredito()[0]
      if (!venta) return
      const anterior = await entera(venta)
      const documento = nueva()
      await guardarCredito(anterior, documento, {} as never)
      // The old lines come back whole and the new ones go out whole. An article that goes from 3
      // pieces to 5 gets +3 and -5, which is the -2 that stock should show.
      moverLineas(anterior.items, 1)
      moverLineas(documento.lineas, -1)
    },
    /** The goods stay sold, and go back when the joined one is cancelled. */
    async unir() {
      const dos = deCredito().slice(0, 2)
      if (dos.length < 2) return
      const unida = await unirNotas(await Promise.all(dos.map(entera)))
      // Both give way to the joined sale. Left in the list, they could be cancelled on their own
      // and their goods would be counted back twice.
      for (const venta of dos) ventas.splice(ventas.indexOf(venta), 1)
      ventas.push(unida)
    },
    async recibir() {
      const lineas = varios().map(uno => ({
        articulo: uno,
        cantidad: azar.entero(1, 30),
        costo: azar.entero(1, 9),
        nota: '',
      }))
      const datos = {
        idProveedor: proveedor.idUuid,
        aCredito: azar.siguiente() < 0.5,
        lineas,
        ...SIN_PAPELES,
        conIva: true,
      }
      const ingreso = await obtenerIngresos().crearIngreso(datos, (await pedirIngreso([]))!)
      for (const linea of lineas) mover(linea.articulo, linea.cantidad)
      ingresos.push(ingreso)
    },
    async cancelarIngreso() {
      // With no receipts the splice takes nothing and `ingreso` is undefined, so the action ends
      // without a movement.
      const [ingreso] = ingresos.splice(azar.entero(0, ingresos.length - 1), 1)
      if (!ingreso) return
      const lineas = obtenerIngresos().lineasDe(ingreso)
      await obtenerIngresos().cancelarIngreso(ingreso, {} as Permiso<'acc.inventario.ajustar'>)
      // Here `idArticulo` is already the UUID, unlike in the lines of a sale, so it goes to
      // `mover` without a lookup.
      for (const { idArticulo, cantidad } of lineas) mover({ idUuid: idArticulo }, -cantidad)
    },
    async ajustar() {
      // Eighths bring in fractions that three decimals hold exactly, such as 3 / 8 = 0.375. A zero
      // is drawn too: it is handed over with the rest but must move nothing.
      const lineas = varios().map(uno => ({ articulo: uno, delta: azar.entero(-20, 20) / 8 }))
      await registrarAjusteStock(lineas, 'MERMA')
      for (const linea of lineas) if (linea.delta) mover(linea.articulo, linea.delta)
    },
    async devolver() {
      const lineas = varios().map(uno => ({ articulo: uno, cantidad: azar.entero(1, 4), series: [] }))
      await devoluciones.registrar({
        proveedor: proveedores.porUuid(proveedor.idUuid)!,
        lineas,
        motivo: '',
        referencia: '',
        descontarDeuda: true,
      })
      for (const linea of lineas) mover(linea.articulo, -linea.cantidad)
    },
    /** Meanwhile the shop goes on selling and taking sales back, and somebody closes the count twice. */
    async contar() {
      const conteo = await conteos.crear('', '')
      const contados = varios().map(uno => ({ uno, diferencia: azar.entero(-3, 3) }))
      for (const { uno, diferencia } of contados)
        await conteos.contar(conteo, uno.idUuid, uno.stock + diferencia, { contados: 1, conDiferencia: 1 })
      // Something may move between counting and closing, so the close must apply the difference
      // and not the counted total. With 50 in stock and 52 counted, a sale of 3 leaves 47, and
      // closing has to give 49.
      await azar.uno([acciones.vender, acciones.cancelar, acciones.cambiarCredito])()
      // Both closings start together, yet each difference is added to the sum just once below.
      await Promise.all([conteos.cerrar(conteo), conteos.cerrar(conteo)])
      for (const { uno, diferencia } of contados) if (diferencia) mover(uno, diferencia)
    },
  }

  // `vender` is among the values as well, so it fills four of twelve places and the shop has sales
  // to cancel, change and join.
  const usuales = [acciones.vender, acciones.vender, acciones.vender, ...Object.values(acciones)]
  while (hechos < MOVIMIENTOS) await azar.uno(usuales)()

  expect(await revisarLibro()).toEqual([])
  const cifras = await Promise.all(
    nombres.map(async nombre => {
      const { idUuid, idArticulo, stock } = caja.articulo(nombre)
      const kardex = (await leerKardex(idArticulo)).filter(({ anulado }) => !anulado)
      // Whoever adds up what he reads comes to the same, line by line.
      const siguen = kardex.every(
        ({ saldo, cantidad }, i) => redondear3((kardex[i - 1]?.saldo ?? 0) + cantidad) === saldo,
      )
      // If one line doesn't follow from the one before, `saldo` becomes false, which equals no
      // sum, and the article is reported below.
      return { nombre, stock, saldo: siguen && kardex.at(-1)?.saldo, suma: suma.get(idUuid) }
    }),
  )
  // Keeps only the articles that disagree, so a failure prints their names with the three figures
  // side by side.
  expect(cifras.filter(({ stock, saldo, suma: cuenta }) => stock !== cuenta || saldo !== cuenta)).toEqual([])
})

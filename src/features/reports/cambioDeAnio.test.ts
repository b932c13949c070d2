/*
 * Makes sales at random over the weeks around a New Year, writes them down in a plain notebook of
 * its own, and then holds the reports against that notebook. The clock is moved by hand: first
 * from sale to sale, then to three moments around midnight of 31 December at which the reports are
 * read for each period on offer. A figure passes if the sum of the notebook's sales in the same
 * days comes to the same cents, whether it is read from the summary, the statement, a spreadsheet
 * written and read back, or the history.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { xlsxReporte } from '#features/documents/exportarReporte'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { ControladorHistorialVentas } from '#features/sales/history/ControladorHistorialVentas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { sumarVentas } from '#features/sales/sumarVentas'
import { buscar, registrar } from '#registry'
import { leerTabla } from '#ui/files/leerTabla'
import { fechaIso } from '#ui/text/formato'
import { documentoResultados } from './income/documentoResultados'
import { leerEstadoResultados } from './income/estadoResultados'
import { leerResumenNegocio } from './menu/resumenNegocio'
import { obtenerPeriodoReportes, PERIODOS_REPORTE } from './PeriodoReportes'
import { articulosMasVendidos } from './top-sellers/articulosMasVendidos'
import { ParametrosReporte } from './warehouse/ParametrosReporte'
import { ventasPorPeriodo } from './warehouse/reportesVentas'

// Only Date is faked. Real timers go on running, so nothing awaited in the test can hang on a
// timer that nobody moves forward.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/**
 * What is paid with VAT. The articles are entered without it, 149.9 / 1.16 = 129.224…, so that
 * prices with endless decimals go through the totals and the reports.
 */
const PRECIOS = { Playera: 149.9, Huevo: 47.5, Clavo: 0.55 }
const VENDEDORES = ['Ana', 'Luis']
/**
 * Cells read back from a spreadsheet may be text, hence Number. Rounding the sum takes off what
 * adding decimals leaves behind, so that two sums can be compared exactly.
 */
const suma = <T>(de: Iterable<T>, cifra: (una: T) => unknown) =>
  redondear2([...de].reduce((total, una) => total + Number(cifra(una)), 0))

it('tells the owner the same in every report, its file and the history as a notebook, when the year turns', async () => {
  const azar = new Azar(4)
  vi.setSystemTime(new Date(2026, 10, 28, 9))
  const { articulo } = await abrirCaja({
    articulos: Object.entries(PRECIOS).map(([nombre, pagado]) => ({
      nombre,
      precioVenta: pagado / 1.16,
      precioCompra: pagado / 2,
    })),
  })
  registrar('ServicioCaja', new ServicioCaja())
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  await sucursales.carga
  await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
  const sesion = buscar('EstadoSesion')
  // Kept because each sale below signs in a copy of this user with another name.
  const dueno = sesion.usuarioActual
  const cuaderno: { uuid: string; dia: string; quien: string; donde: string; total: number }[] = []
  // The sale itself is given no date, so the clock has to be set before anything else here. User
  // and branch are changed before the sale too, since crearVenta is told neither of them.
  const vender = async (cuando: Date) => {
    vi.setSystemTime(cuando)
    const [quien, donde] = [azar.uno(VENDEDORES), azar.uno(sucursales.activas)]
    sesion.activarUsuarioLocal({ ...dueno, nombreCompleto: quien })
    await buscar('PreferenciasApp').cambiar({ sucursalOperativa: donde.idUuid })
    const lineas = Array.from({ length: azar.entero(1, 3) }, () => {
      const { idArticulo, nombre, precioVenta } = articulo(azar.uno(Object.keys(PRECIOS)))
      // The egg brings its own rate of 0. The others leave theirs undefined, beside the 16 that
      // the totals are given, so one ticket can mix both.
      const tasaIva = nombre === 'Huevo' ? 0 : undefined
      const linea = { idArticulo, nombreArticulo: nombre, precioUnitario: precioVenta, tasaIva }
      // Thousandths of a piece, down to 0.001: a line of nails can come to less than a cent.
      return { ...leerLineaDocumento(linea), cantidad: azar.entero(1, 7000) / 1000 }
    })
    // Either no discount or one of 37 cents, which seldom divides evenly among up to three lines.
    // The reports that split a ticket by article must still add up to its total.
    const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }, azar.entero(0, 1) * 0.37)
    const uuid = nuevoUuid()
    const textos = { nombreCliente: '', descripcion: '', notas: '' }
    await buscar('ServicioVentas').crearVenta({ uuid, lineas, totales, aCredito: false, ...textos })
    // The total is the one handed to the sale, not one read back, so the notebook doesn't depend
    // on what it is to check.
    cuaderno.push({ uuid, dia: fechaIso(cuando), quien, donde: donde.nombre, total: totales.total })
  }
  // Date carries the days over: of November, day 31 is 1 December, 61 is 31 December and 64 is 3
  // January. Within a day the hours run backwards, 18, 15, 12, so the sales aren't entered in the
  // order of their time.
  for (let dia = 28; dia < 65; dia++)
    for (let n = azar.entero(0, 3); n > 0; n--) await vender(new Date(2026, 10, dia, 9 + n * 3))
  // Two sales 200 ms apart, on both sides of midnight. This one also makes sure that 31 December
  // has a sale for the findIndex below: with none it would give -1, and splice would take out the
  // last sale instead.
  await vender(new Date(2026, 11, 31, 23, 59, 59, 900))
  await vender(new Date(2027, 0, 1, 0, 0, 0, 100))
  // The owner again, for the cancellation and for reading the reports.
  sesion.activarUsuarioLocal(dueno)
  // Taken back in January, it leaves the day on which it was sold.
  const [mala] = cuaderno.splice(
    cuaderno.findIndex(({ dia }) => dia === '2026-12-31'),
    1,
  )
  // The clock still stands at 1 January, where the last sale left it. The notebook has already
  // lost the sale, so its total may count in no period from here on.
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(mala!.uuid))!, {} as never)

  // One period and one history serve all the rounds, so whatever a former choice left behind would
  // show up in the next one.
  const periodo = obtenerPeriodoReportes()
  const historial = new ControladorHistorialVentas().lista
  for (const ahora of [
    new Date(2026, 11, 31, 23, 59),
    new Date(2027, 0, 1, 0, 1),
    new Date(2027, 0, 3, 20),
  ]) {
    // A minute before midnight, a minute after it, and the evening of the 3rd. At the first of
    // them the sales of January are already stored, though they lie ahead of the clock.
    vi.setSystemTime(ahora)
    for (const clave of Object.keys(PERIODOS_REPORTE) as (keyof typeof PERIODOS_REPORTE)[]) {
      periodo.fijar(clave, { desde: new Date(2026, 11, 24), hasta: new Date(2027, 0, 2) })
      const { dias } = periodo
      // Days written as year, month and day sort as text in the order of time, '2026-12-31' before
      // '2027-01-01', so the filter can compare them as they are. Both ends belong to the period.
      const [desde, hasta] = [fechaIso(dias.desde), fechaIso(dias.hasta)]
      const suyas = cuaderno.filter(({ dia }) => dia >= desde && dia <= hasta)
      const total = suma(suyas, una => una.total)

      const resumen = await leerResumenNegocio(dias)
      const estado = await leerEstadoResultados(dias)
      // The first two cells of each row, as label and amount. Should a label come twice, the later
      // row would win.
      const enExcel = new Map(
        leerTabla(xlsxReporte(await documentoResultados(estado)), 'a.xlsx') as [string, string][],
      )
      // Keyed by the place a figure was read, so that a failing comparison names the report that
      // differs.
      const vistos: Record<string, number> = {
        inicio: resumen.total.pagado,
        'por día': suma(resumen.porDia.values(), Number),
        estado: estado.vendido,
        'estado en Excel': Number(enExcel.get('Vendiste')),
        'más vendidos': suma(await articulosMasVendidos(dias, 50), una => una.pagado),
      }
      for (const agrupar of ['articulo', 'departamento', 'dia'] as const) {
        const hoja = await ventasPorPeriodo({ ...new ParametrosReporte(), dias, agrupar })
        const [columnas, ...filas] = leerTabla(xlsxReporte(hoja), 'a.xlsx')
        const importes = filas.map(fila => fila[columnas!.indexOf('Importe')])
        // The last row holds the total. It must be taken off before the others are added up in the
        // next line, or the sum would be double.
        vistos[`${agrupar}, total`] = Number(importes.pop())
        vistos[`${agrupar}, sumado`] = suma(importes, Number)
      }
      historial.fijarPeriodo('fechas', dias)
      for (const donde of ['Matriz', 'Norte']) {
        historial.elegir({ clave: 'sucursal' }, donde)
        const deAhi = suyas.filter(una => una.donde === donde)
        expect(sumarVentas(historial.visibles).total, donde).toBe(suma(deAhi, una => una.total))
      }
      // A seller without sales in these days may have no row at all, and counts as 0 like an empty
      // part of the notebook.
      const porVendedor = await obtenerLineasVendidas().sumar(dias, 'vendedor')
      const deCadaUno = VENDEDORES.map(quien => porVendedor.find(una => una.clave === quien)?.pagado ?? 0)
      expect(deCadaUno).toEqual(
        VENDEDORES.map(quien =>
          suma(
            suyas.filter(una => una.quien === quien),
            una => una.total,
          ),
        ),
      )
      // The expected object has the same keys with the one total under each, so a single
      // comparison covers them all.
      expect(vistos, `${fechaIso(ahora)} ${clave}`).toEqual(
        Object.fromEntries(Object.keys(vistos).map(lugar => [lugar, total])),
      )
      // Beside the money, the number of sales, and the last figure of the statement as it stands
      // in the file.
      expect([resumen.total.ventas, Number(enExcel.get('Te queda'))]).toEqual([suyas.length, estado.neta])
    }
  }
})

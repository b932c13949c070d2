/*
 * Picks a customer's sheets by day and place and turns them into one PDF. The dialog's answer goes
 * through the filter, the chosen sheets are completed, and the generated document is handed to the
 * viewer. Both lists must be loaded first, because the filter reads them synchronously.
 */
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { sumarDias } from '#data/database/tiempo'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { direccionAparte } from '#features/customers/textoSucursal'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { avisoError } from '#ui/dialogs/avisos'
import { ejecutarConProgreso, elegirPeriodoSucursales } from '#ui/dialogs/dialogos'
import type { PeriodoSucursales } from '#ui/dialogs/preguntas'
import { esParaMi, veEquipo } from './exigirSuyo'
import { fechaDeHoja, type Hoja, obtenerListaHojas } from './ListaHojas'

/** The work for a customer on these days, and at these of his places. */
export function hojasDelPeriodo(
  { idUuid }: Pick<Cliente, 'idUuid'>,
  { desde, hasta, todas, sucursales }: PeriodoSucursales,
): Hoja[] {
  // The last day counts whole: with 31 January as the end, the bound is 1 February, so a sheet of
  // 31 January at 20:00 is in.
  const fin = sumarDias(hasta, 1)
  return obtenerListaHojas()
    .por('cliente', idUuid)
    .filter(({ persona }) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo'))
    .filter(hoja => {
      const fecha = fechaDeHoja(hoja)
      // A sheet without a known place gives undefined here, which the set of chosen places may
      // itself contain.
      const lugar = obtenerListaSucursalesCliente().porUuid(hoja.lugar)?.idSucursal
      // A sheet without a date passes whatever the days are; the place must still match.
      return (!fecha || (fecha >= desde && fecha < fin)) && (todas || sucursales.has(lugar))
    })
}

/** Asks for the days and the places, and shows it as one document. */
export async function historialHojasCliente(cliente: Cliente): Promise<void> {
  const [lugares, hojas] = [obtenerListaSucursalesCliente(), obtenerListaHojas()]
  await Promise.all([lugares.carga, hojas.carga])
  const titulo = `Historial de hojas · ${nombreVisible(cliente)}`
  const eleccion = await elegirPeriodoSucursales(
    titulo,
    lugares.deCliente(cliente).map(uno => ({
      id: uno.idSucursal,
      nombre: uno.nombreSucursal,
      direccion: direccionAparte(uno),
    })),
  )
  // Nothing chosen means nothing generated, and no error message.
  if (!eleccion) return
  try {
    const pdf = await ejecutarConProgreso('Generando historial PDF…', async () => {
      const { generarHistorialHojas } = await import('./papers/pdfHistorialHojas')
      // The paper gets the same exclusive end as the filter.
      const rango = { desde: eleccion.desde, hasta: sumarDias(eleccion.hasta, 1) }
      // Listed sheets may lack their reports, so they are completed before printing.
      const suyas = await hojas.completar(hojasDelPeriodo(cliente, eleccion))
      return generarHistorialHojas(nombreVisible(cliente), suyas, {
        periodo: rango,
        sucursal: eleccion.todas ? '' : eleccion.resumen,
      })
    })
    await abrirPdfEnVisor(pdf, `historial_hojas_cliente_${cliente.idUuid.slice(-8)}.pdf`, { de: cliente })
  } catch (error) {
    await avisoError('No se pudo generar el PDF', { titulo, error })
  }
}

/*
 * Fills the parking yard through its two lists: tickets that began some minutes ago, then monthly
 * passes around their due date.
 */
import { obtenerBoletos } from '#features/modules/parking/ListaBoletos'
import { obtenerPensiones } from '#features/modules/parking/Pension'

const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000)

/** Three vehicles in the yard, and three passes. */
export async function surtirPatio(): Promise<void> {
  const boletos = obtenerBoletos()
  for (const [placa, tipoVehiculo, minutos] of [
    ['TAX-4471', 'auto', 155],
    ['', 'moto', 42],
    ['VN-20-981', 'camioneta', 6],
  ] as const) {
    // Asked for inside the loop, after the ticket before it has been saved.
    const folio = await boletos.siguienteFolio()
    await boletos.guardar(boletos.nuevo({ folio, placa, tipoVehiculo, entrada: hace(minutos) }))
  }
  const pensiones = obtenerPensiones()
  for (const [placa, nombreCliente, cajon, dias] of [
    ['ABC-123', 'Ana López', 'A4', -2],
    ['GTR-881', 'Taller Ruiz', 'B1', 3],
    ['MX-55-10', 'Beto Díaz', '', 21],
  ] as const) {
    // A negative number of minutes looks ahead: 3 days give hace(-4320), three days from now, and
    // -2 give two days ago.
    const fechaVencimiento = hace(-dias * 1440)
    await pensiones.guardar(
      pensiones.nuevo({ placa, nombreCliente, cajon, cuotaMensual: 1200, fechaVencimiento }),
    )
  }
}

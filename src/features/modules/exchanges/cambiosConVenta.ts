import type { ConVenta } from '#business/document/conVentas'
import type { DetalleVenta, ResumenVenta } from '#business/document/DocumentoVenta'
import { idsConUnidas } from '#business/document/notasUnidas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { devueltoATarjeta } from './devueltoATarjeta'
import { diferenciaDe } from './diferenciaDe'
import { obtenerCambios } from './ListaCambios'
import { loDevuelto } from './loDevuelto'

const cambiosDe = (venta: Pick<ResumenVenta, 'idUuid' | 'unionDe'>) =>
  idsConUnidas(venta).flatMap(uuid => obtenerCambios().por('venta', uuid))

async function cambioDe(venta: DetalleVenta) {
  await obtenerCambios().carga
  // The last one first: it may have changed what another one had given.
  return cambiosDe(venta).toSorted((uno, otro) => Number(otro.fecha) - Number(uno.fecha))[0]
}

/** What came back of a sale was given back already: with other lines, or cancelled, the customer would get it twice. */
export const cambiosConVenta: ConVenta = {
  async falla({ antes }) {
    const cambio = antes && (await cambioDe(antes))
    return (
      cambio &&
      `De esta venta ya hubo un cambio o devolución. Anula primero ${cambio.folio} en «Cambios y garantías», y vuelve a intentarlo.`
    )
  },
  // Its lines would stand in the joined note as if all of them were still with the customer.
  async fallaAlUnir(venta) {
    const cambio = await cambioDe(venta)
    return cambio && `De ${venta.folio} ya hubo un cambio o devolución (${cambio.folio}): déjala aparte.`
  },
  async alFacturar(venta) {
    const cambio = await cambioDe(venta)
    return cambio && `Ya hubo un cambio o devolución (${cambio.folio}).`
  },
  async regresos(venta) {
    await obtenerCambios().carga
    return cambiosDe(venta).map(cambio => ({
      ...cambio,
      diferencia: diferenciaDe(cambio.entro[0], cambio.salio[0]),
      aTarjeta: devueltoATarjeta(cambio),
    }))
  },
  devuelto: loDevuelto,
  filtros: [
    {
      clave: 'cambios',
      etiqueta: 'Con cambio/dev.',
      icono: 'swap_horiz',
      raro: true,
      visible: () => moduloEnUso('cambios') && obtenerCambios().todos.length > 0,
      pasa: venta => cambiosDe(venta).length > 0,
    },
  ],
}

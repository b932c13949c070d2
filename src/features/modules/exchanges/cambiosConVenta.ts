import type { ConVenta } from '#business/document/conVentas'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtenerCambios } from './ListaCambios'

const cambiosDe = ({ idUuid, unionDe = [] }: Pick<ResumenVenta, 'idUuid' | 'unionDe'>) =>
  [idUuid, ...unionDe].flatMap(uuid => obtenerCambios().por('venta', uuid))

/** What came back of a sale was given back already: with other lines, or cancelled, the customer would get it twice. */
export const cambiosConVenta: ConVenta = {
  async falla({ antes }) {
    if (!antes) return undefined
    await obtenerCambios().carga
    const [cambio] = cambiosDe(antes)
    return (
      cambio &&
      `De esta venta ya hubo un cambio o devolución (${cambio.folio}): lo demás también se cambia ahí.`
    )
  },
  filtros: [
    {
      clave: 'cambios',
      etiqueta: 'Con cambio/dev.',
      icono: 'swap_horiz',
      visible: () => moduloEnUso('cambios') && obtenerCambios().todos.length > 0,
      pasa: venta => cambiosDe(venta).length > 0,
    },
  ],
}

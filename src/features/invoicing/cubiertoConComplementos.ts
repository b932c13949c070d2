import { dineroDe } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'
import { buscar } from '#registry'

/** How much of an invoice the tax authority knows as paid: that of a sale, or of lines of a tape. */
export const cubiertoConComplementos = ({ idUuid }: Pick<ResumenVenta, 'idUuid'>): number =>
  redondear2(
    buscar('ListaVentas')
      .abonos.filter(
        ({ abono, uuidVenta, factura }) =>
          (factura ?? uuidVenta) === idUuid && abono.estadoFacturaPago === 'TIMBRADA',
      )
      .reduce((suma, { abono }) => suma + dineroDe(abono), 0),
  )

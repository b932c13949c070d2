import type { Cliente } from '#business/customer/Cliente'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { elegirCliente } from '#features/customers/puertas'
import { elegirOpcion } from '#ui/dialogs/dialogos'

/** Who gets an invoice: nobody by name, or a customer of the catalogue. */
export type Receptor = { readonly cliente?: Cliente }

export async function elegirDelCatalogo(): Promise<Receptor | undefined> {
  const cliente = await elegirCliente({ titulo: 'Cliente a facturar' })
  return cliente && { cliente }
}

/** Of a sale without a customer nobody knows yet. Nothing where the user leaves it. */
export async function elegirReceptor({ folio, idCliente }: ResumenVenta): Promise<Receptor | undefined> {
  const quien = await elegirOpcion(`¿A quién se factura la venta ${folio}?`, [
    {
      valor: 'publico',
      etiqueta: 'Público en general',
      detalle: 'RFC XAXX010101000',
      icono: 'storefront',
    },
    {
      valor: 'catalogo',
      etiqueta: 'Elegir cliente del catálogo',
      // One that was sold to somebody stays in his.
      detalle: idCliente ? undefined : 'La venta queda en su historial (contado)',
      icono: 'person_search_outlined',
    },
  ])
  if (quien === 'publico') return {}
  return quien === 'catalogo' ? elegirDelCatalogo() : undefined
}

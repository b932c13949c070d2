/*
 * Prices the sale one article at a time: it finds a line without a price, asks for it, writes it
 * on the line and searches again. The search runs on the current lines, so each answer has to
 * leave its line marked as typed; otherwise a gift at 0 would be found again without end.
 */
import { runInAction } from 'mobx'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { netoDeLista, precioSinIva } from '#business/price/precioConIva'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { leerDinero } from '#ui/text/formato'
import type { PestanaVenta } from '../PestanaVenta'
import { cambiarPartida, conPrecioTecleado } from './lineas'

const pedirPrecio = async (nombre: string): Promise<number | undefined> => {
  const texto = await ingresarTexto({
    titulo: 'Falta su precio',
    etiqueta: `¿Cuánto cuesta ${nombre}?`,
    pista: 'Lo que paga el cliente',
    tipo: 'dinero',
    guardar: 'Seguir',
    // A typed 0 passes and is not the same as an unreadable text, which gives undefined.
    validar: escrito => (leerDinero(escrito) === undefined ? 'Escribe su precio; 0 si se regala' : undefined),
  })
  return texto === undefined ? undefined : leerDinero(texto)
}

/**
 * What only waits for its price, as the starter catalogue does, gets it before it is sold: in the document, and for good
 * from whoever may change products. False when somebody went back.
 */
export async function darPrecios(venta: PestanaVenta): Promise<boolean> {
  const siguiente = () =>
    venta.lineas.find(
      linea =>
        linea.precioUnitario <= 0 &&
        linea.precioFijo !== 'tecleado' &&
        articuloDeLinea(linea)?.precioVenta === 0,
    )
  for (let linea = siguiente(); linea; linea = siguiente()) {
    const articulo = articuloDeLinea(linea)!
    const pagado = await pedirPrecio(articulo.nombre)
    // Prices given before this one stay on their lines.
    if (pagado === undefined) return false
    // The customer's price includes VAT; lines and catalogue hold it without.
    const precioVenta = precioSinIva(pagado)
    const esta = linea
    runInAction(() =>
      venta.fijarLineas(
        cambiarPartida(venta.lineas, esta, otra =>
          conPrecioTecleado(otra, netoDeLista(precioVenta, articulo)),
        ),
      ),
    )
    // A 0 holds for this sale alone, so the catalogue goes on asking next time.
    if (pagado > 0 && puedeEditarArticulos())
      await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo, { precioVenta })
  }
  return true
}

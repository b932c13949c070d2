import { sePesa } from '#business/article/Articulo'
import { lineasComoSeLeen } from '#business/document/comoSeLee'
import { anticipoDe, nombrarAnticipo } from '#business/document/EncargoVenta'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { datosEmpresaDocumento } from '#business/paper/base'
import { redondear2 } from '#data/database/valores'
import { mostrarAlCliente } from '#features/devices/puertas'
import type { ContenidoPantallaCliente } from '#platform/PantallaCliente'
import { buscarOpcional } from '#registry'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import type { CobroVenta } from './CobroVenta'
import type { PestanaVenta } from './PestanaVenta'

/** More of them have no room there: the last ones are what is being scanned. */
const LINEAS = 30

interface Caja {
  readonly actual: PestanaVenta
  readonly cobro: CobroVenta
}

const sePesaEse = (idArticulo = 0): boolean => {
  const articulo = buscarOpcional('ListaArticulos')?.porNumero(idArticulo)
  return articulo !== undefined && sePesa(articulo)
}

/** What the customer reads: what he is buying, what it comes to, and then what he gets back. */
function contenidoPantallaCliente({ actual, cobro }: Caja): ContenidoPantallaCliente {
  const { nombre: titulo } = datosEmpresaDocumento()
  const { ultimo } = cobro
  if (ultimo) {
    const { cambio = 0 } = ultimo.pago
    return {
      titulo,
      total: formatearDinero(ultimo.venta.total - anticipoDe(ultimo.venta)),
      cambio: cambio > 0 ? formatearDinero(cambio) : undefined,
    }
  }
  const { lineas, descuento, encargo } = actual
  if (lineas.length === 0) return { titulo }
  return {
    titulo,
    lineas: [
      ...lineasComoSeLeen(lineas)
        .slice(-LINEAS)
        .map(linea => ({
          texto: `${cantidadPesada(linea.cantidad)} ${sePesaEse(linea.idArticulo) ? 'kg de' : '×'} ${nombreLineaConDetalle(linea)}`,
          importe: formatearDinero(
            redondear2(linea.cantidad * actual.conIva(linea.precioUnitario, linea.tasaIva)),
          ),
        })),
      ...(descuento > 0 ? [{ texto: 'Descuento', importe: formatearDinero(-descuento) }] : []),
      ...(encargo?.anticipo
        ? [{ texto: nombrarAnticipo(encargo), importe: formatearDinero(-encargo.anticipo) }]
        : []),
    ],
    total: formatearDinero(actual.porPagar),
  }
}

/** Keeps the customer's screen as the ticket is, unless another page has something for him. */
export const seguirPantallaCliente = (caja: Caja): (() => void) =>
  mostrarAlCliente(() => contenidoPantallaCliente(caja), { deFondo: true })

/*
 * Moves a delivery through its states and prints the slip that goes with it. Leaving, handing over
 * and bringing back all go through `cambiarUnaVez` on the list of deliveries, with `estado` as the
 * field in question and the other values written beside it. Printing changes no state: it loads
 * the sale if the delivery names one and takes the lines from there.
 */
import { nombresDePapel } from '#business/paper/base'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { imprimirRemisionTaller } from '#features/documents/puertas'
import { piezasSinPrecio } from '#features/pos/salidasDocumento'
import { buscar } from '#registry'
import { type Entrega, folioDe, obtenerEntregas } from './ListaEntregas'

/** The rider leaves with it. */
export const salirARuta = (entrega: Entrega) =>
  obtenerEntregas().cambiarUnaVez(entrega, 'estado', {
    estado: 'en_ruta',
    repartidor: entrega.repartidor || 'Moto 1',
    salida: new Date(),
  })

/** What the rider tells when he is back. */
type Entregado = Pick<Entrega, 'recibio' | 'cobrado' | 'trajoCasco' | 'muestraIgual'>

export const cerrarEntrega = (entrega: Entrega, contado: Entregado): Promise<Entrega> =>
  obtenerEntregas().cambiarUnaVez(entrega, 'estado', {
    ...contado,
    estado: 'entregado',
    entrega: new Date(),
  })

/**
 * The return is dated in `entrega` too, so that date doesn't tell a delivery from a return:
 * `estado` does.
 */
export const regresarPieza = (entrega: Entrega) =>
  obtenerEntregas().cambiarUnaVez(entrega, 'estado', {
    estado: 'devuelto_mostrador',
    incidencia: 'No coincidió con la muestra del mecánico',
    entrega: new Date(),
  })

/** What the workshop signs: every part, and no price. */
export async function verRemision(entrega: Entrega): Promise<void> {
  const { idVenta, folioVenta, direccion, cliente, taller, pideCasco, pideMuestra } = entrega
  const venta = idVenta ? await buscar('ServicioVentas').cargarVentaLocal(idVenta) : undefined
  // Awaited before `piezasSinPrecio` is called below; without a sale neither is loaded.
  if (venta) await Promise.all([obtenerRefacciones().fichas.carga, nombresDePapel()])
  // The one line of a slip without a sale, whether `idVenta` is empty or nothing was loaded for
  // it. Its number is the sale's folio or, lacking that, the delivery's own.
  const suelta = {
    cantidad: 1,
    unidad: 'PZA',
    numeroParte: folioVenta || folioDe(entrega),
    marca: '',
    descripcion: `Entrega en taller · ${direccion}`,
  }
  return imprimirRemisionTaller({
    de: buscar('ListaClientes').porUuid(cliente),
    folio: folioDe(entrega),
    taller,
    observaciones: [
      // Where its parts stand in the lines, nothing else names it, nor where it goes.
      venta && `Venta ${venta.folio}. Entrega en taller · ${direccion}.`,
      pideCasco && 'Solicitar casco usado al entregar.',
      pideMuestra && 'Comparar contra muestra física en bahía.',
    ]
      .filter(Boolean)
      .join(' '),
    unidad: '',
    placa: '',
    vin: '',
    piezas: venta ? piezasSinPrecio(venta.items) : [suelta],
  })
}

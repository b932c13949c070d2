import { precioHoy } from '#business/price/precioHoy'
import { textoPorMedida } from '#business/price/textoPorMedida'
import { totalAcordado } from '#business/price/totalAcordado'
import { leerDinero } from '#ui/text/formato'
import type { Renglon } from './Renglon'
import { Renglones } from './Renglones'

interface Documento {
  leer: () => readonly Renglon[]
  poner: (renglones: readonly Renglon[]) => unknown
  /** What its customer pays, where he may have prices of his own. */
  precioDe?: (...de: Parameters<typeof precioHoy>) => number
}

const deHoy: Documento['precioDe'] = (...de) => precioHoy(...de).pagado

/** Lines of what a customer gets later: each costs what it does today, unless somebody types what else was agreed. */
export const renglonesDeVenta = ({ precioDe = deHoy, ...documento }: Documento): Renglones<Renglon> => {
  const renglones: Renglones<Renglon> = new Renglones({
    ...documento,
    nuevo: (_, precio = '') => ({ precio }),
    valor: ({ precio = '', cantidad, variante }, articulo) =>
      leerDinero(precio) ??
      (articulo ? precioDe(articulo, cantidad || 1, renglones.varianteDe({ variante })) : 0),
    sumar: () => totalAcordado(lineasAcordadas(renglones)),
    defecto: ({ texto, precio = '' }) =>
      // Nothing is an answer, too: what a warranty covers.
      texto !== undefined && leerDinero(precio) === undefined ? 'escribe cuánto paga el cliente' : undefined,
    // The same price as the line will have.
    deHallado: articulo => [textoPorMedida(precioDe(articulo, 1), articulo)],
    anteCliente: true,
    // As the till sells it.
    conFracciones: true,
    conServicios: true,
    conTextos: true,
    conVariantes: true,
  })
  return renglones
}

/**
 * They as the record keeps them: with what the customer pays for one, whatever it costs by then. `lineas` are those that are being
 * saved: what is scanned meanwhile isn't among them.
 */
export const lineasAcordadas = (renglones: Renglones<Renglon>, lineas = renglones.todos) =>
  lineas.map(renglon => ({
    articulo: renglon.articulo ?? '',
    variante: renglon.variante ?? '',
    nombre: renglones.nombreDe(renglon),
    cantidad: renglon.cantidad,
    precio: renglones.valorDe(renglon),
  }))

import { medidaDeClave, seVendePorKilo } from '#business/article/claveDeMedida'
import type { PrecargaArticulo } from '#features/catalogue/editor/DatosArticulo'
import type { LineaLeida } from './DocumentoCompra'

/** Many suppliers have no code of their own for what has one on the package. */
const CODIGO_BARRAS = /^(\d{8}|\d{12,14})$/

const POR_PIEZA = { unidadMedida: 'PIEZA', permiteDecimales: false, usaBascula: false }
const SERVICIOS = ['E48', 'ACT']

/** A product that nobody knew yet begins with what its invoice tells of it. */
export function articuloDeLinea(linea: LineaLeida): PrecargaArticulo {
  const { codigo, descripcion, claveProdServ, claveUnidad = '', tasaIva, exento } = linea
  const unidadMedida = medidaDeClave(claveUnidad)
  return {
    nombre: descripcion.toUpperCase(),
    codigoBarras: CODIGO_BARRAS.test(codigo) ? codigo : undefined,
    datos: {
      ...(claveProdServ && { claveProdServ }),
      // He sells boxes, the shop what is in them.
      ...(claveUnidad && !claveUnidad.startsWith('X') && { claveUnidad }),
      // Also in a shop whose new products are mostly weighed.
      ...(claveUnidad &&
        (unidadMedida
          ? { unidadMedida, permiteDecimales: true, usaBascula: seVendePorKilo(unidadMedida) }
          : POR_PIEZA)),
      ...(SERVICIOS.includes(claveUnidad) && { esServicio: true }),
      ...(tasaIva === 0 && { tasaIva: exento ? ('exento' as const) : ('0' as const) }),
    },
    // Its pieces come with the receipt.
    deRenglon: true,
  }
}

import { medidaDeClave, seVendePorKilo } from '#business/article/claveDeMedida'
import type { DatosArticulo, PrecargaArticulo } from '#features/catalogue/editor/DatosArticulo'
import type { LineaLeida } from './DocumentoCompra'

/** Many suppliers have no code of their own for what has one on the package. */
const CODIGO_BARRAS = /^(\d{8}|\d{12,14})$/

const POR_PIEZA = { unidadMedida: 'PIEZA', permiteDecimales: false, usaBascula: false }
const SERVICIOS = ['E48', 'ACT']
/** Freight and the deposit for bottles, whatever unit their supplier gives them. */
const ES_CARGO =
  /^(FLETE|MANIOBRAS?)\b|\bDEP[OÓ]SITO\b.*\b(ENVASE|CASCO|REJA|BOTELLA)|\b(ENVASE|CASCO|REJA)S?\b.*\bDEP[OÓ]SITO\b/i

/** A product that nobody knew yet begins with what its invoice tells of it; `costo` is that of one piece. */
export function articuloDeLinea(
  linea: LineaLeida,
  costo?: Pick<DatosArticulo, 'costo' | 'costoConIva'>,
): PrecargaArticulo {
  const { codigo, descripcion, claveProdServ, claveUnidad = '', tasaIva, exento } = linea
  const unidadMedida = medidaDeClave(claveUnidad)
  const esServicio = SERVICIOS.includes(claveUnidad) || ES_CARGO.test(descripcion)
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
      // Nobody buys it here: it only adds to what the goods cost.
      ...(esServicio ? { esServicio, precio: '0' } : costo),
      ...(tasaIva === 0 && { tasaIva: exento ? ('exento' as const) : ('0' as const) }),
    },
    // Its pieces come with the receipt.
    deRenglon: true,
  }
}

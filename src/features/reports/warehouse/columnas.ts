import { seVeCosto, seVeUtilidad } from '#business/article/visibilidad'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { archivoDeDias } from '#business/paper/archivoDeDias'
import { redondear6 } from '#data/database/valores'
import type { SeccionReporte } from '#ui/lists/celdas'

type Columna = SeccionReporte['columnas'][number]
const columna = (etiqueta: string, clave: string, formato: Columna['formato'], ancho: number): Columna => ({
  etiqueta,
  clave,
  formato,
  ancho,
})

/** Those that many reports have. */
export const C = {
  sku: columna('SKU', 'sku', 'texto', 1.1),
  nombre: columna('Artículo', 'nombre', 'texto', 3),
  departamento: columna('Depto', 'departamento', 'texto', 1.2),
  ubicacion: columna('Ubic.', 'ubicacion', 'texto', 0.9),
  stock: columna('Stock', 'stock', 'cantidad', 0.8),
  minimo: columna('Mín.', 'minimo', 'cantidad', 0.7),
  costo: columna('Costo s/IVA', 'costo', 'moneda', 1),
  precio: columna('Precio c/IVA', 'precio', 'moneda', 1),
  valorCosto: columna('Valor costo', 'valorCosto', 'moneda', 1.2),
  valorVenta: columna('Valor venta', 'valorVenta', 'moneda', 1.2),
  cantidad: columna('Cantidad', 'cantidad', 'cantidad', 0.9),
  pagado: columna('Importe', 'pagado', 'moneda', 1.1),
  utilidad: columna('Utilidad', 'utilidad', 'moneda', 1.1),
  margen: columna('Margen', 'margen', 'porcentaje', 0.8),
  otra: columna,
}

const DE_COSTO = [
  'costo',
  'ivaCompra',
  'totalCompra',
  'valorConsignado',
  'valorCosto',
  'reposicion',
  'costoVendido',
  'promedio',
]
const DE_UTILIDAD = ['utilidad', 'margen']

/** What goods cost is nobody's business who may not know it: neither on the screen nor on paper or in a file. */
export const sinLoReservado = (seccion: SeccionReporte): SeccionReporte => {
  const ocultas = [...(seVeCosto() ? [] : DE_COSTO), ...(seVeUtilidad() ? [] : DE_UTILIDAD)]
  return { ...seccion, columnas: seccion.columnas.filter(({ clave }) => !ocultas.includes(clave)) }
}

/** Goods are weighed: cents would lose grams. */
export const sumarDe = <F extends object>(filas: readonly F[], clave: keyof F): number =>
  redondear6(filas.reduce((suma, fila) => suma + Number(fila[clave] ?? 0), 0))

/** A row that adds up these columns. */
export const totalesDe = <F extends object, K extends keyof F>(
  filas: readonly F[],
  nombre: string,
  claves: readonly K[],
) =>
  ({
    nombre,
    ...Object.fromEntries(claves.map(clave => [clave, sumarDe(filas, clave)])),
  }) as { nombre: string } & Record<K, number>

interface Hoja extends Omit<DocumentoReporte, 'resumen'> {
  /** The day or days that it tells of, for the name of its file. */
  readonly dias?: readonly Date[]
  /** At the end: only for whoever may know costs, or what is earned. */
  readonly resumen?: readonly (readonly [etiqueta: string, valor: string, de?: 'costo' | 'utilidad'])[]
}

/** A report as whoever asks for it may see it. */
export function hoja({ secciones, resumen = [], nombreArchivo, dias, ...documento }: Hoja): DocumentoReporte {
  const seVe = { costo: seVeCosto(), utilidad: seVeUtilidad() }
  const { encabezados = [], notas = [] } = documento
  return {
    ...documento,
    encabezados: [...encabezados, ...notas],
    nombreArchivo: archivoDeDias(nombreArchivo, dias),
    secciones: secciones.map(sinLoReservado),
    resumen: resumen.flatMap(([etiqueta, valor, de]) =>
      de && !seVe[de] ? [] : [[etiqueta, valor] as const],
    ),
  }
}

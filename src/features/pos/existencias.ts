import { exigirBase } from '#data/database/BaseLocal'
import { formatearCantidad } from '#ui/text/formato'

interface SalidaArticulo {
  readonly nombre: string
  readonly cantidad: number
  readonly stock: number
  readonly esServicio: boolean
}

interface ResultadoExistencia {
  readonly permitido: boolean
  readonly advertencia: boolean
  readonly mensaje?: string
}

const SUFICIENTE: ResultadoExistencia = { permitido: true, advertencia: false }

const textoExistencia = (stock: number) =>
  formatearCantidad(Math.abs(stock - Math.round(stock)) <= 0.0001 ? Math.round(stock) : stock)

/** Whether that much can leave the shelf; where the shop may sell below zero, a shortage only warns. */
export function revisarExistencia(salida: SalidaArticulo, permitirNegativo: boolean): ResultadoExistencia {
  const { nombre, cantidad, stock, esServicio } = salida
  if (esServicio || cantidad <= stock + 0.0001) return SUFICIENTE
  const mensaje = `No hay existencia suficiente de ${nombre || 'el artículo'} (hay ${textoExistencia(stock)})`
  return { permitido: permitirNegativo, advertencia: permitirNegativo, mensaje }
}

/** The first refusal, else the first warning. */
export function revisarExistencias(
  salidas: readonly SalidaArticulo[],
  permitirNegativo: boolean,
): ResultadoExistencia {
  const resultados = salidas.map(salida => revisarExistencia(salida, permitirNegativo))
  return resultados.find(r => !r.permitido) ?? resultados.find(r => r.advertencia) ?? SUFICIENTE
}

/** Of these articles (UUID) those of which something has ever come in. Nobody counts the others: a new shop has no stock yet. */
export async function conEntradas(articulos: readonly string[]): Promise<ReadonlySet<string>> {
  if (articulos.length === 0) return new Set()
  const filas = await exigirBase().consultar<{ de: string }>(
    `SELECT DISTINCT de FROM libro WHERE cuenta = 'articulo' AND cantidad > 0 AND de IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(articulos)],
  )
  return new Set(filas.map(({ de }) => de))
}

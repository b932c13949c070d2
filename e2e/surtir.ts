import { generarTienda } from '#bench/generarTienda'
import { llenarCarpeta } from '#bench/llenarCarpeta'

const MEDIDAS = { articulos: 60, clientes: 20, ventas: 150, hoy: new Date() }

/** A small shop with a little of everything. */
export const surtir = (carpeta: string) => llenarCarpeta(carpeta, MEDIDAS)

export const { articulos, clientes } = generarTienda(MEDIDAS)
const articulo = articulos[0]!.idUuid
const cliente = clientes[0]!.idUuid

/** A record of that shop for the pages that show one. */
export const ejemplos: Record<string, string> = {
  '/detalle-articulo': articulo,
  '/actualizar-cliente': cliente,
}

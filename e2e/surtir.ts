import { generarTienda } from '#bench/generarTienda'
import { llenarCarpeta } from '#bench/llenarCarpeta'
import { surtirAlmacen } from './surtirAlmacen'

const MEDIDAS = { articulos: 60, clientes: 20, ventas: 150, hoy: new Date() }

const tienda = generarTienda(MEDIDAS)
export const { articulos, clientes } = tienda
const articulo = articulos[0]!.idUuid
const cliente = clientes[0]!.idUuid
const fiada = [...tienda.ventas()].find(venta => venta.formaPago === 'CREDITO')!.idUuid

/** A record of that shop for the pages that show one; those of the warehouse are known once a shop is filled. */
export const ejemplos: Record<string, string> = {
  '/detalle-articulo': articulo,
  '/actualizar-cliente': cliente,
  '/saldo-favor-cliente': cliente,
  '/cobranza/abonar': cliente,
  '/cobranza/cinta': cliente,
  '/abonos-venta': fiada,
}

/** A small shop with a little of everything. */
export async function surtir(carpeta: string) {
  await llenarCarpeta(carpeta, MEDIDAS)
  Object.assign(ejemplos, await surtirAlmacen(carpeta))
}

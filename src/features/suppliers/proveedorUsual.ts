import type { Articulo } from '#business/article/Articulo'
import type { Proveedor } from '#business/supplier/Proveedor'
import { cargarIngresos } from '#features/warehouse/puertas'
import { buscar, buscarOpcional } from '#registry'

/**
 * Who is asked for more of a product: the one that its record names, else who brought it the last time. Nobody buys from one who is
 * hidden.
 */
export function proveedorUsual(articulo: Articulo): Proveedor | undefined {
  const proveedores = buscar('ListaProveedores')
  const preferido = proveedores.porNumero(articulo.idProveedorPreferido ?? 0)
  if (preferido && !preferido.oculto) return preferido
  const ultimo = proveedores.porUuid(buscarOpcional('ServicioIngresos')?.ultimoProveedor(articulo) ?? '')
  return ultimo?.oculto ? undefined : ultimo
}

export const cargarProveedoresUsuales = () =>
  Promise.all([buscar('ListaProveedores').carga, cargarIngresos()])

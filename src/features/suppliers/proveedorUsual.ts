import type { Articulo } from '#business/article/Articulo'
import type { Proveedor } from '#business/supplier/Proveedor'
import { cargarIngresos } from '#features/warehouse/puertas'
import { buscar, buscarOpcional } from '#registry'

/** Who is asked for more of a product: the one that its record names, else who brought it the last time. */
export const proveedorUsual = (articulo: Articulo): Proveedor | undefined =>
  buscar('ListaProveedores').porNumero(articulo.idProveedorPreferido ?? 0) ??
  buscar('ListaProveedores').porUuid(buscarOpcional('ServicioIngresos')?.ultimoProveedor(articulo) ?? '')

export const cargarProveedoresUsuales = () =>
  Promise.all([buscar('ListaProveedores').carga, cargarIngresos()])

const base = [
  'sucursales',
  'configuracion',
  'departamentos',
  'productos',
  'historial_precios',
  'producto_variantes',
  'clientes',
  'proveedores',
  'vehiculos_catalogo',
  'producto_aplicaciones',
  'producto_codigos_equivalentes',
  'productos_relacionados',
  'vehiculos_cliente',
  'movimientos_cascos',
  'encargos_mostrador',
  'entregas_reparto',
  'crm_actividades',
  'crm_agenda',
  'crm_servicios',
  'licencias',
  'garantias_composturas',
  'etiquetas_cable',
  'etiquetas_cable_eventos',
  'series',
  'kits',
  'plantillas_venta',
  'grupos_etiquetas',
  'etiquetas',
  'producto_etiquetas',
  'crm_evidencias',
  'crm_materiales',
  'estac_tarifas',
  'estac_boletos',
  'estac_pensiones',
  'flota_unidades',
  'flota_asignaciones_dia',
  'flota_hojas_dia',
  'flota_hoja_fotos',
  'flota_hoja_fallos',
  'envases_retornables',
] as const

const mensuales = [
  'movimientos_inventario',
  'ventas',
  'venta_detalle',
  'devoluciones',
  'compras',
  'compra_detalle',
  'devoluciones_proveedor',
  'abonos',
  'acreedores',
  'movimientos_deuda',
  'lotes',
  'apartados',
  'jornada_empleados',
  'checadas',
  'complementos_pago',
  'notas_despacho',
  'movimientos_envases',
  'consignaciones',
  'movimientos_caja',
] as const

/** Where people are: only who may see it asks for it, and nobody else's device has it. */
export const TABLA_UBICACIONES = 'ubicaciones_usuario'

/** A table whose rows travel between the stations of a business. */
export type TablaNube = (typeof base)[number] | (typeof mensuales)[number] | typeof TABLA_UBICACIONES

/** Tables that change little: every station has all their rows. */
const tablasBase: readonly string[] = base

/** Tables that grow with every sale. */
export const tablasMensuales: readonly string[] = mensuales

export const tablasDeSync = [...tablasBase, ...tablasMensuales]

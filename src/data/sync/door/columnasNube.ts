/** What is known of a table of the cloud. */
interface ColumnasNube {
  /** It takes these columns and no others; an open one may have more than anybody could tell us. */
  readonly cerrada: boolean
  /**
   * Names without their table's common ones: "id", "borrado_en" and "actualizado_en" are in
   * `COMUNES`, and `seConoce` looks there first. What the cloud alone fills isn't in here either,
   * unless it were written in both lists. So for "productos" this set has "sku" but not "stock",
   * which is in `soloVienen`.
   */
  readonly columnas: ReadonlySet<string>
  /** Filled by the cloud alone: they come, and aren't sent. */
  readonly soloVienen: ReadonlySet<string>
}

/**
 * Takes the flag first and gives back a builder, so that an entry of the table below needs only
 * its words. Each list is cut at the spaces: 'nombre activa' becomes a set of two names, and a
 * name written twice counts once. An empty string splits into one empty piece, which
 * `filter(Boolean)` drops; without that, a table with no list would seem to have a column with an
 * empty name. Nothing here checks that a name stands in one list only.
 */
const tabla =
  (cerrada: boolean) =>
  (columnas: string, soloVienen = ''): ColumnasNube => ({
    cerrada,
    columnas: new Set(columnas.split(' ').filter(Boolean)),
    soloVienen: new Set(soloVienen.split(' ').filter(Boolean)),
  })

/**
 * For tables whose whole list is known. A name that is in neither list isn't a column there, so a
 * column that such a table gains in the cloud has to be added to its entry before the code can
 * count on it. Inside `tabla` the same word is the boolean parameter and hides this builder.
 */
const cerrada = tabla(true)
/**
 * For tables of which only some names are sure. A name that is absent here is merely unknown, not
 * refused: `seConoce` says false for it just as it does for a closed table, and only the `cerrada`
 * flag tells the two cases apart. The open entries below pass no second list, so their
 * `soloVienen` is empty even if the cloud fills something by itself.
 */
const abierta = tabla(false)

/** Every row has them. */
export const COMUNES: ReadonlySet<string> = new Set(['id', 'borrado_en', 'actualizado_en'])

/**
 * One string with two uses: the builder splits it at run time for "productos", and `Palabras`
 * splits it for the compiler. It must stay a single literal without a `string` annotation; joined
 * with "+" or annotated, its type would widen to `string`, and `ColumnaDeProducto` would then
 * accept any name. Keep exactly one space between words: a second one adds an empty name to the
 * type, though the run-time set drops it. "stock" and "stock_otras" are passed separately, as they
 * only come, so they aren't in the type.
 */
const DE_PRODUCTO =
  'nombre descripcion sku codigo_barras clave_prod_serv clave_unidad costo precio precio_mayoreo cantidad_min_mayoreo stock_minimo es_servicio ubicacion unidad activo requiere_serie imagen_url imagen_url_2 imagen_url_3 usa_bascula perecedero vida_util_dias plu kilos_por_empaque precio_empaque margen_objetivo calidad tasa_iva'

/**
 * Takes the text before the first space as one member of the union and calls itself with the rest,
 * until no space is left and the last word stands as it is. So 'nombre sku plu' gives 'nombre' |
 * Palabras<'sku plu'>, then 'nombre' | 'sku' | 'plu'. It goes one level deeper for each word, so
 * the compiler's limit on recursion also limits how long the list may grow. Nothing of it remains
 * at run time.
 */
type Palabras<T extends string> = T extends `${infer una} ${infer resto}` ? una | Palabras<resto> : T
/** No entry goes beside the row of a product: what has no column of its own there belongs to its `ficha`. */
export type ColumnaDeProducto = Palabras<typeof DE_PRODUCTO>

/** The columns that the cloud is known to have, by table. A column without a place here still has to get there: see `PuertaNube`. */
export const columnasNube: Readonly<Record<string, ColumnasNube>> = {
  sucursales: cerrada('nombre activa'),
  configuracion: abierta(
    'clave valor nombre_comercial direccion telefono correo whatsapp correos corte bajo_stock canal_preferido permitir_stock_negativo habilitado',
  ),
  departamentos: cerrada('nombre'),
  productos: cerrada(DE_PRODUCTO, 'stock stock_otras'),
  historial_precios: abierta('id_producto precio_anterior precio costo_anterior costo fecha'),
  producto_variantes: cerrada(
    'id_producto talla color sku codigo_barras stock costo precio activo',
    'costo_producto precio_producto nombre_producto nombre',
  ),
  clientes: abierta('nombre nombre_cliente'),
  proveedores: cerrada('nombre contacto telefono direccion rfc activo'),
  vehiculos_catalogo: abierta('segmento marca modelo anio_desde anio_hasta motor version_submodelo activo'),
  producto_aplicaciones: abierta('id_producto id_vehiculo posicion anio_desde anio_hasta notas'),
  producto_codigos_equivalentes: abierta('id_producto tipo marca_referencia codigo'),
  productos_relacionados: abierta(''),
  vehiculos_cliente: abierta(''),
  movimientos_cascos: abierta(
    'tipo id_venta folio_venta id_cliente nombre_cliente id_producto nombre_pieza cantidad importe_deposito importe_reembolsado forma_reembolso estado_casco_recibido id_movimiento_origen fecha_limite notas fecha',
  ),
  encargos_mostrador: abierta(
    'folio id_cliente nombre_cliente telefono_cliente id_proveedor nombre_proveedor id_producto descripcion_pieza numero_parte_solicitado vehiculo_referencia vin_vehiculo cantidad precio_acordado costo_estimado anticipo_monto anticipo_forma_pago estado id_pedido_proveedor id_venta_liquidacion fecha_promesa notas',
  ),
  entregas_reparto: abierta(
    'folio id_venta folio_venta id_cliente nombre_cliente repartidor_nombre direccion_entrega telefono_contacto referencia_taller estado cobro_contra_entrega forma_cobro_esperada monto_cobrado recolectar_casco casco_recolectado verificar_muestra muestra_verificada quien_recibio motivo_incidencia hora_salida hora_entrega notas',
  ),
  crm_actividades: cerrada('id_cliente tipo titulo detalle estado proxima_accion fecha_proxima'),
  crm_agenda: cerrada(
    'id_cliente titulo notas inicia_en duracion_minutos estado latitud longitud direccion_texto',
  ),
  crm_servicios: cerrada(
    'tipo titulo descripcion estado fecha_programada fecha_cierre informe observaciones_trabajo id_cliente id_sucursal',
    'visto_bueno_admin visto_bueno_admin_por visto_bueno_admin_fecha firma_cliente_url firma_tecnico_url nombre_cliente evidencias materiales ficha_levantamiento ficha_camaras ficha_computo ficha_software ficha_cotizacion',
  ),
  crm_evidencias: abierta('id_servicio caption imagen_url'),
  crm_materiales: abierta('id_servicio id_producto descripcion cantidad precio_unitario id_venta notas'),
  licencias: abierta(
    'tipo tipo_otro clave_producto nombre_producto es_compartida max_asientos usuario_cuenta id_cliente proveedor_nombre proveedor_web proveedor_telefono fecha_compra fecha_activacion fecha_vencimiento estado notas',
  ),
  garantias_composturas: abierta(
    'tipo estado fecha_envio fecha_aprox_entrega fecha_entrega_real id_proveedor id_cliente descripcion_equipo numero_serie folio_guia_proveedor tiene_corto descripcion_corto observaciones',
  ),
  etiquetas_cable: abierta(
    'linea1 linea2 doble_cara codigo_rollo nombre_rollo ancho_mm bandera_mm cola_mm densidad copias_total veces_impresa ultima_impresion',
  ),
  etiquetas_cable_eventos: abierta(
    'id_etiqueta id_etiqueta_cable tipo copias impresora cambios nombre_usuario fecha',
  ),
  series: abierta('id_producto serie estado meses_garantia nota'),
  kits: abierta('nombre sku precio descripcion activo componentes'),
  plantillas_venta: abierta('nombre notas activo renglones'),
  grupos_etiquetas: abierta('nombre id_departamento id_categoria orden permite_multiples'),
  etiquetas: abierta('nombre id_grupo'),
  producto_etiquetas: cerrada('id_producto id_etiqueta'),
  estac_tarifas: abierta(''),
  estac_boletos: abierta(''),
  estac_pensiones: abierta(''),
  ubicaciones_usuario: abierta(''),
  ia_config: abierta(''),
  flota_unidades: cerrada('nombre marca modelo placas activa odometro_km notas'),
  flota_asignaciones_dia: abierta('fecha id_unidad id_usuario_chofer nombre_unidad'),
  flota_hojas_dia: abierta(
    'fecha id_unidad id_usuario odometro_km combustible_pct aceite_ok refrigerante_ok observaciones estado abierto_en cerrado_en nombre_unidad fotos fallos',
  ),
  flota_hoja_fotos: abierta('id_hoja id_fallo imagen_url accessUrl caption'),
  flota_hoja_fallos: abierta('id_hoja titulo descripcion severidad registradoEn fotos'),
  envases_retornables: cerrada('nombre codigo importe_deposito stock_propio activo tara_kg'),
  movimientos_inventario: abierta(
    'id_producto cantidad motivo nota nombre_usuario fecha_movimiento costo_unitario costo id_sucursal',
  ),
  ventas: abierta(
    'estado id_cliente pago_credito fecha_venta folio forma_pago total descuento nombre_cliente nombre_cliente_factura nota uuid_fiscal uuid_cfdi estado_factura metodo_pago_sat forma_pago_sat origen_canal rama_version origen_equipo_id origen_nombre id_sucursal',
  ),
  venta_detalle: abierta(
    'id_venta id_producto cantidad precio_unitario importe tasa_iva nombre nombre_linea sku_linea sku clave_prod_serv clave_unidad id_variante talla talla_variante color color_variante costo_unitario costo_variante descuento precio_lista id_lote es_deposito_casco fecha_venta id_sucursal',
  ),
  devoluciones: abierta('id_producto cantidad id_sucursal'),
  compras: abierta(
    'estado id_proveedor nombre_proveedor fecha_compra folio_proveedor folio nota total saldo monto_credito a_credito forma_pago id_sucursal',
  ),
  compra_detalle: abierta(
    'id_compra id_producto cantidad sku nombre nombre_producto costo_total costo id_sucursal',
  ),
  devoluciones_proveedor: abierta(
    'id_producto cantidad nombre_proveedor fecha fecha_devolucion motivo referencia total_piezas total_costo aplicado_deuda nombre_usuario lineas detalle id_sucursal',
  ),
  abonos: abierta(
    'id_venta id_cliente tipo monto importe cantidad forma_pago nota fecha_abono uuid_cfdi_pago estado_factura_pago forma_pago_sat num_parcialidad folio_venta nombre_cliente id_sucursal',
  ),
  acreedores: abierta('nombre telefono notas activo id_sucursal'),
  movimientos_deuda: abierta(
    'id_acreedor id_titular monto tipo concepto nota fecha creado_en nombre id_sucursal',
  ),
  lotes: abierta(
    'id_consignacion id_producto costo_unitario cantidad_entrada existencia fecha_entrada caduca_en calidad id_sucursal',
  ),
  apartados: cerrada('id_cliente id_sucursal estado anticipo total vence_en notas lineas'),
  jornada_empleados: cerrada('nombre id_sucursal activo'),
  checadas: cerrada(
    'id_empleado id_sucursal tipo hora_equipo foto_ref foto_sha256 lat lon precision_m',
    'hora_servidor',
  ),
  complementos_pago: abierta('estado id_abono uuid_fiscal forma_pago num_parcialidad id_sucursal'),
  notas_despacho: cerrada(
    'id_sucursal folio nombre_despachador nombre_cliente renglones estado id_venta nota',
    'total',
  ),
  movimientos_envases: cerrada(
    'id_sucursal id_envase id_cliente id_proveedor id_venta id_compra tipo cantidad deposito_monto nota fecha_movimiento',
  ),
  consignaciones: cerrada(
    'id_sucursal id_proveedor folio comision_pct gastos estado nota id_caja forma_pago',
    'vendido comision neto nombre_proveedor',
  ),
  movimientos_caja: cerrada('id_sucursal id_caja tipo monto concepto categoria fecha_movimiento'),
  traspasos: cerrada('id_sucursal_origen id_sucursal_destino nota detalle'),
}

/**
 * A common column is known in whatever table, even one that has no entry. Otherwise the entry's
 * own list decides: "sku" of "productos" gives true, while "stock" gives false, since `soloVienen`
 * isn't asked. Where the table has no entry, the lookup ends in undefined and the answer is true,
 * so nothing is held to be in doubt there. It has to be `??`: with `||` each false from the set
 * would turn into true as well. A false therefore means "not listed for sending", both for closed
 * and for open tables.
 */
export const seConoce = (tabla: string, columna: string): boolean =>
  COMUNES.has(columna) || (columnasNube[tabla]?.columnas.has(columna) ?? true)

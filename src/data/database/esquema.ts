/*
 * Builds the SQL that creates the tables of a business file and brings older files up to the
 * present. Small helpers turn names and column texts into statements; these make up the first
 * version and the numbered steps after it, some of which come whole from the neighbouring modules
 * on the ledger, the drawer, lots and unions. `esquemaDe` joins the first version and all steps up
 * to a given one into what a new file runs, and passes the steps along for older files. Step
 * numbers are integer keys, which JavaScript lists in ascending order, so a table is created
 * before a later step alters or drops it.
 */
import type { EsquemaSqlite, Sentencia } from '#platform/BaseSqlite'
import { cajaDeAntes, sobrantesDeAntes } from './esquemaCaja'
import { libro, libroPorSucursal } from './esquemaLibro'
import { lotesEnLibro } from './esquemaLotes'
import { unionesEnLibro } from './esquemaUniones'
import { VERSION } from './VERSION'

/** Tables in the order of their creation: name, then the columns and the key exactly as SQLite gets them. */
type Tablas = Record<string, string>

/**
 * Line breaks and indents shrink to single blanks, so the layout here doesn't get into the SQL
 * that SQLite stores: a text over three lines becomes `CREATE TABLE IF NOT EXISTS x (id TEXT, json
 * TEXT)`. Blanks within a quoted default would shrink, too. IF NOT EXISTS lets a step name a table
 * that an earlier one made, as 12 does with `traspaso_local` and 19 with `caja_mov_local`; it
 * leaves an existing table as it is, so new columns need `agregarColumnas`. The first version
 * passes an empty text instead and fails if a table is already there.
 */
const crearTablas = (tablas: Tablas, siFaltan = 'IF NOT EXISTS '): Sentencia[] =>
  Object.entries(tablas).map(([tabla, columnas]) => ({
    sql: `CREATE TABLE ${siFaltan}${tabla} (${columnas.trim().replace(/\s+/g, ' ')})`,
  }))

/** `indice('idx_x', 'tabla', 'a, b')` */
const indice = (nombre: string, tabla: string, columnas: string): Sentencia => ({
  sql: `CREATE INDEX IF NOT EXISTS ${nombre} ON ${tabla} (${columnas})`,
})

/** Only the columns that the table lacks: a file may have got them by another road. */
const agregarColumnas = (tabla: string, ...columnas: string[]): Sentencia[] =>
  columnas.map(columna => ({
    sql: `ALTER TABLE ${tabla} ADD COLUMN ${columna}`,
    si: {
      sql: 'SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM pragma_table_info(?) WHERE name = ?)',
      args: [tabla, columna.split(' ')[0]!],
    },
  }))

/** Documents of this device that wait for the cloud: one shape for nine kinds. */
const documento = `
  uuid TEXT PRIMARY KEY, tipo TEXT NOT NULL, idEmpresa INTEGER, descripcion TEXT, payloadJson TEXT NOT NULL,
  estado TEXT NOT NULL, idServidor INTEGER, error TEXT, createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL`

/** Records of a business module: a JSON document with a few columns to search by, and its index. */
const registros = (...tablas: string[]): Sentencia[] =>
  tablas.flatMap(tabla => [
    ...crearTablas({
      [tabla]: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, estado TEXT NOT NULL DEFAULT 'activo',
        json TEXT NOT NULL, borradoEn TEXT, updatedAt TEXT NOT NULL`,
    }),
    indice(`idx_${tabla}_empresa`, tabla, 'idEmpresa, estado, updatedAt'),
  ])

/** The first version. Only new files run it. */
const inicial = crearTablas(
  {
    id_map: `
      entityType TEXT NOT NULL, localId TEXT NOT NULL, serverId INTEGER NOT NULL,
      PRIMARY KEY (entityType, localId)`,
    outbox: `
      id INTEGER PRIMARY KEY AUTOINCREMENT, entityType TEXT NOT NULL, localId TEXT NOT NULL, op TEXT NOT NULL,
      payloadJson TEXT NOT NULL, estado TEXT NOT NULL, intentos INTEGER NOT NULL DEFAULT 0, error TEXT,
      createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL`,
    articulo_cache: `
      localId TEXT PRIMARY KEY, serverId INTEGER, json TEXT NOT NULL, dirty INTEGER NOT NULL DEFAULT 0,
      pendingDelete INTEGER NOT NULL DEFAULT 0, updatedAt TEXT NOT NULL`,
    articulo_imagen_local: `
      localId TEXT PRIMARY KEY, articuloLocalId TEXT NOT NULL, slot INTEGER NOT NULL, filePath TEXT NOT NULL,
      fileName TEXT, estado TEXT NOT NULL, serverUrl TEXT, idRecurso INTEGER, createdAt TEXT NOT NULL`,
    cliente_cache: `
      localId TEXT PRIMARY KEY, serverId INTEGER, json TEXT NOT NULL, dirty INTEGER NOT NULL DEFAULT 0,
      updatedAt TEXT NOT NULL`,
    venta_local: `
      localId TEXT PRIMARY KEY, serverId INTEGER, folio TEXT NOT NULL, tipoDocumento TEXT NOT NULL,
      estadoSync TEXT NOT NULL, payloadJson TEXT NOT NULL, error TEXT, createdAt TEXT NOT NULL,
      updatedAt TEXT NOT NULL`,
  },
  '',
)

/** `pasos[k]` leads from version k - 1 to k. A published step never changes: files out there have run it. */
const pasos: Record<number, Sentencia[]> = {
  2: [
    ...agregarColumnas(
      'outbox',
      'opUuid TEXT',
      'idEmpresa INTEGER',
      'idUsuario INTEGER',
      'fechaCliente TEXT',
      'siguienteIntentoEn TEXT',
      'conflictosJson TEXT',
      'requiereRevision INTEGER NOT NULL DEFAULT 0',
      'respuestaJson TEXT',
    ),
    ...agregarColumnas(
      'venta_local',
      'uuid TEXT',
      'idEmpresa INTEGER',
      'requiereRevision INTEGER NOT NULL DEFAULT 0',
    ),
    ...agregarColumnas('articulo_cache', 'idEmpresa INTEGER', 'lastUpdate TEXT', 'imagenLocalPath TEXT'),
    ...agregarColumnas('cliente_cache', 'idEmpresa INTEGER', 'lastUpdate TEXT'),
    ...crearTablas({
      stock_delta_local: `
        opUuid TEXT NOT NULL, idArticulo INTEGER NOT NULL, delta REAL NOT NULL, idEmpresa INTEGER,
        createdAt TEXT NOT NULL, PRIMARY KEY (opUuid, idArticulo)`,
      saldo_delta_local: `
        opUuid TEXT NOT NULL, entidad TEXT NOT NULL, idEntidad INTEGER NOT NULL, delta REAL NOT NULL,
        idEmpresa INTEGER, createdAt TEXT NOT NULL, PRIMARY KEY (opUuid, entidad, idEntidad)`,
      sync_estado: 'clave TEXT PRIMARY KEY, valor TEXT',
      abono_local: documento,
      ingreso_local: documento,
      ajuste_local: documento,
      conteo_local: documento,
      devolucion_local: documento,
      caja_mov_local: documento,
      entrega_local: documento,
      corte_local: documento,
      traspaso_local: documento,
    }),
    indice('idx_outbox_estado', 'outbox', 'estado, id'),
  ],
  3: [
    ...crearTablas({
      http_cache: 'clave TEXT PRIMARY KEY, idUsuario INTEGER, json TEXT NOT NULL, updatedAt TEXT NOT NULL',
    }),
    indice('idx_http_cache_fecha', 'http_cache', 'updatedAt'),
  ],
  4: [
    ...agregarColumnas('cliente_cache', 'idEmpresa INTEGER'),
    indice('idx_cliente_cache_empresa', 'cliente_cache', 'idEmpresa'),
  ],
  5: crearTablas({
    catalogo_local: 'tipo TEXT NOT NULL, id INTEGER NOT NULL, json TEXT NOT NULL, PRIMARY KEY (tipo, id)',
  }),
  6: [
    ...crearTablas({
      vehiculos_catalogo_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0,
        segmento TEXT NOT NULL DEFAULT 'auto_camioneta', marca TEXT NOT NULL, modelo TEXT NOT NULL,
        anioDesde INTEGER NOT NULL, anioHasta INTEGER NOT NULL, motor TEXT NOT NULL DEFAULT '',
        versionSubmodelo TEXT NOT NULL DEFAULT '', activo INTEGER NOT NULL DEFAULT 1, borradoEn TEXT,
        updatedAt TEXT NOT NULL`,
      producto_aplicaciones_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, idArticulo INTEGER NOT NULL,
        idProductoUuid TEXT, idVehiculo TEXT NOT NULL, posicion TEXT NOT NULL DEFAULT 'unica',
        anioDesde INTEGER, anioHasta INTEGER, notas TEXT, borradoEn TEXT, updatedAt TEXT NOT NULL`,
      producto_equivalentes_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, idArticulo INTEGER NOT NULL,
        idProductoUuid TEXT, tipo TEXT NOT NULL DEFAULT 'intercambio', marcaReferencia TEXT NOT NULL DEFAULT '',
        codigo TEXT NOT NULL, codigoNorm TEXT NOT NULL, borradoEn TEXT, updatedAt TEXT NOT NULL`,
      refaccion_ficha_local: `
        idArticulo INTEGER NOT NULL, idEmpresa INTEGER NOT NULL DEFAULT 0, json TEXT NOT NULL,
        numeroParteNorm TEXT, oemNorm TEXT, marcaPieza TEXT, updatedAt TEXT NOT NULL,
        PRIMARY KEY (idEmpresa, idArticulo)`,
      movimientos_cascos_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, tipo TEXT NOT NULL, idVenta TEXT,
        folioVenta TEXT, idCliente INTEGER, nombreCliente TEXT, idArticulo INTEGER NOT NULL,
        nombrePieza TEXT NOT NULL, cantidad INTEGER NOT NULL DEFAULT 1, importeDeposito REAL NOT NULL DEFAULT 0,
        importeReembolsado REAL NOT NULL DEFAULT 0, formaReembolso TEXT, estadoCascoRecibido TEXT,
        idMovimientoOrigen TEXT, fechaLimite TEXT, notas TEXT, fecha TEXT NOT NULL, borradoEn TEXT,
        updatedAt TEXT NOT NULL`,
      cliente_refac_local: `
        idCliente INTEGER NOT NULL, idEmpresa INTEGER NOT NULL DEFAULT 0,
        nivelPrecio TEXT NOT NULL DEFAULT 'publico', descuentoFijoPct REAL NOT NULL DEFAULT 0,
        esTaller INTEGER NOT NULL DEFAULT 0, jsonVehiculos TEXT NOT NULL DEFAULT '[]', updatedAt TEXT NOT NULL,
        PRIMARY KEY (idEmpresa, idCliente)`,
      encargos_mostrador_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, folio TEXT NOT NULL, idCliente INTEGER,
        nombreCliente TEXT NOT NULL, telefonoCliente TEXT, idProveedor INTEGER, nombreProveedor TEXT,
        idArticulo INTEGER, descripcionPieza TEXT NOT NULL, numeroParteSolicitado TEXT, vehiculoReferencia TEXT,
        vinVehiculo TEXT, cantidad REAL NOT NULL DEFAULT 1, precioAcordado REAL NOT NULL DEFAULT 0,
        costoEstimado REAL NOT NULL DEFAULT 0, anticipoMonto REAL NOT NULL DEFAULT 0,
        anticipoFormaPago TEXT NOT NULL DEFAULT 'efectivo', estado TEXT NOT NULL DEFAULT 'solicitado',
        idPedidoProveedor INTEGER, idVentaLiquidacion TEXT, fechaPromesa TEXT, notas TEXT,
        createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL`,
      entregas_reparto_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, folio TEXT NOT NULL, idVenta TEXT,
        folioVenta TEXT, idCliente INTEGER, nombreCliente TEXT NOT NULL,
        repartidorNombre TEXT NOT NULL DEFAULT '', direccionEntrega TEXT NOT NULL, telefonoContacto TEXT,
        referenciaTaller TEXT, estado TEXT NOT NULL DEFAULT 'preparando',
        cobroContraEntrega REAL NOT NULL DEFAULT 0, formaCobroEsperada TEXT NOT NULL DEFAULT 'efectivo',
        montoCobrado REAL NOT NULL DEFAULT 0, recolectarCasco INTEGER NOT NULL DEFAULT 0,
        cascoRecolectado INTEGER NOT NULL DEFAULT 0, verificarMuestra INTEGER NOT NULL DEFAULT 0,
        muestraVerificada INTEGER NOT NULL DEFAULT 0, quienRecibio TEXT, motivoIncidencia TEXT, horaSalida TEXT,
        horaEntrega TEXT, notas TEXT, createdAt TEXT NOT NULL, updatedAt TEXT NOT NULL`,
      cambios_devoluciones_local: `
        id TEXT PRIMARY KEY, idEmpresa INTEGER NOT NULL DEFAULT 0, folio TEXT NOT NULL, tipo TEXT NOT NULL,
        idVentaOrigen TEXT, folioVentaOrigen TEXT, idCliente INTEGER, nombreCliente TEXT,
        lineasDevueltasJson TEXT NOT NULL DEFAULT '[]', lineasEntregadasJson TEXT NOT NULL DEFAULT '[]',
        totalDevuelto REAL NOT NULL DEFAULT 0, totalEntregado REAL NOT NULL DEFAULT 0,
        diferencia REAL NOT NULL DEFAULT 0, formaLiquidacion TEXT NOT NULL DEFAULT 'efectivo',
        esParteElectrica INTEGER NOT NULL DEFAULT 0, autorizadoPor TEXT, motivo TEXT, createdAt TEXT NOT NULL,
        updatedAt TEXT NOT NULL`,
    }),
    indice(
      'idx_vehiculos_cat_busqueda',
      'vehiculos_catalogo_local',
      'idEmpresa, segmento, marca, modelo, anioDesde, anioHasta',
    ),
    indice('idx_prod_aplicaciones_vehiculo', 'producto_aplicaciones_local', 'idEmpresa, idVehiculo'),
    indice('idx_prod_aplicaciones_articulo', 'producto_aplicaciones_local', 'idEmpresa, idArticulo'),
    indice('idx_prod_equiv_norm', 'producto_equivalentes_local', 'idEmpresa, codigoNorm'),
    indice('idx_prod_equiv_articulo', 'producto_equivalentes_local', 'idEmpresa, idArticulo'),
    indice('idx_refac_ficha_num_parte', 'refaccion_ficha_local', 'idEmpresa, numeroParteNorm'),
    indice('idx_refac_ficha_oem', 'refaccion_ficha_local', 'idEmpresa, oemNorm'),
    indice('idx_mov_cascos_empresa', 'movimientos_cascos_local', 'idEmpresa, tipo, fecha'),
    indice('idx_encargos_mostrador_estado', 'encargos_mostrador_local', 'idEmpresa, estado, updatedAt'),
    indice('idx_entregas_reparto_estado', 'entregas_reparto_local', 'idEmpresa, estado, updatedAt'),
  ],
  7: registros(
    'producto_presentaciones_local',
    'preventas_local',
    'ordenes_entrega_local',
    'envases_retornables_local',
    'equipos_renta_local',
    'contratos_renta_local',
    'ordenes_taller_local',
    'pedidos_especiales_local',
  ),
  8: [
    ...crearTablas({
      lan_operaciones: `
        seq INTEGER PRIMARY KEY AUTOINCREMENT, uuid TEXT UNIQUE NOT NULL, tipo TEXT NOT NULL, folio TEXT,
        origenCanal TEXT NOT NULL, ramaVersion TEXT NOT NULL, origenEquipoId TEXT, origenNombre TEXT,
        payloadJson TEXT NOT NULL, estadoNube TEXT NOT NULL DEFAULT 'pendiente', createdAt TEXT NOT NULL`,
    }),
    indice('idx_lan_operaciones_rama', 'lan_operaciones', 'ramaVersion, estadoNube, seq'),
    ...agregarColumnas(
      'venta_local',
      'origenCanal TEXT',
      'ramaVersion TEXT',
      'origenEquipoId TEXT',
      'origenNombre TEXT',
    ),
  ],
  9: registros('promociones_local', 'promocion_items_local'),
  10: registros('lotes_local'),
  11: [
    ...crearTablas({
      sync_hecho: `
        tabla TEXT NOT NULL, id TEXT NOT NULL, json TEXT NOT NULL, idSucursal TEXT, borradoEn TEXT,
        updatedAt TEXT NOT NULL, PRIMARY KEY (tabla, id)`,
    }),
    indice('idx_sync_hecho_sucursal', 'sync_hecho', 'tabla, idSucursal'),
  ],
  12: crearTablas({ traspaso_local: documento }),
  13: [
    ...crearTablas({
      apartados: `
        id TEXT PRIMARY KEY, id_cliente TEXT, id_sucursal TEXT, nombre_cliente TEXT NOT NULL DEFAULT '',
        estado TEXT NOT NULL DEFAULT 'abierto', anticipo REAL NOT NULL DEFAULT 0, total REAL NOT NULL DEFAULT 0,
        vence_en TEXT, notas TEXT, lineas TEXT NOT NULL DEFAULT '[]', borrado_en TEXT,
        pendiente_sync INTEGER NOT NULL DEFAULT 0, updated_at TEXT NOT NULL`,
    }),
    indice('idx_apartados_estado', 'apartados', 'estado, updated_at'),
  ],
  14: [
    ...crearTablas({
      jornada_empleados: `
        id TEXT PRIMARY KEY, id_sucursal TEXT, nombre TEXT NOT NULL, activo INTEGER NOT NULL DEFAULT 1,
        borrado_en TEXT, pendiente_sync INTEGER NOT NULL DEFAULT 0, updated_at TEXT NOT NULL`,
      checadas: `
        id TEXT PRIMARY KEY, id_empleado TEXT NOT NULL, id_sucursal TEXT NOT NULL, tipo TEXT NOT NULL,
        hora_equipo TEXT NOT NULL, hora_servidor TEXT, pendiente_sync INTEGER NOT NULL DEFAULT 0,
        updated_at TEXT NOT NULL`,
    }),
    indice('idx_checadas_empleado', 'checadas', 'id_empleado, hora_equipo'),
  ],
  15: [
    ...crearTablas({
      factura_xml_local: `
        clave TEXT PRIMARY KEY, id_venta INTEGER, id_uuid_venta TEXT, uuid_fiscal TEXT, xml TEXT NOT NULL,
        estado TEXT, updated_at TEXT NOT NULL`,
    }),
    indice('idx_factura_xml_local_id_venta', 'factura_xml_local', 'id_venta'),
    indice('idx_factura_xml_local_uuid_venta', 'factura_xml_local', 'id_uuid_venta'),
  ],
  16: [
    ...crearTablas({
      notas_despacho: `
        id TEXT PRIMARY KEY, id_sucursal TEXT NOT NULL, folio TEXT NOT NULL, nombre_despachador TEXT NOT NULL,
        nombre_cliente TEXT, renglones TEXT NOT NULL, total REAL NOT NULL DEFAULT 0,
        estado TEXT NOT NULL DEFAULT 'pendiente', id_venta TEXT, nota TEXT, borrado_en TEXT,
        pendiente_sync INTEGER NOT NULL DEFAULT 0, updated_at TEXT NOT NULL`,
    }),
    indice('idx_notas_despacho_estado', 'notas_despacho', 'estado, updated_at'),
  ],
  17: [
    ...crearTablas({
      envases: `
        id TEXT PRIMARY KEY, nombre TEXT NOT NULL, codigo TEXT, importe_deposito REAL NOT NULL DEFAULT 0,
        stock_propio INTEGER NOT NULL DEFAULT 0, tara_kg REAL, activo INTEGER NOT NULL DEFAULT 1,
        borrado_en TEXT, pendiente_sync INTEGER NOT NULL DEFAULT 0, updated_at TEXT NOT NULL`,
      movimientos_envases: `
        id TEXT PRIMARY KEY, id_sucursal TEXT NOT NULL, id_envase TEXT NOT NULL, id_cliente TEXT,
        id_proveedor TEXT, id_venta TEXT, id_compra TEXT, tipo TEXT NOT NULL, cantidad INTEGER NOT NULL,
        deposito_monto REAL NOT NULL DEFAULT 0, nota TEXT, fecha_movimiento TEXT NOT NULL,
        pendiente_sync INTEGER NOT NULL DEFAULT 0, updated_at TEXT NOT NULL`,
    }),
    indice('idx_movimientos_envases_cliente', 'movimientos_envases', 'id_cliente, id_envase'),
    indice('idx_movimientos_envases_proveedor', 'movimientos_envases', 'id_proveedor, id_envase'),
  ],
  18: [
    ...crearTablas({
      consignaciones: `
        id TEXT PRIMARY KEY, id_sucursal TEXT NOT NULL, id_proveedor TEXT NOT NULL, folio TEXT NOT NULL,
        comision_pct REAL NOT NULL DEFAULT 0, gastos REAL NOT NULL DEFAULT 0,
        estado TEXT NOT NULL DEFAULT 'abierta', vendido REAL, comision REAL, neto REAL, nombre_proveedor TEXT,
        nota TEXT, borrado_en TEXT, pendiente_sync INTEGER NOT NULL DEFAULT 0, updated_at TEXT NOT NULL`,
    }),
    indice('idx_consignaciones_estado', 'consignaciones', 'estado, updated_at'),
  ],
  19: crearTablas({ caja_mov_local: documento }),
  // Records that live on this device alone and have no table of their own.
  20: crearTablas({
    registros_locales: `
      tipo TEXT NOT NULL, id TEXT NOT NULL, json TEXT NOT NULL, creadoEn TEXT NOT NULL, updatedAt TEXT NOT NULL,
      PRIMARY KEY (tipo, id)`,
  }),
  21: libro,
  22: agregarColumnas(
    'cliente_refac_local',
    'diasCredito INTEGER NOT NULL DEFAULT 15',
    "mecanicosAutorizados TEXT NOT NULL DEFAULT ''",
  ),
  // When a line's document was cancelled: until then it counted.
  23: agregarColumnas('libro', 'anulado TEXT'),
  24: [
    // What one piece cost when it moved, and where it was: later reports ask for both.
    ...agregarColumnas('libro', 'costo REAL', 'sucursal TEXT'),
    // Nobody ever wrote there: these records are rows of the cloud's tables, in `sync_hecho`.
    ...[
      'apartados',
      'articulo_imagen_local',
      'checadas',
      'consignaciones',
      'contratos_renta_local',
      'encargos_mostrador_local',
      'entregas_reparto_local',
      'envases_retornables_local',
      'equipos_renta_local',
      'jornada_empleados',
      'notas_despacho',
      'ordenes_entrega_local',
      'ordenes_taller_local',
      'pedidos_especiales_local',
      'preventas_local',
      'producto_presentaciones_local',
      'promocion_items_local',
    ].map(tabla => ({ sql: `DROP TABLE IF EXISTS ${tabla}` })),
  ],
  25: [
    // The cut that counted it; none yet: it lies in the open period.
    ...agregarColumnas('caja_mov_local', 'corte TEXT'),
    ...agregarColumnas('entrega_local', 'corte TEXT'),
    ...cajaDeAntes,
  ],
  26: [
    // Kinds of containers are rows of the cloud's table, as all records.
    {
      sql: `INSERT OR IGNORE INTO sync_hecho (tabla, id, json, updatedAt)
        SELECT 'envases_retornables', id, json_object('id', id, 'nombre', nombre, 'codigo', codigo,
          'importe_deposito', importe_deposito, 'stock_propio', stock_propio, 'tara_kg', tara_kg,
          'activo', json(iif(activo, 'true', 'false'))), updated_at
        FROM envases WHERE borrado_en IS NULL`,
    },
    { sql: 'DROP TABLE envases' },
  ],
  // Nobody ever wrote there: part sheets, vehicles and codes are rows of the cloud's tables.
  27: [
    'refaccion_ficha_local',
    'producto_aplicaciones_local',
    'producto_equivalentes_local',
    'vehiculos_catalogo_local',
  ].map(tabla => ({ sql: `DROP TABLE IF EXISTS ${tabla}` })),
  28: libroPorSucursal,
  // Nor there: used parts that are owed are rows of the cloud's table, too.
  29: [{ sql: 'DROP TABLE IF EXISTS movimientos_cascos_local' }],
  // Nor there: campaigns are entries of the configuration.
  30: [{ sql: 'DROP TABLE IF EXISTS promociones_local' }],
  31: lotesEnLibro,
  32: [
    // Where this device was, and what became of each position.
    ...crearTablas({
      gps_local: `
        id INTEGER PRIMARY KEY AUTOINCREMENT, persona TEXT NOT NULL, dia TEXT NOT NULL, ms INTEGER NOT NULL,
        estado TEXT NOT NULL, motivo TEXT, latitud REAL, longitud REAL, exactitud REAL, kmh REAL,
        enDia INTEGER NOT NULL DEFAULT 0`,
    }),
    indice('idx_gps_local_dia', 'gps_local', 'persona, dia, ms'),
  ],
  33: unionesEnLibro,
  34: sobrantesDeAntes,
  // What waits in the queue may be packed: older programs couldn't read it.
  35: [],
}

/**
 * The tables of a business as that version had them. A new file takes the same steps as an old one, so both end alike; and whatever
 * an older program wrote comes to the present by the steps that followed it.
 */
export const esquemaDe = (version: number): EsquemaSqlite => ({
  version,
  crear: [
    ...inicial,
    ...Object.entries(pasos).flatMap(([paso, suyo]) => (Number(paso) > version ? [] : suyo)),
  ],
  pasos,
})

/**
 * What the program opens its files with. As VERSION equals the last step, 35, the filter leaves
 * nothing out: a new file runs the first version and steps 2 to 35, even creating tables such as
 * `apartados` in step 13 that step 24 drops again, while a file of version 25 needs just 26 to 35.
 * Whoever adds step 36 must raise VERSION along with it, or new files would be created without
 * that step.
 */
export const esquema = esquemaDe(VERSION)

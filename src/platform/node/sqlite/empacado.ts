/*
 * Packs texts into small blobs and unpacks them again, through two SQL functions that
 * `conEmpacado` adds to a connection. A blob is one byte with the number of its dictionary,
 * followed by raw deflate data made with that dictionary. Packing takes the number in `ACTUAL`,
 * unpacking the one it finds in the blob, so blobs of several versions can lie side by side. A
 * dictionary must therefore stay in the table as long as some blob may still name it.
 */
import type { Database } from 'better-sqlite3'
import { deflateSync, inflateSync } from 'fflate'

/**
 * What most entries of a shop's queue say, the most frequent last. Packed texts only point at it, so it never changes: another
 * version gets a number of its own.
 */
const COMUNES: Readonly<Record<number, string>> = {
  1: `{"tabla":"configuracion","clave":"catalogo.articulo.","antes":{null,false,true,"activo":"telefono":"","rfc":"","direccion":"","email":"","contacto":"","alias":"
"tipo":"cliente.crear","tipo":"cliente.actualizar","tabla":"clientes","tabla":"proveedores","proveedor.pago","proveedor.devolucion","tabla":"devoluciones_proveedor",
"tipo":"articulo.crear","tipo":"articulo.actualizar","tabla":"productos","precio":,"costo":,"tabla":"historial_precios","precio_anterior":,"costo_anterior":
"tipo":"caja.corte","tipo":"caja.entrega","cotizacion.guardar","descripcion":"Corte ","clave":"venta.cotizacion.","edicion":"","anteriores":"","documento":null
"tipo":"ingreso.crear","descripcion":"Ingreso","tipo":"ingreso.cancelar","tabla":"compras","estado":"recibida","cancelada_en":null,"tabla":"compra_detalle","id_compra":"","id_proveedor":"","nombre_proveedor":"","costo_unitario":,"costo_total":
"tabla":"lotes","id_lote":"","caducidad":"","tabla":"series","serie":"","tabla":"devoluciones","borrado_en":"","estado":"cancelada","tipo":"venta.cancelar","descripcion":"Cancelar venta
"tipo":"inventario.ajuste","tabla":"movimientos_inventario","campos":{"id_producto":"","id_documento":"","cantidad":-1,"motivo":"CONTEO","MERMA","TRASPASO","CORRECCION","nota":"","nombre_usuario":"","fecha_movimiento":"2027-
"tipo":"caja.movimiento","tabla":"movimientos_caja","campos":{"id_sucursal":"","tipo":"salida","tipo":"entrada","monto":,"concepto":"","categoria":"","tabla":"movimientos_deuda","id_titular":"","tipo_titular":"CLIENTE","tipo_titular":"PROVEEDOR","motivo":"EFECTIVO"
"tipo":"venta.liquidar","descripcion":"Liquidación · ","tipo":"venta.abono","descripcion":"Abono $","tabla":"abonos","campos":{"id_venta":"","id_cliente":"","folio_venta":"","nombre_cliente":"","tipo":"liquidacion","tipo":"abono","forma_pago":"transferencia","monto":,"nota":"","fecha_abono":"2027-
"estado":"abierta","forma_pago":"credito","forma_pago":"tarjeta","forma_pago_sat":"04","pago_credito":1,"unidad":"pza","clave_unidad":"KGM","descuento":,"id_variante":"",
{"opUuid":"01a2","tipo":"venta.crear","descripcion":"OFF- · PUBLICO GENERAL","usuario":"Dueño","filas":[{"tabla":"ventas","id":"01a2","nueva":true,"campos":{"folio":"OFF-","estado":"cerrada","id_sucursal":"00000000-0000-835f-9045-ee7660920dbf","forma_pago":"efectivo","total":,"descuento":0,"pago_credito":0,"tasa_iva":16,"id_cliente":null,"nombre_cliente":"PUBLICO GENERAL","nota":"","fecha_venta":"2027-01-01T","forma_pago_sat":"01","usuario":"administrador","nombre_usuario":"Dueño","origen_canal":"local","rama_version":"servidor_local","origen_equipo_id":"","origen_nombre":""}},{"tabla":"venta_detalle","id":"","nueva":true,"campos":{"id_venta":"","id_producto":"01a2","nombre":"","sku_linea":"","clave_prod_serv":"","clave_unidad":"H87","objeto_imp":"02","precio_unitario":0,"cantidad":1,"tasa_iva":16,"importe":0,"precio_lista":0,"id_sucursal":"00000000-0000-835f-9045-ee7660920dbf","nombre_usuario":"Dueño"}}]}`,
}
/**
 * Only new blobs take this number. It has to fit in one byte and have an entry in `COMUNES`, or
 * packing throws as well.
 */
const ACTUAL = 1

const codificador = new TextEncoder()
const decodificador = new TextDecoder()
const diccionarios = new Map<number, Uint8Array>()

/**
 * A version is encoded at its first use and later calls share that array, so callers must not
 * change it. A blob that begins with 7 ends in the error here, before anything is inflated with
 * the wrong dictionary.
 */
function diccionario(version: number): Uint8Array {
  const texto = COMUNES[version]
  if (texto === undefined) throw new Error('Lo guardado está empacado de un modo que no se conoce')
  const bytes = diccionarios.get(version) ?? codificador.encode(texto)
  diccionarios.set(version, bytes)
  return bytes
}

/** A tenth of the text, for what is kept for long and seldom read. */
function empacar(texto: string): Uint8Array {
  // Deflate points back into the dictionary as if it stood right before the text. Near matches
  // take fewer bits than far ones, hence the frequent phrases at its end.
  const bytes = deflateSync(codificador.encode(texto), { dictionary: diccionario(ACTUAL), level: 6 })
  const empacado = new Uint8Array(bytes.length + 1)
  empacado[0] = ACTUAL
  empacado.set(bytes, 1)
  return empacado
}

/**
 * An empty blob has no first byte and counts as version 0, which has no entry, so it throws.
 */
const desempacar = (empacado: Uint8Array): string =>
  decodificador.decode(inflateSync(empacado.subarray(1), { dictionary: diccionario(empacado[0] ?? 0) }))

/** For SQL: `empacar(text)` and `desempacar(blob)`. */
export function conEmpacado(db: Database): Database {
  // What isn't text becomes text first: NULL is packed as the word null. Deterministic holds as
  // long as dictionary and level stay the same.
  db.function('empacar', { deterministic: true }, texto => empacar(String(texto)))
  db.function('desempacar', { deterministic: true }, bytes => desempacar(bytes as Uint8Array))
  return db
}

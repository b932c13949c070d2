/*
 * Holds what business modules add to the app as plain data: a table of pages for the search and
 * the home screen, and a short list of modules that take over the till. Each row names the switch
 * it hangs on, and the permissions it needs come in through `Requisito`. The table decides nothing
 * itself; whoever reads it has to check switch and permissions. `modoVenta` does check, and gives
 * the first entry whose switch is on. Only `moduloActivo` is needed at run time, since the other
 * imports are types.
 */
import { type Interruptores, moduloActivo } from '#nav/access/modulos'
import type { Requisito } from '#nav/access/permisos'
import type { CargarPagina } from './tablaRutas'

/** What a business module adds to the search for options and, with a colour, to the tiles of the home screen. */
interface PiezaModulo extends Requisito {
  /** The switch that must be on. */
  modulo: string
  /**
   * Must be exactly the route under which the page table knows the page; the test beside this file
   * compares the two. It also tells rows apart, which `modulo` can't: 'despachador' has one row
   * for '/despachador' and another for '/por-cobrar'.
   */
  ruta: string
  /**
   * The name of an icon. The type takes any string, so a misspelt name gets past the compiler.
   */
  icono: string
  /** Its heading in the search; also names the tile, unless `mosaico` does. */
  grupo: string
  /**
   * Names the single page, while `grupo` may be shared: 'Productos' heads both 'Catálogo vehicular
   * (autos y motos)' and 'Catálogo masivo y listas de mayoristas'.
   */
  titulo: string
  /** Other words that find it. */
  palabras: string
  /**
   * Decides whether the row gets a tile at all. 'variantes' and 'apartado' have none and so appear
   * in the search only; giving them a colour would put them on the home screen too.
   */
  color?: string
  /**
   * Needed where `grupo` would give two tiles the same name. '/despachador' and '/por-cobrar' both
   * belong to 'Despachador' and both have a colour, so the second one sets 'Por cobrar' here.
   */
  mosaico?: string
}

// biome-ignore format: a table
export const piezasModulos: readonly PiezaModulo[] = [
  { modulo: 'patio_entregas', ruta: '/patio-entregas', icono: 'forklift', claves: 'mod.patio_entregas pag.patio_entregas.panel', banderas: ['vende', 'usaCrm'], grupo: 'Patio y entregas', titulo: 'Patio y entregas', color: '#ff6f00', palabras: 'vale bodega cemento arena grava varilla entregas parciales obra camion' },
  { modulo: 'renta_herramienta', ruta: '/renta-herramienta', icono: 'construction_outlined', claves: 'mod.renta_herramienta pag.renta_herramienta.panel', banderas: ['vende'], grupo: 'Renta de herramienta', titulo: 'Renta de herramienta y maquinaria', color: '#ff8f00', palabras: 'alquiler bailarina revolvedora andamio rotomartillo deposito garantia contrato' },
  { modulo: 'pedidos_especiales', ruta: '/pedidos-especiales', icono: 'assignment_turned_in_outlined', claves: 'mod.pedidos_especiales pag.pedidos_especiales.panel', banderas: ['vende'], grupo: 'Pedidos especiales', titulo: 'Pedidos especiales con anticipo', color: '#f4511e', palabras: 'encargo sobre pedido catalogo truper urrea anticipo proveedor' },
  { modulo: 'compatibilidad', ruta: '/catalogo-vehicular', icono: 'directions_car_outlined', claves: 'pag.articulos.menu', grupo: 'Productos', titulo: 'Catálogo vehicular (autos y motos)', palabras: 'autos motos camiones pesado marca modelo motor prelista parque aplicacion' },
  { modulo: 'cascos_cambio', ruta: '/cascos-cambio', icono: 'autorenew_rounded', claves: 'mod.cascos_cambio pag.cascos_cambio.panel', banderas: ['vende'], grupo: 'Cascos a cambio', titulo: 'Cascos a cambio (Cores)', color: '#d84315', palabras: 'casco core alternador marcha acumulador bateria deposito reembolso' },
  { modulo: 'encargos_mostrador', ruta: '/encargos-mostrador', icono: 'add_shopping_cart_rounded', claves: 'mod.encargos_mostrador pag.encargos_mostrador.panel', banderas: ['vende'], grupo: 'Encargos sobre pedido', titulo: 'Encargos sobre pedido (Refacciones)', color: '#303f9f', palabras: 'encargo pedido especial anticipo agencia mayorista ya llego' },
  { modulo: 'reparto_domicilio', ruta: '/reparto-domicilio', icono: 'two_wheeler_rounded', claves: 'mod.reparto_domicilio pag.reparto_domicilio.panel', banderas: ['vende', 'usaCrm'], grupo: 'Reparto a talleres', titulo: 'Reparto a talleres en moto', color: '#00796b', palabras: 'motoquero entrega taller domicilio remision sin precios muestra' },
  { modulo: 'cambios', ruta: '/cambios-devoluciones', icono: 'swap_horiz_rounded', claves: 'mod.cambios pag.cambios.panel', banderas: ['vende'], grupo: 'Ventas', titulo: 'Cambios mano a mano y garantías eléctricas', palabras: 'cambio diferencia devolucion garantia sensor parte electrica vin' },
  { modulo: 'compatibilidad', ruta: '/actualizador-mayoristas', icono: 'price_change_outlined', claves: 'pag.articulos.editar acc.articulos.mutar', grupo: 'Productos', titulo: 'Catálogo masivo y listas de mayoristas', palabras: 'autotodo rolcar radec syd gonher xml cfdi 50000 skus importar lotes' },
  { modulo: 'pensiones_estacionamiento', ruta: '/estacionamiento/pensiones', icono: 'directions_car_rounded', grupo: 'Pensiones', titulo: 'Pensiones de estacionamiento', color: '#303f9f', palabras: 'pension mensualidad estacionamiento cochera placa residente' },
  { modulo: 'tarifas_estacionamiento', ruta: '/estacionamiento/tarifas', icono: 'local_parking_rounded', grupo: 'Tarifas estacionamiento', titulo: 'Tarifas de estacionamiento', color: '#1565c0', palabras: 'tarifa hora fraccion tolerancia boleto perdido estacionamiento' },
  { modulo: 'variantes', ruta: '/variantes', icono: 'palette_outlined', grupo: 'Variantes', titulo: 'Tallas y colores', palabras: 'talla color boutique ropa variante sku barras' },
  { modulo: 'apartado', ruta: '/apartados', icono: 'bookmark_border', grupo: 'Apartado', titulo: 'Apartados', palabras: 'apartado anticipo ropa boutique reserva' },
  { modulo: 'precios_dia', ruta: '/precios-dia', icono: 'price_change_outlined', claves: 'mod.articulos pag.articulos.listar', grupo: 'Precios del día', titulo: 'Precios del día', color: '#00796b', palabras: 'precio costo margen báscula plu perecedero abasto' },
  { modulo: 'lotes', ruta: '/perecederos', icono: 'eco_outlined', grupo: 'Perecederos', titulo: 'Perecederos', color: '#ef6c00', palabras: 'lote merma calidad rematar semaforo bascula caduca' },
  { modulo: 'registro_jornada', ruta: '/registro-jornada', icono: 'how_to_reg_outlined', grupo: 'Registro de jornada', titulo: 'Registro de jornada', color: '#388e3c', palabras: 'jornada checar entrada salida pin kiosco zuzored empleado' },
  { modulo: 'venta_rapida', ruta: '/venta-rapida', icono: 'speed_outlined', claves: 'pag.ventas.crear', grupo: 'Venta rápida', titulo: 'Venta rápida', color: '#2e7d32', palabras: 'plu bascula kilos caja importe abasto' },
  { modulo: 'despachador', ruta: '/despachador', icono: 'assignment_outlined', claves: 'pag.ventas.crear', grupo: 'Despachador', titulo: 'Despachador', color: '#5d4037', palabras: 'nota despacho abasto qr' },
  { modulo: 'despachador', ruta: '/por-cobrar', icono: 'point_of_sale_outlined', claves: 'pag.ventas.crear', grupo: 'Despachador', titulo: 'Por cobrar', color: '#e64a19', mosaico: 'Por cobrar', palabras: 'caja central nota cobrar' },
  { modulo: 'envases_retornables', ruta: '/envases', icono: 'propane_tank_outlined', claves: 'pag.ventas.crear', grupo: 'Envases', titulo: 'Envases', color: '#00796b', palabras: 'reja caja cilindro deposito tara retornable' },
  { modulo: 'consignacion', ruta: '/consignacion', icono: 'handshake_outlined', claves: 'pag.ventas.crear', grupo: 'Consignación', titulo: 'Consignación', color: '#e64a19', palabras: 'productor liquidar comision lote consignar' },
]

/** A module's own screen in place of the till's. */
interface ModoVentaModulo {
  /**
   * The switch that `modoVenta` asks about, a key of the same kind as `modulo` above. The test of
   * this table goes through `piezasModulos` only, so a key added here isn't compared with the
   * catalogue.
   */
  clave: string
  titulo: string
  icono: string
  /** Missing: not built yet, the till stays as it is. */
  pagina?: CargarPagina
}

/**
 * Order is priority: with several of these switches on, the earliest entry wins and the others are
 * ignored. The search looks at `clave` alone, so an entry without `pagina` is found as well, and
 * the caller has to look at that field before it changes the screen. For a business of the kind
 * 'estacionamiento' the result is 'Caja estacionamiento'; for 'abarrotes' no switch matches and it
 * is undefined.
 */
const modosVenta: readonly ModoVentaModulo[] = [
  { clave: 'cobro_estacionamiento', titulo: 'Caja estacionamiento', icono: 'local_parking_rounded' },
]

/** The first module that is on and takes the till's place. */
export const modoVenta = (interruptores: Interruptores): ModoVentaModulo | undefined =>
  modosVenta.find(({ clave }) => moduloActivo(interruptores, clave))

import { type Interruptores, moduloActivo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { perfilActual, tieneAlguno } from '#nav/access/permisos'
import type { CargarPagina } from './tablaRutas'

type Regla = (perfil: PerfilAcceso) => boolean

/** What business modules add to the home screen. */
export interface MosaicoModulo {
  /** The switch that must be on. */
  clave: string
  titulo: string
  icono: string
  color: string
  ruta: string
  visible?: Regla
}

/** What they add to the search for options. */
export interface EntradaModulo {
  titulo: string
  grupo: string
  ruta: string
  icono: string
  /** Other words that find it. */
  palabras: string
  claveModulo: string
  visible?: Regla
}

const claves =
  (...permisos: string[]): Regla =>
  perfil =>
    tieneAlguno(permisos, perfil)

/** For modules with a panel of their own: its keys, or the right to sell (for some also to work with the agenda). */
const panel =
  (area: string, conAgenda = false): Regla =>
  perfil =>
    tieneAlguno([`mod.${area}`, `pag.${area}.panel`], perfil) || perfil.vende || (conAgenda && perfil.usaCrm)

// biome-ignore format: a table
export const mosaicosModulos: readonly MosaicoModulo[] = [
  { clave: 'patio_entregas', titulo: 'Patio y entregas', icono: 'forklift', color: '#ff6f00', ruta: '/patio-entregas', visible: panel('patio_entregas', true) },
  { clave: 'renta_herramienta', titulo: 'Renta de herramienta', icono: 'construction_outlined', color: '#ff8f00', ruta: '/renta-herramienta', visible: panel('renta_herramienta') },
  { clave: 'pedidos_especiales', titulo: 'Pedidos especiales', icono: 'assignment_turned_in_outlined', color: '#f4511e', ruta: '/pedidos-especiales', visible: panel('pedidos_especiales') },
  { clave: 'cascos_cambio', titulo: 'Cascos a cambio', icono: 'autorenew_rounded', color: '#d84315', ruta: '/cascos-cambio', visible: panel('cascos_cambio') },
  { clave: 'encargos_mostrador', titulo: 'Encargos sobre pedido', icono: 'add_shopping_cart_rounded', color: '#303f9f', ruta: '/encargos-mostrador', visible: panel('encargos_mostrador') },
  { clave: 'reparto_domicilio', titulo: 'Reparto a talleres', icono: 'two_wheeler_rounded', color: '#00796b', ruta: '/reparto-domicilio', visible: panel('reparto_domicilio', true) },
  { clave: 'pensiones_estacionamiento', titulo: 'Pensiones', icono: 'directions_car_rounded', color: '#303f9f', ruta: '/estacionamiento/pensiones' },
  { clave: 'tarifas_estacionamiento', titulo: 'Tarifas estacionamiento', icono: 'local_parking_rounded', color: '#1565c0', ruta: '/estacionamiento/tarifas' },
  { clave: 'precios_dia', titulo: 'Precios del día', icono: 'price_change_outlined', color: '#00796b', ruta: '/precios-dia', visible: claves('mod.articulos', 'pag.articulos.listar') },
  { clave: 'lotes', titulo: 'Perecederos', icono: 'eco_outlined', color: '#ef6c00', ruta: '/perecederos' },
  { clave: 'registro_jornada', titulo: 'Registro de jornada', icono: 'how_to_reg_outlined', color: '#388e3c', ruta: '/registro-jornada' },
  { clave: 'venta_rapida', titulo: 'Venta rápida', icono: 'speed_outlined', color: '#2e7d32', ruta: '/venta-rapida', visible: claves('pag.ventas.crear') },
  { clave: 'despachador', titulo: 'Despachador', icono: 'assignment_outlined', color: '#5d4037', ruta: '/despachador', visible: claves('pag.ventas.crear') },
  { clave: 'despachador', titulo: 'Por cobrar', icono: 'point_of_sale_outlined', color: '#e64a19', ruta: '/por-cobrar', visible: claves('pag.ventas.crear') },
  { clave: 'envases_retornables', titulo: 'Envases', icono: 'propane_tank_outlined', color: '#00796b', ruta: '/envases', visible: claves('pag.ventas.crear') },
  { clave: 'consignacion', titulo: 'Consignación', icono: 'handshake_outlined', color: '#e64a19', ruta: '/consignacion', visible: claves('pag.ventas.crear') },
]

// biome-ignore format: a table
export const entradasModulos: readonly EntradaModulo[] = [
  { titulo: 'Patio y entregas', grupo: 'Patio y entregas', ruta: '/patio-entregas', icono: 'forklift', claveModulo: 'patio_entregas', visible: panel('patio_entregas', true), palabras: 'vale bodega cemento arena grava varilla entregas parciales obra camion' },
  { titulo: 'Renta de herramienta y maquinaria', grupo: 'Renta de herramienta', ruta: '/renta-herramienta', icono: 'construction_outlined', claveModulo: 'renta_herramienta', visible: panel('renta_herramienta'), palabras: 'alquiler bailarina revolvedora andamio rotomartillo deposito garantia contrato' },
  { titulo: 'Pedidos especiales con anticipo', grupo: 'Pedidos especiales', ruta: '/pedidos-especiales', icono: 'assignment_turned_in_outlined', claveModulo: 'pedidos_especiales', visible: panel('pedidos_especiales'), palabras: 'encargo sobre pedido catalogo truper urrea anticipo proveedor' },
  { titulo: 'Catálogo vehicular (autos y motos)', grupo: 'Productos', ruta: '/catalogo-vehicular', icono: 'directions_car_outlined', claveModulo: 'compatibilidad', visible: claves('pag.articulos.menu'), palabras: 'autos motos camiones pesado marca modelo motor prelista parque aplicacion' },
  { titulo: 'Cascos a cambio (Cores)', grupo: 'Cascos a cambio', ruta: '/cascos-cambio', icono: 'autorenew_rounded', claveModulo: 'cascos_cambio', visible: panel('cascos_cambio'), palabras: 'casco core alternador marcha acumulador bateria deposito reembolso' },
  { titulo: 'Encargos sobre pedido (Refacciones)', grupo: 'Encargos sobre pedido', ruta: '/encargos-mostrador', icono: 'add_shopping_cart_rounded', claveModulo: 'encargos_mostrador', visible: panel('encargos_mostrador'), palabras: 'encargo pedido especial anticipo agencia mayorista ya llego' },
  { titulo: 'Reparto a talleres en moto', grupo: 'Reparto a talleres', ruta: '/reparto-domicilio', icono: 'two_wheeler_rounded', claveModulo: 'reparto_domicilio', visible: panel('reparto_domicilio', true), palabras: 'motoquero entrega taller domicilio remision sin precios muestra' },
  { titulo: 'Cambios mano a mano y garantías eléctricas', grupo: 'Ventas', ruta: '/cambios-devoluciones', icono: 'swap_horiz_rounded', claveModulo: 'cambios', visible: panel('cambios'), palabras: 'cambio diferencia devolucion garantia sensor parte electrica vin' },
  { titulo: 'Catálogo masivo y listas de mayoristas', grupo: 'Productos', ruta: '/actualizador-mayoristas', icono: 'price_change_outlined', claveModulo: 'compatibilidad', visible: claves('pag.articulos.editar', 'acc.articulos.mutar'), palabras: 'autotodo rolcar radec syd gonher xml cfdi 50000 skus importar lotes' },
  { titulo: 'Pensiones de estacionamiento', grupo: 'Pensiones', ruta: '/estacionamiento/pensiones', icono: 'directions_car_rounded', claveModulo: 'pensiones_estacionamiento', palabras: 'pension mensualidad estacionamiento cochera placa residente' },
  { titulo: 'Tarifas de estacionamiento', grupo: 'Tarifas estacionamiento', ruta: '/estacionamiento/tarifas', icono: 'local_parking_rounded', claveModulo: 'tarifas_estacionamiento', palabras: 'tarifa hora fraccion tolerancia boleto perdido estacionamiento' },
  { titulo: 'Tallas y colores', grupo: 'Variantes', ruta: '/variantes', icono: 'palette_outlined', claveModulo: 'variantes', palabras: 'talla color boutique ropa variante sku barras' },
  { titulo: 'Apartados', grupo: 'Apartado', ruta: '/apartados', icono: 'bookmark_border', claveModulo: 'apartado', palabras: 'apartado anticipo ropa boutique reserva' },
  { titulo: 'Precios del día', grupo: 'Precios del día', ruta: '/precios-dia', icono: 'price_change_outlined', claveModulo: 'precios_dia', visible: claves('mod.articulos', 'pag.articulos.listar'), palabras: 'precio costo margen báscula plu perecedero abasto' },
  { titulo: 'Perecederos', grupo: 'Perecederos', ruta: '/perecederos', icono: 'eco_outlined', claveModulo: 'lotes', palabras: 'lote merma calidad rematar semaforo bascula caduca' },
  { titulo: 'Registro de jornada', grupo: 'Registro de jornada', ruta: '/registro-jornada', icono: 'how_to_reg_outlined', claveModulo: 'registro_jornada', palabras: 'jornada checar entrada salida pin kiosco zuzored empleado' },
  { titulo: 'Venta rápida', grupo: 'Venta rápida', ruta: '/venta-rapida', icono: 'speed_outlined', claveModulo: 'venta_rapida', visible: claves('pag.ventas.crear'), palabras: 'plu bascula kilos caja importe abasto' },
  { titulo: 'Despachador', grupo: 'Despachador', ruta: '/despachador', icono: 'assignment_outlined', claveModulo: 'despachador', visible: claves('pag.ventas.crear'), palabras: 'nota despacho abasto qr' },
  { titulo: 'Por cobrar', grupo: 'Despachador', ruta: '/por-cobrar', icono: 'point_of_sale_outlined', claveModulo: 'despachador', visible: claves('pag.ventas.crear'), palabras: 'caja central nota cobrar' },
  { titulo: 'Envases', grupo: 'Envases', ruta: '/envases', icono: 'propane_tank_outlined', claveModulo: 'envases_retornables', visible: claves('pag.ventas.crear'), palabras: 'reja caja cilindro deposito tara retornable' },
  { titulo: 'Consignación', grupo: 'Consignación', ruta: '/consignacion', icono: 'handshake_outlined', claveModulo: 'consignacion', visible: claves('pag.ventas.crear'), palabras: 'productor liquidar comision lote consignar' },
]

/** Of these, what the switches and the user's rights let him see. Routes themselves never ask the switches. */
export const ofrecidos = <P extends MosaicoModulo | EntradaModulo>(
  piezas: readonly P[],
  interruptores: Interruptores,
  perfil: PerfilAcceso = perfilActual(),
): P[] =>
  piezas.filter(
    pieza =>
      moduloActivo(interruptores, 'claveModulo' in pieza ? pieza.claveModulo : pieza.clave) &&
      (pieza.visible?.(perfil) ?? true),
  )

/** A module's own screen in place of the till's. */
export interface ModoVentaModulo {
  clave: string
  titulo: string
  icono: string
  /** Missing: not built yet, the till stays as it is. */
  pagina?: CargarPagina
}

const modosVenta: readonly ModoVentaModulo[] = [
  { clave: 'cobro_estacionamiento', titulo: 'Caja estacionamiento', icono: 'local_parking_rounded' },
]

/** The first module that is on and takes the till's place. */
export const modoVenta = (interruptores: Interruptores): ModoVentaModulo | undefined =>
  modosVenta.find(({ clave }) => moduloActivo(interruptores, clave))

/*
 * Maps the app's paths to their titles, guards, business modules and page loaders, and answers
 * what other code asks about a path. The rows are written in a compact form in FILAS; leerFila
 * turns each into a PaginaRuta once, when the module loads, and porRuta indexes the result by
 * path. The questions at the end read that index: buscarPagina, paginaLista and tituloDeRuta
 * accept a path with a query, while rutaPermitidaPorGuardas wants the bare name. Nothing here
 * opens a page or runs its loader, so asking is cheap and has no side effects on navigation.
 */
import type { ComponentType } from 'react'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { perfilActual, tieneAlguno } from '#nav/access/permisos'
import type { Guardia } from './guardias'
import { rutaBase } from './rutas'

/** Loads the code of a page when it first opens. */
export type CargarPagina = () => Promise<{ default: ComponentType }>

/**
 * A row as it is written by hand. The fields libre, guardia and claves are shorthand that leerFila
 * folds into one list of guards; the rest reaches PaginaRuta unchanged, so a new descriptive field
 * needs no change in leerFila, while a new kind of restriction does.
 */
interface FilaRuta {
  /**
   * The bare path, without query or outer spaces. buscarPagina cuts those off before it looks, so
   * a row written with a "?" would never be found through it. Nested paths inherit nothing:
   * '/cobranza/abonar' has its own row and repeats the keys of '/cobranza'.
   */
  ruta: string
  /**
   * When it is missing, tituloDeRuta makes one up from the last part of the path, which has no
   * accents or capitals. Set it wherever that would read badly.
   */
  titulo?: string
  /** Opens without a session. */
  libre?: true
  /**
   * A single named check besides the session and the keys. Those two are excluded from the type
   * because leerFila derives them from libre and claves, so a row can't state them twice or in
   * conflict.
   */
  guardia?: Exclude<Guardia, 'sesion' | readonly string[]>
  /** Any one of these permission keys opens it; none at all: administrators only. */
  claves?: string
  /** The business module that the page belongs to, and its name. */
  modulo?: string
  /**
   * Belongs to the row and not to the module: '/despachador', '/por-cobrar' and
   * '/pantalla-cliente' share the module 'despachador' but carry three different names. A map from
   * module to name would therefore lose some.
   */
  nombreModulo?: string
  /** Missing: the page isn't built yet. */
  pagina?: CargarPagina
}

/**
 * The form that the rest of the program sees. The three shorthand fields are taken out of the
 * type, so that a reader can't look at claves alone and overlook the session or a named guard.
 */
export interface PaginaRuta extends Omit<FilaRuta, 'libre' | 'guardia' | 'claves'> {
  /**
   * In the order in which leerFila adds them: session, named guard, keys. A string is a named
   * check and an inner array is a set of alternative keys. Separate entries add up, while one key
   * within an array is enough.
   */
  guardias: readonly Guardia[]
}

// One line a page. `pagina: () => import('#features/area/screen/PantallaX')` makes it open.
// biome-ignore format: a table
const FILAS: readonly FilaRuta[] = [
  { ruta: '/arranque', libre: true, pagina: () => import('#app/PantallaArranque') },
  { ruta: '/auth-usuarios', libre: true },
  { ruta: '/', pagina: () => import('#shell/PantallaShell') },
  { ruta: '/configuracion', titulo: 'Configuración', pagina: () => import('#features/settings/menu/PantallaConfiguracion') },
  { ruta: '/configuracion-general', titulo: 'Ajustes generales', pagina: () => import('#features/settings/general/PantallaConfiguracionGeneral') },
  { ruta: '/modulos-vavo', pagina: () => import('#features/settings/modules/PantallaModulos') },
  { ruta: '/asistente-inicial', libre: true, pagina: () => import('#features/onboarding/wizard/PantallaAsistenteInicial') },
  { ruta: '/ayuda' },
  { ruta: '/sincronizacion', titulo: 'Sincronización' },
  { ruta: '/configuracion-impresora', titulo: 'Impresora', guardia: 'impresora' },
  { ruta: '/modulo-impresoras-bluetooth', titulo: 'Impresoras Bluetooth', pagina: () => import('#features/printing/printers/PantallaImpresoras') },
  { ruta: '/etiquetas', titulo: 'Etiquetas', claves: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar' },
  { ruta: '/configuracion-etiquetas-gaveta', claves: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar' },
  { ruta: '/menu-almacen', titulo: 'Almacén', claves: 'mod.almacen pag.almacen.menu' },
  { ruta: '/almacen/reportes', titulo: 'Reportes almacén', claves: 'acc.almacen.reportes mod.almacen' },
  { ruta: '/almacen/kardex', titulo: 'Kardex', claves: 'acc.almacen.kardex acc.inventario.ajustar' },
  { ruta: '/almacen/ajuste-stock', titulo: 'Ajuste de stock', claves: 'acc.inventario.ajustar acc.articulos.mutar' },
  { ruta: '/almacen/conteos', titulo: 'Conteos', claves: 'acc.inventario.ajustar acc.articulos.mutar' },
  { ruta: '/almacen/conteo-detalle', titulo: 'Detalle conteo', claves: 'acc.inventario.ajustar acc.articulos.mutar' },
  { ruta: '/almacen/devoluciones', titulo: 'Devoluciones', claves: 'acc.almacen.devoluciones acc.articulos.mutar' },
  { ruta: '/almacen/devolucion-nueva', titulo: 'Nueva devolución', claves: 'acc.almacen.devoluciones acc.articulos.mutar' },
  { ruta: '/almacen/series', titulo: 'Series', claves: 'acc.almacen.series acc.articulos.mutar' },
  { ruta: '/almacen/traspasos', claves: 'acc.inventario.ajustar mod.almacen' },
  { ruta: '/sucursales', claves: 'mod.usuarios pag.usuarios.admin acc.usuarios.admin' },
  { ruta: '/personal-sucursal', claves: 'mod.usuarios pag.usuarios.admin acc.usuarios.admin' },
  { ruta: '/demanda-sucursal', claves: 'mod.articulos pag.articulos.listar' },
  { ruta: '/lector-codigo', titulo: 'Lector de código' },
  { ruta: '/configuracion-bascula', titulo: 'Báscula' },
  { ruta: '/configuracion-red-local' },
  { ruta: '/configuracion-privacidad', titulo: 'Privacidad' },
  { ruta: '/consola-sistema' },
  { ruta: '/gps-log', titulo: 'GPS log' },
  { ruta: '/perfil', titulo: 'Perfil' },
  { ruta: '/datos-empresa', titulo: 'Datos de empresa', claves: 'mod.empresa pag.empresa.datos', pagina: () => import('#features/settings/company/PantallaDatosEmpresa') },
  { ruta: '/configuracion-sat', titulo: 'SAT y facturación', claves: 'mod.empresa pag.empresa.datos' },
  { ruta: '/menu-reportes', titulo: 'Reportes', claves: 'mod.reportes pag.reportes.menu' },
  { ruta: '/reportes-dinero', titulo: 'Dinero e IA', claves: 'mod.reportes pag.reportes.menu acc.reportes.nl acc.reportes.proyecciones acc.reportes.anomalias' },
  { ruta: '/administracion-usuarios', titulo: 'Usuarios', claves: 'mod.usuarios pag.usuarios.admin acc.usuarios.admin' },
  { ruta: '/configuracion-whatsapp', titulo: 'WhatsApp', claves: 'mod.whatsapp pag.whatsapp.config' },
  { ruta: '/historial-whatsapp', claves: 'mod.whatsapp pag.whatsapp.config' },
  { ruta: '/configuracion-email', titulo: 'Correo', claves: 'mod.correo pag.correo.config' },
  { ruta: '/configuracion-mercadopago', titulo: 'Mercado Pago', claves: '' },
  { ruta: '/conciliacion-mercadopago', titulo: 'Conciliación MP', claves: 'pag.ventas.historial pag.ventas.crear pag.ventas.cobranza mod.cobranza' },
  { ruta: '/configuracion-ia', titulo: 'Configuración IA', guardia: 'configuracionIa' },
  { ruta: '/menu-principal-clientes', titulo: 'Clientes' },
  { ruta: '/listar-clientes', titulo: 'Listar clientes' },
  { ruta: '/agregar-cliente', titulo: 'Agregar cliente' },
  { ruta: '/importar-clientes', titulo: 'Importar clientes' },
  { ruta: '/actualizar-cliente', titulo: 'Actualizar cliente' },
  { ruta: '/eliminar-cliente', titulo: 'Eliminar cliente' },
  { ruta: '/saldo-favor-cliente', titulo: 'Saldo a favor' },
  { ruta: '/menu-principal-articulos', titulo: 'Artículos' },
  { ruta: '/agregar-articulo', titulo: 'Agregar artículo', pagina: () => import('#features/catalogue/short-form/PantallaAgregarArticulo') },
  { ruta: '/importar-productos' },
  { ruta: '/listar-articulos', pagina: () => import('#features/catalogue/list/PantallaListarArticulos') },
  { ruta: '/detalle-articulo', titulo: 'Detalle artículo', pagina: () => import('#features/catalogue/detail/PantallaDetalleArticulo') },
  { ruta: '/departamentos-articulos', titulo: 'Departamentos' },
  { ruta: '/etiquetas-articulos', titulo: 'Etiquetas artículos' },
  { ruta: '/compatibilidad-articulos', titulo: 'Compatibilidad', claves: 'pag.articulos.menu acc.articulos.mutar' },
  { ruta: '/precargas-ventas', titulo: 'Precargas' },
  { ruta: '/precarga-formulario', titulo: 'Precarga' },
  { ruta: '/kits-ventas', titulo: 'Kits' },
  { ruta: '/kit-formulario', titulo: 'Kit' },
  { ruta: '/menu-principal-ventas', guardia: 'menuVentas' },
  { ruta: '/crear-venta', pagina: () => import('#features/pos/sale/PantallaVenta') },
  { ruta: '/abonos-venta', titulo: 'Abonos' },
  { ruta: '/cobranza', titulo: 'Cobranza', claves: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar' },
  { ruta: '/cobranza/abonar', titulo: 'Abonar cobranza', claves: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar' },
  { ruta: '/cobranza/cargos-auto', titulo: 'Cargos automáticos', claves: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar' },
  { ruta: '/cobranza/cinta', titulo: 'Cinta cobranza', claves: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar' },
  { ruta: '/historial-ventas', titulo: 'Historial ventas' },
  { ruta: '/historial-cortes', titulo: 'Historial cortes', claves: 'acc.ventas.ver_todas acc.reportes.historial_cortes' },
  { ruta: '/mas-vendidos', titulo: 'Más vendidos', pagina: () => import('#features/reports/top-sellers/PantallaMasVendidos') },
  { ruta: '/configuracion-ventas', titulo: 'Config. ventas', pagina: () => import('#features/settings/sales/PantallaConfiguracionVentas') },
  { ruta: '/menu-principal-proveedores', titulo: 'Proveedores' },
  { ruta: '/agregar-proveedor', titulo: 'Agregar proveedor' },
  { ruta: '/listar-proveedores', titulo: 'Listar proveedores' },
  { ruta: '/actualizar-proveedor', titulo: 'Actualizar proveedor' },
  { ruta: '/eliminar-proveedor', titulo: 'Eliminar proveedor' },
  { ruta: '/deuda-proveedor', titulo: 'Deuda proveedor' },
  { ruta: '/ingreso-mercancia', titulo: 'Ingreso mercancía' },
  { ruta: '/historial-ingresos-mercancia', titulo: 'Historial ingresos' },
  { ruta: '/detalle-ingreso-mercancia', titulo: 'Detalle ingreso' },
  { ruta: '/pedidos-proveedor', titulo: 'Pedidos proveedor' },
  { ruta: '/pedido-proveedor-detalle', titulo: 'Detalle pedido' },
  { ruta: '/articulos-links', titulo: 'Links artículos', claves: 'campo.articulos.url_web' },
  { ruta: '/deudas', titulo: 'Deudas', claves: 'mod.deudas pag.deudas.panel' },
  { ruta: '/deudas/cinta', titulo: 'Cinta deudas', claves: 'mod.deudas pag.deudas.panel' },
  { ruta: '/ahorros', titulo: 'Ahorros', claves: 'mod.ahorros pag.ahorros.panel' },
  { ruta: '/ahorros/cinta', titulo: 'Cinta ahorros', claves: 'mod.ahorros pag.ahorros.panel' },
  { ruta: '/etiquetas-cable', titulo: 'Etiquetas cable', claves: 'mod.etiquetas_cable pag.etiquetas_cable.panel' },
  { ruta: '/crm-expediente', titulo: 'CRM expediente' },
  { ruta: '/crm-agenda', titulo: 'CRM agenda', claves: 'mod.crm pag.crm.agenda' },
  { ruta: '/hojas-trabajo', titulo: 'Hojas de trabajo', claves: 'mod.crm pag.crm.hojas' },
  { ruta: '/crm-servicio-detalle', titulo: 'CRM servicio', claves: 'mod.crm pag.crm.hojas' },
  { ruta: '/crm-tareas', titulo: 'CRM tareas', claves: 'mod.tareas pag.tareas.lista pag.tareas.equipo' },
  { ruta: '/crm-monitoreo', titulo: 'CRM monitoreo', claves: 'mod.monitoreo pag.monitoreo.mapa' },
  { ruta: '/sesiones-dispositivos', titulo: 'Sesiones', claves: 'mod.dispositivos pag.dispositivos.sesiones mod.usuarios pag.usuarios.admin' },
  { ruta: '/flota', titulo: 'Flota', claves: 'mod.flota pag.flota.unidades pag.flota.hoja_dia' },
  { ruta: '/menu-principal-licencias', titulo: 'Licencias', claves: 'mod.licencias pag.licencias.menu pag.licencias.listar' },
  { ruta: '/listar-licencias', titulo: 'Listar licencias', claves: 'mod.licencias pag.licencias.listar' },
  { ruta: '/listar-garantias-composturas', titulo: 'Garantías', claves: 'mod.garantias_composturas pag.garantias_composturas.listar' },
  { ruta: '/formulario-garantia-compostura', titulo: 'Garantía / compostura', claves: 'mod.garantias_composturas pag.garantias_composturas.listar acc.garantias_composturas.mutar' },
  { ruta: '/agregar-licencia', titulo: 'Agregar licencia', claves: 'mod.licencias pag.licencias.listar acc.licencias.crear acc.licencias.mutar' },
  { ruta: '/panel-saldos-negocio', titulo: 'Saldos del negocio', claves: 'mod.reportes pag.reportes.menu acc.reportes.saldos' },
  { ruta: '/lista-reinversion-compra', titulo: 'Reinversión compra', claves: 'mod.reportes pag.reportes.menu acc.reportes.saldos' },
  { ruta: '/promociones', claves: 'mod.promociones pag.promociones.panel pag.ventas.crear' },
  { ruta: '/promociones/detalle', claves: 'mod.promociones pag.promociones.panel acc.promociones.mutar' },
  { ruta: '/promociones/reporte-descuentos', claves: 'mod.promociones pag.promociones.panel acc.reportes.ventas' },
  { ruta: '/almacen/utilidad-por-lote', claves: 'mod.almacen acc.reportes.utilidad campo.articulos.precio_compra' },
  { ruta: '/estado-resultados', claves: 'acc.reportes.utilidad' },

  { ruta: '/patio-entregas', titulo: 'Patio y entregas', claves: 'mod.patio_entregas pag.patio_entregas.panel pag.ventas.crear', modulo: 'patio_entregas', nombreModulo: 'Patio y entregas' },
  { ruta: '/renta-herramienta', titulo: 'Renta de herramienta', claves: 'mod.renta_herramienta pag.renta_herramienta.panel pag.ventas.crear', modulo: 'renta_herramienta', nombreModulo: 'Renta de herramienta' },
  { ruta: '/pedidos-especiales', titulo: 'Pedidos especiales', claves: 'mod.pedidos_especiales pag.pedidos_especiales.panel pag.ventas.crear', modulo: 'pedidos_especiales', nombreModulo: 'Pedidos especiales' },
  { ruta: '/catalogo-vehicular', claves: 'pag.articulos.menu acc.articulos.mutar', modulo: 'compatibilidad', nombreModulo: 'Catálogo vehicular' },
  { ruta: '/cascos-cambio', claves: 'mod.cascos_cambio pag.cascos_cambio.panel pag.ventas.crear', modulo: 'cascos_cambio', nombreModulo: 'Cascos a cambio' },
  { ruta: '/encargos-mostrador', claves: 'mod.encargos_mostrador pag.encargos_mostrador.panel pag.ventas.crear', modulo: 'encargos_mostrador', nombreModulo: 'Encargos sobre pedido' },
  { ruta: '/reparto-domicilio', claves: 'mod.reparto_domicilio pag.reparto_domicilio.panel pag.ventas.crear', modulo: 'reparto_domicilio', nombreModulo: 'Reparto a talleres' },
  { ruta: '/cambios-devoluciones', claves: 'mod.cambios pag.cambios.panel pag.ventas.crear', modulo: 'cambios', nombreModulo: 'Cambios y garantías' },
  { ruta: '/actualizador-mayoristas', claves: 'mod.articulos acc.articulos.mutar pag.articulos.listar', modulo: 'compatibilidad', nombreModulo: 'Catálogo masivo mayoristas' },
  { ruta: '/estacionamiento/pensiones', modulo: 'pensiones_estacionamiento', nombreModulo: 'Pensiones de estacionamiento' },
  { ruta: '/estacionamiento/tarifas', modulo: 'tarifas_estacionamiento', nombreModulo: 'Tarifas de estacionamiento' },
  { ruta: '/variantes', modulo: 'variantes', nombreModulo: 'Tallas y colores' },
  { ruta: '/apartados', modulo: 'apartado', nombreModulo: 'Apartados' },
  { ruta: '/precios-dia', claves: 'mod.articulos pag.articulos.listar pag.articulos.editar', modulo: 'precios_dia', nombreModulo: 'Precios del día' },
  { ruta: '/perecederos', claves: 'mod.almacen pag.almacen.menu acc.inventario.ajustar', modulo: 'lotes', nombreModulo: 'Perecederos' },
  { ruta: '/registro-jornada', modulo: 'registro_jornada', nombreModulo: 'Registro de jornada' },
  { ruta: '/venta-rapida', claves: 'mod.ventas pag.ventas.crear', modulo: 'venta_rapida', nombreModulo: 'Venta rápida' },
  { ruta: '/despachador', claves: 'mod.ventas pag.ventas.crear', modulo: 'despachador', nombreModulo: 'Despachador' },
  { ruta: '/por-cobrar', claves: 'mod.ventas pag.ventas.crear', modulo: 'despachador', nombreModulo: 'Por cobrar' },
  { ruta: '/pantalla-cliente', modulo: 'despachador', nombreModulo: 'Pantalla del cliente' },
  { ruta: '/envases', claves: 'mod.ventas pag.ventas.crear', modulo: 'envases_retornables', nombreModulo: 'Envases' },
  { ruta: '/consignacion', claves: 'mod.ventas pag.ventas.crear', modulo: 'consignacion', nombreModulo: 'Consignación' },
]

/**
 * Takes the shorthand fields out of a row and returns the others with the guards built from them.
 * For example, '/almacen/kardex' gets ['sesion', ['acc.almacen.kardex',
 * 'acc.inventario.ajustar']], '/configuracion-impresora' gets ['sesion', 'impresora'], and
 * '/arranque' gets an empty list.
 */
function leerFila({ libre, guardia, claves, ...pagina }: FilaRuta): PaginaRuta {
  // Needing a session is the default, so a row that says nothing about access is still guarded.
  // Being libre drops only this first guard; a guardia or claves on the same row would still be
  // added.
  const guardias: Guardia[] = libre ? [] : ['sesion']
  if (guardia) guardias.push(guardia)
  // Compares with undefined and not for truth, because a row that has claves without any key in it
  // must still get its guard, as an empty list. Testing for truth would drop that guard and leave
  // the page open to anyone with a session. The filter removes the empty pieces that split gives
  // for blank text or doubled spaces, which would otherwise count as keys.
  if (claves !== undefined) guardias.push(claves.split(' ').filter(Boolean))
  return { ...pagina, guardias }
}

/**
 * Keeps the order of the rows. The loaders are only carried along as functions, so building the
 * table doesn't fetch the code of any page.
 */
export const tablaRutas: readonly PaginaRuta[] = FILAS.map(leerFila)

/**
 * Each path must stand in one row only: with a repeated path the Map keeps the last row without a
 * warning, while tablaRutas would still list both.
 */
const porRuta = new Map(tablaRutas.map(pagina => [pagina.ruta, pagina]))

/**
 * Finds the row of a path as it is navigated to: '/detalle-articulo?id=7' gives the row of
 * '/detalle-articulo'. The match is otherwise exact, so a different case or a slash at the end
 * gives undefined, and callers have to handle that.
 */
export const buscarPagina = (ruta: string): PaginaRuta | undefined => porRuta.get(rutaBase(ruta))

/**
 * Whether there is a page to open. Tiles, menus, shortcuts and searches ask here and offer nothing else, so that a
 * page shows up everywhere once its row above has one.
 */
export function paginaLista(ruta: string): boolean {
  // An unknown path falls back to an empty object and an empty list, so it comes out as not ready
  // instead of throwing. '/menu-principal-ventas' has no loader but is ready through its guard
  // 'menuVentas'; '/configuracion-ia' has neither a loader nor one of the two guards accepted
  // below, so it isn't.
  const { pagina, guardias = [] } = buscarPagina(ruta) ?? {}
  // These lead on to another page.
  return Boolean(pagina) || guardias.includes('impresora') || guardias.includes('menuVentas')
}

/** Whether a profile passes the permission guards of a page, without opening it. The name must match exactly. */
export function rutaPermitidaPorGuardas(ruta: string, perfil: PerfilAcceso = perfilActual()): boolean {
  // Comes before the lookup, so an administrator gets true even for a path that has no row. A true
  // answer is thus no proof that the page exists; paginaLista tells that.
  if (perfil.rol === 'ADMINISTRADOR') return true
  // Looks in the map directly, without rutaBase. For anybody but an administrator, '/cobranza?x=1'
  // finds no row and is refused, although buscarPagina would find it.
  const pagina = porRuta.get(ruta)
  // Only the key lists are judged. Named guards such as 'sesion' or 'configuracionIa' count as
  // passed, and the module of the row isn't looked at, so true means no more than that the keys
  // don't stand in the way. With '/historial-cortes', one of its two keys is enough; a row without
  // claves passes for every profile.
  return (
    !!pagina && pagina.guardias.every(guardia => typeof guardia === 'string' || tieneAlguno(guardia, perfil))
  )
}

/** What the user knows a page as. */
export function tituloDeRuta(ruta: string): string {
  const titulo = buscarPagina(ruta)?.titulo
  // Without a title the last non-empty part of the path serves, with its hyphens turned into
  // spaces: '/almacen/traspasos' gives 'traspasos' and '/demanda-sucursal' gives 'demanda
  // sucursal'. This works for unknown paths too. '/' has no such part and ends as 'Pantalla'. The
  // module name isn't used, even where the row has one.
  return titulo ?? rutaBase(ruta).split('/').findLast(Boolean)?.replaceAll('-', ' ') ?? 'Pantalla'
}

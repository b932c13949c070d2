/*
 * Keeps the catalogue of modules and the rules for which may be on together. A map of switches
 * starts from the type of business or from stored JSON, takes one value for each catalogue key,
 * and is then made consistent. The two functions that switch modules off change the map they get,
 * so callers that must keep theirs hand over a copy; the others return their result. Needs run in
 * two directions: `loQueLeFalta` walks down to what a module requires, `apagarConDependientes` up
 * to what requires it.
 */
import { esObjeto, leerJson } from '#data/database/valores'

/** A part of the business that the owner switches on or off. */
export interface ModuloCatalogo {
  /**
   * Also the key in stored switches and the name used in `requiere`, `excluye` and the tables per
   * type of business. After a rename the stored value is no longer found and the default of the
   * type applies.
   */
  readonly clave: string
  readonly titulo: string
  readonly icono: string
  readonly color: string
  /** Has a card on the home screen. */
  readonly tarjetaInicio?: boolean
  /** Goes off with any of these. */
  readonly requiere?: readonly string[]
  /** Never on together with these; holds both ways. */
  readonly excluye?: readonly string[]
  /** It has no page of its own: it works in those of others. */
  readonly dentro?: true
  /** Its page shows a list that nothing can be entered into yet: no type of business begins with it. */
  readonly sinCaptura?: true
}

/** Which modules are on; a missing key is off. */
export type Interruptores = Readonly<Record<string, boolean>>

// biome-ignore format: a table
export const catalogoModulos: readonly ModuloCatalogo[] = [
  { clave: 'clientes', titulo: 'Clientes', icono: 'groups_rounded', color: '#00BCD4', tarjetaInicio: true },
  { clave: 'nueva_venta', titulo: 'Nueva Venta', icono: 'shopping_cart_outlined', color: '#4CAF50', tarjetaInicio: true },
  { clave: 'historial_ventas', titulo: 'Historial de ventas', icono: 'history_rounded', color: '#FFA000', tarjetaInicio: true },
  { clave: 'historial_cortes', titulo: 'Historial de cortes', icono: 'point_of_sale_outlined', color: '#00796B', tarjetaInicio: true },
  { clave: 'cobranza', titulo: 'Cobranza', icono: 'payments_outlined', color: '#EF6C00', tarjetaInicio: true },
  { clave: 'deudas', titulo: 'Deudas', icono: 'account_balance_wallet_outlined', color: '#D32F2F', tarjetaInicio: true },
  { clave: 'productos', titulo: 'Productos', icono: 'inventory_2_outlined', color: '#17B2D1', tarjetaInicio: true },
  { clave: 'almacen', titulo: 'Almacén', icono: 'warehouse_outlined', color: '#8D6E63', tarjetaInicio: true },
  { clave: 'lotes', titulo: 'Lotes de mercancía', icono: 'inventory_outlined', color: '#EF6C00', tarjetaInicio: true, requiere: ['productos', 'almacen'] },
  { clave: 'reportes', titulo: 'Reportes', icono: 'bar_chart_rounded', color: '#FF5252', tarjetaInicio: true },
  { clave: 'compras', titulo: 'Proveedores', icono: 'local_shipping_outlined', color: '#3F51B5', tarjetaInicio: true },
  { clave: 'garantias_composturas', titulo: 'Garantías Composturas', icono: 'handyman_outlined', color: '#795548', tarjetaInicio: true },
  { clave: 'etiquetas', titulo: 'Etiquetas', icono: 'qr_code_2', color: '#673AB7', tarjetaInicio: true },
  { clave: 'nucleo', titulo: 'Venta y caja (legado)', icono: 'storefront_outlined', color: '#607D8B' },
  { clave: 'credito', titulo: 'Crédito / fiado', icono: 'credit_score_outlined', color: '#3F51B5', requiere: ['clientes'], dentro: true },
  { clave: 'garantia_credito', titulo: 'Garantía en crédito', icono: 'verified_user_outlined', color: '#1976D2', requiere: ['credito'] },
  { clave: 'rutas_cobranza', titulo: 'Rutas de cobranza', icono: 'route_outlined', color: '#F57C00', requiere: ['credito'] },
  { clave: 'cambios', titulo: 'Cambios de mercancía', icono: 'swap_horiz_rounded', color: '#00897B', requiere: ['nueva_venta'] },
  { clave: 'compatibilidad', titulo: 'Compatibilidad (auto)', icono: 'hub_outlined', color: '#0097A7', dentro: true },
  { clave: 'variantes', titulo: 'Tallas y colores', icono: 'palette_outlined', color: '#D81B60' },
  { clave: 'apartado', titulo: 'Apartado', icono: 'bookmark_added_outlined', color: '#8E24AA', requiere: ['clientes'] },
  { clave: 'precios_dia', titulo: 'Precios del día', icono: 'price_change_outlined', color: '#00796B', tarjetaInicio: true, requiere: ['productos'], dentro: true },
  { clave: 'venta_rapida', titulo: 'Venta rápida', icono: 'speed_outlined', color: '#2E7D32', tarjetaInicio: true, requiere: ['nueva_venta'] },
  { clave: 'despachador', titulo: 'Despachador', icono: 'assignment_outlined', color: '#5D4037', tarjetaInicio: true, requiere: ['nueva_venta'] },
  { clave: 'consignacion', titulo: 'Consignación', icono: 'handshake_outlined', color: '#E64A19', tarjetaInicio: true, requiere: ['lotes', 'compras'] },
  { clave: 'registro_jornada', titulo: 'Registro de jornada', icono: 'how_to_reg_outlined', color: '#388E3C', tarjetaInicio: true },
  { clave: 'servicios', titulo: 'Servicios', icono: 'design_services_outlined', color: '#1E88E5' },
  { clave: 'citas', titulo: 'Citas / agenda', icono: 'calendar_month_outlined', color: '#3949AB', requiere: ['servicios'] },
  { clave: 'series', titulo: 'Números de serie', icono: 'pin_outlined', color: '#455A64' },
  { clave: 'kits', titulo: 'Kits y plantillas', icono: 'now_widgets_outlined', color: '#7E57C2' },
  { clave: 'promociones', titulo: 'Campañas y promos', icono: 'local_offer_outlined', color: '#F4511E', dentro: true },
  { clave: 'licencias', titulo: 'Licencias', icono: 'vpn_key_outlined', color: '#FF5722', tarjetaInicio: true },
  { clave: 'agenda_crm', titulo: 'Agenda CRM', icono: 'event_available_outlined', color: '#2196F3', tarjetaInicio: true, requiere: ['clientes'] },
  { clave: 'hojas_trabajo', titulo: 'Hojas de trabajo', icono: 'assignment_outlined', color: '#607D8B', tarjetaInicio: true, requiere: ['agenda_crm'] },
  { clave: 'tareas', titulo: 'Tareas', icono: 'checklist_rtl_outlined', color: '#673AB7', tarjetaInicio: true },
  { clave: 'monitoreo', titulo: 'Monitoreo', icono: 'my_location_outlined', color: '#00796B', tarjetaInicio: true },
  { clave: 'flota', titulo: 'Flota', icono: 'local_shipping_outlined', color: '#6D4C41', tarjetaInicio: true },
  { clave: 'ahorros', titulo: 'Ahorros', icono: 'savings_outlined', color: '#388E3C', tarjetaInicio: true },
  { clave: 'etiquetas_cable', titulo: 'Etiquetas de cable', icono: 'cable', color: '#FF5722', tarjetaInicio: true },
  { clave: 'presentaciones_unidades', titulo: 'Multi-unidad y corte', icono: 'straighten_outlined', color: '#37474F', requiere: ['productos', 'nueva_venta'] },
  { clave: 'catalogo_ferretero', titulo: 'Ficha ferretera y sustitutos', icono: 'shelves', color: '#5D4037', requiere: ['productos'] },
  { clave: 'listas_precios', titulo: 'Precios contratista y obra', icono: 'price_change_outlined', color: '#2E7D32', requiere: ['clientes', 'nueva_venta'] },
  { clave: 'preventa_mostrador', titulo: 'Mostrador y comisiones', icono: 'assignment_ind_outlined', color: '#00838F', requiere: ['nueva_venta'] },
  { clave: 'pedidos_especiales', titulo: 'Pedidos especiales', icono: 'fact_check_outlined', color: '#303F9F', tarjetaInicio: true, requiere: ['clientes', 'compras', 'nueva_venta'], sinCaptura: true },
  { clave: 'envases_retornables', titulo: 'Envases y cilindros retornables', icono: 'propane_tank_outlined', color: '#00796B', tarjetaInicio: true, requiere: ['productos', 'nueva_venta'] },
  { clave: 'patio_entregas', titulo: 'Patio y entregas', icono: 'pallet', color: '#FF8F00', tarjetaInicio: true, requiere: ['nueva_venta', 'almacen'], sinCaptura: true },
  { clave: 'renta_herramienta', titulo: 'Renta de herramienta', icono: 'construction_outlined', color: '#E65100', tarjetaInicio: true, requiere: ['clientes', 'nueva_venta'], sinCaptura: true },
  { clave: 'ubicacion_gavetas', titulo: 'Ubicación por gavetas', icono: 'inventory_outlined', color: '#4E342E', requiere: ['productos', 'almacen'], dentro: true },
  { clave: 'cascos_cambio', titulo: 'Cascos a cambio', icono: 'published_with_changes_outlined', color: '#00695C', tarjetaInicio: true, requiere: ['nueva_venta', 'almacen'] },
  { clave: 'encargos_mostrador', titulo: 'Encargos sobre pedido', icono: 'playlist_add_check_circle_outlined', color: '#512DA8', tarjetaInicio: true, requiere: ['clientes', 'nueva_venta', 'compras'] },
  { clave: 'niveles_precio_cliente', titulo: 'Precios taller y mecánico', icono: 'workspace_premium_outlined', color: '#388E3C', requiere: ['clientes', 'nueva_venta'], dentro: true },
  { clave: 'reparto_domicilio', titulo: 'Reparto a talleres', icono: 'two_wheeler_outlined', color: '#1565C0', tarjetaInicio: true, requiere: ['nueva_venta', 'clientes'] },
  { clave: 'cobro_estacionamiento', titulo: 'Caja estacionamiento', icono: 'local_parking_outlined', color: '#1F4E8C', excluye: ['nueva_venta', 'nucleo'] },
  { clave: 'pensiones_estacionamiento', titulo: 'Pensiones', icono: 'card_membership_outlined', color: '#673AB7', tarjetaInicio: true, requiere: ['clientes', 'cobro_estacionamiento'] },
  { clave: 'tarifas_estacionamiento', titulo: 'Tarifas estacionamiento', icono: 'price_change_outlined', color: '#FF9800', tarjetaInicio: true, requiere: ['cobro_estacionamiento'] },
  { clave: 'cfdi', titulo: 'Facturación CFDI', icono: 'receipt_long_outlined', color: '#00695C', dentro: true },
  { clave: 'whatsapp', titulo: 'Avisos WhatsApp', icono: 'chat_outlined', color: '#25D366' },
]

/**
 * Every lookup gives the same object for a key, which lets `loQueLeFalta` remove duplicates by
 * identity.
 */
const porClave = new Map(catalogoModulos.map(m => [m.clave, m]))

/**
 * Undefined for a key outside the catalogue.
 */
export const moduloDelCatalogo = (clave: string) => porClave.get(clave)

/** What must be switched on before this module, in that order. */
export function loQueLeFalta(interruptores: Interruptores, clave: string): ModuloCatalogo[] {
  // A need that is already on is skipped together with whatever stands behind it. A key that the
  // catalogue doesn't know has no needs and gives an empty list.
  const faltan = (porClave.get(clave)?.requiere ?? []).filter(otro => !moduloActivo(interruptores, otro))
  // Each need comes after its own needs, so switching on from left to right never meets a missing
  // one. With everything off, `consignacion` gives productos, almacen, lotes, compras. The module
  // asked about is not in the list. The recursion ends because no module in the catalogue needs
  // itself, directly or through others; a new entry must keep it so.
  return [...new Set(faltan.flatMap(otro => [...loQueLeFalta(interruptores, otro), porClave.get(otro)!]))]
}

/** Icon and colour of a module, also for keys that the catalogue doesn't know. */
export const identidadDeModulo = (clave: string): Pick<ModuloCatalogo, 'icono' | 'color' | 'tarjetaInicio'> =>
  porClave.get(clave) ?? { icono: 'extension_outlined', color: '#009688' }

/**
 * Only the boolean true counts: a missing key, or a text such as "true" that came in from JSON, is
 * off.
 */
export const moduloActivo = (interruptores: Interruptores, clave: string) => interruptores[clave] === true

/** The types of business that the owner chooses from, in that order. */
export const girosNegocio: readonly { clave: string; nombre: string }[] = [
  { clave: '', nombre: 'General' },
  { clave: 'abarrotes', nombre: 'Abarrotes' },
  { clave: 'tiendita', nombre: 'Tiendita' },
  { clave: 'ferreteria', nombre: 'Ferretería' },
  { clave: 'muebleria', nombre: 'Mueblería' },
  { clave: 'refaccionaria', nombre: 'Refaccionaria' },
  { clave: 'ropa', nombre: 'Ropa' },
  { clave: 'estetica', nombre: 'Estética' },
  { clave: 'alimentos', nombre: 'Alimentos' },
  { clave: 'papeleria', nombre: 'Papelería' },
  { clave: 'farmacia', nombre: 'Farmacia' },
  { clave: 'central_abasto', nombre: 'Central de Abasto' },
  { clave: 'informatica', nombre: 'Servicios de informática' },
  { clave: 'estacionamiento', nombre: 'Estacionamiento / Pensión' },
  { clave: 'otro', nombre: 'Otro' },
]

/**
 * A missing type is looked up as the empty key and found as "General", so past the search `giro`
 * is a text.
 */
export function nombreTipoNegocio(giro: string | undefined): string {
  const conocido = girosNegocio.find(g => g.clave === (giro ?? ''))
  // A type outside the list is shown by its key with the first letter raised: "taller" becomes
  // "Taller".
  return conocido?.nombre ?? giro!.charAt(0).toUpperCase() + giro!.slice(1)
}

/**
 * The base for every type, including those without a row in `POR_GIRO`. A type can still take some
 * away through `menos`, as the parking one does. `sinCajaPendiente` falls back on this set as
 * well.
 */
const ENCENDIDOS_SIEMPRE = [
  'clientes',
  'nueva_venta',
  'historial_ventas',
  'historial_cortes',
  'cobranza',
  'productos',
  'almacen',
  'lotes',
  'reportes',
  'compras',
  'etiquetas',
  'nucleo',
]

/**
 * What a type adds to the base and takes from it. Keys must match those of `girosNegocio` to the
 * letter. Nothing adds the needs of a module listed here, so a row names them itself: `muebleria`
 * has `credito` beside `garantia_credito`. Nor is `sinCaptura` looked at when the set is built;
 * such modules are simply left out of the rows.
 */
const POR_GIRO: Record<string, { mas: string[]; menos?: string[] }> = {
  ferreteria: {
    mas: [
      'credito',
      'cambios',
      'series',
      'kits',
      'compatibilidad',
      'presentaciones_unidades',
      'catalogo_ferretero',
      'listas_precios',
      'preventa_mostrador',
      'envases_retornables',
    ],
  },
  ropa: { mas: ['variantes', 'apartado'] },
  muebleria: { mas: ['credito', 'garantia_credito', 'rutas_cobranza'] },
  refaccionaria: {
    mas: [
      'credito',
      'compatibilidad',
      'kits',
      'cambios',
      'series',
      'ubicacion_gavetas',
      'cascos_cambio',
      'encargos_mostrador',
      'niveles_precio_cliente',
      'reparto_domicilio',
    ],
  },
  // Its appointments are in that agenda.
  estetica: { mas: ['servicios', 'citas', 'agenda_crm'] },
  central_abasto: {
    mas: ['credito', 'precios_dia', 'venta_rapida', 'despachador', 'envases_retornables', 'consignacion'],
  },
  informatica: {
    mas: [
      'servicios',
      'citas',
      'series',
      'garantias_composturas',
      'credito',
      'kits',
      'licencias',
      'agenda_crm',
      'hojas_trabajo',
      'tareas',
      'etiquetas_cable',
    ],
  },
  estacionamiento: {
    mas: ['cobro_estacionamiento', 'pensiones_estacionamiento', 'tarifas_estacionamiento'],
    menos: ['nueva_venta', 'nucleo', 'cobranza', 'productos', 'almacen', 'lotes', 'compras', 'etiquetas'],
  },
}

/** The modules that a type of business starts with: all keys, on or off. */
export function interruptoresPorGiro(giro: string | undefined): Record<string, boolean> {
  // A missing type, or one without a row such as "abarrotes", takes the empty object and so gets
  // the base alone. Asking for own keys keeps inherited names like "constructor" from passing for
  // a type.
  const { mas = [], menos = [] } = Object.hasOwn(POR_GIRO, giro ?? '') ? POR_GIRO[giro!]! : {}
  // The filter runs over both lists, so `menos` wins over `mas`. For "estacionamiento" the twelve
  // base modules lose eight and gain three, which leaves seven on.
  const encendidos = new Set([...ENCENDIDOS_SIEMPRE, ...mas].filter(clave => !menos.includes(clave)))
  // The catalogue decides which keys exist: one that stands only in the tables above vanishes here
  // without an error.
  return Object.fromEntries(catalogoModulos.map(m => [m.clave, encendidos.has(m.clave)]))
}

/** Switches a module off with everything that needs it. Changes the map given. */
export function apagarConDependientes(mapa: Record<string, boolean>, clave: string): void {
  // A module that is off counts as done, and its dependents are not visited. This also ends the
  // recursion when two paths lead to the same module.
  if (!moduloActivo(mapa, clave)) return
  mapa[clave] = false
  // Goes on through several levels: without `productos` the module `lotes` goes off, and with it
  // `consignacion`, which needs `lotes`.
  for (const m of catalogoModulos) if (m.requiere?.includes(clave)) apagarConDependientes(mapa, m.clave)
}

/**
 * Reads `excluye` from both sides, since only one of the two modules carries it.
 * `cobro_estacionamiento` gives nueva_venta and nucleo; `nueva_venta` gives cobro_estacionamiento.
 */
const incompatibles = (clave: string) => [
  ...(porClave.get(clave)?.excluye ?? []),
  ...catalogoModulos.filter(m => m.excluye?.includes(clave)).map(m => m.clave),
]

/** Switches off what can't be on beside this module and gives the titles. Changes the map given. */
export function apagarIncompatibles(mapa: Record<string, boolean>, clave: string): string[] {
  // Settled before anything is switched off, so the titles name the direct conflicts that were on.
  // Dependents that fall with them, such as `cambios` with `nueva_venta`, are not reported.
  const apagados = incompatibles(clave).filter(otro => moduloActivo(mapa, otro))
  for (const otro of apagados) apagarConDependientes(mapa, otro)
  return apagados.map(otro => porClave.get(otro)?.titulo ?? otro)
}

/** A till that isn't built yet takes nobody's place: until then the shop sells like any other. */
export function sinCajaPendiente(
  interruptores: Interruptores,
  listo: (clave: string) => boolean,
): Interruptores {
  // Only a module that excludes others can be a till that takes a place. `listo` is asked only
  // about those that are on.
  const pendiente = catalogoModulos.find(
    ({ clave, excluye }) => excluye && moduloActivo(interruptores, clave) && !listo(clave),
  )
  // The same object comes back, not a copy, when nothing is pending.
  if (!pendiente) return interruptores
  const deTodos = Object.entries(interruptoresPorGiro(undefined)).filter(([, encendido]) => encendido)
  // The base modules go on over whatever the map said, even where it had them off, and the pending
  // till goes off. Other keys pass through as they were. For a parking business this brings back
  // `nueva_venta`, `productos` and the rest of the base. The map given stays unchanged.
  return { ...interruptores, ...Object.fromEntries(deTodos), [pendiente.clave]: false }
}

/** A consistent map: the parking till wins over the ordinary sale, and the warehouse keeps the suppliers on. */
export function normalizarInterruptores(interruptores: Interruptores): Interruptores {
  // The copy is needed because `apagarIncompatibles` writes into its map, while callers expect
  // theirs untouched.
  const mapa = { ...interruptores }
  if (moduloActivo(mapa, 'cobro_estacionamiento')) apagarIncompatibles(mapa, 'cobro_estacionamiento')
  // Overrides a stored false: `compras` can't stay off while `almacen` is on.
  if (moduloActivo(mapa, 'almacen')) mapa.compras = true
  return mapa
}

/** The switches in force, from what is stored (JSON text) and the type of business. Never fails. */
export function cargarInterruptores(guardado: unknown, giro: string | undefined): Interruptores {
  // Serves twice: as the whole answer when nothing usable is stored, and as the default for single
  // keys that the stored map lacks.
  const iniciales = interruptoresPorGiro(giro)
  const previos = leerJson(guardado)
  // Broken text, a list or a bare value is treated as if nothing had been stored.
  if (!esObjeto(previos)) return normalizarInterruptores(iniciales)

  // Built from the catalogue, not from the stored keys, so `apagados_con`, which is stored in the
  // same object, and modules that no longer exist fall out. A module added after the last save
  // starts as the type of business has it, while a stored false is kept.
  const mapa = Object.fromEntries(
    catalogoModulos.map(({ clave }) => [
      clave,
      Object.hasOwn(previos, clave) ? previos[clave] === true : iniciales[clave]!,
    ]),
  )
  // Older versions kept the whole sale under "nucleo".
  if (!Object.hasOwn(previos, 'nueva_venta') && previos.nucleo === true) mapa.nueva_venta = true
  // Comes last, so that the rules also hold for a sale just switched on from `nucleo`: with
  // `cobro_estacionamiento` stored as on, both go off again.
  return normalizarInterruptores(mapa)
}

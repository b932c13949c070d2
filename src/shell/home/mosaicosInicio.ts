import { type Interruptores, identidadDeModulo, moduloActivo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { type AreaAcceso, cumple, puedeVer, type Requisito, tienePermiso } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import type { VentasShellTab } from '#nav/routes/pestanasVentas'
import { piezasModulos } from '#nav/routes/piezasModulos'
import { paginaLista } from '#nav/routes/tablaRutas'
import { buscar } from '#registry'

/** A tile of the home screen. Its title is also what the stored order knows it by. */
export interface MosaicoInicio {
  titulo: string
  /** Of the page that it stands for. */
  ruta?: string
  icono: string
  color: string
  /** Draws the sign of a brand in place of the icon. */
  marca?: 'whatsapp'
  accion: () => unknown
}

interface FilaMosaico extends Requisito {
  titulo: string
  /** The switch that must be on; icon and colour are those of the module. */
  modulo?: string
  icono?: string
  color?: string
  marca?: 'whatsapp'
  /** Where it leads: a page, or a tab of the shell. With both, the page once it is there. */
  ruta?: string
  tab?: VentasShellTab
  area?: AreaAcceso
}

// biome-ignore format: a table
const FILAS: readonly FilaMosaico[] = [
  { titulo: 'Clientes', modulo: 'clientes', ruta: '/menu-principal-clientes', claves: 'mod.clientes pag.clientes.listar' },
  { titulo: 'Licencias', modulo: 'licencias', ruta: '/menu-principal-licencias', claves: 'mod.licencias pag.licencias.listar pag.licencias.menu' },
  { titulo: 'Agenda CRM', modulo: 'agenda_crm', ruta: '/crm-agenda', area: 'agendaCrm' },
  { titulo: 'Hojas de trabajo', modulo: 'hojas_trabajo', ruta: '/hojas-trabajo', claves: 'pag.crm.hojas mod.crm' },
  { titulo: 'Tareas', modulo: 'tareas', ruta: '/crm-tareas', area: 'tareas' },
  { titulo: 'Monitoreo', modulo: 'monitoreo', ruta: '/crm-monitoreo', area: 'monitoreo' },
  { titulo: 'Flota', modulo: 'flota', ruta: '/flota', area: 'flota' },
  { titulo: 'Nueva Venta', modulo: 'nueva_venta', tab: 'crearVenta', claves: 'pag.ventas.crear' },
  { titulo: 'Historial de ventas', modulo: 'historial_ventas', tab: 'venta', area: 'ventas' },
  { titulo: 'Historial de cortes', modulo: 'historial_cortes', ruta: '/historial-cortes', claves: 'acc.ventas.ver_todas' },
  { titulo: 'Cobranza', modulo: 'cobranza', ruta: '/cobranza', claves: 'pag.ventas.cobranza mod.cobranza', banderas: ['cobra'] },
  { titulo: 'Deudas', modulo: 'deudas', ruta: '/deudas', area: 'deudas' },
  { titulo: 'Ahorros', modulo: 'ahorros', ruta: '/ahorros', area: 'ahorros' },
  { titulo: 'Productos', modulo: 'productos', ruta: '/menu-principal-articulos', tab: 'productos', area: 'articulos' },
  { titulo: 'Almacén', modulo: 'almacen', ruta: '/menu-almacen', claves: 'mod.almacen pag.almacen.menu' },
  { titulo: 'Proveedores', modulo: 'compras', ruta: '/menu-principal-proveedores', claves: 'mod.proveedores pag.proveedores.listar' },
  { titulo: 'Reportes', modulo: 'reportes', ruta: '/menu-reportes', claves: 'mod.reportes pag.reportes.menu' },
  { titulo: 'Garantías Composturas', modulo: 'garantias_composturas', ruta: '/listar-garantias-composturas', claves: 'mod.garantias_composturas pag.garantias_composturas.listar' },
  { titulo: 'Etiquetas', modulo: 'etiquetas', ruta: '/etiquetas', area: 'etiquetas' },
  { titulo: 'Etiquetas de cable', modulo: 'etiquetas_cable', ruta: '/etiquetas-cable', claves: 'mod.etiquetas_cable pag.etiquetas_cable.panel' },
  { titulo: 'Campañas y promos', modulo: 'promociones', color: '#C2185B', ruta: '/promociones', claves: 'mod.promociones pag.promociones.panel', banderas: ['vende'] },
  { titulo: 'Facturación CFDI', modulo: 'cfdi', ruta: '/configuracion-sat' },
  { titulo: 'Avisos WhatsApp', modulo: 'whatsapp', marca: 'whatsapp', ruta: '/configuracion-whatsapp', claves: 'mod.whatsapp pag.whatsapp.config' },
]

// biome-ignore format: a table
const SIEMPRE: readonly FilaMosaico[] = [
  { titulo: 'Módulos', icono: 'extension_outlined', color: '#009688', ruta: '/modulos-vavo' },
  { titulo: 'Configuración', icono: 'settings_outlined', color: '#607D8B', ruta: '/configuracion' },
]

/** The menu of an area only for those who may work with it; the others go straight to its list. */
const RUTA_CON_CLAVE: Record<string, string> = { '/menu-principal-articulos': 'pag.articulos.menu' }

const destino = ({ ruta, tab }: FilaMosaico, perfil: PerfilAcceso): (() => unknown) | undefined => {
  const clave = ruta && RUTA_CON_CLAVE[ruta]
  if (ruta && paginaLista(ruta) && (!clave || tienePermiso(clave, perfil))) return () => abrirRuta(ruta)
  return tab && (() => buscar('EstadoPestanasVentas').irAPestanaShell(tab))
}

const TODAS: readonly FilaMosaico[] = [
  ...FILAS,
  ...piezasModulos
    .filter(({ color }) => color)
    .map(({ grupo, mosaico = grupo, ...pieza }) => ({ ...pieza, titulo: mosaico })),
  ...SIEMPRE,
]

/** The tiles of a user, in their first order: what is switched on, what he may see, and what opens. */
export const mosaicosInicio = (perfil: PerfilAcceso, interruptores: Interruptores): MosaicoInicio[] =>
  TODAS.flatMap(fila => {
    const { titulo, ruta, modulo = '', area, marca } = fila
    const accion = destino(fila, perfil)
    const encendido = !modulo || moduloActivo(interruptores, modulo)
    if (!accion || !encendido || !cumple(fila, perfil) || (area && !puedeVer(area, perfil))) return []
    const { icono, color } = identidadDeModulo(modulo)
    return { titulo, ruta, icono: fila.icono ?? icono, color: fila.color ?? color, marca, accion }
  })

/** Whether the home screen has a tile for a module that is on. */
export const tieneMosaico = (modulo: string): boolean =>
  TODAS.some(({ modulo: suyo, ruta, tab }) => suyo === modulo && (tab || (ruta && paginaLista(ruta))))

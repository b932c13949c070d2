import { type Interruptores, moduloActivo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { tieneAlguno } from '#nav/access/permisos'
import { paginaLista } from '#nav/routes/tablaRutas'

/** A business area that can be pinned to the bottom bar. */
export interface AtajoBarra {
  clave: string
  titulo: string
  icono: string
  ruta: string
  /** The switch that must be on. */
  modulo?: string
  /** Any one of these permission keys shows it. */
  claves?: string
  /** A flag of the profile that is as good as a key. */
  bandera?: 'cobra'
}

export const MAXIMO_ATAJOS = 5

// biome-ignore format: a table
export const catalogoAtajos: readonly AtajoBarra[] = [
  { clave: 'clientes', titulo: 'Clientes', icono: 'groups_rounded', ruta: '/menu-principal-clientes', modulo: 'clientes', claves: 'mod.clientes pag.clientes.listar' },
  { clave: 'almacen', titulo: 'Almacén', icono: 'warehouse_outlined', ruta: '/menu-almacen', modulo: 'almacen', claves: 'mod.almacen pag.almacen.menu' },
  { clave: 'reportes', titulo: 'Reportes', icono: 'bar_chart_rounded', ruta: '/menu-reportes', modulo: 'reportes', claves: 'mod.reportes pag.reportes.menu' },
  { clave: 'proveedores', titulo: 'Proveedores', icono: 'local_shipping_outlined', ruta: '/menu-principal-proveedores', modulo: 'compras', claves: 'mod.proveedores pag.proveedores.listar' },
  { clave: 'cobranza', titulo: 'Cobranza', icono: 'payments_outlined', ruta: '/cobranza', modulo: 'cobranza', claves: 'pag.ventas.cobranza mod.cobranza', bandera: 'cobra' },
  { clave: 'deudas', titulo: 'Deudas', icono: 'account_balance_wallet_outlined', ruta: '/deudas', modulo: 'deudas', claves: 'mod.deudas pag.deudas.panel' },
  { clave: 'historial_cortes', titulo: 'Cortes', icono: 'point_of_sale_outlined', ruta: '/historial-cortes', modulo: 'historial_cortes', claves: 'acc.ventas.ver_todas' },
  { clave: 'etiquetas', titulo: 'Etiquetas', icono: 'qr_code_2', ruta: '/etiquetas', modulo: 'etiquetas', claves: 'pag.articulos.etiquetas mod.articulos pag.articulos.listar' },
  { clave: 'agenda_crm', titulo: 'Agenda', icono: 'event_available_outlined', ruta: '/crm-agenda', modulo: 'agenda_crm', claves: 'mod.crm pag.crm.agenda' },
  { clave: 'licencias', titulo: 'Licencias', icono: 'vpn_key_outlined', ruta: '/menu-principal-licencias', modulo: 'licencias', claves: 'mod.licencias pag.licencias.listar pag.licencias.menu' },
  { clave: 'configuracion', titulo: 'Config', icono: 'settings_outlined', ruta: '/configuracion' },
  { clave: 'modulos', titulo: 'Módulos', icono: 'extension_outlined', ruta: '/modulos-vavo' },
]

const porClave = new Map(catalogoAtajos.map(atajo => [atajo.clave, atajo]))

/** Keys of the catalogue, each once and no more than fit; anything else in the list is left out. */
export function limpiarAtajos(lista: unknown): string[] {
  if (!Array.isArray(lista)) return []
  const claves = lista.filter(clave => typeof clave === 'string').map(clave => clave.trim())
  return [...new Set(claves)].filter(clave => porClave.has(clave)).slice(0, MAXIMO_ATAJOS)
}

/** What a user may see, is switched on, and opens. */
const ofrecido =
  (perfil: PerfilAcceso, interruptores: Interruptores) =>
  ({ ruta, modulo, claves, bandera }: AtajoBarra): boolean =>
    (!claves || tieneAlguno(claves.split(' '), perfil) || Boolean(bandera && perfil[bandera])) &&
    (!modulo || moduloActivo(interruptores, modulo)) &&
    paginaLista(ruta)

/** Of the pinned ones, in their order. */
export const atajosVisibles = (
  fijados: readonly string[],
  perfil: PerfilAcceso,
  interruptores: Interruptores,
) => fijados.flatMap(clave => porClave.get(clave) ?? []).filter(ofrecido(perfil, interruptores))

/** What could still be pinned. */
export const atajosDisponibles = (
  fijados: readonly string[],
  perfil: PerfilAcceso,
  interruptores: Interruptores,
) => catalogoAtajos.filter(({ clave }) => !fijados.includes(clave)).filter(ofrecido(perfil, interruptores))

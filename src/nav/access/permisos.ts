import { quienDecide } from '#data/access/quienDecide'
import { buscarOpcional } from '#registry'
import { type PerfilAcceso, perfilDeRol } from './PerfilAcceso'
import './RolActual'

/** Which roles hold a key when the profile lists none. Administrators hold all; a key not named here is theirs alone. */
const REGLAS: [roles: string[], claves: string[]][] = [
  [['VENDEDOR', 'COBRADOR'], ['mod.ventas']],
  [
    ['VENDEDOR'],
    [
      'pag.ventas.crear',
      'pag.ventas.historial',
      'mod.cascos_cambio',
      'pag.cascos_cambio.panel',
      'acc.cascos_cambio.mutar',
      'mod.encargos_mostrador',
      'pag.encargos_mostrador.panel',
      'acc.encargos_mostrador.mutar',
      'mod.cambios',
      'pag.cambios.panel',
      'mod.renta_herramienta',
      'pag.renta_herramienta.panel',
      'acc.renta_herramienta.mutar',
      'mod.pedidos_especiales',
      'pag.pedidos_especiales.panel',
      'acc.pedidos_especiales.mutar',
      'mod.promociones',
      'pag.promociones.panel',
    ],
  ],
  [['COBRADOR'], ['mod.cobranza', 'pag.ventas.cobranza', 'acc.ventas.cobrar']],
  [
    ['VENDEDOR', 'INSTALADOR'],
    [
      'mod.tareas',
      'mod.crm',
      'pag.tareas.lista',
      'pag.crm.agenda',
      'pag.crm.hojas',
      'acc.tareas.crear',
      'acc.tareas.liquidar',
      'pag.flota.hoja_dia',
    ],
  ],
  [
    ['VENDEDOR', 'INSTALADOR'],
    [
      'mod.reparto_domicilio',
      'pag.reparto_domicilio.panel',
      'acc.reparto_domicilio.mutar',
      'mod.patio_entregas',
      'pag.patio_entregas.panel',
      'acc.patio_entregas.mutar',
    ],
  ],
  [
    ['VENDEDOR', 'INSTALADOR'],
    ['mod.articulos', 'pag.articulos.etiquetas'],
  ],
  [
    ['VENDEDOR'],
    ['pag.tareas.equipo', 'pag.crm.agenda.equipo', 'pag.crm.hojas.equipo', 'acc.tareas.cancelar'],
  ],
  [['VENDEDOR'], ['campo.articulos.proveedor']],
  [['ENCARGADO'], ['acc.promociones.mutar']],
  [
    ['ENCARGADO', 'VENDEDOR'],
    [
      'acc.ventas.precio_bajo_catalogo',
      'acc.ventas.credito_especial',
      'acc.inventario.cambio_costo',
      // Unless the owner says otherwise, it is he who gets the code.
      'acc.ventas.auth_precio_por_mensaje',
      'acc.ventas.auth_credito_por_mensaje',
      'acc.inventario.auth_costo_por_mensaje',
    ],
  ],
]

const rolesDeClave = new Map(
  REGLAS.flatMap(([roles, claves]) => claves.map(clave => [clave, roles] as const)),
)

/** The profile in force; before the role service exists, that of the role given. */
export const perfilActual = (rol?: string | null): PerfilAcceso =>
  buscarOpcional('RolActual')?.perfil ?? perfilDeRol(rol)

/** Runs the business: what nobody else may decide, whatever he was given leave for. */
export const esAdministrador = (): boolean => perfilActual().rol === 'ADMINISTRADOR'

/** The only permission check of the program. */
export function tienePermiso(clave: string, perfil: PerfilAcceso = perfilActual()): boolean {
  if (perfil.rol === 'ADMINISTRADOR') return true
  if (perfil.permisos.size > 0) return perfil.permisos.has(clave)
  return rolesDeClave.get(clave)?.includes(perfil.rol) ?? false
}

export const tieneAlguno = (claves: readonly string[], perfil: PerfilAcceso = perfilActual()) =>
  claves.some(clave => tienePermiso(clave, perfil))

/** What a menu, a tile or a search asks of whoever it shows a place to. Nothing asked: everybody sees it. */
export interface Requisito {
  /** Any one of these permission keys; none at all: administrators only. */
  readonly claves?: string
  /** Flags of the profile, each as good as a key. */
  readonly banderas?: readonly (
    | 'administraUsuarios'
    | 'cobra'
    | 'esSuperAdmin'
    | 'usaCrm'
    | 'vende'
    | 'veReportes'
    | 'verPrecioCompra'
    | 'verProveedor'
  )[]
}

export const cumple = ({ claves, banderas }: Requisito, perfil: PerfilAcceso = perfilActual()): boolean =>
  (claves === undefined && !banderas) ||
  Boolean(banderas?.some(bandera => perfil[bandera])) ||
  (claves !== undefined && tieneAlguno(claves.split(' '), perfil))

/** Whether he decides that setting for the whole shop. Whoever keeps the door holds him to the same. */
export const decideAjuste = (clave: string, perfil?: PerfilAcceso): boolean =>
  cumple({ claves: quienDecide(clave).join(' ') }, perfil)

/** Areas that menus and shortcuts ask about; any one key opens the area. */
const AREAS = {
  ventas: ['pag.ventas.historial', 'pag.ventas.crear', 'pag.ventas.cobranza'],
  deudas: ['mod.deudas', 'pag.deudas.panel'],
  articulos: ['mod.articulos', 'pag.articulos.listar'],
} as const

/** Whether an area may be shown. Without a role service everything shows: the route's own guard still decides. */
export const puedeVer = (area: keyof typeof AREAS): boolean =>
  !buscarOpcional('RolActual') || tieneAlguno(AREAS[area])

/** Sees the sales and the money of the whole station, not only the own ones. */
export const veTodasLasVentas = (perfil: PerfilAcceso = perfilActual()) =>
  tienePermiso('acc.ventas.ver_todas', perfil)

/** Reads what the whole shop sold, in sums: whoever may open its reports of that knows it anyway. */
export const veTotalesDeTodos = (perfil?: PerfilAcceso) =>
  tieneAlguno(['acc.ventas.ver_todas', 'acc.reportes.ventas', 'acc.reportes.utilidad'], perfil)

/** May add, change and delete products. */
export const puedeEditarArticulos = (perfil?: PerfilAcceso) =>
  tieneAlguno(['pag.articulos.editar', 'acc.articulos.mutar'], perfil)

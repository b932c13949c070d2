/** What one signed-in user may do. Replaced whole, never edited. */
export interface PerfilAcceso {
  readonly rol: string
  readonly administraUsuarios: boolean
  readonly veReportes: boolean
  readonly editaArticulos: boolean
  readonly eliminaArticulos: boolean
  readonly cobra: boolean
  readonly vende: boolean
  readonly usaCrm: boolean
  /** Explicit keys; they replace the role's rules. Empty: the role's rules apply. */
  readonly permisos: ReadonlySet<string>
  readonly verPrecioCompra: boolean
  readonly verProveedor: boolean
  readonly esSuperAdmin: boolean
}

const SESION_CERRADA = 'acl.sesion_cerrada'

export function perfilDeRol(rol?: string | null): PerfilAcceso {
  const nombre = (rol ?? 'INSTALADOR').trim().toUpperCase()
  const es = (...roles: string[]) => roles.includes(nombre)
  const administra = es('ADMINISTRADOR')
  return {
    rol: nombre,
    administraUsuarios: administra,
    veReportes: administra,
    editaArticulos: administra,
    eliminaArticulos: administra,
    cobra: es('ADMINISTRADOR', 'COBRADOR'),
    vende: es('ADMINISTRADOR', 'VENDEDOR'),
    usaCrm: es('ADMINISTRADOR', 'VENDEDOR', 'INSTALADOR'),
    permisos: new Set(),
    verPrecioCompra: administra,
    verProveedor: es('ADMINISTRADOR', 'VENDEDOR'),
    esSuperAdmin: false,
  }
}

/** The plan that the cloud grants. Fails when a list is no list: the caller then keeps what it last knew. */
export function perfilDeJson(json: Record<string, unknown>): PerfilAcceso {
  for (const lista of ['permisos', 'empresas']) {
    if (json[lista] != null && !Array.isArray(json[lista])) throw new Error(`"${lista}" is not a list`)
  }
  const base = perfilDeRol(json.rol == null ? null : String(json.rol))
  const permisos = new Set(
    ((json.permisos ?? []) as unknown[]).map(p => String(p ?? '').trim()).filter(Boolean),
  )
  const esSuperAdmin = json.esSuperAdmin === true
  // A cashier who runs the shop by now may still have a list: it takes nothing from her.
  const administra = base.rol === 'ADMINISTRADOR'
  if (permisos.size === 0 || administra) return { ...base, permisos, esSuperAdmin }

  const campos = (typeof json.campos === 'object' && json.campos ? json.campos : {}) as Record<
    string,
    unknown
  >
  const tiene = (...claves: string[]) => claves.some(c => permisos.has(c))
  return {
    rol: base.rol,
    administraUsuarios: tiene('acc.usuarios.admin', 'mod.usuarios'),
    veReportes: tiene('mod.reportes', 'pag.reportes.menu'),
    editaArticulos: tiene('acc.articulos.mutar', 'pag.articulos.editar'),
    eliminaArticulos: tiene('acc.articulos.eliminar'),
    cobra: tiene('mod.cobranza', 'acc.ventas.cobrar', 'pag.ventas.cobranza'),
    vende: tiene('pag.ventas.crear'),
    usaCrm: tiene('mod.crm', 'pag.crm.agenda', 'pag.crm.hojas', 'mod.tareas', 'pag.tareas.lista'),
    permisos,
    verPrecioCompra: campos.verPrecioCompra === true || tiene('campo.articulos.precio_compra'),
    verProveedor: campos.verProveedor === true || tiene('campo.articulos.proveedor'),
    esSuperAdmin,
  }
}

/** In force after a logout: it denies every key. */
export const perfilSesionCerrada: PerfilAcceso = {
  ...perfilDeRol('INSTALADOR'),
  usaCrm: false,
  permisos: new Set([SESION_CERRADA]),
}

import { esUuid } from '#data/database/ids'
import { leerTexto } from '#data/database/valores'
import { TABLA_UBICACIONES } from '#data/sync/tablas'

/** What the owner lets one employee do. */
export const clavePermisos = (idEmpleado: string) => `permisos_empleado.${idEmpleado}`
/** Where the codes go by which he agrees to something. */
export const CLAVE_DESTINO_CODIGOS = 'autorizaciones'
/** The data of the business: tickets and quotes tell customers from it to which account they pay. */
export const CLAVE_EMPRESA = 'negocio'
/** How the business sells, and what its papers say. */
export const CLAVE_VENTAS = 'ventas'
export const CLAVE_MODULOS = 'modulos'
export const CLAVE_LOGO = 'logo'
/** How whoever runs the shop likes his screen: it follows him from device to device. */
export const CLAVE_PREFERENCIAS = 'preferencias:'
/** A branch, by its own id: a row of a table of its own. */
const SUCURSAL = 'sucursal.'

const EMPRESA = ['mod.empresa', 'pag.empresa.datos']
const USUARIOS = ['acc.usuarios.admin']

/**
 * The settings that hold for the whole shop, by their key or what it begins with, and who decides them beside whoever runs the
 * shop: any one of these keys of the rights. A setting without a row here is his alone.
 *
 * Nobody else's word leaves this device: `registrarOperacion` has the host note who decides (`acceso().avalar`), and only what it
 * has noted goes to the cloud, whoever's session takes it there.
 */
const DECIDEN: Readonly<Record<string, readonly string[]>> = {
  [CLAVE_EMPRESA]: EMPRESA,
  [CLAVE_VENTAS]: EMPRESA,
  [CLAVE_MODULOS]: EMPRESA,
  [CLAVE_LOGO]: EMPRESA,
  refaccionaria: EMPRESA,
  [CLAVE_DESTINO_CODIGOS]: USUARIOS,
  [clavePermisos('')]: USUARIOS,
  'monitoreo_persona.': [
    'acc.monitoreo.config',
    'acc.flota.limpiar_gps',
    'acc.flota.asignar',
    'pag.flota.unidades',
  ],
}

export const quienDecide = (clave: string): readonly string[] =>
  DECIDEN[clave] ?? DECIDEN[clave.slice(0, clave.indexOf('.') + 1)] ?? []

/**
 * Records of other areas lie among the settings, each with its own id at the end of its key: whoever may do the thing writes
 * those.
 */
export const esRegistro = (id: unknown, clave: unknown): boolean =>
  esUuid(id) && leerTexto(clave).endsWith(`.${id}`)

/**
 * Of these the cloud takes other rows from one session than from the next, so that it matters whose takes them there: settings and
 * branches only from whoever runs the shop, and where somebody is only from himself.
 */
export const importaQuien = (tabla: unknown): boolean =>
  tabla === 'configuracion' || tabla === 'sucursales' || tabla === TABLA_UBICACIONES

/**
 * The key of what a row decides for the shop; empty where it decides nothing. The cloud takes all other rows from a cashier, too:
 * what she may do with products, customers and sales is for the page that she works with to say.
 */
export const claveDeAjuste = (tabla: unknown, id: unknown, clave: unknown): string =>
  tabla === 'sucursales'
    ? SUCURSAL + leerTexto(id)
    : tabla === 'configuracion' && !esRegistro(id, clave)
      ? leerTexto(clave)
      : ''

/** What every row of the cloud has, whatever is in it. */
const DE_LA_FILA =
  /^(id|clave|id_tenant|id_dispositivo_origen|version(_fila)?|(actualizado|borrado)_en|updated_at)$/

/** What such a row says. A setting never ends, but a branch may. */
export const loQueDice = (fila: Readonly<Record<string, unknown>>, clave = ''): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(fila).filter(
      ([columna]) => !DE_LA_FILA.test(columna) || (columna === 'borrado_en' && clave.startsWith(SUCURSAL)),
    ),
  )

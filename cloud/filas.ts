/*
 * Keeps the synced rows of each business as JSON in the table filas, and answers uploads and
 * downloads of them. subir puts each change through motivoDeRechazo, lays the accepted columns
 * over the stored row and writes it back whole; cambios hands rows out in pages ordered by version
 * and id. The version is a counter per business, raised before a batch or a note is written, so a
 * client that remembers its last place gets what changed since. Deletion is a column, borrado_en:
 * deleted rows still travel through cambios, while vivas leaves them out.
 */
import { asientosDeFila, cuentaEnLibro, documentos, estadoDocumento } from '#data/ledger/asientosDeFilas'
import { filasDeResto } from '#data/sync/door/restos'
import { TABLA_UBICACIONES } from '#data/sync/tablas'
import type { Almacen } from './Almacen'
import type { Sesion } from './Nube'
import { Rechazo } from './Rechazo'
import { esAjuste, tablas, tablasDeEncargado } from './tablas'
import { admitir, ajusteDe, contar } from './temple'

interface Cambio {
  tabla: string
  id: string
  campos: Record<string, unknown>
}

interface Resultado {
  tabla: string
  id: string
  estado: 'aceptado' | 'rechazado'
  codigo?: string
  version?: string
}

type Quien = Pick<Sesion, 'id_negocio' | 'id_cuenta' | 'rol'>

interface FilaGuardada {
  id: string
  version: number
  json: string
}

/**
 * Lower case only: an id in capitals is refused as datos_invalidos.
 */
const uuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/
const LIMITE = 500
const borrada = (fila: Record<string, unknown>) => Boolean(String(fila.borrado_en ?? '').trim())

/**
 * Takes changed rows. Each stands for itself: one that is refused holds up no other. Only the given columns change,
 * so that two stations may each change their own part of a row.
 */
export function subir(
  almacen: Almacen,
  negocio: string,
  rol: string,
  cambios: unknown,
  cuenta = '',
  dispositivo = '',
): Resultado[] {
  const quien = { id_negocio: negocio, rol, id_cuenta: cuenta }
  if (!Array.isArray(cambios)) throw new Rechazo(422, 'datos_invalidos', { campo: 'cambios' })
  return almacen.junto(() => {
    // The whole batch shares one version, which is why the place in cambios needs the id as well.
    const version = nuevaVersion(almacen, negocio)
    return (cambios as Partial<Cambio>[]).map(cambio => {
      const tabla = String(cambio?.tabla ?? '')
      const id = String(cambio?.id ?? '')
      // Read anew for each change, so a second change to the same row in one batch builds on the
      // first.
      const guardada = leer(almacen, negocio, tabla, id)
      const codigo = motivoDeRechazo(almacen, quien, { ...cambio, tabla, id }, guardada)
      const campos = codigo ? undefined : admitir(almacen.caracter, tabla, cambio.campos!)
      if (!campos) return { tabla, id, estado: 'rechazado', codigo: codigo ?? 'datos_invalidos' }
      // Without a device this is undefined, which hides the stored value and is then dropped by
      // JSON.stringify, so the row does not keep the device of an earlier write.
      const suyos = { ...campos, id_dispositivo_origen: dispositivo || undefined }
      escribir(almacen, negocio, version, { tabla, id, campos: { ...guardada, ...suyos } })
      return { tabla, id, estado: 'aceptado', version: String(version) }
    })
  })
}

function nuevaVersion(almacen: Almacen, negocio: string): number {
  almacen.hacer('UPDATE negocios SET version = version + 1 WHERE id = ?', negocio)
  return almacen.una<{ version: number }>('SELECT version FROM negocios WHERE id = ?', negocio)!.version
}

function escribir(almacen: Almacen, negocio: string, version: number, { tabla, id, campos }: Cambio) {
  // These three come after campos, so uploaded columns of the same name cannot replace them.
  const fila = { ...campos, id, id_tenant: negocio, actualizado_en: new Date().toISOString() }
  // The values go in by position and must follow the column order of filas. The JSON is replaced
  // whole, so callers merge the stored columns first.
  almacen.hacer(
    'INSERT OR REPLACE INTO filas VALUES (?, ?, ?, ?, ?)',
    negocio,
    tabla,
    id,
    version,
    JSON.stringify(fila),
  )
}

/** What the cloud itself notes on a row. */
export function anotar(almacen: Almacen, negocio: string, { tabla, id, campos }: Cambio): void {
  almacen.junto(() => {
    const guardada = leer(almacen, negocio, tabla, id)
    // A new version makes the note show up in the next cambios of clients that already had the
    // row.
    escribir(almacen, negocio, nuevaVersion(almacen, negocio), {
      tabla,
      id,
      campos: { ...guardada, ...campos },
    })
  })
}

/** The rows of a table that changed after the given place, oldest change first. */
export function cambios(
  almacen: Almacen,
  negocio: string,
  consulta: URLSearchParams,
  { rol, id_cuenta }: Omit<Quien, 'id_negocio'> = { rol: 'dueno', id_cuenta: '' },
) {
  const quien = { id_negocio: negocio, rol, id_cuenta }
  const tabla = consulta.get('tabla') ?? ''
  if (!tablas.has(tabla)) throw new Rechazo(422, 'datos_invalidos', { campo: 'tabla' })
  // Missing, zero or unreadable gives 500, -3 gives 1, and 9999 gives 500.
  const limite = Math.min(Math.max(Number(consulta.get('limite')) || LIMITE, 1), LIMITE)
  const version = Number(consulta.get('version')) || 0
  const id = consulta.get('id') ?? ''
  const soloSuyas = tabla === TABLA_UBICACIONES && !veUbicaciones(almacen, quien)
  // The pair is compared as a whole: after (7, b) come the later ids of version 7, then version 8.
  // Comparing versions alone would lose the rest of a batch cut by a page end.
  const filas = almacen.todas<FilaGuardada>(
    `SELECT id, version, json FROM filas WHERE id_negocio = ? AND tabla = ? AND (version, id) > (?, ?)
     AND (? = '' OR json ->> 'id_cuenta' = ?) ORDER BY version, id LIMIT ?`,
    negocio,
    tabla,
    version,
    id,
    soloSuyas ? id_cuenta : '',
    id_cuenta,
    limite + 1,
  )
  // One row more than limite was asked for. With 500, getting 501 means there is more: 500 are
  // sent and completo is false.
  const pagina = filas.slice(0, limite)
  // An empty page has no last row; siguiente then repeats the place that was asked for.
  const ultima = pagina.at(-1)
  return {
    filas: pagina.map(fila => ({
      ...contar(almacen.caracter, tabla, JSON.parse(fila.json)),
      version: String(fila.version),
    })),
    siguiente: ultima ? { version: String(ultima.version), id: ultima.id } : { version: String(version), id },
    completo: filas.length <= limite,
  }
}

/** Who runs the shop sees where everybody is, and whom the owner lets. */
function veUbicaciones(almacen: Almacen, { id_negocio, id_cuenta, rol }: Quien): boolean {
  if (['dueno', 'encargado'].includes(rol)) return true
  const clave = `permisos_empleado.${id_cuenta}`
  const suyos = ajuste(almacen, id_negocio, clave).permisos
  const derechos = ['mod.monitoreo', 'acc.flota.ver_trayecto', 'pag.flota.unidades', 'acc.flota.asignar']
  // One of these rights is enough; where permisos is not a list, the account sees its own rows
  // alone.
  return Array.isArray(suyos) && derechos.some(derecho => suyos.includes(derecho))
}

/** Live rows of a table. */
export function vivas(almacen: Almacen, negocio: string, tabla: string): Record<string, unknown>[] {
  return almacen
    .todas<FilaGuardada>('SELECT json FROM filas WHERE id_negocio = ? AND tabla = ?', negocio, tabla)
    .map(fila => JSON.parse(fila.json))
    .filter(fila => !borrada(fila))
}

/**
 * The same with what travels beside them. The real cloud knows whom it invoices, under names of its own: this one finds it where
 * the program has put it.
 */
export function enteras(almacen: Almacen, negocio: string, tabla: string): Record<string, unknown>[] {
  const restos = new Map<string, Record<string, unknown>>()
  for (const campos of vivas(almacen, negocio, 'configuracion').map(ajusteDe))
    for (const resto of filasDeResto({ campos }))
      if (resto.tabla === tabla) restos.set(resto.id, resto.campos)
  // What travels beside a row wins over the row's own columns.
  return vivas(almacen, negocio, tabla).map(fila => ({ ...fila, ...restos.get(String(fila.id)) }))
}

/** What the business has set under this name. */
export const ajuste = (almacen: Almacen, negocio: string, clave: string): Record<string, unknown> =>
  ajusteDe(vivas(almacen, negocio, 'configuracion').find(fila => fila.clave === clave) ?? {})

function leer(almacen: Almacen, negocio: string, tabla: string, id: string) {
  const fila = almacen.una<FilaGuardada>(
    'SELECT json FROM filas WHERE id_negocio = ? AND tabla = ? AND id = ?',
    negocio,
    tabla,
    id,
  )
  return fila && (JSON.parse(fila.json) as Record<string, unknown>)
}

function motivoDeRechazo(
  almacen: Almacen,
  { id_negocio: negocio, id_cuenta, rol }: Quien,
  { tabla, id, campos }: Partial<Cambio> & { tabla: string; id: string },
  guardada?: Record<string, unknown>,
): string | undefined {
  // This goes first because the checks below read the columns of campos.
  if (!tablas.has(tabla) || !uuid.test(id) || !campos || typeof campos !== 'object' || Array.isArray(campos))
    return 'datos_invalidos'
  // Both the stored row and the change must name the sender's account, whatever the role, so even
  // a partial change has to carry id_cuenta.
  if (tabla === TABLA_UBICACIONES && [guardada ?? campos, campos].some(fila => fila.id_cuenta !== id_cuenta))
    return 'sin_permiso'
  // The row is tested as it was and as it would become, so changing clave does not let other roles
  // into or out of the settings esAjuste marks.
  const deTodos =
    tabla === 'configuracion' &&
    [guardada, { ...guardada, ...campos }].every(fila => !fila || !esAjuste(id, fila.clave))
  if (tablasDeEncargado.has(tabla) && !deTodos && !['dueno', 'encargado'].includes(rol)) return 'sin_permiso'
  // From here on only the deletion of a live branch is left to judge.
  if (tabla !== 'sucursales' || !guardada || borrada(guardada) || !borrada(campos)) return undefined
  // The branch is still live at this point, so a count of one means it is the last.
  if (vivas(almacen, negocio, 'sucursales').length === 1) return 'ultima_sucursal'
  return tieneMercancia(almacen, negocio, id) ? 'con_existencia' : undefined
}

/** The rows that bring goods or take them away, as the tills count them. */
function tieneMercancia(almacen: Almacen, negocio: string, sucursal: string): boolean {
  const filasDe = (tabla: string) =>
    vivas(almacen, negocio, tabla).map(campos => ({ tabla, id: String(campos.id), campos }))
  const cerrados = new Set(
    Object.keys(documentos)
      .flatMap(filasDe)
      .filter(({ tabla, id, campos }) => estadoDocumento(tabla, id, campos)?.vale)
      .map(({ id }) => id),
  )
  const hay = new Map<string, number>()
  for (const { tabla, id, campos } of [...tablas].filter(cuentaEnLibro).flatMap(filasDe))
    for (const asiento of asientosDeFila(tabla, id, campos)) {
      // A line counts when its document is among cerrados; other entries count unless vale is
      // exactly false.
      const vale = asiento.lineaDe ? cerrados.has(asiento.documento ?? '') : asiento.vale !== false
      if (asiento.cuenta !== 'articulo' || asiento.sucursal !== sucursal || !asiento.de || !vale) continue
      hay.set(asiento.de, (hay.get(asiento.de) ?? 0) + (asiento.cantidad ?? 0))
    }
  // Each article is judged alone, so a shortage of one cannot hide stock of another. The margin
  // absorbs rounding: 0.1 + 0.2 - 0.3 leaves about 5.6e-17, which is no stock.
  return [...hay.values()].some(cantidad => cantidad > 0.0001)
}

/*
 * Lets the owner and encargados manage who works in a business, the branches people are assigned
 * to, and the open sessions. Apart from the pulse, each route first passes exigirEncargado and
 * then acts for the id_negocio of the caller's session. Dismissals and PIN changes also go through
 * empleado, which keeps the owner's account out of their reach. Hiring writes the account and then
 * its membership; dismissal removes the membership and closes the sessions, but leaves the
 * account.
 */
import { randomUUID } from 'node:crypto'
import { sellarClave } from './claves'
import { vivas } from './filas'
import type { Nube, Sesion } from './Nube'
import { Rechazo } from './Rechazo'
import type { ConSesion, Pedido } from './rutas'
import { agregarPersona } from './rutasSesion'

const correoValido = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/
/**
 * Activity 299 seconds ago still counts as online; from 300 on, it takes an open channel.
 */
const SEGUNDOS_EN_LINEA = 300

function exigirEncargado({ rol }: Sesion) {
  if (!['dueno', 'encargado'].includes(rol)) throw new Rechazo(403, 'sin_permiso')
}

/**
 * Returns the id from the path once it is known to be an employee of this business: a stranger
 * gives 404, the owner 403. It has to run before any write that uses the id.
 */
function empleado({ nube, partes }: Pedido, { id_negocio }: Sesion): string {
  const fila = nube.almacen.una<{ rol: string }>(
    'SELECT rol FROM personal WHERE id_negocio = ? AND id_cuenta = ?',
    id_negocio,
    partes.id!,
  )
  if (!fila) throw new Rechazo(404, 'no_encontrado')
  if (fila.rol === 'dueno') throw new Rechazo(403, 'sin_permiso')
  return partes.id!
}

/** The open sessions of a business as its people see them. */
export function sesionesDe(nube: Nube, negocio: string, propia: string, conCanal: (f: string) => boolean) {
  const ahora = nube.reloj()
  // Joining personal brings the role held in this business and leaves out sessions of accounts
  // that no longer work there.
  const filas = nube.almacen.todas<Sesion>(
    `SELECT s.*, p.rol, c.nombre FROM sesiones s JOIN cuentas c ON c.id = s.id_cuenta
     JOIN personal p ON p.id_cuenta = s.id_cuenta AND p.id_negocio = s.id_negocio
     WHERE s.id_negocio = ? ORDER BY s.actividad DESC`,
    negocio,
  )
  return filas.map(sesion => {
    // Activity stamped later than ahora would give a negative age, hence the floor of 0.
    const segundos = Math.max(0, Math.round((ahora - sesion.actividad) / 1000))
    return {
      familia: sesion.familia,
      id_usuario: sesion.id_cuenta,
      nombre: sesion.nombre,
      rol: sesion.rol,
      metodo: sesion.metodo,
      id_dispositivo: sesion.id_dispositivo,
      dispositivo: null,
      nombre_equipo: sesion.nombre_equipo,
      origen_cliente: sesion.origen,
      ip_origen: sesion.ip,
      iniciada_en: new Date(sesion.iniciada_en).toISOString(),
      ultima_actividad: new Date(sesion.actividad).toISOString(),
      online: conCanal(sesion.familia) || segundos < SEGUNDOS_EN_LINEA,
      hace_actividad_segundos: segundos,
      tuya: sesion.familia === propia,
    }
  })
}

/** Who works in the business, and on which devices. */
export const rutasPersonal: ConSesion = {
  'GET /v1/empleados': ({ nube }, sesion) => {
    exigirEncargado(sesion)
    return {
      empleados: nube.almacen.todas(
        `SELECT c.id AS id_usuario, c.correo, c.nombre, p.rol, 'activo' AS estado
         FROM personal p JOIN cuentas c ON c.id = p.id_cuenta WHERE p.id_negocio = ? ORDER BY p.creado_en`,
        sesion.id_negocio,
      ),
    }
  },
  'POST /v1/empleados': ({ nube, cuerpo }, sesion) => {
    exigirEncargado(sesion)
    const correo = String(cuerpo.correo ?? '')
      .trim()
      .toLowerCase()
    const contrasena = String(cuerpo.contrasena ?? '')
    // These checks and the ones on membership below come before the first write, so a refused
    // request leaves nothing behind.
    if (!correoValido.test(correo)) throw new Rechazo(422, 'correo_invalido')
    if (!String(cuerpo.nombre ?? '').trim()) throw new Rechazo(422, 'datos_invalidos', { campo: 'nombre' })
    if (!/^\d{4,6}$/.test(String(cuerpo.pin))) throw new Rechazo(422, 'datos_invalidos', { campo: 'pin' })
    if (!['encargado', 'cajero'].includes(String(cuerpo.rol)))
      throw new Rechazo(422, 'datos_invalidos', { campo: 'rol' })

    const conocida = nube.cuenta(correo)
    const trabajos = nube.almacen.todas<{ id_negocio: string; rol: string }>(
      'SELECT id_negocio, rol FROM personal WHERE id_cuenta = ?',
      conocida?.id ?? '',
    )
    // A person can be hired only while working nowhere. The order picks the message: a colleague
    // would match the last test too, but has to hear 'ya_miembro'.
    if (trabajos.some(t => t.id_negocio === sesion.id_negocio)) throw new Rechazo(409, 'ya_miembro')
    if (trabajos.some(t => t.rol === 'dueno')) throw new Rechazo(409, 'correo_es_dueno')
    if (trabajos.length) throw new Rechazo(409, 'correo_ya_empleado')

    // Dismissal keeps the account, so a known email is reused with its id and name. Its PIN and
    // password are replaced below.
    const id = conocida?.id ?? randomUUID()
    const pin = sellarClave(String(cuerpo.pin))
    nube.almacen.junto(() => {
      // The row has to exist before the UPDATEs, which match by id and would otherwise change
      // nothing.
      if (!conocida)
        nube.almacen.hacer(
          'INSERT INTO cuentas (id, correo, nombre, confirmada) VALUES (?, ?, ?, 1)',
          id,
          correo,
          String(cuerpo.nombre).trim(),
        )
      nube.almacen.hacer('UPDATE cuentas SET pin = ? WHERE id = ?', pin, id)
      if (contrasena)
        nube.almacen.hacer('UPDATE cuentas SET clave = ? WHERE id = ?', sellarClave(contrasena), id)
      agregarPersona(nube, sesion.id_negocio, id, String(cuerpo.rol))
    })

    // With no password given, one of 13 characters is made: eight hex digits, a hyphen and four
    // more. It is stored in sealed form before the mail goes out, and the answer to the caller
    // does not carry it.
    if (!contrasena) {
      // The invited choose a password of their own; here a made-up one comes by mail.
      const provisional = randomUUID().slice(0, 13)
      nube.almacen.hacer('UPDATE cuentas SET clave = ? WHERE id = ?', sellarClave(provisional), id)
      nube.escribir(correo, 'Te invitaron a un negocio: tu contraseña', provisional)
    }
    return { id_usuario: id }
  },
  'DELETE /v1/empleados/:id': (pedido, sesion) => {
    exigirEncargado(sesion)
    const { nube } = pedido
    const id = empleado(pedido, sesion)
    // cuentas stays untouched, so the same email can be hired again, here or elsewhere. Just the
    // sessions in this business are closed.
    nube.almacen.hacer('DELETE FROM personal WHERE id_negocio = ? AND id_cuenta = ?', sesion.id_negocio, id)
    const suyas = nube.almacen.todas<{ familia: string }>(
      'SELECT familia FROM sesiones WHERE id_negocio = ? AND id_cuenta = ?',
      sesion.id_negocio,
      id,
    )
    for (const { familia } of suyas) nube.cerrarSesion(familia)
    return { resultado: 'correo_liberado' }
  },
  'PUT /v1/empleados/:id/pin': (pedido, sesion) => {
    exigirEncargado(sesion)
    const id = empleado(pedido, sesion)
    const pin = String(pedido.cuerpo.pin ?? '')
    if (!/^\d{4,6}$/.test(pin)) throw new Rechazo(422, 'datos_invalidos', { campo: 'pin' })
    // The count of tries and the lock time return to 0 in the same statement, so a lock from the
    // old PIN does not carry over to the new one.
    pedido.nube.almacen.hacer(
      'UPDATE cuentas SET pin = ?, intentos_pin = 0, pin_bloqueado_hasta = 0 WHERE id = ?',
      sellarClave(pin),
      id,
    )
    return {}
  },

  'GET /v1/personal/sucursales': ({ nube: { almacen } }, sesion) => {
    exigirEncargado(sesion)
    const { id_negocio } = sesion
    const asignadas = almacen.todas<{ id_cuenta: string; id_sucursal: string }>(
      'SELECT id_cuenta, id_sucursal FROM personal_sucursales WHERE id_negocio = ?',
      id_negocio,
    )
    const empleados = almacen.todas<{ id_usuario: string }>(
      `SELECT c.id AS id_usuario, c.correo, c.nombre, p.rol AS rol_negocio FROM personal p
       JOIN cuentas c ON c.id = p.id_cuenta WHERE p.id_negocio = ? AND p.rol <> 'dueno' ORDER BY c.nombre`,
      id_negocio,
    )
    // All assignments came in one query and are shared out by account here; a person without any
    // gets an empty list. A branch that lacks the field activa counts as active.
    return {
      empleados: empleados.map(empleado => ({
        ...empleado,
        sucursales: asignadas
          .filter(({ id_cuenta }) => id_cuenta === empleado.id_usuario)
          .map(({ id_sucursal }) => ({ id_sucursal })),
      })),
      sucursales: vivas(almacen, id_negocio, 'sucursales')
        .filter(({ activa }) => activa !== false)
        .map(({ id, nombre }) => ({ id, nombre })),
    }
  },
  'POST /v1/personal/asignar': ({ nube: { almacen }, cuerpo }, sesion) => {
    exigirEncargado(sesion)
    const { id_usuario, id_sucursal, rol, quitar } = cuerpo
    if (!['encargado', 'cajero'].includes(String(rol)))
      throw new Rechazo(422, 'datos_invalidos', { campo: 'rol' })
    const trabaja = almacen.una(
      'SELECT 1 FROM personal WHERE id_negocio = ? AND id_cuenta = ?',
      sesion.id_negocio,
      String(id_usuario),
    )
    const hay = vivas(almacen, sesion.id_negocio, 'sucursales').some(({ id }) => id === id_sucursal)
    // Person and branch must both be found in this business, and the answer does not tell which of
    // them was missing.
    if (!trabaja || !hay) throw new Rechazo(404, 'no_encontrado')
    // Both statements take business, account and branch in the same order, so one list of values
    // serves either.
    almacen.hacer(
      quitar
        ? 'DELETE FROM personal_sucursales WHERE id_negocio = ? AND id_cuenta = ? AND id_sucursal = ?'
        : 'INSERT OR IGNORE INTO personal_sucursales VALUES (?, ?, ?)',
      sesion.id_negocio,
      String(id_usuario),
      String(id_sucursal),
    )
    return {}
  },

  'GET /v1/sesiones': ({ nube, enLinea }, sesion) => {
    exigirEncargado(sesion)
    return { sesiones: sesionesDe(nube, sesion.id_negocio, sesion.familia, enLinea) }
  },
  'DELETE /v1/sesiones/:familia': ({ nube, partes }, sesion) => {
    exigirEncargado(sesion)
    // An unknown familia yields undefined and thus the same 404 as a session of another business.
    if (nube.sesion(partes.familia!)?.id_negocio !== sesion.id_negocio)
      throw new Rechazo(404, 'no_encontrado')
    nube.cerrarSesion(partes.familia!)
    return {}
  },
  'POST /v1/sesiones/cerrar-inactivas': ({ nube, cuerpo, enLinea }, sesion) => {
    exigirEncargado(sesion)
    // Missing, zero or unreadable dias means 7. With 2, the limit lies 172,800,000 milliseconds
    // back.
    const desde = nube.reloj() - (Number(cuerpo.dias) || 7) * 86_400_000
    // The caller's own session and those with an open channel stay, however old their last
    // activity is.
    const viejas = nube.almacen
      .todas<{ familia: string }>(
        'SELECT familia FROM sesiones WHERE id_negocio = ? AND actividad < ?',
        sesion.id_negocio,
        desde,
      )
      .filter(({ familia }) => familia !== sesion.familia && !enLinea(familia))
    for (const { familia } of viejas) nube.cerrarSesion(familia)
    return { cerradas: viejas.length }
  },
  'POST /v1/sesiones/pulso': ({ nube }, { familia }) => {
    // familia comes from the session and not from the request, so a pulse refreshes just its own
    // row. That keeps it online in sesionesDe and off the inactive list.
    nube.almacen.hacer('UPDATE sesiones SET actividad = ? WHERE familia = ?', nube.reloj(), familia)
    return {}
  },
}

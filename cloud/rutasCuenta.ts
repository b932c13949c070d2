/*
 * Serves what belongs to the signed-in account and its business: a sealed PIN with a lock after
 * repeated misses, deletion in two steps, accepted legal documents and the state of the services.
 * Deletion first proves the identity and mails a code, keeping the action among the pending ones
 * of nube; the second call must bring back its id and the code. The legal texts themselves are
 * served by a separate set of routes that take no session.
 */
import { randomInt } from 'node:crypto'
import { esClave, sellarClave } from './claves'
import { Facturacion } from './Facturacion'
import { vivas } from './filas'
import { legales } from './legales'
import type { Cuenta, Nube, Sesion } from './Nube'
import { Rechazo } from './Rechazo'
import type { Abiertas, ConSesion } from './rutas'
import { servicioFacturacion } from './rutasFacturas'
import { aceptar, leerTokenGoogle } from './rutasSesion'

const DIA = 86_400_000
const pinValido = /^\d{4,6}$/

/**
 * Reads the row anew on each call, so counters and locks are current. It relies on the account of
 * a session still existing.
 */
const cuentaDe = (nube: Nube, { id_cuenta }: Sesion) =>
  nube.almacen.una<Cuenta>('SELECT * FROM cuentas WHERE id = ?', id_cuenta)!

/**
 * Hands back text, so a PIN sent as the number 1234 is sealed the same way as "1234".
 */
const exigirPin = (pin: unknown) => {
  if (!pinValido.test(String(pin ?? ''))) throw new Rechazo(422, 'datos_invalidos', { campo: 'pin' })
  return String(pin)
}

/** The PIN of the account, deleting the business, legal documents, notices. */
export const rutasCuenta: ConSesion = {
  'GET /v1/cuenta/pin': ({ nube }, sesion) => ({ tiene_pin: Boolean(cuentaDe(nube, sesion).pin) }),
  'PUT /v1/cuenta/pin': ({ nube, cuerpo }, { id_cuenta }) => {
    const pin = sellarClave(exigirPin(cuerpo.pin))
    // Clearing the count keeps misses against the old PIN from weighing on the new one.
    nube.almacen.hacer('UPDATE cuentas SET pin = ?, intentos_pin = 0 WHERE id = ?', pin, id_cuenta)
    return {}
  },
  'POST /v1/cuenta/pin/verificar': ({ nube, cuerpo }, sesion) => {
    const cuenta = cuentaDe(nube, sesion)
    // Checked before the PIN is compared, so during the lock even the right one is refused and no
    // try is counted.
    if (cuenta.pin_bloqueado_hasta > nube.reloj()) throw new Rechazo(429, 'pin_bloqueado')
    const bien = esClave(String(cuerpo.pin ?? ''), cuenta.pin)
    const intentos = bien ? 0 : cuenta.intentos_pin + 1
    // With four misses stored, the next one makes 5: the count goes back to 0, the lock runs for
    // ten minutes and the answer is 429 instead of 401. After the lock there are five tries again.
    const bloqueado = intentos >= 5
    nube.almacen.hacer(
      'UPDATE cuentas SET intentos_pin = ?, pin_bloqueado_hasta = ? WHERE id = ?',
      bloqueado ? 0 : intentos,
      bloqueado ? nube.reloj() + 10 * 60_000 : 0,
      cuenta.id,
    )
    // Thrown only after the update, so that the miss is already counted.
    if (!bien) throw new Rechazo(bloqueado ? 429 : 401, bloqueado ? 'pin_bloqueado' : 'pin_incorrecto')
    return {}
  },

  'POST /v1/cuenta/accion': ({ nube, cuerpo }, sesion) => {
    if (sesion.rol !== 'dueno') throw new Rechazo(403, 'sin_permiso')
    if (cuerpo.tipo !== 'eliminar_negocio') throw new Rechazo(422, 'datos_invalidos', { campo: 'tipo' })
    const cuenta = cuentaDe(nube, sesion)
    // A Google token, when sent, decides alone and the password is not looked at. Its address must
    // be that of the account, whatever the case of the letters.
    const suya = cuerpo.token_google
      ? leerTokenGoogle(nube, cuerpo.token_google).email.toLowerCase() === cuenta.correo.toLowerCase()
      : esClave(String(cuerpo.contrasena ?? ''), cuenta.clave)
    if (!suya)
      throw new Rechazo(401, cuerpo.token_google ? 'token_google_invalido' : 'credenciales_invalidas')
    // The upper limit is excluded, so the code runs from 100000 to 999999 and has six digits
    // without padding.
    const codigo = String(randomInt(100_000, 1_000_000))
    nube.escribir(cuenta.correo, 'Código para eliminar tu negocio', codigo)
    return { id_confirmacion: nube.apartar({ codigo, negocio: sesion.id_negocio, intentos: 0 }) }
  },
  'POST /v1/cuenta/accion/confirmar': ({ nube, cuerpo }, sesion) => {
    const accion = nube.tomar<{ codigo: string; negocio: string; intentos: number }>(cuerpo.id_confirmacion)
    // An action started for another business gets the same answer as one that is gone.
    if (!accion || accion.negocio !== sesion.id_negocio) throw new Rechazo(410, 'codigo_vencido')
    if (accion.intentos >= 5) throw new Rechazo(429, 'codigo_bloqueado')
    // Counted before the comparison, so wrong codes use up tries too; an action with five used is
    // refused even with the right code.
    accion.intentos++
    if (accion.codigo !== cuerpo.codigo) throw new Rechazo(401, 'codigo_invalido')
    // Dropped only after the right code, which makes the code good for one deletion and leaves
    // room to retry after a mistake.
    nube.pendientes.delete(String(cuerpo.id_confirmacion))
    const borrar_en = new Date(nube.reloj() + 90 * DIA).toISOString()
    // The business is only marked with a day 90 days ahead; no data is deleted here.
    nube.almacen.hacer('UPDATE negocios SET borrar_en = ? WHERE id = ?', borrar_en, sesion.id_negocio)
    return { borrar_en }
  },

  'GET /v1/legal/pendientes': ({ nube }, { id_cuenta }) => {
    const aceptados = nube.almacen.todas<{ documento: string }>(
      'SELECT documento FROM aceptados WHERE id_cuenta = ?',
      id_cuenta,
    )
    return { documentos: documentos(d => !aceptados.some(({ documento }) => documento === d)) }
  },
  'POST /v1/legal/aceptar': ({ nube, cuerpo }, { id_cuenta }) => {
    // Anything but a list accepts nothing and still succeeds.
    for (const documento of Array.isArray(cuerpo.documentos) ? cuerpo.documentos : [])
      aceptar(nube, id_cuenta, String(documento))
    return {}
  },

  'GET /v1/servicios': ({ nube }, { id_negocio }) => ({
    servicios: [
      ...['whatsapp', 'correo', 'storage'].map(servicio => ({ servicio, estado: 'activo', datos: {} })),
      servicioFacturacion(nube, id_negocio),
    ],
  }),
  'GET /v1/timbres/movimientos': ({ nube }, { id_negocio }) => ({
    movimientos: [],
    resumen: { disponibles: new Facturacion(nube.almacen, id_negocio).ajustes.timbres },
  }),
  'GET /v1/consulta/categorias-gasto': ({ nube }, { id_negocio }) => ({
    items: [...new Set(vivas(nube.almacen, id_negocio, 'movimientos_caja').map(fila => fila.categoria))],
  }),
}

/**
 * Gives id, type and version but leaves the text out, which is fetched for one document at a time.
 * Without a condition it lists them all.
 */
const documentos = (entra: (id: string) => boolean = () => true) =>
  legales.filter(({ id }) => entra(id)).map(({ id, tipo, version }) => ({ id, tipo, version }))

export const rutasLegales: Abiertas = {
  'GET /v1/legal/vigentes': () => ({ documentos: documentos() }),
  'GET /v1/legal/documentos/:id': ({ partes }) => {
    const documento = legales.find(({ id }) => id === partes.id)
    if (!documento) throw new Rechazo(404, 'no_encontrado')
    return { texto: documento.texto }
  },
}

/*
 * Looks up the business and key before anything is done. A stored answer returns only for the same
 * body; otherwise the action and the record of its answer run together inside `junto`, and an
 * action that throws records nothing.
 */
import type { Sesion } from './Nube'
import { negar } from './Rechazo'
import type { Pedido } from './rutas'

/** The same key does a thing once, and gives the same answer again. */
export function unaVez(
  { nube, idempotencia, cuerpo }: Pedido,
  { id_negocio }: Sesion,
  hacer: () => object,
): unknown {
  if (!idempotencia) throw negar(400, 'idempotency_key_required')
  // Bodies are compared as text, so the same fields in another order count as a different request.
  const pedido = JSON.stringify(cuerpo)
  const hecha = nube.almacen.una<{ pedido: string; respuesta: string }>(
    'SELECT pedido, respuesta FROM operaciones WHERE id_negocio = ? AND clave = ?',
    id_negocio,
    idempotencia,
  )
  if (hecha && hecha.pedido !== pedido) throw negar(409, 'idempotency_conflict')
  if (hecha) return JSON.parse(hecha.respuesta)
  return nube.almacen.junto(() => {
    const respuesta = hacer()
    nube.almacen.hacer(
      'INSERT INTO operaciones VALUES (?, ?, ?, ?)',
      id_negocio,
      idempotencia,
      pedido,
      JSON.stringify(respuesta),
    )
    return respuesta
  })
}

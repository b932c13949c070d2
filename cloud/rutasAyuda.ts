/*
 * Keeps telemetry and requests for help in the memory of nube. A request gets a random id and
 * token, and the remote session can be added later only by showing that same token.
 */
import { randomUUID } from 'node:crypto'
import { Rechazo } from './Rechazo'
import type { Abiertas, ConSesion } from './rutas'

/** What programs tell of themselves, also those that nobody has signed in to. */
export const rutasTelemetria: Abiertas = {
  'POST /v1/telemetria': ({ nube, cuerpo }) => {
    const { id_instalacion: id, eventos } = cuerpo
    if (typeof id !== 'string' || !Array.isArray(eventos)) throw new Rechazo(422, 'datos_invalidos')
    // Events of every installation go into one list; the id is required but not stored with them.
    nube.telemetria.push(...eventos)
    return { recibidos: eventos.length }
  },
}

/** Somebody asks for help, and lets an agent in. */
export const rutasAyuda: ConSesion = {
  'POST /v1/ayuda': ({ nube, cuerpo }) => {
    if (!String(cuerpo.texto ?? '').trim()) throw new Rechazo(422, 'datos_invalidos', { campo: 'texto' })
    const ticket = { id: randomUUID(), token: randomUUID() }
    nube.ayudas.set(ticket.id, { token: ticket.token })
    return ticket
  },
  'POST /v1/ayuda/:id/remoto': ({ nube, cuerpo, partes }) => {
    const ayuda = nube.ayudas.get(partes.id!)
    if (!ayuda) throw new Rechazo(404, 'no_encontrado')
    // An unknown id has already given 404; a known id with another token changes nothing.
    if (ayuda.token !== cuerpo.token) throw new Rechazo(403, 'sin_permiso')
    ayuda.remoto = String(cuerpo.id_rustdesk)
    return {}
  },
}

/*
 * Checks who asks and what for, picks the destinations from the settings of the business, and
 * hands each text to enviar. A message to a phone number also leaves a JSON row in envios, and the
 * history route reads those rows back, newest first, filtering and paging them in memory. Mail
 * leaves no row, so it does not show in the history.
 */
import { ajuste as ajusteDe } from './filas'
import type { Nube } from './Nube'
import { Rechazo } from './Rechazo'
import type { ConSesion } from './rutas'

const DIA = /^\d{4}-\d{2}-\d{2}$/
/**
 * A row is matched by its delivery state when it has one, so a delivered message is found under
 * delivered and not under sent.
 */
const ESTADOS = ['failed', 'aceptado', 'sent', 'delivered', 'read']
const MAXIMO = 100

const ajuste = (nube: Nube, negocio: string, clave: string) => ajusteDe(nube.almacen, negocio, clave)

const textos = (lista: unknown): string[] => (Array.isArray(lista) ? lista.map(String).filter(Boolean) : [])

/** "Sent", and kept among what the business has sent. Nobody can read a number of zeros. */
function enviar(nube: Nube, negocio: string, destino: string, contenido: string, codigo = '') {
  nube.escribir(destino, contenido, codigo)
  // Mail ends here: it counts as sent and gets no row.
  if (destino.includes('@')) return true
  const llega = !/^0+$/.test(destino)
  const envio = {
    fecha: new Date(nube.reloj()).toISOString(),
    tipo: 'plantilla',
    destino,
    contenido: contenido.replaceAll('\n', ' '),
    status: llega ? 'sent' : 'failed',
    estado_entrega: llega ? 'delivered' : null,
    error: llega ? null : 'El número no tiene WhatsApp',
  }
  nube.almacen.hacer('INSERT INTO envios (id_negocio, json) VALUES (?, ?)', negocio, JSON.stringify(envio))
  return llega
}

/** Messages of the business to its owner: nothing leaves this machine. */
export const rutasAvisos: ConSesion = {
  'GET /v1/mensajes': () => ({ saldo: 100 }),
  'POST /v1/avisos/autorizacion': ({ nube, cuerpo }, { id_negocio }) => {
    if (!/^\d{4}$/.test(String(cuerpo.codigo))) throw new Rechazo(422, 'datos_invalidos', { campo: 'codigo' })
    const { telefono, correo, canal_preferido: canal } = ajuste(nube, id_negocio, 'autorizaciones')
    // The preferred channel only narrows the choice. With canal_preferido correo but just a phone
    // stored, this list is empty and the next line falls back to the phone; with no preference
    // both get the code.
    const elegidos = [canal !== 'correo' && telefono, canal !== 'whatsapp' && correo].filter(Boolean)
    const destinos = (elegidos.length ? elegidos : [telefono, correo].filter(Boolean)).map(String)
    if (!destinos.length) throw new Rechazo(409, 'sin_destinos')
    const contenido = ['Código de autorización', ...textos(cuerpo.lineas)].join('\n')
    for (const destino of destinos) enviar(nube, id_negocio, destino, contenido, String(cuerpo.codigo))
    return {}
  },
  'POST /v1/avisos/probar': ({ nube, cuerpo }, { id_negocio, rol }) => {
    if (rol === 'cajero') throw new Rechazo(403, 'sin_permiso')
    if (cuerpo.canal !== 'whatsapp') throw new Rechazo(422, 'datos_invalidos', { campo: 'canal' })
    const numeros = textos(ajuste(nube, id_negocio, 'avisos').whatsapp)
    if (!numeros.length) throw new Rechazo(409, 'sin_destinos')
    const bienvenida = 'Bienvenido a Tiendora: aquí te llegarán los avisos de tu negocio.'
    // The filter does the sending, and only what can arrive is counted: one good number and
    // 0000000000 give enviados 1, yet two rows.
    return { enviados: numeros.filter(numero => enviar(nube, id_negocio, numero, bienvenida)).length }
  },
  'GET /v1/avisos/historial': ({ nube, consulta }, { id_negocio, rol }) => {
    if (rol !== 'dueno') throw new Rechazo(403, 'sin_permiso')
    const [desde = '', hasta = '', destino = '', estado = ''] = ['desde', 'hasta', 'destino', 'estado'].map(
      clave => consulta.get(clave) ?? '',
    )
    const validos =
      [desde, hasta].every(dia => !dia || DIA.test(dia)) && (!estado || ESTADOS.includes(estado))
    if (!validos || /\D/.test(destino)) throw new Rechazo(422, 'datos_invalidos')
    const envios = nube.almacen
      .todas<{ json: string }>('SELECT json FROM envios WHERE id_negocio = ? ORDER BY id DESC', id_negocio)
      .map(({ json }) => JSON.parse(json))
      .filter(envio => {
        // The first ten characters are the day in UTC. Days written year first compare correctly
        // as text, and both ends are included.
        const dia = envio.fecha.slice(0, 10)
        const como = envio.estado_entrega ?? envio.status
        return (
          (!desde || dia >= desde) &&
          (!hasta || dia <= hasta) &&
          envio.destino.includes(destino) &&
          (!estado || como === estado)
        )
      })
    // A missing, zero or unreadable page becomes 1. Page 2 skips the first 100 rows and takes the
    // next 100.
    const pagina = Number(consulta.get('pagina')) || 1
    return { envios: envios.slice((pagina - 1) * MAXIMO, pagina * MAXIMO), pagina, por_pagina: MAXIMO }
  },
}

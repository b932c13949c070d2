import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { ClienteApi } from './ClienteApi'

export type ServicioNube = 'whatsapp' | 'correo' | 'storage'
/** "activo", "pendiente" or another word of the cloud; it may leave one out. */
export type EstadosServicios = Readonly<Partial<Record<ServicioNube, string>>>

/** What the cloud has set up for the business, and what it is still at. */
export async function estadosServiciosNube(): Promise<EstadosServicios> {
  const api = new ClienteApi({ conexion: 8000, recepcion: 12_000 })
  const { servicios } = leerObjeto(await api.get('/v1/servicios'))
  return Object.fromEntries(
    leerObjetos(servicios).map(uno => [leerTexto(uno.servicio), leerTexto(uno.estado).trim()]),
  )
}

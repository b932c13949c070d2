import { leerObjeto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'

/** An open session of the account, on any device. */
export interface SesionPresente {
  /** What is closed: every session that was renewed from one login. */
  readonly familia: string
  readonly nombre: string
  readonly rol: string
  readonly dispositivo: string
  /** "WEB", "TABLET", "MOVIL", "ESCRITORIO". */
  readonly origen: string
  readonly ip: string
  readonly iniciada: Date | undefined
  readonly enLinea: boolean
  readonly segundosSinActividad: number | undefined
  readonly propia: boolean
}

/** As the cloud calls them, and as people do. */
export const ROLES: Record<string, string> = { dueno: 'Dueño', encargado: 'Encargado', cajero: 'Cajero' }

/** What this device is to the others. */
export const origenCliente = () => ({ origen_cliente: plataforma().equipo ?? 'ESCRITORIO' })

const texto = (valor: unknown) => String(valor ?? '').trim()

export function leerSesionPresente(valor: unknown): SesionPresente {
  const datos = leerObjeto(valor)
  const iniciada = new Date(texto(datos.iniciada_en ?? datos.ultima_actividad))
  const segundos = Number.parseInt(texto(datos.hace_actividad_segundos), 10)
  return {
    familia: texto(datos.familia),
    nombre: texto(datos.nombre),
    rol: ROLES[texto(datos.rol).toLowerCase()] ?? texto(datos.rol),
    dispositivo: texto(datos.dispositivo) || texto(datos.nombre_equipo),
    origen: texto(datos.origen_cliente).toUpperCase(),
    ip: texto(datos.ip_origen),
    iniciada: Number.isNaN(iniciada.getTime()) ? undefined : iniciada,
    enLinea: datos.online === true,
    segundosSinActividad: Number.isNaN(segundos) ? undefined : segundos,
    propia: datos.tuya === true,
  }
}

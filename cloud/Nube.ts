import { randomBytes, randomUUID } from 'node:crypto'
import { Almacen } from './Almacen'
import { firmarJwt, leerJwt } from './claves'
import { Rechazo } from './Rechazo'
import { leerCaracter, type OpcionesCaracter } from './temple'

export interface Cuenta {
  id: string
  correo: string
  nombre: string
  clave: string | null
  pin: string | null
  confirmada: number
  intentos_pin: number
  pin_bloqueado_hasta: number
}

export interface Sesion {
  familia: string
  id_cuenta: string
  id_negocio: string
  refresh: string
  refresh_anterior: string | null
  metodo: string
  id_dispositivo: string | null
  nombre_equipo: string | null
  origen: string
  ip: string
  iniciada_en: number
  actividad: number
  rol: string
  nombre: string
}

interface Carta {
  para: string
  asunto: string
  /** What its reader needs from it: a code or an address. */
  codigo: string
}

export interface OpcionesNube extends OpcionesCaracter {
  /** A file; without one everything is forgotten in the end. */
  archivo?: string
  /** For how long an access token is good. */
  segundosAcceso?: number
  /** New accounts must open the link that they are sent. */
  confirmarCorreo?: boolean
  reloj?: () => number
}

/** What all requests share: the data, the mail that was "sent", and who hears of changes. */
export class Nube {
  readonly almacen: Almacen
  readonly buzon: Carta[] = []
  readonly segundosAcceso: number
  readonly confirmarCorreo: boolean
  readonly reloj: () => number
  /** How much of a business the cloud keeps: all of it, or only the light backup of its main device. */
  nivel: 'completa' | 'ligera' = 'completa'
  /** Codes and choices that wait for their second step. */
  readonly pendientes = new Map<string, Record<string, unknown> & { vence: number }>()
  /** What programs have told of themselves. */
  readonly telemetria: unknown[] = []
  /** Asked for help, by ticket. */
  readonly ayudas = new Map<string, { token: string; remoto?: string }>()
  /** Told which business changed, and by which session. */
  alCambiar: (negocio: string, familia: string) => void = () => {}
  alCambiarSesiones: (negocio: string) => void = () => {}
  alEscribir: (carta: Carta) => void = () => {}

  /** Where the rows of a business are; empty: where everything is. */
  direccionDe: (negocio: string) => string = () => ''

  constructor({
    archivo,
    segundosAcceso = 900,
    confirmarCorreo = false,
    reloj = Date.now,
    ...caracter
  }: OpcionesNube) {
    this.almacen = new Almacen(archivo, leerCaracter(caracter))
    this.segundosAcceso = segundosAcceso
    this.confirmarCorreo = confirmarCorreo
    this.reloj = reloj
  }

  escribir(para: string, asunto: string, codigo: string) {
    const carta = { para, asunto, codigo }
    this.buzon.push(carta)
    this.alEscribir(carta)
  }

  /** Keeps something until its second step comes, for so many minutes. */
  apartar(datos: Record<string, unknown>, minutos = 15): string {
    const id = randomBytes(18).toString('base64url')
    this.pendientes.set(id, { ...datos, vence: this.reloj() + minutos * 60_000 })
    return id
  }

  tomar<T>(id: unknown): T | undefined {
    const datos = this.pendientes.get(String(id))
    return datos && datos.vence > this.reloj() ? (datos as T) : undefined
  }

  cuenta(correo: unknown): Cuenta | undefined {
    return this.almacen.una('SELECT * FROM cuentas WHERE correo = ?', String(correo ?? '').trim())
  }

  abrirSesion(
    cuenta: string,
    negocio: string,
    metodo: string,
    ip: string,
    { id_instalacion, nombre_equipo, origen_cliente }: Record<string, unknown> = {},
  ) {
    const familia = randomUUID()
    const ahora = this.reloj()
    const texto = (valor: unknown) => (valor ? String(valor) : null)
    this.almacen.hacer(
      'INSERT INTO sesiones VALUES (?, ?, ?, ?, NULL, ?, ?, ?, ?, ?, ?, ?)',
      familia,
      cuenta,
      negocio,
      '',
      metodo,
      texto(id_instalacion),
      texto(nombre_equipo),
      String(origen_cliente ?? ''),
      ip,
      ahora,
      ahora,
    )
    this.alCambiarSesiones(negocio)
    return this.darLlaves(familia)
  }

  /** A new pair of tokens; the former refresh token is still good once, in case this answer gets lost. */
  darLlaves(familia: string) {
    const refresh = `${familia}.${randomBytes(24).toString('base64url')}`
    this.almacen.hacer(
      'UPDATE sesiones SET refresh_anterior = refresh, refresh = ?, actividad = ? WHERE familia = ?',
      refresh,
      this.reloj(),
      familia,
    )
    const sesion = this.sesion(familia)!
    const { id, nombre, tipo } = this.almacen.una<{ id: string; nombre: string; tipo: string }>(
      'SELECT id, nombre, tipo FROM negocios WHERE id = ?',
      sesion.id_negocio,
    )!
    const datos = {
      sub: sesion.id_cuenta,
      fam: familia,
      rol: sesion.rol,
      nombre: sesion.nombre,
      neg: id,
      jti: randomUUID(),
    }
    const exp = Math.floor(this.reloj() / 1000) + this.segundosAcceso
    return {
      acceso: firmarJwt({ ...datos, exp }, this.almacen.secreto),
      refresh,
      negocio: { id, nombre, rol: sesion.rol, url_api: this.direccionDe(id), tipo_negocio: tipo },
      equipo_nube_ligera: { soy_principal: true, nombre: '' },
    }
  }

  /** An open session of somebody who still belongs to the business. */
  sesion(familia: string): Sesion | undefined {
    return this.almacen.una(
      `SELECT s.*, p.rol, c.nombre FROM sesiones s JOIN cuentas c ON c.id = s.id_cuenta
       JOIN personal p ON p.id_cuenta = s.id_cuenta AND p.id_negocio = s.id_negocio WHERE s.familia = ?`,
      familia,
    )
  }

  /** Who asks, by an access token. */
  entrar(token: string): Sesion {
    const datos = leerJwt(token, this.almacen.secreto)
    const sesion = datos && this.sesion(String(datos.fam))
    if (!sesion) throw new Rechazo(401, 'sesion_invalida')
    if (Number(datos.exp) * 1000 <= this.reloj()) throw new Rechazo(401, 'token_expirado')
    return sesion
  }

  cerrarSesion(familia: string) {
    const sesion = this.almacen.una<Sesion>('SELECT * FROM sesiones WHERE familia = ?', familia)
    this.almacen.hacer('DELETE FROM sesiones WHERE familia = ?', familia)
    if (sesion) this.alCambiarSesiones(sesion.id_negocio)
  }
}

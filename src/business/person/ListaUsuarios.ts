import { personaActual } from '#business/drawer/PersonaCaja'
import { uuidComun } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { type PerfilUsuario, USUARIO_DUENO } from '#data/session/EstadoSesion'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaUsuarios: ListaUsuarios
  }
}

const COLUMNAS = {
  nombre: columna.texto(),
  /** He comes in with an account, not just with a PIN of one till. */
  conCuenta: columna.siNo('con_cuenta'),
  dueno: columna.siNo(),
  /** Ten digits; empty until he lets his colleagues have it. */
  telefono: columna.texto(),
  /** His professional licences, one after the other: work sheets name them. */
  cedula: columna.texto('cedula_profesional'),
  /** He doesn't work here any more. */
  oculto: columna.oculto(),
}

/** Somebody who works in the shop. Records name him by this UUID. */
export type Persona = RegistroDe<typeof COLUMNAS>

type Identidad = Pick<PerfilUsuario, 'usuario' | 'idCuenta'>

/** The same on every station: by his account, or by the name under which tills know him. */
export const idDePersona = ({ idCuenta, usuario }: Identidad): string =>
  uuidComun(`tiendorapv:persona:${idCuenta || usuario.trim().toLowerCase()}`)

const DUENO_SIN_CUENTA = idDePersona({ usuario: USUARIO_DUENO })

export interface Colega extends Identidad, Pick<Persona, 'nombre'> {
  readonly activo: boolean
  readonly dueno?: boolean
}

/** Who works in the shop, known without network: everybody who has once opened a session, or was given one. */
export class ListaUsuarios extends RegistrosConfiguracion<Persona> {
  constructor() {
    super({
      entrada: 'persona',
      tipo: 'persona',
      titulo: 'Persona del equipo',
      nombre: ({ nombre }) => nombre,
      ...describir(COLUMNAS),
      sinNumero: true,
    })
  }

  /** Of whom this till hears for the first time, another one may know more: what nobody has said here takes nothing away there. */
  override cambio(persona: Persona, visto?: Persona): ParteOperacion | undefined {
    const parte = super.cambio(persona, visto)
    if (visto ?? this.porUuid(persona.idUuid)) return parte
    for (const { campos } of parte?.filas ?? [])
      for (const campo of ['telefono', 'cedula_profesional']) if (campos[campo] === '') delete campos[campo]
    return parte
  }

  /** Whoever works here now. */
  get yo(): string {
    return this.actual(idDePersona(buscar('EstadoSesion').usuarioActual))
  }

  /** The owner may have worked here before he had an account: what was his then is his now. */
  actual(persona: string): string {
    if (persona !== DUENO_SIN_CUENTA) return persona
    return this.todos.find(({ dueno, conCuenta, oculto }) => dueno && conCuenta && !oculto)?.idUuid ?? persona
  }

  esMio(persona: string): boolean {
    return this.actual(persona) === this.yo
  }

  /** He was here, and doesn't work here any more. */
  seFue(persona: string): boolean {
    return this.porUuid(this.actual(persona))?.oculto ?? false
  }

  /** Whom something can be given to: first oneself, then the others by name. */
  get colegas(): readonly Persona[] {
    const { yo } = this
    const otros = this.activos.filter(({ idUuid }) => idUuid !== yo && this.actual(idUuid) === idUuid)
    return [this.porUuid(yo) ?? this.nuevo({ idUuid: yo, nombre: nombrePropio() }), ...otros]
  }

  /** Empty for nobody. */
  nombreDe(persona: string): string {
    if (!persona) return ''
    const id = this.actual(persona)
    return this.porUuid(id)?.nombre || (id === this.yo ? nombrePropio() : 'Ya no está en el equipo')
  }

  /** Tells him from a colleague of the same name; empty where no more than a name is known of him. */
  cual(persona: string): string {
    return this.porUuid(this.actual(persona))?.idUuid ?? ''
  }

  /** Whoever comes in leaves his name, so that others can give him work. */
  async anotarme(): Promise<void> {
    const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
    if (!tieneSesion) return
    const dueno = personaActual().dueno || usuarioActual.usuario === USUARIO_DUENO
    await this.anotar([{ ...usuarioActual, nombre: nombrePropio(), activo: true, dueno }])
  }

  /** What whoever works here now lets the others know of him. */
  async compartir(datos: Partial<Pick<Persona, 'telefono' | 'cedula'>>): Promise<void> {
    await this.carga
    const { yo } = this
    const visto = this.porUuid(yo)
    const antes = visto ?? this.nuevo({ idUuid: yo, nombre: nombrePropio() })
    const nueva = { ...antes, ...datos }
    if (antes.telefono !== nueva.telefono || antes.cedula !== nueva.cedula) await this.guardar(nueva, visto)
  }

  async anotar(colegas: readonly Colega[]): Promise<void> {
    await this.carga
    for (const { nombre, activo, dueno, ...quien } of colegas) {
      const idUuid = idDePersona(quien)
      const visto = this.porUuid(idUuid)
      const conCuenta = Boolean(quien.idCuenta)
      // What he had told of himself before he had an account.
      const { telefono = '', cedula = '' } = (dueno && conCuenta && this.porUuid(DUENO_SIN_CUENTA)) || {}
      const nueva = visto ?? this.nuevo({ idUuid, conCuenta, telefono, cedula })
      await this.guardar({ ...nueva, nombre, oculto: !activo, dueno: dueno || nueva.dueno }, visto)
    }
  }

  /** All accounts of the business, as the cloud tells them: who isn't among them has left. */
  async anotarCuentas(colegas: readonly Colega[]): Promise<void> {
    await this.anotar(colegas)
    const estan = new Set(colegas.map(idDePersona))
    for (const persona of this.todos)
      if (persona.conCuenta && !persona.oculto && !estan.has(persona.idUuid))
        await this.guardar({ ...persona, oculto: true }, persona)
  }
}

function nombrePropio() {
  const { nombreCompleto, usuario } = buscar('EstadoSesion').usuarioActual
  return nombreCompleto?.trim() || usuario
}

export const obtenerListaUsuarios = (): ListaUsuarios => obtener('ListaUsuarios', () => new ListaUsuarios())

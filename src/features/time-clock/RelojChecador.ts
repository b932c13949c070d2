import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { describir } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { perfilActual } from '#nav/access/permisos'
import { hoy } from '#ui/hoy'
import { compararNombres } from '#ui/text/compararNombres'
import { type Checada, COLUMNAS as COLUMNAS_CHECADA } from './Checada'
import { COLUMNAS, type EmpleadoJornada } from './EmpleadoJornada'
import { fallaDePin, guardarPinEmpleado } from './pinJornada'
import { porVoltear, type Turno, turnoAbierto, turnosDe } from './turnos'

declare module '#registry' {
  interface Servicios {
    RelojChecador: RelojChecador
  }
}

type PreguntarTipo = (abierto: Turno) => Promise<Checada['tipo'] | undefined>

/** Its message is for whoever stands before the clock. */
export class ErrorJornada extends ErrorExplicado {}

const volteada = (una: Checada): Checada => ({ ...una, tipo: una.tipo === 'salida' ? 'entrada' : 'salida' })

/** Two presses in a row are one. */
const REPETIDA = 60_000

function exigirAdministrar() {
  if (!perfilActual().administraUsuarios) throw new ErrorJornada('Solo el dueño puede hacerlo.')
}

/** Everybody who was called so under "Usuarios" was dismissed. */
function seFue(nombre: string): boolean {
  const llamados = obtenerListaUsuarios().todos.filter(una => compararNombres(una.nombre, nombre) === 0)
  return llamados.length > 0 && llamados.every(({ oculto }) => oculto)
}

/** Who works here, and when each of them came and went. All tills know it; PINs stay where they were chosen. */
export class RelojChecador {
  readonly empleados = new RegistrosNube<EmpleadoJornada>({
    tabla: 'jornada_empleados',
    tipo: 'jornada.empleado',
    titulo: 'Empleado de jornada',
    nombre: ({ nombre }) => nombre,
    ...describir(COLUMNAS),
  })
  readonly checadas = new RegistrosNube<Checada>({
    tabla: 'checadas',
    tipo: 'checada',
    titulo: 'Checada',
    nombre: ({ tipo }) => (tipo === 'salida' ? 'Salida' : 'Entrada'),
    ...describir(COLUMNAS_CHECADA),
    claves: { empleado: ({ idEmpleado }) => [idEmpleado] },
  })
  private enCurso: Promise<unknown> = Promise.resolve()

  get carga(): Promise<unknown> {
    return Promise.all([this.empleados.carga, this.checadas.carga])
  }

  /** Who comes to work here: whoever was dismissed under "Usuarios" does no more, unless somebody else is called so. */
  get plantilla(): readonly EmpleadoJornada[] {
    return this.empleados.activos.filter(({ nombre }) => !seFue(nombre))
  }

  /** Newest first. */
  get turnos(): Turno[] {
    return turnosDe(this.checadas.todos, hoy())
  }

  turnosDe({ idUuid }: EmpleadoJornada): Turno[] {
    return turnosDe(this.checadas.por('empleado', idUuid))
  }

  /** Whoever had left and comes back finds his hours again. */
  async agregarEmpleado(nombre: string, pin: string): Promise<EmpleadoJornada> {
    exigirAdministrar()
    await Promise.all([this.empleados.carga, obtenerListaUsuarios().carga])
    // Under that name he would be saved, and stand in no list.
    if (seFue(nombre.trim()))
      throw new ErrorJornada('En «Usuarios» diste de baja a alguien que se llama así: agrega su apellido.')
    const conocido = this.empleados.todos.find(otro => compararNombres(otro.nombre, nombre.trim()) === 0)
    if (conocido && !conocido.oculto) throw new ErrorJornada('Ya hay alguien con ese nombre')
    const nuevo =
      conocido ?? this.empleados.nuevo({ nombre: nombre.trim(), idSucursal: idSucursalActual() ?? '' })
    // First the PIN: without one nobody could come or go.
    await guardarPinEmpleado(nuevo.idUuid, pin)
    return this.empleados.guardar({ ...nuevo, oculto: false }, conocido)
  }

  async cambiarPin({ idUuid }: EmpleadoJornada, pin: string): Promise<void> {
    exigirAdministrar()
    await guardarPinEmpleado(idUuid, pin)
  }

  /** He doesn't work here any more; his hours stay. */
  async darDeBaja(empleado: EmpleadoJornada): Promise<void> {
    exigirAdministrar()
    await this.empleados.guardar({ ...empleado, oculto: true }, empleado)
  }

  /** What somebody forgot to press; whether he came or went then follows from the rest of his day. */
  async anotar(idEmpleado: string, horaEquipo: Date): Promise<Checada> {
    exigirAdministrar()
    if (horaEquipo > new Date()) throw new ErrorJornada('Esa hora aún no llega.')
    await this.checadas.carga
    const suyas = this.checadas.por('empleado', idEmpleado)
    const tipo = turnoAbierto(suyas, horaEquipo) ? 'salida' : 'entrada'
    const nueva = this.nuevaChecada({ idEmpleado, horaEquipo, tipo, anotadaPor: nombreUsuario() })
    const volteadas = this.voltear(porVoltear([...suyas, nueva], horaEquipo))
    return this.checadas.guardar(nueva, undefined, unirPartes(volteadas))
  }

  /** Pressed by mistake: those of one shift. */
  async quitar(checadas: readonly Checada[]): Promise<void> {
    exigirAdministrar()
    const [{ idEmpleado, horaEquipo } = { idEmpleado: '', horaEquipo: undefined }] = checadas
    const quedan = this.checadas.por('empleado', idEmpleado).filter(una => !checadas.includes(una))
    const [primera, ...otras] = horaEquipo ? porVoltear(quedan, horaEquipo) : []
    if (!primera) return this.checadas.borrar(checadas)
    const partes = [this.checadas.baja(checadas), ...this.voltear(otras)]
    await this.checadas.guardar(volteada(primera), primera, unirPartes(partes))
  }

  private voltear(checadas: readonly Checada[]) {
    return checadas.map(una => this.checadas.cambio(volteada(una), una))
  }

  /**
   * Somebody comes or goes; which of both, follows from the last time. `preguntar` asks him where his shift would have lasted
   * through the night: he may have forgotten to punch. One after the other: two presses are one.
   */
  registrar(empleado: EmpleadoJornada, pin: string, preguntar?: PreguntarTipo): Promise<Checada> {
    const hecha = this.enCurso.then(() => this.checar(empleado, pin, preguntar))
    this.enCurso = hecha.catch(() => {})
    return hecha
  }

  private async checar(empleado: EmpleadoJornada, pin: string, preguntar?: PreguntarTipo): Promise<Checada> {
    await this.carga
    const falla = await fallaDePin(empleado, pin)
    if (falla) throw new ErrorJornada(falla)
    if (this.empleados.porUuid(empleado.idUuid)?.oculto !== false)
      throw new ErrorJornada('Ya no está en la lista de empleados.')
    const ahora = new Date()
    const [ultimo] = this.turnosDe(empleado)
    const anterior = ultimo?.salida ?? ultimo?.entrada
    if (anterior?.horaEquipo && Math.abs(ahora.getTime() - anterior.horaEquipo.getTime()) < REPETIDA)
      return anterior
    const abierto = turnoAbierto(this.checadas.por('empleado', empleado.idUuid), ahora)
    const deAyer = abierto && abierto.entrada.horaEquipo?.toDateString() !== ahora.toDateString()
    const tipo = deAyer && preguntar ? await preguntar(abierto) : abierto ? 'salida' : 'entrada'
    if (!tipo) throw new ErrorJornada('No se registró nada.')
    return this.checadas.guardar(this.nuevaChecada({ idEmpleado: empleado.idUuid, horaEquipo: ahora, tipo }))
  }

  private nuevaChecada(datos: Partial<Checada> & Pick<Checada, 'idEmpleado'>): Checada {
    return this.checadas.nuevo({ ...datos, idSucursal: idSucursalActual() ?? '' })
  }
}

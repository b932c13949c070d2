import { uuidONulo } from '#data/database/ids'
import { describir } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, buscarOpcional } from '#registry'
import { type Checada, COLUMNAS as COLUMNAS_CHECADA } from './Checada'
import { COLUMNAS, type EmpleadoJornada } from './EmpleadoJornada'
import { fallaDePin, guardarPinEmpleado } from './pinJornada'
import { type Turno, turnosDe } from './turnos'

declare module '#registry' {
  interface Servicios {
    RelojChecador: RelojChecador
  }
}

/** Its message is for whoever stands before the clock. */
export class ErrorJornada extends Error {}

/** Two presses in a row are one. */
const REPETIDA = 60_000

const sucursal = () => uuidONulo(buscarOpcional('PreferenciasApp')?.sucursalOperativa) ?? ''

/** Who works here, and when each of them came and went. All tills know it; PINs stay where they were chosen. */
export class RelojChecador {
  readonly empleados = new RegistrosNube<EmpleadoJornada>({
    tabla: 'jornada_empleados',
    tipo: 'jornada.empleado',
    nombre: ({ nombre }) => nombre,
    ...describir(COLUMNAS),
  })
  readonly checadas = new RegistrosNube<Checada>({
    tabla: 'checadas',
    tipo: 'checada',
    nombre: ({ tipo }) => (tipo === 'salida' ? 'Salida' : 'Entrada'),
    ...describir(COLUMNAS_CHECADA),
    claves: { empleado: ({ idEmpleado }) => [idEmpleado] },
  })
  private enCurso: Promise<unknown> = Promise.resolve()

  get carga(): Promise<unknown> {
    return Promise.all([this.empleados.carga, this.checadas.carga])
  }

  /** Newest first. */
  get turnos(): Turno[] {
    return turnosDe(this.checadas.todos)
  }

  turnosDe({ idUuid }: EmpleadoJornada): Turno[] {
    return turnosDe(this.checadas.por('empleado', idUuid) as Checada[])
  }

  async agregarEmpleado(nombre: string, pin: string): Promise<EmpleadoJornada> {
    const nuevo = this.empleados.nuevo({ nombre: nombre.trim(), idSucursal: sucursal() })
    // First the PIN: without one nobody could come or go.
    await guardarPinEmpleado(nuevo.idUuid, pin)
    return this.empleados.guardar(nuevo)
  }

  /** Somebody comes or goes; which of both, follows from the last time. One after the other: two presses are one. */
  registrar(empleado: EmpleadoJornada, pin: string): Promise<Checada> {
    const hecha = this.enCurso.then(() => this.checar(empleado, pin))
    this.enCurso = hecha.catch(() => {})
    return hecha
  }

  private async checar(empleado: EmpleadoJornada, pin: string): Promise<Checada> {
    await this.carga
    const falla = await fallaDePin(empleado.idUuid, pin)
    if (falla) throw new ErrorJornada(falla)
    if (buscar('RelojChecador').empleados.porUuid(empleado.idUuid)?.oculto !== false)
      throw new ErrorJornada('Ya no está en la lista de empleados.')
    const ahora = new Date()
    const [ultimo] = this.turnosDe(empleado)
    const anterior = ultimo?.salida ?? ultimo?.entrada
    if (anterior?.horaEquipo && Math.abs(ahora.getTime() - anterior.horaEquipo.getTime()) < REPETIDA)
      return anterior
    const dentro = ultimo !== undefined && !ultimo.salida && !ultimo.olvidada
    return this.checadas.guardar(
      this.checadas.nuevo({
        idEmpleado: empleado.idUuid,
        idSucursal: sucursal(),
        tipo: dentro ? 'salida' : 'entrada',
        horaEquipo: ahora,
      }),
    )
  }
}

import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { tienePermiso } from '#nav/access/permisos'
import { obtener } from '#registry'
import { fechaCorta } from '#ui/text/formato'
import { diaLocal } from './diaLocal'
import { horaComun } from './horaComun'

declare module '#registry' {
  interface Servicios {
    ListaAsignaciones: ListaAsignaciones
  }
}

const COLUMNAS = {
  /** From this day on. */
  dia: columna.dia('fecha'),
  unidad: columna.referencia('id_unidad'),
  /** Empty: it stays where it is. */
  chofer: columna.referencia('id_usuario_chofer'),
  ...enEntrada({
    /** By the clock that all devices share. */
    ms: columna.numero(),
    /** He took it himself; what the office says holds over it. */
    propia: columna.siNo(),
    quien: columna.referencia(),
  }),
}

/** Somebody was given a vehicle, or it was left free. Each time is a row of its own: no late upload undoes another. */
export type Asignacion = RegistroDe<typeof COLUMNAS>

export const TEXTO_LIBRE = 'Libre (taller / no sale)'
export const SIN_CHOFER = 'Sin chofer'

interface Reparto {
  /** UUIDs of people by those of vehicles. */
  choferes: ReadonlyMap<string, string>
  /** What was last decided about each vehicle. */
  ultimas: ReadonlyMap<string, Asignacion>
  /** What somebody was given on that very day, in its order. */
  entregas: readonly Asignacion[]
}

/** Who has which vehicle on a day: all that was decided until then, in its order. */
export function repartir(asignaciones: readonly Asignacion[], dia: string): Reparto {
  const choferes = new Map<string, string>()
  const ultimas = new Map<string, Asignacion>()
  const entregas: Asignacion[] = []
  const valen = asignaciones
    .filter(asignacion => asignacion.dia <= dia)
    .sort((a, b) => a.dia.localeCompare(b.dia) || a.ms - b.ms || a.idUuid.localeCompare(b.idUuid))
  for (const asignacion of valen) {
    const { unidad, chofer, propia } = asignacion
    if (propia && choferes.get(unidad)) continue
    // Nobody drives two.
    for (const [otra, suyo] of choferes) if (chofer && suyo === chofer) choferes.delete(otra)
    if (chofer) choferes.set(unidad, chofer)
    else choferes.delete(unidad)
    ultimas.set(unidad, asignacion)
    if (chofer && asignacion.dia === dia) entregas.push(asignacion)
  }
  return { choferes, ultimas, entregas }
}

export class ListaAsignaciones extends RegistrosNube<Asignacion> {
  /** By the lists that they are made of: after each change there is another one. */
  private repartos = { de: [] as readonly unknown[], porDia: new Map<string, Reparto>() }

  constructor() {
    super({
      tabla: 'flota_asignaciones_dia',
      aparte: 'flota.asignacion',
      tipo: 'asignacion_flota',
      titulo: 'Asignación de unidad',
      nombre: ({ dia }) => `Asignación del ${fechaCorta(dia)}`,
      sinNumero: true,
      ...describir(COLUMNAS),
    })
  }

  /** Reckoned once for each day, until something is decided anew: the monitor asks for each person every second. */
  private reparto(dia: string): Reparto {
    const { todos } = this
    const personas = obtenerListaUsuarios()
    const de = [todos, personas.todos]
    if (de.some((lista, i) => lista !== this.repartos.de[i])) this.repartos = { de, porDia: new Map() }
    const { porDia } = this.repartos
    // What the owner drove before he had an account he drives still.
    const suyas = () => todos.map(una => ({ ...una, chofer: personas.actual(una.chofer) }))
    const reparto = porDia.get(dia) ?? repartir(suyas(), dia)
    porDia.set(dia, reparto)
    return reparto
  }

  /** UUIDs of people by those of vehicles. */
  delDia(dia: string): ReadonlyMap<string, string> {
    return this.reparto(dia).choferes
  }

  /** Somebody has decided that it stays in: it is in the workshop, or not needed. Nobody was given the others yet. */
  estaLibre(unidad: string, dia: string): boolean {
    return this.reparto(dia).ultimas.get(unidad)?.chofer === ''
  }

  entregasDe(dia: string): readonly Asignacion[] {
    return this.reparto(dia).entregas
  }

  choferDe(unidad: string, dia = diaLocal()): string {
    return this.delDia(dia).get(unidad) ?? ''
  }

  /** Who has it, or why nobody has: for a list of vehicles. */
  textoChofer(unidad: string, dia = diaLocal()): string {
    const nombre = obtenerListaUsuarios().nombreDe(this.choferDe(unidad, dia))
    return nombre || (this.estaLibre(unidad, dia) ? TEXTO_LIBRE : SIN_CHOFER)
  }

  unidadDe(persona: string, dia = diaLocal()): string {
    return [...this.delDia(dia)].find(([, chofer]) => chofer === persona)?.[0] ?? ''
  }

  /** Nobody gave it to him: he may choose another one. */
  esPropia(unidad: string): boolean {
    return this.reparto(diaLocal()).ultimas.get(unidad)?.propia ?? false
  }

  /** Holds until somebody changes it; without a driver the vehicle is free. */
  async asignar(unidad: string, chofer: string, dia: string): Promise<void> {
    if (!tienePermiso('acc.flota.asignar'))
      throw new ErrorExplicado('Los choferes los asigna quien administra la flota.')
    await this.anotar({ unidad, chofer, dia, propia: false })
  }

  async tomar(unidad: string): Promise<void> {
    if (this.choferDe(unidad)) throw new ErrorExplicado('Esa unidad ya la tiene alguien.')
    await this.anotar({ unidad, chofer: obtenerListaUsuarios().yo, dia: diaLocal(), propia: true })
  }

  private async anotar(datos: Pick<Asignacion, 'unidad' | 'chofer' | 'dia' | 'propia'>) {
    await this.guardar(this.nuevo({ ...datos, ms: horaComun(), quien: obtenerListaUsuarios().yo }))
  }
}

export const obtenerListaAsignaciones = (): ListaAsignaciones =>
  obtener('ListaAsignaciones', () => new ListaAsignaciones())

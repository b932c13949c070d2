import { makeAutoObservable } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { titularPorUuid, VencimientosDeuda } from '#features/accounts/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaIso } from '#ui/text/formato'
import { conNombres } from '../conNombres'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { haTerminado, obtenerSeriesTareas, type SerieTareas } from '../ListaSeriesTareas'
import { momentoDe, obtenerListaTareas, type Tarea } from '../ListaTareas'

/** A task, or the day on which a debt is to be paid: that one is settled in its account. */
export type Pendiente = Tarea & { readonly deuda?: true }

/** Each has its list in the controller. */
export const PESTANAS_TAREAS = ['hoy', 'pendientes', 'programados', 'historial', 'equipo'] as const
type PestanaTareas = (typeof PESTANAS_TAREAS)[number]

/** The lists of the tasks' page, one for each tab. */
export class ControladorTareas {
  readonly #vencimientos = seLeOfrece('/deudas/cinta') ? new VencimientosDeuda() : undefined
  /**
   * Overdue tasks count as today's: one from yesterday passes `<=`. Days are compared as text, so
   * `dia` must have the same form as what `fechaIso` gives. `hoy()` here is the imported function,
   * not this field.
   */
  readonly hoy = this.lista(tarea => this.esMia(tarea) && tarea.dia <= fechaIso(hoy()))
  readonly pendientes = this.lista(tarea => this.esMia(tarea))
  readonly programados = this.lista(tarea => this.esMia(tarea) && tarea.dia > fechaIso(hoy()))
  /**
   * Everybody's pending tasks, one's own too, but no debts; `true` adds the choice by employee.
   */
  readonly equipo = this.lista(({ deuda }) => !deuda, true)
  /**
   * Built without `lista`, which would let through nothing but pending tasks.
   */
  readonly historial = new ListaFiltrada<Pendiente>({
    ...this.comun,
    entra: tarea => tarea.estado !== 'PENDIENTE' && this.esMia(tarea),
    fecha: ({ completadaEn }) => completadaEn,
    ordenes: {
      hecha: { etiqueta: 'Primero lo último', por: ({ completadaEn }) => completadaEn, descendente: true },
    },
  })

  constructor() {
    makeAutoObservable<this, 'comun'>(this, {
      comun: false,
      hoy: false,
      pendientes: false,
      programados: false,
      equipo: false,
      historial: false,
    })
  }

  alCerrar() {
    this.#vencimientos?.alCerrar()
  }

  /**
   * Spread into each list while the fields are being set up, so `fuente` must remain a function: a
   * plain value would freeze the tasks as they were then.
   */
  private get comun() {
    return {
      fuente: () =>
        conNombres({
          todos: this.todos,
          cargada: obtenerListaTareas().cargada,
          falla: obtenerListaTareas().falla,
        }),
      texto: ({ titulo, descripcion, persona }: Pendiente) => [
        titulo,
        descripcion,
        obtenerListaUsuarios().nombreDe(persona),
      ],
    }
  }

  /**
   * Adds the test for PENDIENTE itself, so the conditions handed in need not repeat it.
   */
  private lista(entra: (tarea: Pendiente) => boolean, conPersonas = false) {
    return new ListaFiltrada<Pendiente>({
      ...this.comun,
      entra: tarea => tarea.estado === 'PENDIENTE' && entra(tarea),
      ordenes: { dia: { etiqueta: 'Primero lo próximo', por: momentoDe } },
      elecciones: conPersonas
        ? [
            {
              clave: 'persona',
              etiqueta: 'Empleado',
              todos: 'Todos los empleados',
              ninguno: 'De todos',
              valor: ({ persona }) => obtenerListaUsuarios().nombreDe(persona),
              id: ({ persona }) => obtenerListaUsuarios().cual(persona),
            },
          ]
        : [],
    })
  }

  private esMia({ persona }: Pendiente) {
    return esParaMi(persona)
  }

  /** The tab on which somebody finds what he has just made: the open one, where it stands there too. */
  pestanaDe(hecha: Tarea | SerieTareas, abierta: PestanaTareas): PestanaTareas {
    // Only a series has `dias`, and this test also narrows the type to Tarea for the lines below.
    if ('dias' in hecha) return 'programados'
    if (!this.esMia(hecha)) return veEquipo('pag.tareas.equipo') ? 'equipo' : abierta
    // These two tabs show one's own pending tasks whatever their day, so there is no need to move.
    // From `historial`, a task for tomorrow leads to `programados` and one for today to `hoy`.
    if (abierta === 'equipo' || abierta === 'pendientes') return abierta
    return hecha.dia > fechaIso(hoy()) ? 'programados' : 'hoy'
  }

  /** Also the days on which debts are to be paid, for who sees debts. */
  get todos(): readonly Pendiente[] {
    const tareas = obtenerListaTareas()
    // `nuevo` fills in the remaining fields of a task. The entry carries the `idUuid` by which its
    // holder is looked up, so the mark `deuda` is what tells it from a real task.
    const pagos = [...(this.#vencimientos?.fechas ?? [])].map(
      ([idUuid, dia]): Pendiente => ({
        ...tareas.nuevo({
          idUuid,
          dia,
          hora: '',
          titulo: `Pagar a ${titularPorUuid(idUuid)?.nombre ?? 'un acreedor'}`,
        }),
        deuda: true,
      }),
    )
    return [...tareas.todos, ...pagos]
  }

  get series(): readonly SerieTareas[] {
    return obtenerSeriesTareas().activos.filter(
      ({ persona }) => veEquipo('pag.tareas.equipo') || esParaMi(persona),
    )
  }

  /** They make no tasks until somebody else gets them. */
  get seriesSinDueno(): readonly SerieTareas[] {
    // Starts from `series`, so without the team permission it covers no more than one's own.
    return this.series.filter(
      serie => obtenerListaUsuarios().seFue(serie.persona) && !haTerminado(serie, hoy()),
    )
  }
}

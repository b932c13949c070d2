import { makeAutoObservable, observableRef } from 'mobx'
import { todosSusNombres } from '#business/customer/textosCliente'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { idNumericoFila } from '#data/database/ids'
import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import { seLeOfrece } from '#nav/routes/lugares'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaIso } from '#ui/text/formato'
import { conNombres } from '../conNombres'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { type Cita, contactoDe, obtenerListaCitas } from '../ListaCitas'
import { obtenerListaTareas, type Tarea } from '../ListaTareas'
import { diasALaVista, type Formato, pasarPagina, proximaHora } from './diasCalendario'
import { type EstadoCita, estadoCita } from './estadosCita'

const CADA_MINUTO = 60_000

/** Of whose agenda; an empty one is everybody's. */
const TODOS = ''

const DIAS_MAXIMO = 31

/** From when it starts until it ends, which may be after midnight. */
function diasDeCita({ inicio, duracionMinutos }: Cita): string[] {
  if (!inicio) return []
  const fin = inicio.getTime() + duracionMinutos * CADA_MINUTO
  const dias = [fechaIso(inicio)]
  for (
    let dia = sumarDias(inicio, 1);
    dia.getTime() < fin && dias.length < DIAS_MAXIMO;
    dia = sumarDias(dia, 1)
  )
    dias.push(fechaIso(dia))
  return dias
}

/** What the agenda shows: whose, which day, and its lists. */
export class ControladorAgenda {
  dia = inicioDelDia(new Date())
  /** The first day on sight: another one is chosen without moving it. */
  private desde: Date | undefined
  /** Nobody chosen: one's own. */
  private elegida: string | undefined
  /** The one that a reminder led to. */
  senalada = ''
  /** Appointments become overdue while the page is open. */
  ahora = new Date()
  readonly pendientes: ListaFiltrada<Cita>
  readonly historial: ListaFiltrada<Cita>
  readonly #reloj = setInterval(() => this.avanzar(), CADA_MINUTO)

  constructor(public formato: Formato = 'mes') {
    makeAutoObservable(
      this,
      { dia: observableRef, ahora: observableRef, pendientes: false, historial: false },
      { autoBind: true },
    )
    const comun = {
      fuente: () =>
        conNombres({ todos: this.citas, cargada: this.cargada, falla: obtenerListaCitas().falla }),
      texto: (cita: Cita) => [
        cita.titulo,
        contactoDe(cita),
        todosSusNombres(cita.cliente),
        cita.notas,
        cita.direccion,
      ],
      textoCon: () => [buscar('ListaClientes').todos, buscar('ListaProveedores').todos],
      fecha: ({ inicio }: Cita) => inicio,
    }
    const grupo = 'cuando'
    const sinNada = 'No hay seguimientos pendientes en este filtro.'
    this.pendientes = new ListaFiltrada<Cita>({
      ...comun,
      entra: ({ estado }) => estado === 'PENDIENTE',
      ordenes: { inicio: { etiqueta: 'Primero lo próximo', por: ({ inicio }) => inicio } },
      filtros: [
        // Late ones of today are still of today.
        {
          clave: 'hoy',
          grupo,
          etiqueta: 'Hoy',
          sinNada,
          pasa: cita => this.esDelDia(cita, this.ahora),
        },
        {
          clave: 'vencidas',
          grupo,
          etiqueta: 'Vencidas',
          sinNada,
          pasa: cita => this.estado(cita) === 'vencida',
        },
        {
          clave: 'proximas',
          grupo,
          etiqueta: 'Próximas',
          sinNada,
          pasa: cita => this.estado(cita) === 'pendiente',
        },
        { clave: 'todas', grupo, etiqueta: 'Todas' },
      ],
    })
    this.historial = new ListaFiltrada<Cita>({
      ...comun,
      entra: ({ estado }) => estado !== 'PENDIENTE',
      ordenes: {
        inicio: { etiqueta: 'Primero lo último', por: ({ inicio }) => inicio, descendente: true },
      },
    })
    this.pendientes.empezarCon('hoy')
  }

  private avanzar() {
    const antes = fechaIso(this.ahora)
    this.ahora = new Date()
    // Who was looking at today does so after midnight, too.
    if (fechaIso(this.dia) === antes && fechaIso(this.ahora) !== antes) this.verDia(this.ahora)
  }

  alCerrar() {
    clearInterval(this.#reloj)
  }

  get cargada() {
    return obtenerListaCitas().cargada
  }

  get puedeVerEquipo() {
    return veEquipo('pag.crm.agenda.equipo')
  }

  /** Whose agenda is shown. */
  get quien(): string {
    return this.puedeVerEquipo && this.elegida !== undefined ? this.elegida : obtenerListaUsuarios().yo
  }

  set quien(persona: string) {
    this.elegida = persona
  }

  /** What is known of one that is added here: a colleague's is his, one among everybody's one's own. */
  get nueva(): Partial<Cita> {
    const { quien: persona } = this
    const ahora = new Date()
    // Who was looking up what had been done last week makes no appointment for then.
    const dia = this.dia < inicioDelDia(ahora) ? ahora : this.dia
    return { inicio: proximaHora(dia, ahora), ...(persona !== TODOS && { persona }) }
  }

  get titulo(): string {
    const usuarios = obtenerListaUsuarios()
    if (this.quien === TODOS) return 'Agenda de todos'
    return this.quien === usuarios.yo ? 'Mi agenda CRM' : `Agenda de ${usuarios.nombreDe(this.quien)}`
  }

  /** Theirs, and what is everybody's. */
  get citas(): readonly Cita[] {
    const { todos } = obtenerListaCitas()
    const { quien } = this
    if (quien === TODOS) return todos
    const usuarios = obtenerListaUsuarios()
    if (quien === usuarios.yo) return todos.filter(({ persona }) => esParaMi(persona))
    return todos.filter(({ persona }) => !persona || usuarios.actual(persona) === quien)
  }

  private get porDia(): ReadonlyMap<string, readonly Cita[]> {
    const porDia = new Map<string, Cita[]>()
    for (const cita of this.citas) {
      for (const dia of diasDeCita(cita)) {
        const suyas = porDia.get(dia)
        if (suyas) suyas.push(cita)
        else porDia.set(dia, [cita])
      }
    }
    return porDia
  }

  deDia(dia: Date): readonly Cita[] {
    return (this.porDia.get(fechaIso(dia)) ?? []).toSorted((a, b) => Number(a.inicio) - Number(b.inicio))
  }

  /** Of the same people, where tasks are in use. */
  private get tareasPorDia(): ReadonlyMap<string, readonly Tarea[]> {
    const porDia = new Map<string, Tarea[]>()
    if (!seLeOfrece('/crm-tareas')) return porDia
    const usuarios = obtenerListaUsuarios()
    const { quien } = this
    for (const tarea of obtenerListaTareas().todos) {
      const { persona, dia } = tarea
      if (quien !== TODOS && persona && usuarios.actual(persona) !== quien) continue
      // Everybody's tasks are for who may see those of the team.
      if (!esParaMi(persona) && !veEquipo('pag.tareas.equipo')) continue
      porDia.set(dia, [...(porDia.get(dia) ?? []), tarea])
    }
    return porDia
  }

  tareasDe(dia: Date): readonly Tarea[] {
    return (this.tareasPorDia.get(fechaIso(dia)) ?? []).toSorted((a, b) => a.hora.localeCompare(b.hora))
  }

  /** How all that there is on a day stands. */
  estadosDe(dia: Date): ReadonlySet<EstadoCita> {
    const deTareas = this.tareasDe(dia).map((tarea): EstadoCita => {
      if (tarea.estado !== 'PENDIENTE') return 'completada'
      return tarea.dia < fechaIso(this.ahora) ? 'vencida' : 'pendiente'
    })
    return new Set([...this.deDia(dia).map(this.estado), ...deTareas])
  }

  estado(cita: Cita) {
    return estadoCita(cita, this.ahora)
  }

  private esDelDia(cita: Cita, dia: Date) {
    return diasDeCita(cita).includes(fechaIso(dia))
  }

  get dias(): readonly Date[] {
    return diasALaVista(this.dia, this.formato, this.desde)
  }

  verDia(dia: Date) {
    this.desde = this.dias[0]
    this.dia = inicioDelDia(dia)
  }

  verFormato(formato: Formato) {
    this.formato = formato
    this.desde = undefined
  }

  pasar(cuantas: 1 | -1) {
    this.desde = pasarPagina(this.dias[0]!, this.formato, cuantas)
    this.dia = pasarPagina(this.dia, this.formato, cuantas)
  }

  /** From a reminder, a link or another page: its day, and which one it is. Links name it by the number of its UUID. */
  async senalar(id: string) {
    const lista = obtenerListaCitas()
    await lista.carga
    const cita = lista.porUuid(id) ?? lista.todos.find(({ idUuid }) => idNumericoFila(idUuid) === Number(id))
    if (!cita?.inicio || !(this.puedeVerEquipo || esParaMi(cita.persona)))
      return mostrarAviso('Agenda', 'No se encontró la cita del aviso')
    this.verCita(cita)
  }

  /** One that was just added is among those that are listed: "Hoy" would hide that of tomorrow. */
  listar({ idUuid }: Cita) {
    if (!this.pendientes.visibles.some(otra => otra.idUuid === idUuid)) this.pendientes.limpiar()
  }

  /** One that was just saved may be of another day, or a colleague's. */
  verCita({ idUuid, inicio }: Cita) {
    if (this.puedeVerEquipo && !this.citas.some(otra => otra.idUuid === idUuid)) this.elegida = TODOS
    this.senalada = idUuid
    if (inicio) this.verDia(inicio)
  }
}

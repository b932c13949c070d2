/*
 * Backs the screen on which an owner switches modules on and off. Only the search text and the
 * filter live here; the switches and the type of business belong to ServicioModulos and are read
 * from it each time. The lists, sections and counts are derived from those two sources, and
 * changes go out through `cambiarModulo` and `aplicarGiro`. ServicioModulos has to be registered
 * before the getters that read it are used.
 */
import { makeAutoObservable } from 'mobx'
import { moduloListo } from '#nav/access/moduloListo'
import {
  catalogoModulos,
  girosNegocio,
  interruptoresPorGiro,
  type ModuloCatalogo,
  moduloActivo,
  nombreTipoNegocio,
  normalizarInterruptores,
} from '#nav/access/modulos'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { prepararBusqueda, textoBuscable } from '#ui/lists/textoBuscable'
import { aplicarGiro, cambiarModulo } from './cambiarModulo'

/**
 * Adds this class to the registry's types, so that its name can be used as a typed key.
 */
declare module '#registry' {
  interface Servicios {
    ControladorModulos: ControladorModulos
  }
}

/**
 * The order matters: `siguienteFiltro` steps through it, and the screen draws its filter chips
 * from it.
 */
export const filtrosModulos = ['todos', 'activos', 'apagados'] as const
export type FiltroModulos = (typeof filtrosModulos)[number]

/** The owner's switchboard: which parts of the program this business uses. */
export class ControladorModulos {
  busqueda = ''
  filtro: FiltroModulos = 'todos'

  constructor() {
    // `autoBind` lets methods be handed over bare, as `encendido` is to `filter` and
    // `siguienteFiltro` to a keyboard shortcut.
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get giro(): string {
    return buscar('ServicioModulos').giro ?? ''
  }

  /** Those to choose from; an unknown one that is in force stays among them. */
  get giros() {
    // With no type set, `giro` is an empty string, which is added at the end unless the list knows
    // it. The empty `nombre` is never read, as labels come from `nombreTipoNegocio`.
    const conocido = girosNegocio.some(({ clave }) => clave === this.giro)
    const todos = conocido ? girosNegocio : [...girosNegocio, { clave: this.giro, nombre: '' }]
    return todos.map(({ clave }) => ({ valor: clave, etiqueta: nombreTipoNegocio(clave) }))
  }

  /** A switch with nothing behind it isn't there. */
  private get todos(): readonly ModuloCatalogo[] {
    return catalogoModulos.filter(({ clave }) => moduloListo(clave))
  }

  get activos(): number {
    return this.todos.filter(this.encendido).length
  }

  get cuantos(): Record<FiltroModulos, number> {
    // Ignores search and filter, so the totals hold still while the owner types: 10 modules with 7
    // on leave 3 off.
    const todos = this.todos.length
    return { todos, activos: this.activos, apagados: todos - this.activos }
  }

  get visibles(): readonly ModuloCatalogo[] {
    const encuentra = prepararBusqueda(this.busqueda) ?? (() => true)
    // For 'apagados' the right-hand comparison is false, so just the modules that are off match.
    return this.todos.filter(
      modulo =>
        encuentra(textoBuscable([modulo.titulo, modulo.clave])) &&
        (this.filtro === 'todos' || this.encendido(modulo) === (this.filtro === 'activos')),
    )
  }

  /** Those with a card on the home screen first. */
  get secciones() {
    return [
      { titulo: 'Tarjetas del inicio', modulos: this.visibles.filter(m => m.tarjetaInicio) },
      { titulo: 'Funciones del negocio y nube', modulos: this.visibles.filter(m => !m.tarjetaInicio) },
    ].filter(({ modulos }) => modulos.length > 0)
  }

  get hayFiltros(): boolean {
    return this.busqueda.trim() !== '' || this.filtro !== 'todos'
  }

  encendido({ clave }: ModuloCatalogo): boolean {
    return moduloActivo(buscar('ServicioModulos').interruptores, clave)
  }

  buscarTexto(texto: string) {
    this.busqueda = texto
  }

  filtrar(filtro: FiltroModulos) {
    this.filtro = filtro
  }

  siguienteFiltro() {
    this.filtro = filtrosModulos[(filtrosModulos.indexOf(this.filtro) + 1) % filtrosModulos.length]!
  }

  limpiarFiltros() {
    this.busqueda = ''
    this.filtro = 'todos'
  }

  alternar(modulo: ModuloCatalogo) {
    return cambiarModulo(modulo.clave, !this.encendido(modulo))
  }

  /** A type of business brings its own set of modules; chosen once more, it brings back what was switched since. */
  async elegirGiro(giro: string) {
    const nombre = nombreTipoNegocio(giro)
    const delGiro = interruptoresPorGiro(giro)
    const quedan = normalizarInterruptores(delGiro)
    // Compares the type's normalised switches with those in force, over the modules that have a
    // switch here.
    const tal = this.todos.every(modulo => moduloActivo(quedan, modulo.clave) === this.encendido(modulo))
    // Both must hold. Another type with the same set still goes on, because the type itself has to
    // change.
    if (giro === this.giro && tal) return
    const cuantos = this.todos.filter(({ clave }) => moduloActivo(delGiro, clave)).length
    const si = await confirmar(
      'Módulos del giro',
      `Al elegir ${nombre} se activarán automáticamente sus ${cuantos} módulos sugeridos (piezas Vavo y plugins de ` +
        'ese giro). Los demás se apagarán; puedes ajustar después en Módulos.',
      { confirmar: 'Activar módulos' },
    )
    if (!si) return
    // The empty choice is passed on as undefined, meaning no type.
    await aplicarGiro(giro || undefined)
    mostrarAviso('Módulos', `Módulos de ${nombre} activados`)
  }
}

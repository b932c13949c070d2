import { makeAutoObservable, observableShallow, reaction } from 'mobx'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import type { Entrada } from '#nav/routes/Entrada'
import {
  abrirRuta,
  type Consulta,
  cerrarEncimaDelShell,
  ejecutarTrasCuadro,
  navegador,
} from '#nav/routes/navegador'
import { esRutaRaiz, rutaConservable } from '#nav/routes/rutas'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { formulariosGuardados } from '#ui/forms/borradores'
import {
  leerPendientes,
  MAXIMO_PENDIENTES,
  mismaClavePendiente,
  type PantallaPendiente,
  pendienteDeBorrador,
  pendienteDeEntrada,
  TIPO_FORMULARIO,
} from './PantallaPendiente'

declare module '#registry' {
  interface Servicios {
    ServicioPendientes: ServicioPendientes
  }
}

/**
 * Half-done screens that wait in the background, newest first, for each user and company. While the program runs a
 * screen waits as it was left; after a restart it opens again from its route, arguments and draft.
 */
export class ServicioPendientes {
  lista: PantallaPendiente[] = []
  private readonly vivas = new Map<string, Entrada>()
  private readonly dejarDeSeguir: () => void

  constructor() {
    makeAutoObservable<this, 'vivas' | 'dejarDeSeguir'>(
      this,
      { lista: observableShallow, vivas: false, dejarDeSeguir: false },
      { autoBind: true },
    )
    this.dejarDeSeguir = reaction(() => this.clave, this.cargar, { fireImmediately: true })
  }

  private get clave() {
    return `app.tareas_pendientes.${claveUsuarioEmpresa()}`
  }

  /** Puts the screen that is open above the shell aside. False when there is none that can wait. */
  dejarEnSegundoPlano(): boolean {
    // A page that was merely looked at is no pending work.
    const entrada = navegador.pila.findLast(({ alDejarPendiente }) => alDejarPendiente)
    if (!entrada) return false
    try {
      const id = this.registrarTareaPendiente(pendienteDeEntrada(entrada))
      if (!id) return false
      this.soltar(id)
      navegador.apartar(entrada)
      this.vivas.set(id, entrada)
      return true
    } catch (error) {
      this.anotar('dejar', error)
      mostrarAviso('Pendientes', 'No se pudo dejar esa pantalla en segundo plano.', { error })
      return false
    }
  }

  /** Enters a screen at the head of the list and gives its id; one already there is brought up to date. */
  registrarTareaPendiente(nueva: Omit<PantallaPendiente, 'id' | 'actualizadoEnMs'>): string | undefined {
    if (!rutaConservable(nueva.ruta)) return
    const ahora = Date.now()
    const anterior = this.lista.find(pendiente => mismaClavePendiente(pendiente, nueva))
    const id = anterior?.id ?? `${nueva.tipo}_${nueva.claveRecurso}_${ahora}`
    const otras = this.lista.filter(pendiente => pendiente !== anterior)
    for (const { id: vieja } of otras.splice(MAXIMO_PENDIENTES - 1)) this.soltar(vieja)
    const { args, ...resto } = nueva
    this.lista = [{ id, ...resto, actualizadoEnMs: ahora, args }, ...otras]
    this.guardar()
    return id
  }

  /** Opens a screen again, as it was left. It stays in the list until it is finished or discarded. */
  retomar(pendiente: PantallaPendiente) {
    if (esRutaRaiz(pendiente.ruta)) return mostrarAviso('Pendiente', 'No se puede retomar esa pantalla.')
    ejecutarTrasCuadro(() => {
      const viva = this.vivas.get(pendiente.id)
      if (viva && navegador.pila.includes(viva)) return
      this.registrarTareaPendiente(pendiente)
      this.dejarEnSegundoPlano()
      cerrarEncimaDelShell()
      ejecutarTrasCuadro(() => {
        const entrada = this.vivas.get(pendiente.id)
        if (entrada && navegador.recuperar(entrada)) {
          void entrada.resultado.then(resultado => resultado !== undefined && this.quitar(pendiente.id))
          return
        }
        const { consulta, ...args } = pendiente.args
        const argumentos = { ...args, restaurarPendiente: true, idTareaPendiente: pendiente.id }
        void abrirRuta(pendiente.ruta, { consulta: consulta as Consulta, argumentos }).then(
          resultado => resultado !== undefined && this.quitar(pendiente.id),
        )
      })
    })
  }

  quitar(id: string) {
    this.soltar(id)
    this.lista = this.lista.filter(pendiente => pendiente.id !== id)
    this.guardar()
  }

  /** The form at that address was saved or given up. */
  terminarFormulario(direccion: string) {
    const suya = this.lista.find(
      ({ tipo, claveRecurso }) => tipo === TIPO_FORMULARIO && claveRecurso === direccion,
    )
    if (suya) this.quitar(suya.id)
  }

  quitarTodas() {
    for (const { id } of this.lista) this.soltar(id)
    this.lista = []
    this.guardar()
  }

  alCerrar() {
    this.dejarDeSeguir()
    for (const id of [...this.vivas.keys()]) this.soltar(id)
  }

  private soltar(id: string) {
    const entrada = this.vivas.get(id)
    this.vivas.delete(id)
    if (entrada) navegador.soltarApartada(entrada)
  }

  /** Another user or company has a list of its own. */
  private cargar() {
    for (const id of [...this.vivas.keys()]) this.soltar(id)
    try {
      this.lista = leerPendientes(plataforma().preferencias.leer(this.clave))
      for (const direccion of formulariosGuardados())
        if (!this.lista.some(({ claveRecurso }) => claveRecurso === direccion))
          this.registrarTareaPendiente(pendienteDeBorrador(direccion))
    } catch (error) {
      this.lista = []
      this.anotar('cargar', error)
    }
  }

  private guardar() {
    const { preferencias } = plataforma()
    const escrito = this.lista.length
      ? preferencias.guardar(this.clave, JSON.stringify(this.lista))
      : preferencias.quitar(this.clave)
    void escrito.catch(error => this.anotar('guardar', error))
  }

  private anotar(operacion: string, error: unknown) {
    buscarOpcional('ConsolaSistema')?.logError({
      fuente: 'ServicioPendientes',
      mensaje: `${operacion}: ${error}`,
      traza: error,
    })
  }
}

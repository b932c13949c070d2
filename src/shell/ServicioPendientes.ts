import { makeAutoObservable, observableShallow, reaction } from 'mobx'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import type { Entrada } from '#nav/routes/Entrada'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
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
import { claveBorrador, formulariosGuardados } from '#ui/forms/borradores'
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
  readonly #vivas = new Map<string, Entrada>()
  readonly #dejarDeSeguir: () => void

  constructor() {
    makeAutoObservable(this, { lista: observableShallow }, { autoBind: true })
    this.#dejarDeSeguir = reaction(() => this.clave, this.cargar, { fireImmediately: true })
  }

  private get clave() {
    return `app.tareas_pendientes.${claveUsuarioEmpresa()}`
  }

  /** Puts what is half done above the shell aside, dialogs too. False when there is nothing that can wait. */
  dejarEnSegundoPlano(): boolean {
    // A page that was merely looked at is no pending work.
    const aMedias = navegador.pila.filter(({ alDejarPendiente }) => alDejarPendiente)
    return aMedias.filter(entrada => this.apartar(entrada)).length > 0
  }

  private apartar(entrada: Entrada): boolean {
    try {
      const pendiente = pendienteDeEntrada(entrada)
      const id = this.registrarTareaPendiente(pendiente)
      if (!id) return false
      this.soltar(id)
      navegador.apartar(entrada)
      this.#vivas.set(id, entrada)
      // No draft tells when a dialog has been saved or given up.
      if (!pendiente.ruta) void entrada.resultado.then(() => this.quitar(id))
      return true
    } catch (error) {
      this.anotar('dejar', error)
      mostrarAviso('Pendientes', 'No se pudo dejar esa pantalla en segundo plano.', { error })
      return false
    }
  }

  /** Enters a screen at the head of the list and gives its id; one already there is brought up to date. */
  registrarTareaPendiente(nueva: Omit<PantallaPendiente, 'id' | 'actualizadoEnMs'>): string | undefined {
    if (nueva.ruta && !rutaConservable(nueva.ruta)) return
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
    ejecutarTrasCuadro(() => {
      const viva = this.#vivas.get(pendiente.id)
      // The owner took that right away meanwhile: he is told as whoever asks for such a page.
      if (viva?.esPagina && !rutaPermitidaPorGuardas(viva.nombre)) return void abrirRuta(viva.nombre)
      if (!viva && esRutaRaiz(pendiente.ruta))
        return mostrarAviso('Pendiente', 'No se puede retomar esa pantalla.')
      if (viva && navegador.pila.includes(viva)) return navegador.subir(viva)
      this.registrarTareaPendiente(pendiente)
      this.dejarEnSegundoPlano()
      cerrarEncimaDelShell()
      ejecutarTrasCuadro(() => {
        const entrada = this.#vivas.get(pendiente.id)
        if (entrada && navegador.recuperar(entrada)) {
          void entrada.resultado.then(resultado => resultado !== undefined && this.quitar(pendiente.id))
          return
        }
        const { consulta, ...args } = pendiente.args
        const argumentos = { ...args, restaurarPendiente: true, idTareaPendiente: pendiente.id }
        void abrirRuta(pendiente.ruta, { consulta: consulta as Consulta, argumentos }).then(
          resultado => resultado !== undefined && this.olvidar(pendiente.id),
        )
      })
    })
  }

  /** Saved, or given up: what was typed is gone with it. */
  quitar(id: string) {
    this.quitarVarias(this.lista.filter(pendiente => pendiente.id === id))
  }

  /** It is no longer listed; what was typed there goes on elsewhere. */
  olvidar(id: string) {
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
    this.quitarVarias(this.lista)
  }

  private quitarVarias(pendientes: readonly PantallaPendiente[]) {
    for (const { id, tipo, claveRecurso, args } of pendientes) {
      this.soltar(id)
      const borrador = tipo === TIPO_FORMULARIO ? claveBorrador(claveRecurso) : args.borrador
      if (typeof borrador === 'string') void plataforma().preferencias.quitar(borrador)
    }
    this.lista = this.lista.filter(pendiente => !pendientes.includes(pendiente))
    this.guardar()
  }

  alCerrar() {
    this.#dejarDeSeguir()
    for (const id of [...this.#vivas.keys()]) this.soltar(id)
  }

  private soltar(id: string) {
    const entrada = this.#vivas.get(id)
    this.#vivas.delete(id)
    if (entrada) navegador.soltarApartada(entrada)
  }

  /** Another user or company has a list of its own. */
  private cargar() {
    for (const id of [...this.#vivas.keys()]) this.soltar(id)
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

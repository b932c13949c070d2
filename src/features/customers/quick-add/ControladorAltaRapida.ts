/*
 * Holds the state of the quick form for a new customer and saves it. `guardar` checks what was
 * typed, shows the first error in a dialog, and otherwise lets `crear` ask for the credit's
 * authorization and create the customer. `datos`, `error` and `guardando` are observable, so a
 * view can follow each step.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { avisoError, mostrarAviso, mostrarDialogoAviso } from '#ui/dialogos/avisos'
import { leerDinero } from '#ui/textos/formato'
import type { Cliente } from '../Cliente'
import { PUBLICO_EN_GENERAL } from '../datosFiscales'
import { PUBLICO_GENERAL } from '../publicoGeneral'
import { autorizarCredito, obtenerServicioClientes } from '../ServicioClientes'
import {
  clienteDeAltaRapida,
  type DatosAltaRapida,
  type ErrorAltaRapida,
  esPublicoEnGeneral,
  revisarAltaRapida,
} from './altaRapida'

/** A new customer, registered while he waits. */
export class ControladorAltaRapida {
  datos: DatosAltaRapida
  error: ErrorAltaRapida | undefined
  guardando = false

  constructor(alias = '') {
    this.datos = {
      alias: alias.trim().toLocaleUpperCase('es-MX'),
      titulo: '',
      nombre: '',
      pais: 'mexico',
      telefono: '',
      credito: '0',
      nombreFacturacion: '',
      rfc: '',
      codigoPostal: '',
    }
    // Comes after `datos` is set, as MobX makes observable what exists by then. `error` is
    // replaced as a whole, so just its reference is watched; `autoBind` lets the methods be passed
    // on as handlers.
    makeAutoObservable(this, { error: observableRef }, { autoBind: true })
  }

  get esPublicoEnGeneral() {
    return esPublicoEnGeneral(this.datos)
  }

  cambiar<C extends keyof DatosAltaRapida>(campo: C, valor: DatosAltaRapida[C]) {
    this.datos[campo] = valor
    // An error stays until its own field changes: typing the alias doesn't clear one on the RFC.
    if (this.error?.campo === campo) this.error = undefined
  }

  precargarPublicoGeneral() {
    this.cambiar('nombreFacturacion', PUBLICO_EN_GENERAL.nombre)
    this.cambiar('rfc', PUBLICO_EN_GENERAL.rfc)
    if (!this.datos.alias.trim()) this.cambiar('alias', PUBLICO_GENERAL)
    mostrarAviso(
      'Público en general',
      'Régimen 616 y uso S01 fijos; al facturar se usa el C.P. de la empresa',
    )
  }

  /** Answers the saved customer; nothing when he isn't: everything typed is still there, and `error` tells the field. */
  async guardar(): Promise<Cliente | undefined> {
    // A second call during a save answers nothing, so two quick clicks don't create two customers.
    if (this.guardando) return undefined
    this.error = revisarAltaRapida(this.datos)
    if (this.error) {
      await mostrarDialogoAviso(this.error.titulo, this.error.mensaje, 'aviso')
      return undefined
    }
    this.guardando = true
    try {
      // The `await` matters: without it a failure would get past the `catch`, and `guardando`
      // would drop before the customer is saved.
      return await this.crear()
    } catch (error) {
      await avisoError('No se pudo crear el cliente', { titulo: 'Cliente', error })
      return undefined
    } finally {
      runInAction(() => {
        this.guardando = false
      })
    }
  }

  private async crear(): Promise<Cliente | undefined> {
    const { alias, nombre, credito } = this.datos
    const ahora = leerDinero(credito) ?? 0
    const autorizado =
      ahora === 0 || (await autorizarCredito({ idCliente: 0, nombre: alias || nombre, antes: 0, ahora }))
    // A credit of 0 needs no authorization; 1500 is created only if `autorizarCredito` agrees to
    // go from 0 to 1500.
    if (autorizado)
      return obtenerServicioClientes().crearClienteLocal(clienteDeAltaRapida(this.datos), {
        creditoAutorizado: ahora,
      })
    runInAction(() => {
      this.datos.credito = '0'
      this.error = {
        campo: 'credito',
        titulo: 'Crédito',
        mensaje: 'Sin autorización del dueño se guarda sin crédito',
      }
    })
    return undefined
  }
}

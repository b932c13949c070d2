/*
 * Keeps what this device still has to upload as observable state, and carries out what the user
 * decides about it. A reaction set up in the constructor reads the queue again when the local
 * database, its counts or a running sync change; retrying, confirming and discarding reload it
 * themselves. Uploads and downloads pass through `correr`, which first looks for work under way
 * and a reachable cloud, and reloads at the end. Discarding first tries to take back the sale,
 * receipt or payment behind an entry, and asks the user only where none of those answers. The
 * reaction lives until `alCerrar` is called.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import {
  cambiaLoCobrado,
  darPorVistas,
  descartarRegistro,
  type EstadoCola,
  filasNuevas,
  leerCola,
  leerColaSinSubir,
  limpiarColaSubida,
  reintentarEntrada,
} from '#data/sync/cuidarCola'
import type { EntradaOutbox } from '#data/sync/EntradaOutbox'
import { retirarMovimiento } from '#features/accounts/puertas'
import { retirarCasco } from '#features/autoparts/cores/puertas'
import { retirarCambio } from '#features/modules/exchanges/puertas'
import { reabrirCotizaciones, retirarAbonos, retirarVenta } from '#features/sales/puertas'
import { retirarIngreso } from '#features/warehouse/receipts/puertas'
import { retirarDevolucion } from '#features/warehouse/returns/puertas'
import { cumple } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisoAdvertencia, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { contar } from '#ui/lists/NombreRegistros'
import { type AjustePorConfirmar, leerPorConfirmar } from './ajustesPorConfirmar'
import { loQueQueda, sincronizarAhora } from './sincronizarAhora'
import { errorAmigable, tituloEntrada } from './textosCola'

const TITULO = 'Sincronización'
const DIAS_LIMPIEZA = 7

const DESCARTAR = 'Descartar operación'

/**
 * An entry that changed what was charged gives 'espera' without a question; for the others the
 * user's own answer is the result.
 */
const puedeDescartar = async (entrada: EntradaOutbox): Promise<boolean | 'espera'> =>
  (await cambiaLoCobrado(entrada))
    ? 'espera'
    : confirmar(
        DESCARTAR,
        `${tituloEntrada(entrada)}\n\nNo se subirá al servidor. Exporta la cola antes si necesitas conservarla.`,
        { confirmar: 'Descartar', destructiva: true },
      )

const avisarQueEspera = (entrada: EntradaOutbox) =>
  avisoAdvertencia(
    `${tituloEntrada(entrada)}\n\nYa cambió dinero, deudas o mercancía en este equipo: si no sube, los demás tendrán otras cuentas. Usa "Reintentar"; si falta permiso, que el dueño inicie sesión aquí.`,
    { titulo: DESCARTAR },
  )

/** What moved money or goods, by the table of its first row. */
const RETIRAN: readonly [
  tabla: string,
  (uuid: string) => Promise<boolean | 'descartada' | 'espera' | undefined>,
][] = [
  ['ventas', retirarVenta],
  ['compras', retirarIngreso],
  ['configuracion', retirarCambio],
  ['movimientos_deuda', retirarMovimiento],
  ['movimientos_deuda', retirarDevolucion],
  ['devoluciones_proveedor', retirarDevolucion],
  ['movimientos_cascos', retirarCasco],
]

/** It is taken back first: nothing where the entry tells of none, or that counts no longer. */
async function retirar(entrada: EntradaOutbox) {
  // The first answer other than `undefined` ends the search, and `false` is such an answer. So the
  // order of the table matters: a row of `movimientos_deuda` goes to `retirarMovimiento`, and to
  // `retirarDevolucion` only if the former returned `undefined`.
  for (const [tabla, retirarUno] of RETIRAN) {
    // Only the first new row of a table is looked at; with no such row, nothing is called and the
    // next table has its turn.
    const [uuid] = filasNuevas(entrada, tabla)
    const retirada = uuid ? await retirarUno(uuid) : undefined
    if (retirada !== undefined) return retirada
  }
  // Reached only when no table above gave an answer. Unlike those, it takes all the new rows at
  // once, since one entry may hold several.
  return retirarAbonos(filasNuevas(entrada, 'abonos'))
}

/** How this device stands with the cloud, and what the user can do about it. */
export class ControladorEstadoSync {
  /**
   * Observed by reference: a change inside the object would go unnoticed, so `recargar` puts a
   * whole new one in its place.
   */
  cola: EstadoCola = { abiertas: [], rechazadas: [], conAviso: [] }
  porConfirmar: readonly AjustePorConfirmar[] = []
  ocupado = false
  readonly alCerrar: () => void

  constructor() {
    makeAutoObservable(
      this,
      { cola: observableRef, porConfirmar: observableRef, alCerrar: false },
      { autoBind: true },
    )
    const cola = buscar('ColaOutbox')
    // The expression builds a new array each time, which never equals the one before, so a change
    // in any of the four values triggers a reload. `fireImmediately` does the first load.
    this.alCerrar = reaction(
      () => [baseLocalAbierta(), cola.pendientes, cola.conflictos, this.servicio.enCurso],
      () => void this.recargar(),
      { fireImmediately: true },
    )
  }

  get servicio() {
    return buscar('ServicioSincronizacion')
  }

  get monitor() {
    return buscar('MonitorConexion')
  }

  /** Nothing else may be started meanwhile. */
  get trabajando(): boolean {
    return this.ocupado || this.servicio.enCurso || this.monitor.estado === 'sincronizando'
  }

  async recargar() {
    // Remembered so that, after the waiting below, it can be told whether the same database is
    // still open.
    const base = baseLocalAbierta()
    if (!base) return
    const leida = await Promise.all([leerCola(), leerPorConfirmar()]).catch(error => {
      // An empty list would say that all is in the cloud.
      if (baseLocalAbierta() === base)
        mostrarAviso(TITULO, `No se pudo leer lo pendiente: ${mensajeDeError(error, 'ábrelo otra vez')}`, {
          error,
        })
      return undefined
    })
    // A failed read leaves the former lists standing. So does a database that was closed or
    // changed meanwhile: its rows must not appear under another one.
    if (!leida || baseLocalAbierta() !== base) return
    const [{ abiertas, rechazadas, conAviso }, porConfirmar] = leida
    // An entry that waits for confirmation is listed there and not a second time among the open or
    // rejected ones. Ids are compared as text, because `porConfirmar` holds them so. Those in
    // `conAviso` are not filtered.
    const otra = (entrada: EntradaOutbox) => porConfirmar.every(({ id }) => id !== String(entrada.id))
    runInAction(() => {
      this.cola = { abiertas: abiertas.filter(otra), rechazadas: rechazadas.filter(otra), conAviso }
      this.porConfirmar = porConfirmar
    })
  }

  /** Asks the cloud whether it can be reached now, instead of waiting for the next look. */
  async actualizar() {
    const enLinea = await this.monitor.comprobar()
    await this.recargar()
    mostrarAviso(
      enLinea ? 'En línea' : this.monitor.sinNube,
      loQueQueda(this.monitor) || 'Nada espera por subir',
    )
  }

  sincronizarTodo() {
    return this.correr(async () => {
      await sincronizarAhora({ forzar: true })
      // How it went is read from the monitor's state; an error outranks the count of what is left.
      if (this.monitor.estado === 'error')
        mostrarAviso('Error', errorAmigable(this.monitor.mensaje) || 'No se pudo sincronizar todo')
      else
        mostrarAviso(TITULO, loQueQueda(this.monitor) || 'Listo: pendientes subidos y catálogo actualizado')
    })
  }

  subirPendientes() {
    return this.correr(async () => {
      await sincronizarAhora({ bajar: false })
      if (this.monitor.estado === 'error')
        mostrarAviso('Error al subir', errorAmigable(this.monitor.mensaje) || 'Revisa los pendientes')
      else mostrarAviso(TITULO, loQueQueda(this.monitor) || 'Pendientes subidos correctamente')
    })
  }

  descargar() {
    return this.correr(async () => {
      const bien = await this.servicio.bajarCatalogoCompleto()
      if (!bien) return mostrarAviso('Error', this.servicio.ultimoError ?? 'No se pudo descargar')
      mostrarAviso(TITULO, `Catálogo descargado: ${this.enCache}`)
    })
  }

  /** "1,250 artículos, 80 clientes" */
  get enCache(): string {
    const articulos = contar(buscar('ListaArticulos').todos.length, ['artículo', 'artículos'])
    return `${articulos}, ${contar(buscar('ListaClientes').todos.length, ['cliente', 'clientes'])}`
  }

  async reintentar({ id }: EntradaOutbox) {
    await reintentarEntrada(id)
    await this.recargar()
    mostrarAviso(TITULO, 'Se volverá a intentar subir')
  }

  async confirmar({ confirmar }: AjustePorConfirmar) {
    await confirmar()
    await this.recargar()
    mostrarAviso(TITULO, 'Vale para toda la tienda en cuanto suba')
  }

  async olvidar({ descartar }: AjustePorConfirmar) {
    await descartar()
    await this.recargar()
    // Not awaited: the user need not wait for the network, and the reaction reloads the lists as
    // the sync starts and ends.
    void this.servicio.sincronizar({ forzar: true })
  }

  async descartar(entrada: EntradaOutbox) {
    // `??` asks the user only on `undefined`. A `false` from `retirar` ends two lines below
    // without any question, and 'espera' from either of them leads to the warning.
    const retirada = (await retirar(entrada)) ?? (await puedeDescartar(entrada))
    if (retirada === 'espera') return void (await avisarQueEspera(entrada))
    if (!retirada) return
    // 'descartada' skips this step, while `true` still has to drop the entry here; what that
    // returns tells which quotations to reopen.
    if (retirada !== 'descartada') await reabrirCotizaciones(await descartarRegistro(entrada))
    await this.recargar()
    // What the cloud has instead should hold at once.
    void this.servicio.sincronizar({ forzar: true })
  }

  async olvidarAvisos() {
    await darPorVistas()
    await this.recargar()
  }

  /** Without an account all that the shop ever did is in the queue: it is for its owner to take along. */
  get exporta(): boolean {
    return cumple({ claves: '' })
  }

  async exportar() {
    if (!this.exporta) return mostrarAviso('Respaldo', 'Solo el administrador puede hacerlo')
    try {
      const cola = await leerColaSinSubir()
      if (!cola.operaciones.length) return mostrarAviso('Respaldo', 'No hay operaciones sin subir')
      // Colons and dots are taken out of the time, as some file systems refuse colons in a name.
      const nombre = `orvan_cola_offline_${isoLocal().replace(/[:.]/g, '')}.json`
      const bytes = new TextEncoder().encode(JSON.stringify(cola, null, 2))
      const cuantas = contar(cola.operaciones.length, ['operación', 'operaciones'])
      await entregarArchivo(
        { nombre, tipo: 'application/json', bytes },
        `Archivo guardado (${cuantas})`,
        `Respaldo cola offline Tiendora (${cuantas})`,
      )
    } catch (error) {
      mostrarAviso('Respaldo', `No se pudo exportar: ${mensajeDeError(error, 'inténtalo otra vez')}`, {
        error,
      })
    }
  }

  async limpiar() {
    const cuantos = await limpiarColaSubida(exigirBase(), DIAS_LIMPIEZA)
    const hecho =
      cuantos === 1 ? 'Se limpió 1 registro ya subido' : `Se limpiaron ${cuantos} registros ya subidos`
    mostrarAviso('Limpieza', cuantos ? hecho : 'Nada que limpiar')
  }

  /**
   * Runs a task with `ocupado` set, so that `trabajando` holds for its whole length. If it is
   * turned away at either check, the task never starts and nothing is reloaded.
   */
  private async correr(tarea: () => Promise<void>) {
    if (this.trabajando) return
    if (!(await this.monitor.comprobar()))
      return this.monitor.conFallas
        ? mostrarAviso(this.monitor.sinNube, 'Inténtalo en unos minutos')
        : mostrarAviso('Sin internet', 'Conéctate para sincronizar nube ↔ dispositivo')
    // After an `await` the code is no longer inside a MobX action, hence the explicit one here and
    // below.
    runInAction(() => {
      this.ocupado = true
    })
    try {
      await tarea()
    } finally {
      // In `finally`, so that a task that throws cannot leave the controller busy for good. The
      // error still reaches the caller, after the reload.
      runInAction(() => {
        this.ocupado = false
      })
      await this.recargar()
    }
  }
}

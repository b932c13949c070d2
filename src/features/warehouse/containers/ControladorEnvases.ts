/*
 * Holds the state of a page where containers are lent to a customer or supplier and taken back,
 * with the deposit going through the drawer. Opening it turns the given numbers into uuids and
 * then reads the balances of that party; a change of party or of the movements table reads them
 * again. Deleting a container and registering a movement both pass through `hacer`, which allows
 * one at a time and tells how it ended.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { mensajeDeError } from '#data/cloud/errores'
import { alCambiarTabla } from '#data/sync/Cambios'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { leerDinero } from '#ui/text/formato'
import {
  depositoDe,
  type Envase,
  eliminarEnvase,
  enCaja,
  obtenerEnvases,
  type ParteEnvase,
  registrarMovimientoEnvase,
  type SaldoEnvase,
  saldosEnvasesDe,
  type TipoMovimientoEnvase,
} from './envases'

interface Inicial {
  idCliente?: number
  idProveedor?: number
}

/** Containers that are lent and come back. */
export class ControladorEnvases {
  /** Nothing until they are read. */
  saldos: readonly SaldoEnvase[] | undefined
  private fallo: string | undefined
  /**
   * Undefined until somebody opens or closes the catalogue; until then `catalogoAbierto` decides
   * by whether there are containers.
   */
  private abierto: boolean | undefined
  #ocupado = false
  private marcado = ''
  conProveedor = false
  cliente = ''
  proveedor = ''
  tipo: TipoMovimientoEnvase = 'prestamo'
  cantidad = '1'
  nota = ''
  readonly #soltar: () => void

  constructor(inicial: Inicial = {}) {
    // Balances are replaced whole and never changed in place, so watching the reference is enough.
    makeAutoObservable(this, { saldos: observableRef }, { autoBind: true })
    // He may bring them back at another till while this page is open.
    this.#soltar = alCambiarTabla('movimientos_envases', () => void this.recargar())
    void this.empezar(inicial)
  }

  /**
   * Has to be called when the page goes, or the table listener would keep reading for it.
   */
  alCerrar() {
    this.#soltar()
  }

  /** Why nobody can tell who has how many. */
  get falla(): string | undefined {
    return obtenerEnvases().falla ?? this.fallo
  }

  get envases(): readonly Envase[] {
    return obtenerEnvases().activos
  }

  get elegido(): Envase | undefined {
    // Falls back to the first container when nothing was chosen or the chosen one is no longer
    // active.
    return this.envases.find(({ idUuid }) => idUuid === this.marcado) ?? this.envases[0]
  }

  elegir(uuid: string) {
    this.marcado = uuid
  }

  /** Without a container there is nothing else to do here. */
  get catalogoAbierto(): boolean {
    return this.abierto ?? (obtenerEnvases().cargada && !this.envases.length)
  }

  alternarCatalogo() {
    this.abierto = !this.catalogoAbierto
  }

  private async empezar({ idCliente = 0, idProveedor = 0 }: Inicial) {
    const [clientes, proveedores] = [buscar('ListaClientes'), buscar('ListaProveedores')]
    await Promise.all([clientes.carga, proveedores.carga])
    runInAction(() => {
      // Somebody was faster.
      if (this.parte.id) return
      this.cliente = clientes.porNumero(idCliente)?.idUuid ?? ''
      this.proveedor = proveedores.porNumero(idProveedor)?.idUuid ?? ''
      // If both a customer and a supplier were given, the supplier wins.
      this.conProveedor = this.proveedor !== ''
    })
    await this.recargar()
  }

  get parte(): ParteEnvase {
    return this.conProveedor
      ? { columna: 'id_proveedor', id: this.proveedor }
      : { columna: 'id_cliente', id: this.cliente }
  }

  private get piezas(): number {
    const cantidad = leerDinero(this.cantidad) ?? 0
    // Text that can't be read and fractions such as 2.5 count as 0 pieces.
    return Number.isInteger(cantidad) ? cantidad : 0
  }

  /** What the movement that is being typed brings into the drawer; below 0 it takes it out. */
  get dinero(): number {
    const { elegido: envase, tipo, piezas: cantidad, parte } = this
    const saldo = this.saldos?.find(({ idEnvase }) => idEnvase === envase?.idUuid)
    // Lending has no upper limit here, but with 3 outstanding, a movement of 4 of another kind
    // shows 0.
    if (!envase || !parte.id || (tipo !== 'prestamo' && cantidad > (saldo?.cantidad ?? 0))) return 0
    return enCaja({ parte, tipo }, depositoDe({ envase, tipo, cantidad }, saldo))
  }

  async recargar() {
    const { parte } = this
    let saldos: readonly SaldoEnvase[] | undefined
    let fallo: string | undefined
    try {
      saldos = await saldosEnvasesDe(parte)
    } catch (error) {
      fallo = `No se pudo leer quién tiene envases: ${mensajeDeError(error, 'inténtalo otra vez')}`
    }
    runInAction(() => {
      // Somebody else may have been chosen meanwhile.
      if (parte.id === this.parte.id) Object.assign(this, { saldos, fallo })
    })
  }

  /** Whose containers they are about. */
  elegirParte(cambios: Partial<Pick<this, 'conProveedor' | 'cliente' | 'proveedor'>>) {
    // Emptied at once, so the balances of the previous party are not shown under the new name
    // while reading.
    Object.assign(this, cambios, { saldos: undefined, fallo: undefined })
    void this.recargar()
  }

  private async hacer(accion: () => Promise<unknown>, hecho: string) {
    // A key pressed twice lends once.
    if (this.#ocupado) return
    this.#ocupado = true
    try {
      // `false` means the action was called off, so no success is announced.
      if ((await accion()) === false) return
      avisarHecho(hecho)
    } catch (error) {
      await avisoError(mensajeDeError(error), { error })
    } finally {
      this.#ocupado = false
    }
  }

  /** The one that was just entered is mostly the one that goes out now. */
  elegirGuardado({ idUuid }: Envase) {
    this.marcado = idUuid
    this.abierto = true
  }

  async eliminar(envase: Envase) {
    const pregunta = `¿Eliminar ${envase.nombre}?`
    if (!(await confirmar(pregunta, 'Ya no se podrá prestar.', { destructiva: true }))) return
    await this.hacer(() => eliminarEnvase(envase), 'Envase eliminado')
  }

  async registrarMovimiento() {
    const envase = this.elegido
    if (!envase) return avisoError('Elige un envase')
    await this.hacer(async () => {
      // The sign is turned because the question is how much leaves the drawer: a `dinero` of -50
      // asks for 50.
      if (!(await alcanzaLaCaja(-this.dinero, 'El depósito'))) return false
      await registrarMovimientoEnvase({
        envase,
        parte: this.parte,
        tipo: this.tipo,
        cantidad: this.piezas,
        nota: this.nota,
      })
      // Cleared after the movement is registered, so a failure leaves what was typed for another
      // try.
      runInAction(() => {
        this.cantidad = '1'
        this.nota = ''
      })
    }, 'Movimiento registrado')
  }
}

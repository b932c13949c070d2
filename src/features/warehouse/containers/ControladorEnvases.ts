import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { leerDinero } from '#ui/text/formato'
import {
  type Envase,
  eliminarEnvase,
  listarEnvases,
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
  envases: readonly Envase[] = []
  saldos: readonly SaldoEnvase[] = []
  cargado = false
  private abierto: boolean | undefined
  private ocupado = false
  elegido = ''
  conProveedor = false
  cliente = ''
  proveedor = ''
  tipo: TipoMovimientoEnvase = 'prestamo'
  cantidad = '1'
  nota = ''

  constructor(inicial: Inicial = {}) {
    makeAutoObservable<this, 'ocupado'>(
      this,
      { envases: observableRef, saldos: observableRef, ocupado: false },
      { autoBind: true },
    )
    void this.empezar(inicial)
  }

  /** Without a container there is nothing else to do here. */
  get catalogoAbierto(): boolean {
    return this.abierto ?? (this.cargado && !this.envases.length)
  }

  alternarCatalogo() {
    this.abierto = !this.catalogoAbierto
  }

  private async empezar({ idCliente = 0, idProveedor = 0 }: Inicial) {
    const [clientes, proveedores] = [buscar('ListaClientes'), buscar('ListaProveedores')]
    await Promise.all([clientes.carga, proveedores.carga])
    runInAction(() => {
      this.cliente = clientes.porNumero(idCliente)?.idUuid ?? ''
      this.proveedor = proveedores.porNumero(idProveedor)?.idUuid ?? ''
      this.conProveedor = this.proveedor !== ''
    })
    await this.recargar()
  }

  get parte(): ParteEnvase {
    return this.conProveedor
      ? { columna: 'id_proveedor', id: this.proveedor }
      : { columna: 'id_cliente', id: this.cliente }
  }

  async recargar() {
    const [envases, saldos] = await Promise.all([listarEnvases(), saldosEnvasesDe(this.parte)])
    runInAction(() => {
      this.envases = envases
      this.saldos = saldos
      if (!envases.some(({ id }) => id === this.elegido)) this.elegido = envases[0]?.id ?? ''
      this.cargado = true
    })
  }

  /** Whose containers they are about. */
  elegirParte(cambios: Partial<Pick<this, 'conProveedor' | 'cliente' | 'proveedor'>>) {
    Object.assign(this, cambios)
    void this.recargar()
  }

  private async hacer(accion: () => Promise<unknown>, hecho: string) {
    // A key pressed twice lends once.
    if (this.ocupado) return
    this.ocupado = true
    try {
      await accion()
      await this.recargar()
      avisarHecho(hecho)
    } catch (error) {
      await avisoError(mensajeDeError(error), { error })
    } finally {
      this.ocupado = false
    }
  }

  /** The one that was just entered is mostly the one that goes out now. */
  async elegirGuardado(id: string) {
    this.elegido = id
    this.abierto = true
    await this.recargar()
  }

  async eliminar(envase: Envase) {
    const pregunta = `¿Eliminar ${envase.nombre}?`
    if (!(await confirmar(pregunta, 'Ya no se podrá prestar.', { destructiva: true }))) return
    await this.hacer(() => eliminarEnvase(envase), 'Envase eliminado')
  }

  async registrarMovimiento() {
    const envase = this.envases.find(({ id }) => id === this.elegido)
    if (!envase) return avisoError('Elige un envase')
    const cantidad = leerDinero(this.cantidad) ?? 0
    await this.hacer(
      () =>
        registrarMovimientoEnvase({
          envase,
          parte: this.parte,
          tipo: this.tipo,
          cantidad: Number.isInteger(cantidad) ? cantidad : 0,
          nota: this.nota,
        }),
      'Movimiento registrado',
    )
  }
}

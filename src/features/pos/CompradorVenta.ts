import { makeAutoObservable, runInAction } from 'mobx'
import {
  type Cliente,
  creditoRestante,
  limiteCredito,
  nombreFacturacionVisible,
} from '#business/customer/Cliente'
import { cargarPerfilTaller, obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import type { PerfilTallerCliente } from '#business/customer/PerfilTallerCliente'
import { esClientePublicoGeneral, PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { separarTelefono, telefonoParaGuardar } from '#business/customer/telefono'
import { buscarLocalId } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { PaisTelefonoCliente } from '#ui/fields/CampoTelefono'
import { hoy } from '#ui/hoy'
import type { CondicionPago, InstantaneaVenta } from './InstantaneaVenta'

const hayPerfiles = () => {
  const modulos = buscarOpcional('ServicioModulos')
  return Boolean(modulos?.activo('niveles_precio_cliente') || modulos?.activo('compatibilidad'))
}

const nombreDe = ({ aliasCliente, nombreCliente, nombreFacturacion }: Cliente) =>
  aliasCliente.trim() || nombreCliente.trim() || nombreFacturacion.trim()

type Terminos = Pick<CompradorVenta, 'nombre' | 'idCliente' | 'telefono' | 'pais' | 'pedida'>

/** Who buys, and on what terms. */
export class CompradorVenta {
  nombre = PUBLICO_GENERAL
  /** 0: the general public, or somebody known by name only. */
  idCliente = 0
  telefono = ''
  pais: PaisTelefonoCliente = 'mexico'
  /** What was chosen for him; whether it holds, `formaPago` tells. */
  pedida: CondicionPago = 'CONTADO'
  /** The sale is on his account already: it stays there, whatever became of his limit. */
  private yaFiada = false
  /** Whose price level and fleet are known. */
  private conPerfil = 0
  /** Ends when his price level is known. */
  perfilListo: Promise<void> = Promise.resolve()
  /** Whose name is being written over. */
  #soltado: Terminos | undefined

  constructor() {
    makeAutoObservable(this, { perfilListo: false, sobreLimite: false }, { autoBind: true })
  }

  /** Price level and fleet as they are now: somebody may just have agreed on them, with his ticket open. */
  get perfil(): PerfilTallerCliente | undefined {
    if (this.idCliente <= 0 || this.conPerfil !== this.idCliente || !hayPerfiles()) return undefined
    return obtenerPerfilesTaller().deCliente({ idUuid: buscarLocalId('cliente', this.idCliente) ?? '' })
  }

  /** The customer's record as it is now: what was sold or paid meanwhile counts. */
  get cliente(): Cliente | undefined {
    return this.idCliente > 0 ? buscarOpcional('ListaClientes')?.porNumero(this.idCliente) : undefined
  }

  get esPublicoGeneral(): boolean {
    return esClientePublicoGeneral(this.cliente)
  }

  get nombreFacturacion(): string | undefined {
    return this.cliente && nombreFacturacionVisible(this.cliente)
  }

  get creditoDisponible(): number {
    return Math.max(-this.sobreLimite(0), 0)
  }

  /** By how much he would be above his limit with so much more on his account; below 0 there is some of it left. */
  sobreLimite(mas: number): number {
    return redondear2(mas - (this.cliente ? creditoRestante(this.cliente) : 0))
  }

  get puedeComprarACredito(): boolean {
    return !this.esPublicoGeneral && this.cliente !== undefined && limiteCredito(this.cliente) > 0
  }

  /** Nobody gives him credit: what he takes on his account is paid by what he left here. */
  get soloConSaldo(): boolean {
    return this.cliente !== undefined && this.cliente.creditoCliente <= 0 && this.cliente.saldoFavor > 0
  }

  /** His limit as it is now decides: a ticket may have waited for weeks, and he may be gone. */
  get formaPago(): CondicionPago {
    return this.yaFiada || this.puedeComprarACredito ? this.pedida : 'CONTADO'
  }

  get esCredito(): boolean {
    return this.formaPago === 'CREDITO'
  }

  /** Who else may buy on his account, as his record names them. */
  get autorizados(): string {
    return this.perfil?.mecanicosAutorizados.trim() ?? ''
  }

  /** The day on which he has to have paid what he takes along now. */
  get vence(): Date | undefined {
    const dias = this.esCredito && this.perfil?.diasCredito
    const ahora = hoy()
    return dias ? sumarDias(ahora, dias) : undefined
  }

  /** The name on documents. */
  get nombreDocumento(): string {
    return this.nombre.trim() || PUBLICO_GENERAL
  }

  /** Where this document goes, unless his record says the same. */
  get telefonoPropio(): string | undefined {
    const { pais, local } = separarTelefono(this.cliente?.telefonoCliente ?? '')
    const escrito = telefonoParaGuardar(this.pais, this.telefono)
    return escrito === telefonoParaGuardar(pais, local) ? undefined : escrito
  }

  /** Half a number would go nowhere, and nobody would know. One that his record has stays as it stands there. */
  get fallaTelefono(): string | undefined {
    const { local } = separarTelefono(this.cliente?.telefonoCliente ?? '')
    const sirve = this.telefono === local || telefonoParaGuardar(this.pais, this.telefono) !== undefined
    return sirve ? undefined : 'El teléfono debe tener 10 dígitos'
  }

  fijarNombre(nombre: string) {
    this.nombre = nombre
  }

  /**
   * Somebody types in the field of his name: it is no longer the customer who was chosen, unless his name stands there
   * again, as after a slip or a code scanned into it.
   */
  escribirNombre(nombre: string) {
    if (this.idCliente > 0) {
      const { idCliente, telefono, pais, pedida } = this
      const soltado = { nombre: this.nombre, idCliente, telefono, pais, pedida }
      this.fijarPublicoGeneral()
      this.#soltado = soltado
    }
    this.nombre = nombre
    if (this.#soltado?.nombre !== nombre) return
    Object.assign(this, this.#soltado)
    this.perfilListo = this.cargarPerfil()
  }

  fijarTelefono(telefono: string) {
    this.telefono = telefono
  }

  fijarPais(pais: PaisTelefonoCliente) {
    this.pais = pais
  }

  fijarFormaPago(formaPago: CondicionPago) {
    this.pedida = formaPago
  }

  fijarYaFiada(yaFiada: boolean) {
    this.yaFiada = yaFiada
  }

  fijarCliente(cliente: Cliente) {
    this.idCliente = cliente.idCliente
    this.nombre = nombreDe(cliente)
    this.tomarTelefono(cliente)
    if (!this.puedeComprarACredito) this.pedida = 'CONTADO'
    this.perfilListo = this.cargarPerfil()
  }

  fijarPublicoGeneral() {
    this.#soltado = undefined
    this.nombre = PUBLICO_GENERAL
    this.idCliente = 0
    this.telefono = ''
    this.pais = 'mexico'
    this.pedida = 'CONTADO'
    this.conPerfil = 0
  }

  restaurar(venta: InstantaneaVenta) {
    this.#soltado = undefined
    this.nombre = venta.nombreCliente
    this.idCliente = venta.idCliente
    this.telefono = venta.telefonoCliente
    this.pais = venta.paisTelefonoCliente
    this.pedida = venta.formaPago
    this.perfilListo = this.cargarPerfil()
    if (venta.idCliente > 0) void this.completar(venta)
  }

  /**
   * His record may have been put right since, and a sale keeps no telephone but one of its own. A note that he owes already keeps the name that it
   * has.
   */
  private async completar({ idCliente, nombreCliente }: InstantaneaVenta) {
    await Promise.allSettled([buscarOpcional('ListaClientes')?.carga])
    runInAction(() => {
      const { cliente } = this
      if (!cliente || this.idCliente !== idCliente || this.nombre !== nombreCliente) return
      if (!this.telefono) this.tomarTelefono(cliente)
      if (!this.yaFiada) this.nombre = nombreDe(cliente) || nombreCliente
    })
  }

  private tomarTelefono({ telefonoCliente }: Cliente) {
    const { pais, local } = separarTelefono(telefonoCliente)
    this.telefono = local
    this.pais = pais
  }

  /** Price level and fleet. Of several quick choices the last one counts. */
  private async cargarPerfil() {
    const { idCliente } = this
    this.conPerfil = 0
    if (idCliente <= 0) return
    const perfil = await cargarPerfilTaller(idCliente).catch(error => {
      mostrarAviso('Cliente', `No se leyó el nivel de precio de ${this.nombre}: elígelo otra vez`, { error })
      return undefined
    })
    if (!perfil) return
    // A trade customer's price may stand on the part's own sheet.
    if (perfil.nivelPrecio !== 'publico') await obtenerRefacciones().fichas.carga
    runInAction(() => {
      if (this.idCliente === idCliente) this.conPerfil = idCliente
    })
  }
}

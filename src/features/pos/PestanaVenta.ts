import { compareStructural, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Permiso } from '#business/consent/pedirPermiso'
import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import type { CambioDocumento } from '#business/document/CambioDocumento'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { anticipoDe } from '#business/document/EncargoVenta'
import { escribirPieCotizacion } from '#business/document/PieCotizacion'
import { notasConVehiculo } from '#business/document/textosDocumento'
import { calcularTotales, IVA_GENERAL, type TotalesDocumento } from '#business/document/totales'
import { SIN_VEHICULO, tieneDatosVehiculo, type VehiculoVenta } from '#business/document/VehiculoVenta'
import { vendeMetros } from '#business/document/vendeMetros'
import { generarIdLocal } from '#data/database/ids'
import { mismoMonto, redondear2 } from '#data/database/valores'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscarOpcional } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { CompradorVenta } from './CompradorVenta'
import {
  type AcuerdoVenta,
  type EncargoAbierto,
  type InstantaneaVenta,
  instantaneaNueva,
  type TipoDocumento,
} from './InstantaneaVenta'
import { acomodarLineas, cargarCondiciones, reconocerPrecios } from './lines/acomodarLineas'
import { cargarQueda, comoQueda } from './lines/comoQueda'
import { abrirLinea, cantidadDe, type LineaAbierta } from './lines/lineas'
import { conSuIva } from './lines/precioDeLinea'
import { PieDocumento } from './PieDocumento'

/** One open document of the till: what is sold, to whom, and what it comes to. */
export class PestanaVenta {
  readonly clave = generarIdLocal('ticket')
  readonly comprador = new CompradorVenta()
  readonly pie = new PieDocumento(() => this.lineas.some(vendeMetros))
  /** The identity that the saved document takes, so that one document is never saved twice. */
  uuid = ''
  tipo: TipoDocumento = 'VENTA'
  lineas: readonly LineaAbierta[] = []
  nota = ''
  textoDescuento = ''
  aplicaIva = true
  tasaIva = IVA_GENERAL
  ivaFijo: number | undefined
  private elegido = { vehiculo: SIN_VEHICULO, idCliente: 0 }
  /** Who has come without any of his vehicles. */
  private sinUnidad = 0
  /** The stored quote or credit sale that is being worked on. */
  documento: DetalleVenta | undefined
  /** Which version of a quote that all devices have this is. */
  edicion = ''
  notaCredito = false
  /** What somebody had to agree to by a code. */
  autorizaciones: readonly CambioDocumento[] = []
  acuerdo: AcuerdoVenta | undefined
  /** The open quote whose articles these are. */
  deCotizacion = ''
  /** The record that ends with this sale. */
  encargo: EncargoAbierto | undefined

  constructor(venta: InstantaneaVenta = instantaneaNueva()) {
    makeAutoObservable<this, 'elegido'>(
      this,
      {
        comprador: false,
        pie: false,
        lineas: observableRef,
        elegido: observableRef,
        documento: observableRef,
        autorizaciones: observableRef,
        acuerdo: observableRef,
        encargo: observableRef,
      },
      { autoBind: true },
    )
    this.restaurar(venta)
    // The vehicle came first, and then the name of whoever came with it.
    reaction(
      () => this.comprador.idCliente,
      idCliente => {
        if (idCliente > 0 && this.elegido.idCliente === 0) this.elegido = { ...this.elegido, idCliente }
      },
    )
    // What his price level had set comes and goes with a customer; what was typed stays.
    reaction(
      () => this.comprador.perfil,
      () => {
        if (this.lineas.length > 0) this.fijarLineas(acomodarLineas(this.lineas, this, { todas: true }))
      },
      { equals: compareStructural },
    )
  }

  get totales(): TotalesDocumento {
    return calcularTotales(this.lineas, this, this.descuento)
  }

  /** What the customer is asked for: what he paid on it before is taken off. */
  get porPagar(): number {
    return redondear2(this.totales.total - anticipoDe(this))
  }

  get descuento(): number {
    return this.fallaDescuento || this.lineas.length === 0 ? 0 : this.descuentoTecleado
  }

  private get descuentoTecleado(): number {
    return Math.max(leerDinero(this.textoDescuento) ?? 0, 0)
  }

  /** Why the typed discount can't be taken off; until it is put right nothing is. */
  get fallaDescuento(): string | undefined {
    const falla = fallaDeNumero(this.textoDescuento)
    if (falla || this.descuentoTecleado === 0 || this.lineas.length === 0) return falla
    const { total } = calcularTotales(this.lineas, this, 0)
    return this.descuentoTecleado > total ? `Es más que la venta: ${formatearDinero(total)}` : undefined
  }

  /** What the customer pays for something at that price; `tasa` is that of a line which has its own. */
  conIva(precio: number, tasa = this.tasaIva): number {
    return redondear2(this.aplicaIva ? precio * (1 + tasa / 100) : precio)
  }

  get esCotizacion(): boolean {
    return this.tipo === 'COTIZACION'
  }

  /** What he would owe more than now: the note that is being changed is among his debts already. */
  get porFiar(): number {
    const { documento } = this
    return this.notaCredito && documento ? redondear2(this.totales.total - documento.total) : this.porPagar
  }

  /** By how much he would owe more than he may. */
  get sobreCredito(): number {
    const { porFiar } = this
    return this.comprador.esCredito && porFiar > 0 ? this.comprador.sobreLimite(porFiar) : 0
  }

  get creditoExcedido(): boolean {
    return this.sobreCredito > 0
  }

  /** Until when he has to have paid it. Other lines give nobody more time for a note that he owes already. */
  get vence(): Date | undefined {
    return this.notaCredito ? this.documento?.vence : this.comprador.vence
  }

  /** Another customer comes with another one. */
  get vehiculo(): VehiculoVenta {
    const { vehiculo, idCliente } = this.elegido
    return idCliente === this.comprador.idCliente ? vehiculo : SIN_VEHICULO
  }

  /** A customer with vehicles, none chosen, and nobody has said that it is for none. */
  get faltaVehiculo(): boolean {
    const { perfil, idCliente } = this.comprador
    return (
      Boolean(perfil?.vehiculos.length) && !tieneDatosVehiculo(this.vehiculo) && this.sinUnidad !== idCliente
    )
  }

  /** Whether anything would be lost by throwing the document away. */
  get tieneContenido(): boolean {
    const { nombre, idCliente } = this.comprador
    const anonimo = !nombre.trim() || esNombrePublicoGeneral(nombre)
    return Boolean(this.lineas.length || this.documento || !anonimo || this.nota.trim() || idCliente > 0)
  }

  /** How many pieces of an article the document holds already. */
  cantidadDe(idArticulo: number): number {
    return cantidadDe(this.lineas, idArticulo)
  }

  /** Notes as they are stored: what the customer reads, the vehicle, and the footer of a quote. */
  get notas(): string {
    const { pie } = this.pie
    const conPie = this.esCotizacion || pie.incluirPie
    return notasConVehiculo(conPie ? escribirPieCotizacion(pie) : pie.notas.trim(), this.vehiculo)
  }

  fijarLineas(lineas: readonly LineaAbierta[]) {
    // What was taken off for these isn't taken off for the next customer.
    if (this.lineas.length > 0 && lineas.length === 0) {
      this.textoDescuento = ''
      this.autorizaciones = []
      this.acuerdo = undefined
      this.deCotizacion = ''
    }
    // Another customer, and they cost something else: also then the VAT of joined documents is no longer theirs.
    const cuestanOtro =
      this.ivaFijo !== undefined && !mismoMonto(calcularTotales(lineas, this).subtotal, this.totales.subtotal)
    if (cuestanOtro) this.restablecerIvaAlEditar()
    this.lineas = lineas
  }

  fijarEncargo(encargo: EncargoAbierto) {
    this.encargo = encargo
  }

  /** Once more before it is charged: another ticket may have taken goods out of the same batches. */
  async repartirLotes() {
    await cargarCondiciones()
    runInAction(() => this.fijarLineas(acomodarLineas(this.lineas, this)))
  }

  /** Who has the right himself stands on the sale already, as its seller. */
  anotarPermiso(que: string, { via, fecha, constancia }: Permiso, monto?: number) {
    if (via === 'derecho') return
    const otras = this.autorizaciones.filter(hecha => hecha.que !== que)
    this.autorizaciones = [...otras, { fecha, que, constancia, monto }]
  }

  /** As it stands now, whoever may has agreed to it. */
  acordar() {
    const { lineas, aplicaIva, descuento } = this
    this.acuerdo = { lineas, sinIva: !aplicaIva, descuento }
  }

  fijarNota(nota: string) {
    this.nota = nota
  }

  fijarDescuento(texto: string) {
    this.textoDescuento = texto
  }

  fijarVehiculo(vehiculo: VehiculoVenta) {
    this.elegido = { vehiculo, idCliente: this.comprador.idCliente }
  }

  dejarSinVehiculo() {
    this.fijarVehiculo(SIN_VEHICULO)
    this.sinUnidad = this.comprador.idCliente
  }

  hacerCotizacion() {
    if (this.esCotizacion) return
    this.tipo = 'COTIZACION'
    this.pie.completar()
  }

  /** Its quote is open no longer: what is on screen goes on by itself. */
  soltarCotizacion(uuid: string) {
    this.fijarDocumento(undefined)
    this.edicion = ''
    this.uuid = uuid
    this.tipo = 'VENTA'
  }

  /** What the document is saved as from now on. */
  fijarDocumento(documento: DetalleVenta | undefined, notaCredito = false) {
    this.documento = documento
    this.notaCredito = notaCredito
    if (documento) this.edicion = (!notaCredito && documento.edicion) || ''
    this.comprador.fijarYaFiada(notaCredito)
  }

  cambiarIva(aplicaIva: boolean) {
    if (!aplicaIva && this.pie.exigeIva) {
      mostrarAviso('IVA', 'Con cuenta fiscal el IVA (16%) debe permanecer activo')
      return
    }
    this.aplicaIva = aplicaIva
    this.ivaFijo = undefined
    if (!aplicaIva) return
    this.tasaIva = IVA_GENERAL
    if (this.lineas.some(({ tasaIva }) => tasaIva === 0))
      this.fijarLineas(this.lineas.map(linea => conSuIva(linea, this)))
  }

  /** The bank data on the quote; the fiscal account brings its VAT along. */
  fijarBanco(incluir: boolean, cuenta = this.pie.cuenta) {
    this.pie.fijarBanco(incluir, cuenta)
    this.ponerIvaExigido()
  }

  /** The footer, and with it the account that stands there. */
  incluirPie(incluir: boolean) {
    this.pie.cambiarIncluir(incluir)
    this.ponerIvaExigido()
  }

  /** As by its switch: where it was off, that of joined documents is gone. */
  private ponerIvaExigido() {
    if (this.pie.exigeIva && !this.aplicaIva) this.cambiarIva(true)
  }

  /** The VAT of joined documents only fits their own lines. */
  restablecerIvaAlEditar() {
    if (this.ivaFijo === undefined) return
    const { total } = this.totales
    this.ivaFijo = undefined
    this.tasaIva = IVA_GENERAL
    this.aplicaIva = true
    // A cent of rounding is no other VAT.
    if (Math.abs(this.totales.total - total) <= 0.05) return
    mostrarBannerAviso({
      titulo: 'IVA',
      mensaje: 'Al editar partidas se aplica IVA 16.0%. Revisa el total (la unión tenía IVA mixto).',
      tono: 'aviso',
      segundos: 8,
      // What was edited is told right behind it.
      insiste: true,
    })
  }

  get instantanea(): InstantaneaVenta {
    const { comprador, pie } = this
    return {
      uuid: this.uuid,
      tipo: this.tipo,
      nombreCliente: comprador.nombre,
      descripcionDocumento: this.nota,
      idCliente: comprador.idCliente,
      telefonoCliente: comprador.telefono,
      paisTelefonoCliente: comprador.pais,
      descuentoOpcional: this.textoDescuento || '0',
      formaPago: comprador.pedida,
      aplicaIva: this.aplicaIva,
      tasaIva: this.tasaIva,
      ivaFijo: this.ivaFijo,
      lineas: this.lineas,
      ...pie.instantanea,
      vehiculo: this.vehiculo,
      autorizaciones: this.autorizaciones,
      acuerdo: this.acuerdo,
      deCotizacion: this.deCotizacion,
      encargo: this.encargo,
      ...(this.notaCredito && { notaCredito: true }),
      edicion: (this.notaCredito && this.documento?.edicion) || this.edicion,
    }
  }

  restaurar(venta: InstantaneaVenta) {
    this.uuid = venta.uuid
    this.tipo = venta.tipo
    this.nota = venta.descripcionDocumento
    // None is an empty field: a 0 that somebody types may be the first figure of 0.50.
    this.textoDescuento = venta.descuentoOpcional === '0' ? '' : venta.descuentoOpcional
    this.aplicaIva = venta.aplicaIva
    this.tasaIva = venta.tasaIva
    this.ivaFijo = venta.ivaFijo
    this.lineas = venta.lineas.map(linea => ({ ...abrirLinea(linea), precioFijo: 'guardado' }))
    this.elegido = { vehiculo: venta.vehiculo, idCliente: venta.idCliente }
    this.autorizaciones = venta.autorizaciones
    this.acuerdo = venta.acuerdo
    this.deCotizacion = venta.deCotizacion
    this.encargo = venta.encargo
    this.fijarDocumento(undefined)
    this.edicion = venta.edicion
    this.comprador.restaurar(venta)
    this.pie.restaurar(venta)
    if (this.lineas.length > 0) void this.reconocer(this.lineas)
  }

  /** Which of the stored prices are still today's? */
  private async reconocer(guardadas: readonly LineaAbierta[]) {
    await Promise.allSettled([
      buscarOpcional('ListaArticulos')?.carga,
      guardadas.some(({ idVariante }) => idVariante) && obtenerListaVariantes().carga,
      this.comprador.perfilListo,
      obtenerListaPrecargas().carga,
      cargarCondiciones(),
    ])
    await cargarQueda(guardadas)
    runInAction(() => {
      // What was on a credit sale has left the shelf already, as what it was.
      const quedan = this.notaCredito ? guardadas : guardadas.map(comoQueda)
      if (!this.notaCredito) this.seguirUniones()
      this.fijarLineas(reconocerPrecios(quedan, this))
    })
  }

  private seguirUniones() {
    const { lineas, acuerdo, encargo } = this
    this.lineas = lineas.map(comoQueda)
    if (acuerdo) this.acuerdo = { ...acuerdo, lineas: acuerdo.lineas.map(comoQueda) }
    if (encargo) this.encargo = { ...encargo, acordado: encargo.acordado.map(comoQueda) }
  }
}

/** What the cashier calls an open document: its customer, else its place. */
export function tituloPestana(
  { comprador, tipo, notaCredito, documento }: PestanaVenta,
  numero: number,
): string {
  const nombre = comprador.nombre.trim()
  if (nombre && !esNombrePublicoGeneral(nombre)) return notaCredito ? `${nombre} (Crédito)` : nombre
  if (notaCredito) return documento?.folio ? `Crédito #${documento.folio}` : 'Crédito'
  return `${tipo === 'COTIZACION' ? 'Cotiz' : 'Ticket'} ${numero}`
}

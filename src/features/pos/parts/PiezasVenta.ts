import { makeAutoObservable, observableRef } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { lineaVehiculo } from '#business/document/textosDocumento'
import { nombreDelNegocio } from '#data/settings/nombreDelNegocio'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { anotarVentaPerdida } from '#features/autoparts/ListaVentasPerdidas'
import { BusquedaVehiculo } from '#features/autoparts/puertas'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { buscarEscrito, seccionesCompatibles, separarCantidad } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { copiarTexto } from '#ui/dialogs/avisos'
import { compararNombres } from '#ui/text/compararNombres'
import type { LineasVenta } from '../lines/LineasVenta'
import { precioDeArticulo } from '../lines/precioDeLinea'
import type { PestanaVenta } from '../PestanaVenta'
import { enExistencia, equivalentesDe, gamasDe } from './equivalentes'
import { textoCotizacionComparativa } from './textoComparativa'

const MAXIMO_COMPATIBLES = 4
const MAXIMO_DE_VEHICULO = 8

interface Caja {
  readonly actual: PestanaVenta
  readonly lineas: LineasVenta
  readonly buscador: { readonly texto: string; readonly consulta: string; escribir(texto: string): void }
}

/** What the till does with auto parts beyond selling them: the customer's vehicle, what fits it, and what else would. */
export class PiezasVenta {
  readonly busqueda: BusquedaVehiculo
  /** Nobody wants to see what goes with this one, or with this vehicle. */
  private ocultaPara: Articulo | string | undefined

  constructor(private readonly caja: Caja) {
    this.busqueda = new BusquedaVehiculo({
      texto: () => caja.buscador.consulta,
      vehiculo: () => caja.actual.vehiculo,
      fijar: (vehiculo, queda) => {
        caja.actual.fijarVehiculo(vehiculo)
        if (queda !== undefined) caja.buscador.escribir(queda)
      },
      // As long as nobody knows the codes, it may be one. KIT-001 is a kit before it is a plate.
      esCodigo: texto =>
        !buscar('ListaArticulos').cargada ||
        buscarEscrito(texto).como === 'codigo' ||
        obtenerListaKits().por('sku', texto.trim().toUpperCase()).length > 0,
    })
    makeAutoObservable<this, 'caja' | 'ocultaPara'>(
      this,
      { caja: false, busqueda: false, ocultaPara: observableRef },
      { autoBind: true },
    )
  }

  get activas(): boolean {
    return this.busqueda.activa
  }

  /** Some parts ask for the used one, or for money in its place. */
  get conDepositos(): boolean {
    return moduloEnUso('cascos_cambio')
  }

  /** What this part asks for in deposit, as the line of the ticket has it. */
  deposito(articulo: Articulo): number {
    const ficha = this.conDepositos ? obtenerRefacciones().fichaDe(articulo) : undefined
    return ficha?.requiere_casco ? Math.max(ficha.importe_casco, 0) : 0
  }

  /** Whether there is more to know of it than its row says; anything else is sold by one touch. */
  esPieza(articulo: Articulo): boolean {
    const refacciones = obtenerRefacciones()
    return (
      this.activas &&
      Boolean(
        refacciones.fichaDe(articulo) ||
          refacciones.aplicacionesDe(articulo).length ||
          refacciones.equivalentesDe(articulo).length,
      )
    )
  }

  /** There was none of it left before this one. */
  seAgoto(articulo: Articulo): boolean {
    return !articulo.esServicio && articulo.stock <= 0
  }

  /** For the ticket's vehicle: what fits it comes first. */
  ordenar(hallados: readonly Articulo[]): readonly Articulo[] {
    return this.activas ? this.busqueda.fit.ordenar(hallados) : hallados
  }

  /** What can take its place in the customer's vehicle, where it is known which one that is. */
  equivalentesDe(articulo: Articulo) {
    const esAjena = (uno: Articulo) => this.busqueda.fit.de(uno).estado === 'ajena'
    return equivalentesDe(articulo, esAjena(articulo) ? undefined : esAjena)
  }

  /** The same, as far as it is on the shelf. */
  sustitutosDe(articulo: Articulo) {
    return this.equivalentesDe(articulo).filter(enExistencia)
  }

  /**
   * What goes with the article of the chosen line, and isn't on the ticket yet, under the headings that tell why. A hardware store
   * has it without any car: the glue for a pipe.
   */
  get seccionesCompatibles() {
    const elegida = moduloEnUso('compatibilidad') ? this.caja.lineas.elegida : undefined
    const articulo = elegida && articuloDeLinea(elegida)
    if (!articulo || articulo === this.ocultaPara) return []
    const { actual } = this.caja
    return seccionesCompatibles(articulo)
      .map(({ etiqueta, articulos }) => ({
        etiqueta,
        articulos: articulos.filter(otro => actual.cantidadDe(otro.idArticulo) === 0),
      }))
      .filter(({ articulos }) => articulos.length > 0)
  }

  /** Those that have room beside the ticket, and first what he can take along … */
  get compatibles(): readonly Articulo[] {
    return this.seccionesCompatibles
      .flatMap(({ articulos }) => articulos)
      .sort((a, b) => Number(this.seAgoto(a)) - Number(this.seAgoto(b)))
      .slice(0, MAXIMO_COMPATIBLES)
  }

  /** … and how many there are. */
  get cuantosCompatibles(): number {
    return this.seccionesCompatibles.reduce((suma, { articulos }) => suma + articulos.length, 0)
  }

  async abrirCompatibles(): Promise<void> {
    const { elegirCompatible } = await import('./elegirCompatible')
    const otro = await elegirCompatible(this)
    if (otro) await this.agregar(otro)
  }

  /** What there is for the vehicle, as long as nothing else is on the ticket: the customer's question is mostly among it. */
  get paraVehiculo(): readonly Articulo[] {
    const { vehiculo, lineas } = this.caja.actual
    if (!this.activas || lineas.length || !vehiculo.idVehiculo || vehiculo.idVehiculo === this.ocultaPara)
      return []
    return this.busqueda.fit.anotadas
      .flatMap(uuid => buscar('ListaArticulos').porUuid(uuid) ?? [])
      .filter(({ esServicio, stock }) => esServicio || stock > 0)
      .sort((a, b) => compararNombres(a.nombre, b.nombre))
      .slice(0, MAXIMO_DE_VEHICULO)
  }

  ocultarCompatibles() {
    const { elegida } = this.caja.lineas
    this.ocultaPara = elegida ? articuloDeLinea(elegida) : this.caja.actual.vehiculo.idVehiculo
  }

  /** Shows all that is known of a part, and does what the cashier decides; false where he left it. `escrito` has found it. */
  async abrir(
    articulo: Articulo,
    { cantidad, para, escrito }: { cantidad?: number; para?: PestanaVenta; escrito?: string } = {},
  ): Promise<boolean> {
    const { elegirAccionPieza } = await import('./PanelResultadoPieza')
    const eleccion = await elegirAccionPieza(this, articulo)
    if (!eleccion) return false
    const { accion, articulo: elegido = articulo } = eleccion
    if (accion === 'cotizar') await this.copiarCotizacionComparativa(articulo)
    else if (accion === 'perdida') await this.registrarVentaPerdida(articulo, escrito)
    else
      await this.agregar(elegido, cantidad, {
        casco: accion === 'casco',
        para: para ?? this.caja.lineas.paraLoQueSigue(),
      })
    return true
  }

  /** Opens what can be sold in place of a part that is sold out. */
  async abrirSustitutos(articulo: Articulo): Promise<void> {
    const { elegirSustituto } = await import('./elegirSustituto')
    const otro = await elegirSustituto(this, articulo)
    if (otro) await this.agregarBuscado(otro)
  }

  /** The same for one that is on the ticket already: what is chosen takes its line's place. */
  async cambiarPorSustituto(articulo: Articulo): Promise<void> {
    const { elegirSustituto } = await import('./elegirSustituto')
    const otro = await elegirSustituto(this, articulo)
    const { lineas, actual } = this.caja
    const linea = actual.lineas.find(({ idArticulo }) => idArticulo === articulo.idArticulo)
    if (otro && (await this.agregar(otro, linea?.cantidad)) && linea) lineas.eliminar(linea)
  }

  /** From among the results, which are done with then: as many as were typed before what it was found by. */
  async agregarBuscado(articulo: Articulo, { casco = false } = {}): Promise<void> {
    const { cantidad } = separarCantidad(this.caja.buscador.texto)
    const para = this.caja.lineas.paraLoQueSigue()
    if (await this.agregar(articulo, cantidad, { casco, para })) this.caja.buscador.escribir('')
  }

  async agregar(
    articulo: Articulo,
    cantidad = 1,
    { casco = false, para = this.caja.actual }: { casco?: boolean; para?: PestanaVenta } = {},
  ): Promise<boolean> {
    if (!(await this.caja.lineas.agregarArticulo(articulo, cantidad, { para }))) return false
    if (casco) this.cobrarDeposito(articulo, para)
    return true
  }

  cobrarDeposito(articulo: Articulo, para = this.caja.actual) {
    this.caja.lineas.agregarDepositoCasco(articulo, this.deposito(articulo), para)
  }

  /** What the customer would have to leave for the old parts that he hasn't brought, where nobody has charged it yet. */
  depositoSinCobrar(articulo: Articulo): number {
    // Most goods have none: what else is on the ticket is nothing to them.
    const deposito = this.deposito(articulo)
    const cobrado =
      deposito > 0 && this.caja.actual.lineas.some(({ cascoDe }) => cascoDe === articulo.idArticulo)
    return cobrado ? 0 : deposito * this.caja.actual.cantidadDe(articulo.idArticulo)
  }

  pagaPor(articulo: Articulo): number {
    return this.caja.lineas.pagaPor(articulo)
  }

  /** His price is the cost: by his level it would be less. */
  topeDeCosto(articulo: Articulo): boolean {
    return precioDeArticulo(articulo, 1, this.caja.actual).pisoAplicado
  }

  /** The customer leaves without it; without an article it is only what he asked for. */
  async registrarVentaPerdida(articulo?: Articulo, escrito = this.caja.buscador.texto): Promise<void> {
    const { comprador, vehiculo } = this.caja.actual
    const vehiculoResumen = lineaVehiculo(vehiculo)
    const consulta = escrito.trim() || articulo?.nombre || vehiculoResumen
    const anotada = await anotarVentaPerdida({
      consulta,
      vehiculoResumen,
      idProducto: articulo?.idUuid ?? '',
      numeroParte: (articulo && obtenerRefacciones().fichaDe(articulo)?.numero_parte) ?? '',
      precioReferencia: articulo ? this.pagaPor(articulo) : 0,
      nombreCliente: esNombrePublicoGeneral(comprador.nombre) ? '' : comprador.nombre,
    })
    if (anotada) this.caja.buscador.escribir('')
  }

  private async copiarCotizacionComparativa(articulo: Articulo): Promise<void> {
    const { comprador, vehiculo } = this.caja.actual
    const texto = textoCotizacionComparativa({
      negocio: nombreDelNegocio() || 'Tiendora',
      cliente: comprador.nombre,
      vehiculo: lineaVehiculo(vehiculo),
      articulo,
      gamas: gamasDe(articulo, this.equivalentesDe(articulo)),
      pagaPor: this.pagaPor,
    })
    await copiarTexto(texto, 'Cotización comparativa en 3 gamas copiada al portapapeles.', 'Cotización')
  }
}

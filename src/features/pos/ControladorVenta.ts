import { makeAutoObservable, observableShallow, reaction, runInAction, when } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import type { Cliente } from '#business/customer/Cliente'
import { esVenta } from '#business/document/DocumentoVenta'
import { politicaListaSat } from '#business/sat/listaSat'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { medir } from '#data/medir'
import { cargarCodigos, conoceCodigo } from '#features/catalogue/search/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'
import { avisos, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { BorradorVenta } from './BorradorVenta'
import { BuscadorVenta } from './BuscadorVenta'
import { CobroVenta, type Hecho } from './CobroVenta'
import { dejarEnEspera, descartarEnEspera, sePuedeApartar } from './enEspera'
import type { CondicionPago } from './InstantaneaVenta'
import { ConjuntosVenta } from './lines/ConjuntosVenta'
import { LineasVenta, type OpcionesAgregar } from './lines/LineasVenta'
import { PestanaVenta, tituloPestana } from './PestanaVenta'
import { seguirPantallaCliente } from './pantallaCliente'
import { PiezasVenta } from './parts/PiezasVenta'
import { avisarListaSat, elegirDeudor, preguntarLimpiar } from './preguntas'

declare module '#registry' {
  interface Servicios {
    ControladorVenta: ControladorVenta
  }
}

/** The till: the open documents, and what is done with the one on screen. */
export class ControladorVenta {
  pestanas: PestanaVenta[] = [new PestanaVenta()]
  indice = 0
  /** Ends when the kept documents are on screen. */
  abierta: Promise<void> = Promise.resolve()
  readonly lineas: LineasVenta
  readonly conjuntos: ConjuntosVenta
  readonly buscador: BuscadorVenta
  readonly piezas: PiezasVenta
  readonly cobro: CobroVenta
  readonly #borrador: BorradorVenta
  #vecesAbierta = 0
  readonly #soltar: () => void
  /** Of the ticket that came on screen by itself: as long as it has these, nobody has gone on with it. */
  #alVolver: Pick<PestanaVenta, 'lineas' | 'textoDescuento'> | undefined

  constructor() {
    makeAutoObservable(
      this,
      {
        pestanas: observableShallow,
        abierta: false,
        lineas: false,
        conjuntos: false,
        buscador: false,
        piezas: false,
        cobro: false,
      },
      { autoBind: true },
    )
    this.lineas = new LineasVenta(this)
    this.conjuntos = new ConjuntosVenta(this.lineas)
    this.piezas = new PiezasVenta(this)
    this.buscador = new BuscadorVenta(this.lineas, this.conjuntos, this.piezas)
    this.cobro = new CobroVenta(this)
    this.#borrador = new BorradorVenta(this)
    // Another user or business: their documents, not these.
    const soltarPantalla = seguirPantallaCliente(this)
    const soltarDatos = reaction(
      () => [baseLocalAbierta(), this.#borrador.clave] as const,
      () => {
        this.abierta = medir('abrir_venta', () => this.abrir())
      },
      { fireImmediately: true, equals: (a, b) => a[0] === b[0] && a[1] === b[1] },
    )
    this.#soltar = () => {
      soltarPantalla()
      soltarDatos()
    }
  }

  get actual(): PestanaVenta {
    return this.pestanas[this.indice]!
  }

  get titulos(): readonly string[] {
    return this.pestanas.map((pestana, i) => tituloPestana(pestana, i + 1))
  }

  /** Puts the kept documents on screen. */
  private async abrir() {
    const borrador = this.#borrador
    // The first scan finds the indices of codes made.
    void cargarCodigos().then(() => conoceCodigo('0'))
    this.reiniciar([])
    const turno = ++this.#vecesAbierta
    const { ventas, indice } = await borrador.leer()
    // While no file is open nobody knows which of them still stand. The next one is on its way, and reads them again.
    if (!baseLocalAbierta() || turno !== this.#vecesAbierta) return
    runInAction(() => {
      // What was scanned meanwhile stays, and on screen.
      const nuevas = this.pestanas.filter(pestana => pestana.tieneContenido)
      const abiertas = ventas.map(({ venta, nota }) => {
        const pestana = new PestanaVenta(venta)
        if (nota) pestana.fijarDocumento(nota, true)
        return pestana
      })
      if (ventas.length > 0)
        this.reiniciar([...abiertas, ...nuevas], nuevas.length > 0 ? ventas.length + this.indice : indice)
    })
    borrador.seguir()
    borrador.guardar()
    void this.reconocerCotizaciones()
  }

  /** A quote that was open when the program ended is still that quote, under its folio. */
  private async reconocerCotizaciones() {
    for (const pestana of this.pestanas) {
      if (pestana.documento || pestana.lineas.length === 0) continue
      const guardado = await buscarOpcional('ServicioVentas')
        ?.cargarVentaLocal(pestana.uuid)
        .catch(() => undefined)
      if (guardado && !esVenta(guardado) && !this.cobro.ocupado)
        // Another device may have changed it since: what is on screen is what it was then.
        runInAction(() =>
          pestana.fijarDocumento({ ...guardado, edicion: pestana.edicion || guardado.edicion }),
        )
    }
  }

  /**
   * Ends when the document on screen is the one for the next article. One whose bill is made, or that the kept ones
   * are about to replace, would take it along.
   */
  async lista(): Promise<void> {
    await this.abierta
    await when(() => !this.cobro.cuentaHecha)
  }

  /** Whether another document may come on screen. Where not, the user knows why. */
  admiteOtra(): boolean {
    if (this.cobro.ocupado) mostrarAviso('Ventas', 'Termina primero la venta que se está cobrando.')
    return !this.cobro.ocupado
  }

  /**
   * Whether it is the one on screen, and nobody is saving it or paying for it: so long a notice may offer to change it. Later the line
   * would be missing on the bill, or stand on that of the next customer.
   */
  seEdita(pestana: PestanaVenta): boolean {
    return this.actual === pestana && !this.cobro.ocupado
  }

  private reiniciar(pestanas: PestanaVenta[], indice = 0) {
    this.pestanas = pestanas.length > 0 ? pestanas : [new PestanaVenta()]
    this.indice = Math.min(indice, this.pestanas.length - 1)
  }

  /**
   * The ticket for what comes in now. One that came on screen by itself is of somebody who went for his wallet: until somebody goes on
   * with it, the next article is the next customer's.
   */
  ticketParaLoQueSigue(): PestanaVenta {
    const { actual: enEspera } = this
    const { lineas, textoDescuento } = this.#alVolver ?? {}
    const intacto = enEspera.lineas === lineas && enEspera.textoDescuento === textoDescuento
    if (this.cobro.ocupado || !intacto) return enEspera
    const titulo = this.titulos[this.indice]!
    const nuevo = new PestanaVenta()
    this.indice = this.pestanas.push(nuevo) - 1
    // Whoever waits would take the change of the last one for his.
    this.cobro.olvidarUltimo()
    mostrarBannerAviso({
      titulo: 'Ticket nuevo',
      mensaje: `${titulo} sigue en espera`,
      tono: 'info',
      segundos: 12,
      accion: {
        etiqueta: `Agregar a ${titulo}`,
        alPresionar: () => this.juntar(nuevo, enEspera),
        // Only its articles would come along.
        mientras: () =>
          this.seEdita(nuevo) &&
          nuevo.lineas.length > 0 &&
          nuevo.descuento === 0 &&
          !nuevo.comprador.cliente &&
          this.pestanas.includes(enEspera),
      },
    })
    return nuevo
  }

  /** Whoever waited is back, and takes this too. */
  private juntar(nuevo: PestanaVenta, suyo: PestanaVenta) {
    if (!this.lineas.sumarLineas(nuevo.lineas, suyo)) return
    const quedan = this.pestanas.filter(otra => otra !== nuevo)
    this.reiniciar(quedan, quedan.indexOf(suyo))
  }

  /** Somebody works on the ticket on screen. */
  seguirConEste() {
    this.#alVolver = undefined
  }

  nuevaPestana() {
    if (this.cobro.ocupado) return
    // Pressed once more: the new one is on screen already.
    if (this.indice > 0 && !this.actual.tieneContenido && this.buscador.enReposo) return
    this.pestanas.push(new PestanaVenta())
    this.indice = this.pestanas.length - 1
    this.buscador.limpiar()
  }

  /** A document from elsewhere comes on screen, in place of an empty one. */
  ponerPestana(pestana: PestanaVenta) {
    if (this.cobro.ocupado) return
    if (this.actual.tieneContenido) this.indice = this.pestanas.push(pestana) - 1
    else {
      this.soltarCobro(this.actual)
      this.pestanas[this.indice] = pestana
    }
    this.buscador.limpiar()
  }

  /** Another version of the same document. */
  ponerEnSuLugar(pestana: PestanaVenta, otra: PestanaVenta) {
    this.pestanas = this.pestanas.map(una => (una === pestana ? otra : una))
  }

  cambiarPestana(indice: number) {
    if (this.cobro.ocupado || !this.pestanas[indice]) return
    this.seguirConEste()
    // What is being typed is for the one on screen.
    if (indice === this.indice) return
    // Somebody else was served since the last sale: its change isn't for whoever is next.
    if (this.actual.lineas.length > 0 && !this.cobro.ultimo) this.cobro.olvidarUltimo()
    this.indice = indice
    this.buscador.limpiar()
  }

  /**
   * The document is finished, as `hecho` says: another open one comes on screen, or a blank one. What was typed since
   * `escrito` stood in the search field is for the next customer.
   */
  terminar(pestana: PestanaVenta, hecho?: Hecho, escrito = this.buscador.texto) {
    const quedan = this.pestanas.filter(otra => otra !== pestana)
    this.reiniciar(quedan, this.indice)
    if (this.buscador.texto === escrito) this.buscador.limpiar()
    const { lineas, textoDescuento } = this.actual
    this.#alVolver = lineas.length > 0 ? { lineas, textoDescuento } : undefined
    if (quedan.length > 0) this.avisarContinuacion(hecho)
  }

  /** The articles on screen are somebody else's, who waited. */
  private avisarContinuacion({ mensaje: hecho, accion }: Partial<Hecho> = {}) {
    const sigue = `Continuando con ticket: ${this.titulos[this.indice]}`
    const mensaje = hecho ? `${sigue} · ${hecho}` : sigue
    mostrarBannerAviso({ titulo: 'Venta en espera', mensaje, tono: 'info', segundos: 8, accion })
  }

  /** Empties the document on screen. */
  limpiarDocumento() {
    this.pestanas[this.indice] = new PestanaVenta()
    this.buscador.limpiar()
  }

  /** A charge may have been begun for it and left for later. */
  private soltarCobro({ uuid }: PestanaVenta) {
    void buscarOpcional('CobrosAbiertos')?.abandonar(uuid)
  }

  /** The button "Limpiar": asks before anything is lost. */
  async limpiarVenta() {
    if (this.cobro.ocupado) return
    // An empty one beside others has nothing to lose but its place.
    if (!this.actual.tieneContenido && this.pestanas.length > 1) {
      this.soltarCobro(this.actual)
      this.terminar(this.actual)
      return this.seguirConEste()
    }
    const { tieneContenido, notaCredito } = this.actual
    const eleccion = tieneContenido
      ? await preguntarLimpiar({ conEspera: sePuedeApartar(this), notaCredito })
      : 'limpiar'
    if (eleccion === 'en_espera') return dejarEnEspera(this)
    if (eleccion !== 'limpiar') return
    const antes = this.actual
    this.limpiarDocumento()
    this.soltarCobro(antes)
    const reponer = await descartarEnEspera(antes)
    mostrarAviso('Nueva venta', 'Venta limpiada para una nueva venta', {
      accion: antes.tieneContenido
        ? {
            etiqueta: 'Deshacer',
            alPresionar: () => this.recuperar(antes, reponer),
            mientras: () => !this.cobro.ocupado,
          }
        : undefined,
    })
  }

  /** What was cleared is back on screen; what came in since then stays open beside it. */
  private async recuperar(pestana: PestanaVenta, reponer: () => Promise<void>) {
    if (this.pestanas.includes(pestana)) return
    // Where that fails, whoever charges it is told.
    await reponer().catch(() => {})
    await when(() => !this.cobro.ocupado)
    if (this.pestanas.includes(pestana)) return
    runInAction(() => {
      const otras = this.pestanas.filter(otra => otra !== this.actual || otra.tieneContenido)
      this.reiniciar([...otras, pestana], otras.length)
      this.buscador.limpiar()
    })
  }

  /** Puts a customer on the document, and tells what the tax lists say of him. */
  async seleccionarCliente(cliente: Cliente, { comprador } = this.actual): Promise<boolean> {
    if (!cliente.idCliente) {
      mostrarAviso('Cliente', 'Ese cliente no se pudo leer: elígelo otra vez')
      return false
    }
    comprador.fijarCliente(cliente)
    if (comprador === this.actual.comprador) this.seguirConEste()
    const operacion = comprador.esCredito ? 'ventaCredito' : 'ventaContado'
    const aviso = politicaListaSat(operacion, cliente.severidadListaSat)
    if (aviso.bloquea) comprador.fijarFormaPago('CONTADO')
    if (aviso.mensaje) await avisarListaSat(aviso)
    return true
  }

  /** Whether the document on screen may be sold on credit, to a customer who is still to be named or agreed with. */
  get seFia(): boolean {
    const { comprador, notaCredito } = this.actual
    const daCredito = moduloEnUso('credito') || moduloEnUso('cobranza')
    return !notaCredito && (comprador.puedeComprarACredito || daCredito)
  }

  /** On credit, also for somebody who has no record yet: then he gets one on the way. */
  async fiar() {
    const { comprador, notaCredito } = this.actual
    if (notaCredito) return
    if (comprador.cliente) return this.cambiarFormaPago('CREDITO')
    const dicho = await this.lineas.preguntar(() => elegirDeudor(comprador.nombre))
    if (dicho && (await this.seleccionarCliente(dicho.respuesta, dicho.para)))
      await this.cambiarFormaPago('CREDITO', dicho.para)
  }

  /** He gets it for what is on this ticket: nobody has to ask for credit again. */
  private async darCredito(cliente: Cliente, pestana: PestanaVenta) {
    await abrirRegistro('/actualizar-cliente', cliente, 'credito')
    const { comprador } = pestana
    const esSuyo = this.pestanas.includes(pestana) && comprador.cliente?.idUuid === cliente.idUuid
    if (esSuyo && comprador.puedeComprarACredito) await this.cambiarFormaPago('CREDITO', pestana)
  }

  async cambiarFormaPago(formaPago: CondicionPago, pestana = this.actual) {
    const { comprador, notaCredito } = pestana
    if (notaCredito || formaPago === comprador.formaPago) return
    if (formaPago === 'CREDITO') {
      if (!comprador.puedeComprarACredito) {
        const mensaje = comprador.esPublicoGeneral
          ? 'Público en general no tiene crédito; la venta es de contado'
          : 'El cliente no tiene credito autorizado; la venta es de contado'
        const cliente = comprador.esPublicoGeneral ? undefined : comprador.cliente
        const darle = cliente && (() => void this.darCredito(cliente, pestana))
        // Whoever asks again has read it and means it; with a key in his hand he doesn't reach for the notice.
        if (darle && avisos.banner?.mensaje === mensaje) {
          avisos.retirar(mensaje)
          return darle()
        }
        const accion = darle && { etiqueta: 'Darle crédito', alPresionar: darle }
        mostrarAviso('Credito', mensaje, { accion, segundos: 8 })
        return
      }
      const aviso = politicaListaSat('ventaCredito', comprador.cliente?.severidadListaSat ?? '')
      if (aviso.bloquea) return avisarListaSat(aviso)
    }
    comprador.fijarFormaPago(formaPago)
    if (pestana === this.actual) this.seguirConEste()
  }

  agregarArticulo(articulo: Articulo, cantidad?: number, opciones?: OpcionesAgregar) {
    return this.buscador.seguir(this.lineas.agregarArticulo(articulo, cantidad, opciones))
  }

  agregarLineaLibre(concepto: string, cantidad: number, precio: number): boolean {
    return this.lineas.agregarLineaLibre(concepto, cantidad, precio)
  }

  cobrarVenta() {
    return this.cobro.cobrarVenta()
  }

  generarCotizacion(opciones?: { avisar?: boolean }) {
    return this.cobro.generarCotizacion(opciones)
  }

  /** Ends when the open documents are on disk. */
  guardado(): Promise<void> {
    return this.#borrador.vaciar()
  }

  alCerrar() {
    this.#soltar()
    this.#borrador.alCerrar()
    this.buscador.alCerrar()
  }
}

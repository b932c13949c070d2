import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { puedeSinAutorizacion } from '#business/consent/facultades'
import {
  fallaAlCobrar,
  textoAlPagar,
  trasCotizar,
  trasGuardarVenta,
  volverDe,
} from '#business/document/conVentas'
import { type DetalleVenta, esVenta, seDebe } from '#business/document/DocumentoVenta'
import { EN_EFECTIVO, type FormaPagoElegida, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { conMarcaEspera } from '#business/document/marcaEspera'
import { type OperacionFiscal, politicaListaSat } from '#business/sat/listaSat'
import { mensajeDeError } from '#data/cloud/errores'
import { medir } from '#data/medir'
import { conCuenta, esperaInternet } from '#data/sync/operaciones'
import { elegirCobro } from '#features/card-terminal/puertas'
import { mostrarPdfDocumento } from '#features/documents/puertas'
import { facturarDocumento, previaFactura, seFactura } from '#features/invoicing/puertas'
import { guardarCreditoConPermiso } from '#features/sales/changes/puertas'
import type { NuevoDocumento } from '#features/sales/ServicioVentas'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso, type OpcionesAviso } from '#ui/dialogs/avisos'
import { mostrarCampoInvalido } from '#ui/forms/mostrarCampoInvalido'
import { formatearDinero } from '#ui/text/formato'
import { cotizacionQueTermina, cotizacionVigente } from './cotizacionVigente'
import { datosDocumento } from './datosDocumento'
import { despuesDeVender } from './despuesDeVender'
import {
  autorizarCreditoExcedido,
  autorizarDescuento,
  permiteVender,
  verificarExistencias,
  verificarPrecios,
} from './guardias'
import type { PestanaVenta } from './PestanaVenta'
import { pagarConSaldoFavor } from './pagarConSaldoFavor'
import { avisarListaSat, confirmarVentaCredito, revisarCondiciones } from './preguntas'
import { revisarReloj } from './revisarReloj'

/** What became of a document, and how to see it. */
export interface Hecho {
  readonly mensaje: string
  readonly accion?: OpcionesAviso['accion']
}

interface VentaHecha {
  readonly venta: DetalleVenta
  readonly pago: FormaPagoElegida
  /** Of the document that came on screen after it. */
  readonly lineasDespues: PestanaVenta['lineas']
  /** What had moved money in the drawer last (UUID). */
  readonly movimiento: string | undefined
}

interface Caja {
  readonly actual: PestanaVenta
  readonly buscador: { readonly enCurso: Promise<unknown>; readonly texto: string }
  /** The document is finished: the next one comes on screen. */
  terminar(pestana: PestanaVenta, hecho?: Hecho, escrito?: string): void
  ponerEnSuLugar(pestana: PestanaVenta, otra: PestanaVenta): void
  seguirConEste(): void
}

/** Sooner nobody has seen that another ticket has taken the place of the one he finished. */
const MS_PARA_VER = 500

const SIN_COTIZAR = 'No se pudo generar cotizacion'
const SIN_CREDITO = 'Público en general no tiene crédito: elige un cliente con crédito'

/** Saving an open document as a sale or a quote. */
export class CobroVenta {
  /** One at a time, whatever is pressed twice. */
  ocupado = false
  /** The bill is made: what comes in from now on is for the next document. */
  cuentaHecha = false
  /** What stood in the search field by then. */
  escrito = ''
  /** When another open ticket came on screen by itself, after one that nobody paid at once. */
  #otraDesde = Number.NEGATIVE_INFINITY
  private hecho: VentaHecha | undefined
  /** How many documents were begun to be saved. */
  #turno = 0
  #dicho: Hecho | undefined
  /** What is still asked about the last sale. */
  #despues: Promise<void> | undefined

  constructor(private readonly caja: Caja) {
    makeAutoObservable<this, 'caja' | 'hecho'>(
      this,
      { caja: false, escrito: false, hecho: observableRef },
      { autoBind: true },
    )
  }

  /**
   * The sale just made, with its change, until an article comes into the document that followed it, or other cash into the drawer or
   * out of it: somebody else would take that change for his. Cancelled it is no sale any more.
   */
  get ultimo(): VentaHecha | undefined {
    const { hecho } = this
    if (hecho?.lineasDespues !== this.caja.actual.lineas) return undefined
    const hasta = movimientosCaja().findLastIndex(({ idUuid }) => idUuid === hecho.movimiento)
    // The drawer has been counted since.
    if (hecho.movimiento && hasta < 0) return undefined
    const hayOtro = movimientosCaja().some(
      ({ efectivo, documento }, lugar) =>
        lugar > hasta && (efectivo !== 0 || documento === hecho.venta.idUuid),
    )
    return hayOtro ? undefined : hecho
  }

  /** Somebody has paid something else since. */
  olvidarUltimo() {
    this.hecho = undefined
  }

  /** Whether the document on screen can be invoiced when it is charged. */
  get conFactura(): boolean {
    return !this.caja.actual.notaCredito && seFactura()
  }

  /** What the charge key does: whoever presses it wants to be paid, also for what was a quote until now. */
  async accionCobrar(): Promise<void> {
    if (this.eraParaLaAnterior()) return
    if (this.caja.actual.notaCredito) await this.guardarNotaCredito()
    else await this.cobrarVenta()
  }

  /** Charges the document on screen. Nothing when somebody went back; then the document is as it was. */
  cobrarVenta(): Promise<DetalleVenta | undefined> {
    return this.unaVez(async () => {
      const pestana = this.caja.actual
      if (!descuentoLegible(pestana) || !(await autorizarDescuento(pestana))) return
      if (!hayLineas(pestana) || !(await encargoPorCobrar(pestana)) || !(await this.vigente(pestana))) return
      if (!(await revisarReloj())) return
      await pestana.repartirLotes()
      if (!(await verificarExistencias(pestana)) || !(await verificarPrecios(pestana))) return
      if (!(await permiteListaSat(pestana))) return
      const { comprador, porPagar, sobreCredito } = pestana
      const fiada = { cliente: comprador.nombre, porPagar, sobreCredito }
      if (comprador.esCredito && !(await confirmarVentaCredito(fiada))) return
      if (!(await this.permiteCredito(pestana))) return

      // From here on the customer pays for what he was told; this, and nothing else, is saved.
      const deCotizacion = await cotizacionQueTermina(pestana)
      const nuevo = { ...this.hacerCuenta(pestana), deCotizacion }
      if (!pestana.documento) buscar('ServicioVentas').alistarVenta(nuevo)
      const pago = pestana.comprador.esCredito
        ? SIN_PAGO
        : await pagar(pestana.documento?.idUuid ?? nuevo.uuid, pestana)
      if (!pago) return
      const venta = await this.guardar(pestana, nuevo, pago)
      await this.cerrar(pestana, venta, pago)
      const pagada = await this.conSaldoFavor(venta, (pago.aFavor ?? 0) > 0)
      this.#despues = despuesDeVender(pagada)
      return pagada
    })
  }

  /** What stands on screen, on paper and in the invoice is what is still owed then. */
  private async conSaldoFavor(venta: DetalleVenta, acordado: boolean): Promise<DetalleVenta> {
    const pagada = await pagarConSaldoFavor(venta, acordado)
    if (pagada === venta) return venta
    runInAction(() => {
      if (this.hecho?.venta === venta) this.hecho = { ...this.hecho, venta: pagada }
    })
    const pago = formatearDinero(venta.saldoPendiente - pagada.saldoPendiente)
    this.decir(`${venta.folio}: pagó ${pago} con su saldo a favor`, verDocumento('Ver ticket', pagada))
    return pagada
  }

  /** The sale stands, whatever becomes of its invoice. */
  async cobrarYFacturar(): Promise<void> {
    const venta = await this.cobrarVenta()
    if (!venta) return
    await this.#despues
    if (await facturarDocumento(venta.idUuid)) return
    const hecho = seDebe(venta) ? 'guardada' : 'cobrada'
    mostrarAviso('Facturar', `La venta ${venta.folio} quedó ${hecho}; factúrala desde Historial`)
  }

  /** What the invoice would say, before anybody pays: the document is a quote from then on. */
  async previoFactura(): Promise<void> {
    const cotizacion = await this.generarCotizacion()
    if (cotizacion) await previaFactura(cotizacion)
  }

  /** A credit sale whose lines were changed: nobody pays now, the debt follows. */
  guardarNotaCredito(): Promise<DetalleVenta | undefined> {
    return this.unaVez(async () => {
      const pestana = this.caja.actual
      const { documento } = pestana
      if (!documento || !descuentoLegible(pestana) || !hayLineas(pestana)) return
      await pestana.repartirLotes()
      if (!(await verificarExistencias(pestana)) || !(await autorizarDescuento(pestana))) return
      if (!(await verificarPrecios(pestana))) return
      // Goods may always be taken off: only what he would owe more is new credit.
      if (pestana.porFiar > 0 && !(await permiteListaSat(pestana))) return
      if (!(await this.permiteCredito(pestana))) return
      // Here the owner is asked nothing: he reads it afterwards.
      const { sobreCredito } = pestana
      const rebasa = sobreCredito > 0 ? `. Rebasa su crédito por ${formatearDinero(sobreCredito)}` : ''
      const venta = await guardarCreditoConPermiso(documento, this.hacerCuenta(pestana))
      if (!venta) return
      this.decir(`Nota a crédito actualizada: ${venta.folio}${rebasa}`, verDocumento('Ver ticket', venta))
      await this.cerrar(pestana, venta)
      trasGuardarVenta({ antes: documento, ahora: venta })
      return venta
    }, 'No se pudo actualizar la nota a crédito')
  }

  /** The quote button: saves, and makes room for the next document. */
  accionCotizar(): Promise<DetalleVenta | undefined> {
    return this.unaVez(async () => {
      if (this.eraParaLaAnterior()) return
      const pestana = this.caja.actual
      const cotizacion = await this.guardarCotizacion(pestana, true)
      if (cotizacion) await this.cerrar(pestana, cotizacion)
      return cotizacion
    }, SIN_COTIZAR)
  }

  /** The same, and the quote is there to print or send. */
  async cotizarYVerPdf(): Promise<void> {
    const cotizacion = await this.accionCotizar()
    if (cotizacion) await mostrarPdfDocumento(cotizacion)
  }

  /** Saves the document as a quote and leaves it open. Why it couldn't be saved is told in any case. */
  generarCotizacion({ avisar = true } = {}): Promise<DetalleVenta | undefined> {
    return this.unaVez(() => this.guardarCotizacion(this.caja.actual, avisar), SIN_COTIZAR)
  }

  /** Puts the document aside as it is: what it takes to sell it is asked when it is charged. */
  guardarEnEspera(): Promise<DetalleVenta | undefined> {
    return this.unaVez(async () => {
      const pestana = this.caja.actual
      if (pestana.lineas.length === 0)
        return void mostrarAviso('En espera', 'Agrega al menos un artículo para dejarla en espera')
      if (!(await this.vigente(pestana))) return
      if (puedeSinAutorizacion()) runInAction(() => pestana.acordar())
      const cuenta = this.hacerCuenta(pestana)
      const descripcion = conMarcaEspera(pestana.nota)
      return buscar('ServicioVentas').guardarCotizacion({ ...cuenta, descripcion }, pestana.documento)
    }, 'No se pudo dejar en espera. El ticket sigue abierto.')
  }

  private async guardarCotizacion(pestana: PestanaVenta, avisar: boolean): Promise<DetalleVenta | undefined> {
    const { comprador, documento } = pestana
    if (!hayLineas(pestana)) return
    if (comprador.esCredito && comprador.esPublicoGeneral) return void mostrarAviso('Ventas', SIN_CREDITO)
    if (pestana.creditoExcedido)
      return void mostrarAviso('Credito', 'La cotizacion supera el credito disponible')
    if (!descuentoLegible(pestana) || !(await autorizarDescuento(pestana))) return
    if (!(await permiteListaSat(pestana)) || !(await this.vigente(pestana))) return
    if (!(await revisarCondiciones(pestana))) return
    // What only waited was none until now.
    const yaCotizada = documento !== undefined && pestana.esCotizacion
    runInAction(() => {
      pestana.hacerCotizacion()
      if (puedeSinAutorizacion()) pestana.acordar()
    })
    const cotizacion = await buscar('ServicioVentas').guardarCotizacion(this.hacerCuenta(pestana), documento)
    runInAction(() => pestana.fijarDocumento(cotizacion))
    trasCotizar(cotizacion)
    const volver = volverDe(cotizacion)
    if (avisar)
      this.decir(
        textoCotizada(cotizacion, yaCotizada),
        volver ? { accion: volver } : verDocumento('Ver PDF', cotizacion),
      )
    return cotizacion
  }

  private async guardar(pestana: PestanaVenta, nuevo: NuevoDocumento, pago: FormaPagoElegida) {
    const { documento } = pestana
    const ventas = buscar('ServicioVentas')
    const venta = await medir(
      'cobro',
      () => (documento ? ventas.confirmarCotizacion(documento, nuevo, pago) : ventas.crearVenta(nuevo, pago)),
      { lineas: nuevo.lineas.length },
    )
    const hecho = pestana.esCotizacion
      ? `Cotización convertida a venta: ${venta.folio}`
      : textoGuardada(venta.folio)
    this.decir(hecho, verDocumento('Ver ticket', venta))
    return venta
  }

  /** Once more beside the ticket that comes on screen by itself. */
  private decir(mensaje: string, opciones?: OpcionesAviso) {
    this.#dicho = { mensaje, accion: opciones?.accion }
    mostrarAviso('Ventas', mensaje, opciones)
  }

  /** The document is saved: whatever fails from here on is told, and is no failure of the sale. */
  private async cerrar(pestana: PestanaVenta, documento: DetalleVenta, pago?: FormaPagoElegida) {
    // In one step, which is drawn once: the next ticket, its free keys, and the change of the last one.
    runInAction(() => {
      this.caja.terminar(pestana, this.#dicho, this.escrito)
      if (pago)
        this.hecho = {
          venta: documento,
          pago,
          lineasDespues: this.caja.actual.lineas,
          movimiento: movimientosCaja().at(-1)?.idUuid,
        }
      else if (this.caja.actual.tieneContenido) this.#otraDesde = performance.now()
      this.liberar()
    })
  }

  /** Pressed twice: the second press would quote or charge what another customer has left open. */
  private eraParaLaAnterior(): boolean {
    return performance.now() - this.#otraDesde < MS_PARA_VER
  }

  private vigente = (pestana: PestanaVenta) =>
    cotizacionVigente(pestana, otra => this.caja.ponerEnSuLugar(pestana, otra))

  private liberar() {
    this.ocupado = false
    this.cuentaHecha = false
  }

  private async permiteCredito(pestana: PestanaVenta): Promise<boolean> {
    if (!pestana.comprador.esCredito) return true
    if (!pestana.comprador.esPublicoGeneral)
      return !pestana.creditoExcedido || autorizarCreditoExcedido(pestana)
    mostrarAviso('Ventas', SIN_CREDITO)
    return false
  }

  private hacerCuenta(pestana: PestanaVenta): NuevoDocumento {
    this.cuentaHecha = true
    // Whoever goes back once more adds what the customer still wants.
    this.caja.seguirConEste()
    this.escrito = this.caja.buscador.texto
    return datosDocumento(pestana)
  }

  private async unaVez<T>(
    accion: () => Promise<T>,
    alFallar = 'No se pudo generar venta',
  ): Promise<T | undefined> {
    if (this.ocupado) return undefined
    // The page also opens by its address.
    if (!permiteVender()) return undefined
    this.ocupado = true
    const turno = ++this.#turno
    try {
      // The key right behind a scan: in the first seconds the article is still being looked up.
      await this.caja.buscador.enCurso
      // Of whoever stands on a ticket that was kept it isn't known yet either whether he takes it on his account.
      if (this.caja.actual.comprador.idCliente > 0)
        await Promise.allSettled([buscarOpcional('ListaClientes')?.carga])
      return await accion()
    } catch (error) {
      const mensaje = mensajeDeError(error, alFallar)
      buscarOpcional('ConsolaSistema')?.logError({
        fuente: 'Ventas',
        mensaje: `generarVenta falló: ${mensaje}`,
        traza: error,
      })
      mostrarAviso('Error', mensaje, { error })
      return undefined
    } finally {
      // Once this one was saved the next may have been begun.
      if (turno === this.#turno) this.liberar()
    }
  }
}

const movimientosCaja = () => buscarOpcional('ServicioCaja')?.movimientos ?? []

/** What was saved is one click away, also where nothing is printed. */
const verDocumento = (etiqueta: string, documento: DetalleVenta): OpcionesAviso => ({
  accion: { etiqueta, alPresionar: () => void mostrarPdfDocumento(documento) },
})

function hayLineas({ lineas }: PestanaVenta): boolean {
  if (lineas.length === 0) mostrarAviso('Ventas', 'Agrega al menos un articulo')
  return lineas.length > 0
}

function descuentoLegible({ fallaDescuento, textoDescuento }: PestanaVenta): boolean {
  if (!fallaDescuento) return true
  mostrarAviso('Descuento', `“${textoDescuento.trim()}”: ${fallaDescuento}`)
  mostrarCampoInvalido('descuento')
  return false
}

/** Another till may have charged it since it was opened here. */
async function encargoPorCobrar({ encargo, uuid, porPagar }: PestanaVenta): Promise<boolean> {
  if (!encargo) return true
  const venta = await buscar('ServicioVentas').cargarVentaLocal(uuid)
  const falla =
    venta && esVenta(venta)
      ? `${encargo.titulo} ya se cobró con la venta ${venta.folio}. Limpia esta venta para seguir.`
      : porPagar < 0
        ? `Ya pagó ${formatearDinero(encargo.anticipo)}, más que esta venta. Agrega lo que falta, o cancela ${encargo.titulo} para devolverle su anticipo.`
        : await fallaAlCobrar(encargo, encargo.pedido)
  if (falla) mostrarAviso('Ventas', falla)
  return !falla
}

/** Nothing is left to pay where the deposit covers all. */
const pagar = (ticket: string, { porPagar, encargo, comprador }: PestanaVenta) =>
  encargo && porPagar === 0
    ? EN_EFECTIVO
    : elegirCobro(ticket, porPagar, {
        aFavor: comprador.cliente?.saldoFavor,
        texto: encargo && textoAlPagar(encargo),
      })

async function permiteListaSat({ comprador, notaCredito }: PestanaVenta): Promise<boolean> {
  const operacion: OperacionFiscal = comprador.esCredito ? 'ventaCredito' : 'ventaContado'
  const aviso = politicaListaSat(operacion, comprador.cliente?.severidadListaSat ?? '')
  if (aviso.bloquea && !notaCredito) comprador.fijarFormaPago('CONTADO')
  if (aviso.mensaje) await avisarListaSat(aviso)
  return !aviso.bloquea
}

function textoGuardada(folio: string): string {
  if (!conCuenta()) return `Venta guardada en este equipo: ${folio}.`
  return esperaInternet()
    ? `Venta guardada offline: ${folio}. Se subirá al tener internet.`
    : `Venta generada: ${folio}`
}

function textoCotizada({ folio, edicion }: DetalleVenta, yaEstaba: boolean): string {
  // Only what all devices can go on with goes up.
  if (edicion && esperaInternet())
    return `Cotización guardada offline: ${folio}. Se subirá al tener internet.`
  if (yaEstaba) return `Cotizacion actualizada: ${folio}`
  return conCuenta() ? `Cotizacion generada: ${folio}` : `Cotización guardada en este equipo: ${folio}.`
}

/*
 * Loads the terminal charges of a period from the cloud, lets them be filtered, and turns the
 * visible ones into a report. The constructor sets the period and starts `recargar`, which fills
 * `cobros`; the filtered list reads from there, and `documento` from the list. Each load then
 * fetches the sales behind the paid charges, because `debeDevolverse` can judge a charge just by
 * sales at hand. The functions before the class decide what counts as money, and rows and totals
 * share them so that they agree.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { estaAnulado } from '#business/document/AbonoVenta'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { estaCancelada, type ResumenVenta } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { sumarDias } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaCorta, fechaIso, formatearDinero } from '#ui/text/formato'
import {
  type CobroTerminal,
  esCobroEfectivo,
  estaPagado,
  etiquetaEstadoCobro,
  fechaDeCobro,
  formaPagoSatDeTarjeta,
  referenciaCobro,
  tieneTerminacionValida,
} from '../CobroTerminal'
import { abonoDeCobro } from '../charge/registrarAbonoDesdeCobro'
import { porReembolsar } from '../refund/formularioReembolso'

/** Money that came in, and nobody knows for what. */
export const sinAplicar = ({ estado, aplicado }: CobroTerminal): boolean => estado === 'APROBADO' && !aplicado

/**
 * An approved charge without a sale gets words of its own, since 'approved' alone would hide that
 * it still has to be tied.
 */
export const estadoConciliacion = (cobro: CobroTerminal): string =>
  sinAplicar(cobro) ? 'Aprobado sin aplicar' : etiquetaEstadoCobro(cobro.estado)

export const terminalDeCobro = ({ aliasTerminal, terminalId }: CobroTerminal): string =>
  aliasTerminal ?? terminalId

/**
 * Empty where the last digits aren't valid, so no half-masked number is shown.
 */
export const tarjetaDeCobro = (cobro: CobroTerminal): string =>
  tieneTerminacionValida(cobro) ? `${cobro.marcaTarjeta ?? 'Tarjeta'} ****${cobro.last4}` : ''

/**
 * These three give a charge's part in the sums, and 0 for one that brought no money in. A charge
 * of 100 with a fee of 3.50 and 20 refunded has a net of 76.50.
 */
const comisionDe = (cobro: CobroTerminal) => (esCobroEfectivo(cobro) ? (cobro.comision ?? 0) : 0)
const brutoDe = (cobro: CobroTerminal) => (esCobroEfectivo(cobro) ? cobro.monto : 0)
const netoDe = (cobro: CobroTerminal) =>
  esCobroEfectivo(cobro) ? cobro.monto - cobro.montoReembolsado - comisionDe(cobro) : 0

/** What charges come to; those that failed come to nothing. */
export function sumarCobros(cobros: readonly CobroTerminal[]) {
  const pagados = cobros.filter(esCobroEfectivo)
  // Rounded once, after adding up; rounding each charge first could shift the sum by cents.
  const sumar = (de: (cobro: CobroTerminal) => number) =>
    redondear2(pagados.reduce((suma, cobro) => suma + de(cobro), 0))
  const [bruto, comision] = [sumar(brutoDe), sumar(comisionDe)]
  const reembolsado = sumar(cobro => cobro.montoReembolsado)
  // The net comes from the three rounded sums and not from the rows' own nets, so the printed
  // figures work out: 100 - 0 - 3.50 = 96.50.
  return {
    pagados: pagados.length,
    bruto,
    reembolsado,
    comision,
    neto: redondear2(bruto - reembolsado - comision),
    /** That came in for nothing anybody knows of. */
    libres: pagados.filter(sinAplicar).length,
  }
}

/** What a charge is tied to, if this till has it at hand. */
export const ventaDeCobro = ({ folioVenta }: CobroTerminal): ResumenVenta | undefined =>
  buscar('ListaVentas').todos.find(({ folio }) => folio === folioVenta)

/**
 * Whether the payment on a credit sale that this charge stood for is gone: not found on the sale
 * any more, or annulled. Charges of another origin, and those whose sale isn't at hand, give
 * false, as nothing can be said of them.
 */
function seEliminoSuAbono(cobro: CobroTerminal): boolean {
  const nota = cobro.origen === 'ABONO' && ventaDeCobro(cobro)
  if (!nota) return false
  const pago = abonoDeCobro(cobro, nota)
  return !pago || estaAnulado(pago.abono)
}

/**
 * The first has no test and lets everything pass. 'aprobado' includes what 'sinAplicar' shows, and
 * 'fallidos' takes what neither brought money in nor is still waiting.
 */
const FILTROS: readonly [clave: string, etiqueta: string, pasa?: (cobro: CobroTerminal) => boolean][] = [
  ['todos', 'Todos'],
  ['sinAplicar', 'Aprobado sin aplicar', sinAplicar],
  ['aprobado', 'Aprobados', ({ estado }) => estado === 'APROBADO'],
  ['pendiente', 'Esperando pago', ({ estado }) => estado === 'PENDIENTE'],
  ['reembolsado', 'Reembolsados', ({ estado }) => ['REEMBOLSADO', 'REEMBOLSO_PARCIAL'].includes(estado)],
  ['fallidos', 'Cancelados / rechazados', cobro => !esCobroEfectivo(cobro) && cobro.estado !== 'PENDIENTE'],
]

const UNA_SEMANA = 7

/** The charges of some days, as the cloud tells them. */
export class ControladorConciliacionMp {
  cobros: readonly CobroTerminal[] = []
  desde: Date
  hasta: Date
  cargando = true
  falla: string | undefined
  readonly lista: ListaFiltrada<CobroTerminal>
  /**
   * The number of the latest load. Answers can come back in another order than they were asked
   * for, and an older one must not overwrite a newer.
   */
  #vuelta = 0
  /** What this till ties in the background shows as soon as it is. */
  readonly alCerrar = reaction(
    () => buscar('CobrosAbiertos').todos.length,
    () => this.recargar(),
  )

  constructor() {
    this.hasta = hoy()
    const { hasta } = this
    this.desde = sumarDias(hasta, -UNA_SEMANA)
    // `fuente` is a function, so the list reads charges, loading and failure anew each time and
    // doesn't keep the empty array it starts with.
    this.lista = new ListaFiltrada<CobroTerminal>({
      clave: cobro => cobro.idPagoTerminal,
      fuente: () => ({ todos: this.cobros, cargada: !this.cargando, falla: this.falla }),
      texto: cobro => [
        cobro.monto,
        cobro.folioVenta,
        referenciaCobro(cobro),
        cobro.mpOrderId,
        tarjetaDeCobro(cobro),
        terminalDeCobro(cobro),
        cobro.nombreUsuario,
      ],
      filtros: FILTROS.map(([clave, etiqueta, pasa]) => ({ clave, grupo: 'estado', etiqueta, pasa })),
    })
    // Charges are observed as one reference: they show when the array is replaced, not when it or
    // a charge in it is altered in place. This has to come before the first load, whose changes
    // would go unnoticed otherwise.
    makeAutoObservable(this, { cobros: observableRef, lista: false, alCerrar: false }, { autoBind: true })
    // Not awaited, as a constructor can't; `cargando` starts as true and tells when the first
    // answer is there.
    void this.recargar()
    void buscar('ServicioMercadoPago').refrescarConfig()
  }

  /** Sales that were taken back, as far as this till knows them. Those that were joined live on in another. */
  private get canceladas(): ReadonlySet<string> {
    // Without a sales list the set is empty. A cancelled sale with a `folioUnion` is left out,
    // because its goods and money were moved and not given back.
    const ventas = buscarOpcional('ListaVentas')?.todos ?? []
    return new Set(
      ventas.flatMap(venta => (estaCancelada(venta) && !venta.folioUnion.trim() ? venta.folio : [])),
    )
  }

  /** The customer has neither the goods nor all of his money, or owes again what he has paid. */
  debeDevolverse(cobro: CobroTerminal): boolean {
    const { folioVenta = '' } = cobro
    // A remainder of 0.009 or less counts as nothing, so 0.004 left over from rounding asks for no
    // refund, while one cent does.
    const queda = estaPagado(cobro) && porReembolsar(cobro) > 0.009
    return queda && (this.canceladas.has(folioVenta) || seEliminoSuAbono(cobro))
  }

  /** What was there stays in sight until the answer comes, and after a failure. */
  async recargar(): Promise<void> {
    this.#vuelta += 1
    const { desde, hasta } = this
    // Kept as it was at the start, to be compared with `#vuelta` once the answer is here.
    const vuelta = this.#vuelta
    this.cargando = true
    this.falla = undefined
    let falla: string | undefined
    const cobros = await buscar('ServicioMercadoPago')
      .listarCobros(desde, hasta)
      .catch(error => {
        // The rejection ends here as a text, so the code below runs for success and failure alike
        // and `cargando` is cleared in both.
        falla = mensajeDeError(error)
        return undefined
      })
    // Another period was asked for meanwhile.
    if (vuelta !== this.#vuelta) return
    // After an `await` the method's own action is over, so the changes need a new one; together in
    // it, the view sees them at once.
    runInAction(() => {
      // `undefined` stands for a failure and leaves the old charges. An empty array is an answer
      // and replaces them.
      if (cobros) this.cobros = cobros
      this.falla = falla
      this.cargando = false
    })
    // Comes after `cargando` is cleared, so the charges are in sight while their sales are still
    // being fetched.
    await this.traerVentas()
  }

  /** What a charge of long ago has paid isn't at hand; only the sale tells whether the money has to go back. */
  private async traerVentas() {
    // The same limit as in `debeDevolverse`: sales are fetched just for charges that still have
    // money to give back.
    const porSaber = this.cobros.filter(cobro => estaPagado(cobro) && porReembolsar(cobro) > 0.009)
    try {
      await buscarOpcional('ListaVentas')?.traerFolios(porSaber.flatMap(({ folioVenta }) => folioVenta ?? []))
    } catch (error) {
      // A failure here leaves the charges usable, so it ends in a notice and not in `falla`. What
      // may be wrong then is that a charge to be refunded isn't marked.
      const porque = mensajeDeError(error, 'inténtalo otra vez')
      mostrarAviso('Mercado Pago', `Puede faltar qué cobros hay que reembolsar: ${porque}`, { error })
    }
  }

  fijarPeriodo({ desde, hasta }: { desde: Date; hasta: Date }): Promise<void> {
    // Unlike a plain reload this empties the list first, or charges of the old period would stand
    // under the new dates.
    Object.assign(this, { desde, hasta, cobros: [] })
    return this.recargar()
  }

  /** As it stands after something was done with it. */
  reemplazar(cobro: CobroTerminal) {
    // Makes a new array, which the view needs to notice the change. The order stays, and a charge
    // with an unknown id changes nothing.
    this.cobros = this.cobros.map(otro => (otro.idPagoTerminal === cobro.idPagoTerminal ? cobro : otro))
  }

  /** For the accountant: what the list shows. */
  get documento(): DocumentoReporte {
    // Rows, totals and summary all come from this one array, so a filter changes the three
    // together.
    const cobros = this.lista.visibles
    const { pagados, bruto, reembolsado, comision, neto, libres } = sumarCobros(cobros)
    const filtro = FILTROS.find(([clave]) => this.lista.tieneFiltro(clave))?.[1] ?? 'Todos'
    // Spread into the money columns; the fee column sets `ancho` after the spread and so gets 0.98
    // in place of 0.87.
    const dinero = { formato: 'moneda', ancho: 0.87 } as const
    const texto = (ancho: number) => ({ formato: 'texto', ancho }) as const
    return {
      titulo: 'CONCILIACIÓN MERCADO PAGO',
      subtitulo: 'Cobros con terminal Point',
      nombreArchivo: `conciliacion_mercadopago_${fechaIso(this.desde)}_${fechaIso(this.hasta)}`,
      compacto: true,
      encabezados: [
        `Del ${fechaCorta(this.desde)} al ${fechaCorta(this.hasta)}`,
        `Filtro: ${filtro}`,
        'Bruto = importe facturado al cliente (CFDI 04/28). Neto = bruto - reembolsos - comisión MP.',
      ],
      secciones: [
        {
          titulo: '',
          columnas: [
            { etiqueta: 'Fecha', clave: 'fecha', formato: 'fechaHora', ancho: 0.95 },
            { etiqueta: 'Origen', clave: 'origen', ...texto(0.77) },
            { etiqueta: 'Venta', clave: 'folioVenta', ...texto(1.2) },
            { etiqueta: 'Folio MP', clave: 'folioMp', ...texto(1) },
            { etiqueta: 'Orden MP', clave: 'ordenMp', ...texto(0.9) },
            { etiqueta: 'Terminal', clave: 'terminal', ...texto(0.9) },
            { etiqueta: 'Tarjeta', clave: 'tarjeta', ...texto(0.9) },
            { etiqueta: 'Tarj.', clave: 'last4', ...texto(0.8) },
            { etiqueta: 'Estado', clave: 'estado', ...texto(0.95) },
            { etiqueta: 'Bruto', clave: 'bruto', ...dinero },
            { etiqueta: 'Reemb.', clave: 'reembolsado', ...dinero },
            { etiqueta: 'Comisión', clave: 'comision', ...dinero, ancho: 0.98 },
            { etiqueta: 'Neto', clave: 'neto', ...dinero },
            { etiqueta: 'Usuario', clave: 'usuario', ...texto(0.85) },
          ],
          filas: cobros.map(cobro => ({
            fecha: fechaDeCobro(cobro),
            origen: cobro.origen === 'ABONO' ? 'Abono' : 'Venta',
            folioVenta: cobro.folioVenta ?? '',
            folioMp: cobro.mpPaymentId ?? '',
            ordenMp: cobro.mpOrderId ?? '',
            terminal: terminalDeCobro(cobro),
            tarjeta: [cobro.marcaTarjeta, formaTarjeta(cobro)].filter(Boolean).join(' '),
            last4: tieneTerminacionValida(cobro) ? `****${cobro.last4}` : '',
            estado: estadoConciliacion(cobro),
            bruto: brutoDe(cobro),
            reembolsado: cobro.montoReembolsado,
            comision: comisionDe(cobro),
            neto: netoDe(cobro),
            usuario: cobro.nombreUsuario ?? '',
          })),
          totales: { fecha: '', origen: 'TOTAL', bruto, reembolsado, comision, neto },
        },
      ],
      resumen: [
        ['Cobros aprobados', String(pagados)],
        ['Cobrado bruto (facturado)', formatearDinero(bruto)],
        ['Reembolsado', formatearDinero(reembolsado)],
        ['Comisión Mercado Pago (gasto)', formatearDinero(comision)],
        ['Neto a recibir / retirar a banco', formatearDinero(neto)],
        ['Aprobados sin aplicar a venta/abono', String(libres)],
      ],
    }
  }
}

function formaTarjeta(cobro: CobroTerminal): string {
  // Code '28' is asked for first. Any other charge that brought money in counts as credit, also
  // where the kind of card isn't known, and the rest stays empty.
  if (formaPagoSatDeTarjeta(cobro) === '28') return 'Débito (28)'
  return esCobroEfectivo(cobro) ? 'Crédito (04)' : ''
}

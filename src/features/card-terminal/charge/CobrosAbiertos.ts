import { makeAutoObservable, reaction } from 'mobx'
import { ErrorApi, estaRechazado, mensajeDeError } from '#data/cloud/errores'
import { fechaDeUuid, nuevoUuid } from '#data/database/ids'
import { esObjeto, leerRealFlexible, leerTexto, mismoMonto } from '#data/database/valores'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { abrirRuta } from '#nav/routes/navegador'
import type { Soltar } from '#platform/Sistema'
import { buscar, buscarOpcional } from '#registry'
import { avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import { type CobroTerminal, estaPagado, estaTerminado, leerCobro, type OrigenCobro } from '../CobroTerminal'
import { loPagado } from './loPagado'

declare module '#registry' {
  interface Servicios {
    CobrosAbiertos: CobrosAbiertos
  }
}

/** What this till knows of a charge that isn't settled yet. */
export interface CobroAbierto {
  /** Its key: the same request charges once. */
  readonly idUuid: string
  readonly numero: number
  /** UUID of the ticket that it pays, or of the credit sale, and of no other. Empty: that was cleared away. */
  readonly ticket: string
  readonly origen: OrigenCobro
  readonly monto: number
  /** What the customer gave in cash besides. */
  readonly efectivo: number
  readonly terminalId: string
  /** As the cloud last told it; nothing until it has answered. */
  readonly cobro?: CobroTerminal
}

export interface PedidoCobro {
  readonly ticket: string
  readonly origen: OrigenCobro
  readonly monto: number
  readonly efectivo?: number
  /** Missing: by a payment link. */
  readonly terminalId?: string
}

/** A charge that pays a ticket, with the cash that was given besides. */
export interface CobroAnterior {
  readonly cobro: CobroTerminal
  readonly efectivo: number
}

const UN_DIA = 86_400_000
const ENTRE_REVISIONES = 30_000
/** A charge that was just approved is about to be saved with its sale. */
const RECIENTE = 120_000
const AVISO = 'Mercado Pago'

/** The cloud has looked at it, and there is no charge. After a first try that may have got through it must say so itself. */
function sinCobro(error: unknown, primera: boolean): boolean {
  if (!(error instanceof ErrorApi)) return false
  if (error.estado === 409) return !error.codigo.startsWith('idempotency')
  return estaRechazado(error) && (primera || (error.estado !== undefined && error.estado !== 403))
}

/**
 * Each charge is written down before it is asked for, and stays until it is tied to what it paid, refused or given back.
 * So a lost answer, a closed window or a restart neither charges twice nor loses money that a customer has paid.
 */
export class CobrosAbiertos {
  readonly #lista = new RegistrosEquipo<CobroAbierto>({
    tipo: 'cobro_terminal',
    titulo: 'Cobro con terminal',
    nombre: ({ monto }) => `Cobro ${formatearDinero(monto)}`,
    leer: (campos, numero) => ({
      idUuid: leerTexto(campos.id),
      numero,
      ticket: leerTexto(campos.ticket),
      origen: campos.origen === 'ABONO' ? 'ABONO' : 'VENTA',
      monto: leerRealFlexible(campos.monto) ?? 0,
      efectivo: leerRealFlexible(campos.efectivo) ?? 0,
      terminalId: leerTexto(campos.terminalId),
      cobro: esObjeto(campos.cobro) ? leerCobro(campos.cobro) : undefined,
    }),
    escribir: ({ ticket, origen, monto, efectivo, terminalId, cobro }) => ({
      ticket,
      origen,
      monto,
      efectivo,
      terminalId,
      cobro: cobro ?? null,
    }),
  })
  /** What was told of charges that paid nothing. */
  readonly #avisados = new Map<number, string>()
  #revision: Promise<void> | undefined

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get todos(): readonly CobroAbierto[] {
    return this.#lista.todos
  }

  private async deTicket(ticket: string): Promise<readonly CobroAbierto[]> {
    await this.#lista.carga
    return this.#lista.todos.filter(abierto => abierto.ticket === ticket)
  }

  /** What this till keeps of a charge. */
  deCobro({ idPagoTerminal }: Pick<CobroTerminal, 'idPagoTerminal'>): CobroAbierto | undefined {
    return this.#lista.todos.find(({ cobro }) => cobro?.idPagoTerminal === idPagoTerminal)
  }

  /** A charge was asked for, and whether it was made is still open. */
  sinContestar(ticket: string): boolean {
    return this.#lista.todos.some(abierto => abierto.ticket === ticket && !abierto.cobro)
  }

  /** Sends a charge to a terminal, or makes a link for it. */
  async cobrar({
    ticket,
    origen,
    monto,
    efectivo = 0,
    terminalId = '',
  }: PedidoCobro): Promise<CobroTerminal> {
    for (const anterior of await this.deTicket(ticket)) {
      // The cashier was offered that one, and takes another.
      if (anterior.cobro && estaPagado(anterior.cobro)) continue
      const mismo =
        mismoMonto(anterior.monto, monto) &&
        mismoMonto(anterior.efectivo, efectivo) &&
        anterior.terminalId === terminalId
      // The answer to the first try may have been lost: that one is asked for again, and no second one.
      const cobro = await (mismo ? this.consultar(anterior) : this.cerrar(anterior))
      if (estaTerminado(cobro)) continue
      if (mismo) return cobro
      const suyo = formatearDinero(cobro.monto)
      throw new Error(
        estaPagado(cobro)
          ? `El cliente ya pagó ${suyo} con el cobro anterior.`
          : `El cobro anterior de ${suyo} sigue ${cobro.terminalId ? 'en la terminal: cancélalo ahí.' : 'abierto.'}`,
      )
    }
    const idUuid = nuevoUuid()
    const nuevo = { ...this.#lista.nuevo({ idUuid }), ticket, origen, monto, efectivo, terminalId }
    return this.pedir(await this.#lista.guardar(nuevo), true)
  }

  private async pedir(abierto: CobroAbierto, primera = false): Promise<CobroTerminal> {
    const { origen, monto, terminalId, idUuid } = abierto
    try {
      const datos = { origen, monto, ...(terminalId && { terminalId }) }
      return await this.anotar(
        await buscar('ServicioMercadoPago').crearCobro(datos, `mp-cobro-${idUuid}`),
        abierto,
      )
    } catch (error) {
      if (sinCobro(error, primera)) await this.#lista.borrar([abierto])
      throw error
    }
  }

  /** Keeps how it stands now. One with which nothing is open any more is forgotten. */
  async anotar(dicho: CobroTerminal, abierto = this.deCobro(dicho)): Promise<CobroTerminal> {
    if (!abierto) return dicho
    // The digits that were typed here are known to nobody else, and a link may be told only when it is made.
    const { last4, initPoint } = abierto.cobro ?? {}
    const cobro = { ...dicho, last4: dicho.last4 ?? last4, initPoint: dicho.initPoint ?? initPoint }
    if (estaTerminado(cobro)) await this.soltar(cobro, abierto)
    else await this.#lista.guardar({ ...abierto, cobro })
    return cobro
  }

  /** A charge that was made elsewhere, or for another credit sale, has become a payment on this one here. */
  async adoptar(cobro: CobroTerminal, ticket: string): Promise<void> {
    await this.#lista.carga
    const { monto, terminalId } = cobro
    const abierto = this.deCobro(cobro) ?? { ...this.#lista.nuevo(), monto, terminalId, cobro }
    await this.#lista.guardar({ ...abierto, ticket, origen: 'ABONO' })
    await this.revisar()
  }

  /** How a charge stands. */
  private async consultar(abierto: CobroAbierto): Promise<CobroTerminal> {
    const { cobro } = abierto
    if (!cobro) return this.pedir(abierto)
    try {
      return await this.seguir(cobro)
    } catch (error) {
      // What was paid was paid, also without a line.
      if (estaPagado(cobro)) return cobro
      throw error
    }
  }

  /** The same for whoever watches it. With `refrescar` the cloud asks anew. */
  async seguir(cobro: CobroTerminal, refrescar = false): Promise<CobroTerminal> {
    const { idPagoTerminal: id } = cobro
    return this.anotar(await buscar('ServicioMercadoPago').obtenerCobro(id, { refrescar }))
  }

  /** Whether anything was begun for this ticket before: mostly nothing, and nobody asks the cloud. */
  async tieneDe(ticket: string): Promise<boolean> {
    return (await this.deTicket(ticket)).length > 0
  }

  /** What was begun for this ticket before and has brought money in, or still may. */
  async anterioresDe(ticket: string): Promise<readonly CobroAnterior[]> {
    const vivos: CobroAnterior[] = []
    for (const abierto of await this.deTicket(ticket)) {
      const cobro = await this.consultar(abierto)
      // One that has paid already only waits to be tied.
      if (!estaTerminado(cobro) && !(await loPagado(abierto, cobro))?.conEste)
        vivos.push({ cobro, efectivo: abierto.efectivo })
    }
    return vivos
  }

  /** The answer tells whether the customer was quicker. */
  async cancelar(cobro: CobroTerminal): Promise<CobroTerminal> {
    return this.anotar(await buscar('ServicioMercadoPago').cancelarCobro(cobro.idPagoTerminal))
  }

  private async cerrar(abierto: CobroAbierto): Promise<CobroTerminal> {
    const cobro = await this.consultar(abierto)
    return cobro.estado === 'PENDIENTE' ? this.cancelar(cobro) : cobro
  }

  /** The ticket is cleared away: nobody pays for it any more, and who has paid gets his money back. */
  async abandonar(ticket: string): Promise<void> {
    for (const abierto of await this.deTicket(ticket)) {
      const cobro = await this.cerrar(abierto).catch(() => undefined)
      // Without a line, or while the terminal holds on to it, it stays open, for no ticket, until it can be taken back.
      if (!cobro || cobro.estado === 'PENDIENTE')
        await this.#lista.guardar({ ...abierto, cobro: cobro ?? abierto.cobro, ticket: '' })
      else if (estaPagado(cobro)) this.avisar(cobro, avisoQuitado(cobro))
    }
  }

  /** Looks after what is open for as long as there is any, and at once when the cloud has learnt of what it paid. */
  vigilar(): Soltar {
    const reloj = setInterval(() => void this.revisar(), ENTRE_REVISIONES)
    const soltar = reaction(
      () => this.#lista.todos.length > 0 && buscarOpcional('ColaOutbox')?.pendientes === 0,
      listo => void (listo && this.revisar()),
      { fireImmediately: true },
    )
    return () => {
      soltar()
      clearInterval(reloj)
    }
  }

  /** Ties charges to what they paid, as soon as the cloud knows that, and tells of those that paid nothing. */
  revisar(): Promise<void> {
    this.#revision ??= this.revisarTodos().finally(() => {
      this.#revision = undefined
    })
    return this.#revision
  }

  private async revisarTodos() {
    await this.#lista.carga
    if (!this.#lista.todos.length || !buscarOpcional('EstadoSesion')?.token) return
    for (const abierto of this.#lista.todos) {
      try {
        await this.revisarUno(abierto)
      } catch {
        // Without a line it stays open, and is looked at again.
      }
    }
  }

  private async revisarUno(abierto: CobroAbierto) {
    const { cobro, idUuid } = abierto
    // Asking for it would charge somebody who left long ago. If it got through, the reconciliation shows it.
    if (!cobro) {
      if (Date.now() - fechaDeUuid(idUuid).getTime() > UN_DIA) await this.#lista.borrar([abierto])
      return
    }
    const pagado = await loPagado(abierto, cobro)
    if (pagado?.conEste) {
      this.callar(cobro)
      if (pagado.subido) await this.ligar(cobro, pagado)
      return
    }
    const actual = await this.consultar(abierto)
    if (actual.estado === 'PENDIENTE') {
      // Nobody owes it any more.
      if (pagado || !abierto.ticket) await this.cancelar(actual)
    } else if (estaPagado(actual)) this.avisarSinVenta(actual, abierto, pagado?.folio)
  }

  private async ligar(cobro: CobroTerminal, { folio, uuidAbono }: { folio: string; uuidAbono?: string }) {
    try {
      await buscar('ServicioMercadoPago').aplicarCobro(cobro.idPagoTerminal, { folio, uuidAbono })
    } catch (error) {
      if (!sinCobro(error, false)) throw error
      const que = uuidAbono ? `El abono a ${folio}` : `La venta ${folio}`
      const mensaje = `${que} se guardó, pero el cobro de terminal no se ligó: ${mensajeDeError(error)} Revísalo en Conciliación Mercado Pago.`
      avisarConciliacion(mensaje)
    }
    await this.soltar(cobro)
  }

  /** It has paid something after all, or went back. */
  private callar({ idPagoTerminal }: CobroTerminal) {
    avisos.retirar(this.#avisados.get(idPagoTerminal) ?? '')
  }

  private async soltar(cobro: CobroTerminal, abierto = this.deCobro(cobro)) {
    this.callar(cobro)
    if (abierto) await this.#lista.borrar([abierto])
  }

  /** `pagada`: what it was for has been paid in another way. */
  private avisarSinVenta(cobro: CobroTerminal, { ticket, origen }: CobroAbierto, pagada?: string) {
    const { idPagoTerminal: id, fechaAprobacion } = cobro
    const reciente = !pagada && Date.now() - Number(fechaAprobacion ?? 0) < RECIENTE
    if (this.#avisados.has(id) || reciente) return
    const monto = formatearDinero(cobro.monto)
    const deVenta = pagada
      ? `El cliente pagó ${monto}, y ${pagada} se guardó con otra forma de pago. Lígalo o reembólsalo.`
      : ticket
        ? `El cliente ya pagó ${monto}. Pulsa Cobrar en su ticket, o reembólsalo.`
        : avisoQuitado(cobro)
    const deAbono = pagada
      ? `El cliente pagó ${monto} que ${pagada} ya no debía. Abónalo a otra nota o reembólsalo.`
      : `El cliente ya pagó ${monto} de ${buscar('ListaVentas').porUuid(ticket)?.folio}: falta registrar su abono.`
    this.avisar(cobro, origen === 'ABONO' ? deAbono : deVenta)
  }

  private avisar({ idPagoTerminal }: CobroTerminal, mensaje: string) {
    this.#avisados.set(idPagoTerminal, mensaje)
    avisarConciliacion(mensaje)
  }
}

const avisoQuitado = ({ monto }: CobroTerminal) =>
  `El ticket que quitaste ya estaba pagado: ${formatearDinero(monto)}. Reembólsalo.`

const avisarConciliacion = (mensaje: string) =>
  mostrarBannerAviso({
    titulo: AVISO,
    mensaje,
    tono: 'aviso',
    segundos: 20,
    insiste: true,
    accion: { etiqueta: 'Conciliación', alPresionar: () => abrirRuta('/conciliacion-mercadopago') },
  })

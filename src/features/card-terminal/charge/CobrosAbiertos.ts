import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { estaRechazado } from '#data/cloud/errores'
import { nuevoUuid } from '#data/database/ids'
import { leerEnteroFlexible, leerRealFlexible, leerTexto, textoONulo } from '#data/database/valores'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { buscar, buscarOpcional } from '#registry'
import { type CobroTerminal, esCobroEfectivo } from '../CobroTerminal'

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
  /** The ticket that it pays, and no other. */
  readonly ticket: string
  readonly origen: string
  readonly monto: number
  readonly terminalId: string
  /** Unknown until the cloud has answered. */
  readonly idPagoTerminal?: number
  /** Folio and UUID of the sale that was saved with it. */
  readonly folio?: string
  readonly venta?: string
}

export interface PedidoCobro {
  readonly ticket: string
  readonly origen: 'VENTA' | 'ABONO'
  readonly monto: number
  readonly terminalId?: string
}

type VentaCobrada = Pick<ResumenVenta, 'folio' | 'idUuid'>

/**
 * Each charge is written down before it is asked for, and stays until it is tied to its sale, refused or given back. So a
 * lost answer, a closed window or a restart neither charges twice nor loses money that a customer has paid.
 */
export class CobrosAbiertos {
  private readonly lista = new RegistrosEquipo<CobroAbierto>({
    tipo: 'cobro_terminal',
    nombre: ({ monto }) => `Cobro $${monto.toFixed(2)}`,
    leer: (campos, numero) => ({
      idUuid: leerTexto(campos.id),
      numero,
      ticket: leerTexto(campos.ticket),
      origen: leerTexto(campos.origen),
      monto: leerRealFlexible(campos.monto) ?? 0,
      terminalId: leerTexto(campos.terminalId),
      idPagoTerminal: leerEnteroFlexible(campos.idPagoTerminal) || undefined,
      folio: textoONulo(campos.folio),
      venta: textoONulo(campos.venta),
    }),
    escribir: ({ ticket, origen, monto, terminalId, idPagoTerminal, folio, venta }) => ({
      ticket,
      origen,
      monto,
      terminalId,
      idPagoTerminal: idPagoTerminal ?? null,
      folio: folio ?? null,
      venta: venta ?? null,
    }),
  })

  get carga(): Promise<unknown> {
    return this.lista.carga
  }

  get todos(): readonly CobroAbierto[] {
    return this.lista.todos
  }

  private deTicket(ticket: string): CobroAbierto | undefined {
    return this.lista.todos.find(cobro => cobro.ticket === ticket && cobro.folio === undefined)
  }

  private async pedir(abierto: CobroAbierto): Promise<CobroTerminal> {
    const { origen, monto, terminalId, idUuid } = abierto
    try {
      const datos = { origen, monto, ...(terminalId && { terminalId }) }
      const cobro = await buscar('ServicioMercadoPago').crearCobro(datos, `mp-cobro-${idUuid}`)
      await this.lista.guardar({ ...abierto, idPagoTerminal: cobro.idPagoTerminal }, abierto)
      return cobro
    } catch (error) {
      if (estaRechazado(error)) await this.lista.borrar([abierto])
      throw error
    }
  }

  /** Sends a charge to a terminal, or makes a link for it. */
  async cobrar({ ticket, origen, monto, terminalId = '' }: PedidoCobro): Promise<CobroTerminal> {
    await this.lista.carga
    // The answer to the first try may have been lost: that one is asked for again, not another one.
    const anterior = this.deTicket(ticket)
    if (anterior) return this.consultar(anterior)
    const idUuid = nuevoUuid()
    const nuevo = { ...this.lista.nuevo({ idUuid }), ticket, origen, monto, terminalId }
    return this.pedir(await this.lista.guardar(nuevo))
  }

  /** How a charge stands. One that came to nothing is forgotten. */
  async consultar(abierto: CobroAbierto): Promise<CobroTerminal> {
    const cobro = abierto.idPagoTerminal
      ? await buscar('ServicioMercadoPago').obtenerCobro(abierto.idPagoTerminal)
      : await this.pedir(abierto)
    if (cobro.estado !== 'PENDIENTE' && !esCobroEfectivo(cobro)) await this.soltar(cobro)
    return cobro
  }

  /** The charge of this ticket that was begun before, if money may have come in with it. */
  async pendienteDe(ticket: string): Promise<CobroTerminal | undefined> {
    await this.lista.carga
    const abierto = this.deTicket(ticket)
    if (!abierto) return undefined
    const cobro = await this.consultar(abierto)
    return cobro.estado === 'PENDIENTE' || esCobroEfectivo(cobro) ? cobro : undefined
  }

  /** Nothing is open with it any more. */
  async soltar({ idPagoTerminal }: Pick<CobroTerminal, 'idPagoTerminal'>): Promise<void> {
    await this.lista.borrar(this.lista.todos.filter(cobro => cobro.idPagoTerminal === idPagoTerminal))
  }

  async cancelar(cobro: CobroTerminal): Promise<CobroTerminal> {
    const hecho = await buscar('ServicioMercadoPago').cancelarCobro(cobro.idPagoTerminal)
    if (!esCobroEfectivo(hecho) && hecho.estado !== 'PENDIENTE') await this.soltar(hecho)
    return hecho
  }

  /** The sale that it paid is saved: from now on it waits to be tied to it. */
  async anotarVenta(idPagoTerminal: number, { folio, idUuid: venta }: VentaCobrada): Promise<void> {
    await this.lista.carga
    const abierto = this.lista.todos.find(cobro => cobro.idPagoTerminal === idPagoTerminal)
    if (abierto) await this.lista.guardar({ ...abierto, folio, venta }, abierto)
  }

  /** Ties charges to their sales, as soon as the cloud knows those. What it refuses is left for the reconciliation. */
  async ligar(): Promise<void> {
    if (!buscarOpcional('EstadoSesion')?.token) return
    await this.lista.carga
    for (const abierto of this.lista.todos) {
      const { folio, venta, idPagoTerminal } = abierto
      if (!folio || !venta || !idPagoTerminal) continue
      if (buscarOpcional('ListaVentas')?.porUuid(venta)?.pendienteSubir) continue
      try {
        await this.soltar(await buscar('ServicioMercadoPago').aplicarCobro(idPagoTerminal, folio))
      } catch (error) {
        if (estaRechazado(error)) await this.lista.borrar([abierto])
      }
    }
  }
}

import { makeAutoObservable } from 'mobx'
import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { estaCancelada, esVenta, type ResumenVenta, seDebe, seFio } from '#business/document/DocumentoVenta'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { prepararPagoCinta } from '#features/accounts/pagarCinta'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fallaAlMarcar } from '../changes/unirNotas'
import { debidaDesde } from '../debidaDesde'
import { porCobrar } from '../porCobrar'
import { descontarVentas, liquidarVentas } from '../registrarAbono'

/** What one customer bought on credit, and which of these sales he is paying now. */
export class NotasCliente {
  /** By UUID. */
  private elegida = ''
  /** He is about to pay it: the cursor belongs into the amount, unless somebody only looks through the notes. */
  pagando = true
  #intento = nuevoUuid()
  /** Ends when his old notes are there, too: until then their debt looks like one of his tape. */
  readonly carga: Promise<void>
  readonly lista: ListaFiltrada<ResumenVenta>

  constructor(
    readonly cliente: Pick<Cliente, 'idUuid' | 'idCliente'>,
    elegida = '',
  ) {
    this.elegida = elegida
    this.lista = new ListaFiltrada<ResumenVenta>({
      fuente: () => {
        const { cargada, falla } = buscar('ListaVentas')
        return { todos: this.notas, cargada, falla }
      },
      texto: v => [v.folio, v.descripcion, v.total, v.saldoPendiente],
      ordenes: {
        fecha: { etiqueta: 'Más antiguas', por: v => v.fechaDocumento },
        vence: { etiqueta: 'Vencen primero', por: v => (v.vence && debidaDesde(v)) ?? new Date(8.64e15) },
        saldo: { etiqueta: 'Mayor saldo', por: v => v.saldoPendiente, descendente: true },
      },
      filtros: [
        { clave: 'todas', grupo: 'cuales', etiqueta: 'Todas' },
        {
          clave: 'saldo',
          grupo: 'cuales',
          etiqueta: 'Con saldo',
          pasa: seDebe,
          sinNada: 'No debe ninguna nota',
        },
        { clave: 'pagadas', grupo: 'cuales', etiqueta: 'Pagadas', pasa: v => !seDebe(v) },
      ],
      fallaAlMarcar,
    })
    makeAutoObservable(this, { cliente: false, lista: false, carga: false }, { autoBind: true })
    this.lista.empezarCon('saldo')
    this.carga = buscar('ListaVentas').traerDeCliente(cliente.idCliente)
  }

  private get notas(): readonly ResumenVenta[] {
    return buscar('ListaVentas')
      .deCliente(this.cliente.idCliente)
      .filter(venta => esVenta(venta) && !estaCancelada(venta) && seFio(venta))
  }

  get pendientes(): readonly ResumenVenta[] {
    return this.notas.filter(seDebe)
  }

  /** The sale that he pays: also one that he has just paid, for its receipt. The only one needs no choosing. */
  get actual(): ResumenVenta | undefined {
    const [unica, ...otras] = this.pendientes
    return this.notas.find(({ idUuid }) => idUuid === this.elegida) ?? (otras.length ? undefined : unica)
  }

  /** `pagando`: the cursor goes into the amount. */
  elegir({ idUuid }: ResumenVenta, pagando = this.pagando) {
    this.pagando = pagando
    this.elegida = idUuid
  }

  recorrer(venta: ResumenVenta) {
    this.elegir(venta, false)
  }

  /** What he would have to pay for all his notes. */
  get deNotas(): number {
    return porCobrar(this.pendientes)
  }

  /** What his notes say beyond that: it is paid by what was too much on his tape, or on another note. */
  get yaPagado(): number {
    const suman = this.pendientes.reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0)
    return redondear2(suman - this.deNotas)
  }

  /** All that he owes, on his tape too. */
  get porLiquidar(): number {
    return Math.max(0, buscar('ListaClientes').porUuid(this.cliente.idUuid)?.deudaCliente ?? this.deNotas)
  }

  /** Beside his notes. */
  get deCinta(): number {
    return redondear2(this.porLiquidar - this.deNotas)
  }

  async liquidarTodo(metodoPago: string): Promise<readonly AbonoCobrado[]> {
    await this.carga
    const { deCinta } = this
    const de = { uuid: this.#intento, fecha: new Date() }
    const cliente = deCinta > 0.009 && buscar('ListaClientes').porUuid(this.cliente.idUuid)
    const cinta = cliente
      ? await prepararPagoCinta(cliente, { monto: deCinta, metodoPago, ...de })
      : { partes: [], movimientos: [] }
    const pagos = await liquidarVentas(
      this.pendientes,
      { metodoPago, nota: 'Liquidación total cliente', ...de },
      cinta.partes,
    )
    this.#intento = nuevoUuid()
    return [...pagos, ...cinta.movimientos]
  }

  /** Takes something off all that he owes, whichever note it was for. */
  async descontar(
    monto: number,
    motivo: string,
    permiso: Permiso<'acc.ventas.ajustar_saldo'>,
  ): Promise<void> {
    await this.carga
    const { deNotas } = this
    const de = { uuid: this.#intento, fecha: new Date() }
    const resto = redondear2(monto - deNotas)
    const cliente = resto > 0.009 && buscar('ListaClientes').porUuid(this.cliente.idUuid)
    const cinta = cliente
      ? await prepararPagoCinta(cliente, { monto: resto, metodoPago: '', concepto: motivo, ...de }, permiso)
      : { partes: [] }
    await descontarVentas(
      this.pendientes,
      { monto: Math.min(monto, deNotas), nota: motivo, ...de },
      permiso,
      cinta.partes,
    )
    this.#intento = nuevoUuid()
  }
}

import { makeAutoObservable } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { estaCancelada, esVenta, type ResumenVenta, seDebe, seFio } from '#business/document/DocumentoVenta'
import { nuevoUuid } from '#data/database/ids'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { porCobrar } from '../porCobrar'
import { liquidarVentas } from '../registrarAbono'

/** What one customer bought on credit, and which of these sales he is paying now. */
export class NotasCliente {
  /** By UUID. */
  private elegida = ''
  /** He is about to pay it: the cursor belongs into the amount, unless somebody only looks through the notes. */
  pagando = true
  private intento = nuevoUuid()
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
        vence: { etiqueta: 'Vencen primero', por: v => v.vence ?? new Date(8.64e15) },
        saldo: { etiqueta: 'Mayor saldo', por: v => v.saldoPendiente, descendente: true },
      },
      filtros: [
        { clave: 'saldo', grupo: 'cuales', etiqueta: 'Con saldo', pasa: seDebe },
        { clave: 'pagadas', grupo: 'cuales', etiqueta: 'Pagadas', pasa: v => !seDebe(v) },
        { clave: 'todas', grupo: 'cuales', etiqueta: 'Todas' },
      ],
    })
    makeAutoObservable<this, 'intento'>(
      this,
      { cliente: false, lista: false, intento: false },
      { autoBind: true },
    )
    this.lista.alternar(this.lista.filtros[0]!)
    void buscar('ListaVentas').traerDeCliente(cliente.idCliente)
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

  /** What he would have to pay for all of them. */
  get porLiquidar(): number {
    return porCobrar(this.pendientes)
  }

  async liquidarTodo(metodoPago: string) {
    const pagos = await liquidarVentas(this.pendientes, {
      metodoPago,
      nota: 'Liquidación total cliente',
      uuid: this.intento,
    })
    this.intento = nuevoUuid()
    return pagos
  }
}

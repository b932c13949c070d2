import { type Cliente, leerCliente, tieneSaldo } from '#business/customer/Cliente'
import { numeroDeFila, uuidDeCliente } from '#data/database/ids'
import { documentosDe, type FilaDocumento } from '#data/database/RepositorioLocal'
import { redondear2 } from '#data/database/valores'
import { SALDO_FAVOR } from '#data/ledger/asientosDeFilas'
import { SumasLibro } from '#data/ledger/SumasLibro'
import type { CambiosTabla } from '#data/sync/Cambios'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaClientes: ListaClientes
  }
}

const nuevasSumas = () => ({
  deudas: new SumasLibro('cliente', redondear2),
  favor: new SumasLibro(SALDO_FAVOR, redondear2),
})

/**
 * All customers of the business in force, hidden ones included, with what they owe and have in their favour now. Who was deleted
 * is among them from the moment that he has an account, as when a till without internet sold to him on credit.
 */
export class ListaClientes extends ListaEnMemoria<Cliente> {
  private sumas = nuevasSumas()
  /** Who was deleted and owes nothing. */
  private borrados = new Map<string, Cliente>()

  constructor() {
    super('cliente', { codigo: c => [c.rfcCliente.trim().toUpperCase()].filter(Boolean) })
    this.seguir('cliente_cache', cambios => this.alCambiarClientes(cambios))
    this.seguir('libro_sumas', cambios => this.alCambiarSaldos(cambios))
  }

  protected override vaciar() {
    this.sumas = nuevasSumas()
    this.borrados = new Map()
  }

  protected async *leerRegistros(base: BaseAbierta) {
    await this.sumas.favor.leer(base)
    await this.sumas.deudas.leerSueltas(base, 'cliente_cache')
    for await (const filas of buscar('RepositorioLocal').documentos('cliente_cache'))
      yield () => this.conCuenta(filas.map(fila => this.leer(fila)))
  }

  private leer({ localId, serverId, suma, datos }: FilaDocumento): Cliente {
    const idUuid = uuidDeCliente(localId)
    const idCliente = numeroDeFila('cliente', idUuid, serverId)
    if (idUuid !== localId || idCliente !== serverId)
      this.reparaciones.push(
        {
          sql: 'UPDATE OR IGNORE cliente_cache SET localId = ?, serverId = ? WHERE localId = ?',
          args: [idUuid, idCliente, localId],
        },
        { sql: 'UPDATE libro SET de = ? WHERE de = ?', args: [idUuid, localId] },
      )
    if (suma !== undefined) this.sumas.deudas.fijar(idUuid, suma)
    return this.conSaldos({ ...leerCliente(datos), idUuid, idCliente })
  }

  private conCuenta(clientes: readonly Cliente[]): Cliente[] {
    return clientes.filter(cliente => {
      const cuenta = !cliente.borradoEn || tieneSaldo(cliente)
      if (cuenta) this.borrados.delete(cliente.idUuid)
      else this.borrados.set(cliente.idUuid, cliente)
      return cuenta
    })
  }

  /** Also one who was deleted. */
  guardado(uuid: string): Cliente | undefined {
    return this.porUuid(uuid) ?? this.borrados.get(uuid)
  }

  /**
   * Two tills without internet may each take the whole debt, or give back the same money: what is too much on one side
   * stands on the other.
   */
  private conSaldos(cliente: Cliente): Cliente {
    const deuda = this.sumaDe(cliente)
    const saldoFavor = redondear2(Math.max(0, this.sumas.favor.de(cliente.idUuid)) + Math.max(0, -deuda))
    return { ...cliente, deudaCliente: Math.max(0, deuda), saldoFavor }
  }

  private sumaDe({ idUuid }: Pick<Cliente, 'idUuid'>): number {
    return redondear2(this.sumas.deudas.de(idUuid) + Math.max(0, -this.sumas.favor.de(idUuid)))
  }

  /** All that his account comes to: what he owes, or below 0 what he paid beyond it. */
  cuentaDe(cliente: Pick<Cliente, 'idUuid'>): number {
    // The sums change together with his record.
    void this.porUuid(cliente.idUuid)
    return this.sumaDe(cliente)
  }

  private alCambiarClientes({ guardadas, borradas }: CambiosTabla) {
    this.quitar(borradas.map(fila => String(fila.localId)))
    const clientes = documentosDe('cliente_cache', guardadas).map(fila => this.leer(fila))
    const vivos = this.conCuenta(clientes)
    this.quitar(clientes.map(({ idUuid }) => idUuid).filter(uuid => this.borrados.has(uuid)))
    this.poner(vivos)
  }

  private alCambiarSaldos(cambios: CambiosTabla) {
    const { deudas, favor } = this.sumas
    this.ponerSaldos([...deudas.anotar(cambios), ...favor.anotar(cambios)])
  }

  protected override async leerSumas(base: BaseAbierta) {
    const { deudas, favor } = this.sumas
    this.ponerSaldos([...(await deudas.leer(base)), ...(await favor.leer(base))])
  }

  private ponerSaldos(uuids: readonly string[]) {
    const clientes = [...new Set(uuids)].flatMap(uuid => this.guardado(uuid) ?? [])
    // Whoever pays his last debt now stays in sight until the program ends: his receipt names him.
    this.poner(
      clientes
        .map(cliente => this.conSaldos(cliente))
        .filter(cliente => this.porUuid(cliente.idUuid) || this.conCuenta([cliente]).length),
    )
  }
}

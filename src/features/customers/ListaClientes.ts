import { type Cliente, leerCliente } from '#business/customer/Cliente'
import { numeroDeFila, uuidDeNombre, uuidONulo } from '#data/database/ids'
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

/** All customers of the business in force, hidden ones included, with what they owe and have in their favour now. */
export class ListaClientes extends ListaEnMemoria<Cliente> {
  private sumas = nuevasSumas()

  constructor() {
    super('cliente', { codigo: c => [c.rfcCliente.trim().toUpperCase()].filter(Boolean) })
    this.seguir('cliente_cache', cambios => this.alCambiarClientes(cambios))
    this.seguir('libro_sumas', cambios => this.alCambiarSaldos(cambios))
  }

  protected override vaciar() {
    this.sumas = nuevasSumas()
  }

  protected async *leerRegistros(base: BaseAbierta) {
    await this.sumas.favor.leer(base)
    await this.sumas.deudas.leerSueltas(base, 'cliente_cache')
    for await (const filas of buscar('RepositorioLocal').documentos('cliente_cache'))
      yield () => filas.map(fila => this.leer(fila))
  }

  private leer({ localId, serverId, suma, datos }: FilaDocumento): Cliente {
    const idUuid = uuidONulo(localId) ?? uuidDeNombre(`tiendorapv:cliente:${localId}`)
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
    this.poner(documentosDe('cliente_cache', guardadas).map(fila => this.leer(fila)))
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
    this.poner(
      [...new Set(uuids)].flatMap(uuid => this.porUuid(uuid) ?? []).map(cliente => this.conSaldos(cliente)),
    )
  }
}

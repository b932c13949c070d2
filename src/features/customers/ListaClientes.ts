import { numeroDeFila, uuidDeNombre, uuidONulo } from '#data/database/ids'
import { documentosDe, type FilaDocumento } from '#data/database/RepositorioLocal'
import { redondear2 } from '#data/database/valores'
import { SumasLibro } from '#data/ledger/SumasLibro'
import type { CambiosTabla } from '#data/sync/Cambios'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import { buscar } from '#registry'
import { type Cliente, leerCliente } from './Cliente'

declare module '#registry' {
  interface Servicios {
    ListaClientes: ListaClientes
  }
}

const nuevasDeudas = () => new SumasLibro('cliente', redondear2)

/** All customers of the business in force, hidden ones included, and what they owe as it is now. */
export class ListaClientes extends ListaEnMemoria<Cliente> {
  private deudas = nuevasDeudas()

  constructor() {
    super('cliente', { codigo: c => [c.rfcCliente.trim().toUpperCase()].filter(Boolean) })
    this.seguir('cliente_cache', cambios => this.alCambiarClientes(cambios))
    this.seguir('libro_sumas', cambios => this.alCambiarSaldos(cambios))
  }

  protected override vaciar() {
    this.deudas = nuevasDeudas()
  }

  protected async *leerRegistros() {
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
    if (suma !== undefined) this.deudas.fijar(idUuid, suma)
    return { ...leerCliente(datos), idUuid, idCliente, deudaCliente: this.deudas.de(idUuid) }
  }

  private alCambiarClientes({ guardadas, borradas }: CambiosTabla) {
    this.quitar(borradas.map(fila => String(fila.localId)))
    this.poner(documentosDe('cliente_cache', guardadas).map(fila => this.leer(fila)))
  }

  private alCambiarSaldos(cambios: CambiosTabla) {
    const uuids = this.deudas.anotar(cambios)
    this.poner(
      uuids.flatMap(uuid => {
        const cliente = this.porUuid(uuid)
        return cliente ? { ...cliente, deudaCliente: this.deudas.de(uuid) } : []
      }),
    )
  }
}

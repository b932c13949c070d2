import { numeroDeFila, uuidDeNombre, uuidONulo } from '#data/database/ids'
import { documentosDe, type FilaDocumento } from '#data/database/RepositorioLocal'
import { redondear2 } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import { buscar } from '#registry'
import { type Cliente, leerCliente } from './Cliente'

declare module '#registry' {
  interface Servicios {
    ListaClientes: ListaClientes
  }
}

/** All customers of the business in force, hidden ones included, and what they owe as it is now. */
export class ListaClientes extends ListaEnMemoria<Cliente> {
  /** Changes of balance that the cloud doesn't know yet, by customer. */
  private pendientes = new Map<number, number>()

  constructor() {
    super('cliente', { codigo: c => [c.rfcCliente.trim().toUpperCase()].filter(Boolean) })
    this.seguir('cliente_cache', cambios => this.alCambiarClientes(cambios))
    this.seguir('saldo_delta_local', cambios => this.alCambiarSaldos(cambios))
  }

  protected override async leerPendientes() {
    this.pendientes = await buscar('RepositorioLocal').saldosPendientes('cliente')
  }

  protected async *leerRegistros() {
    for await (const filas of buscar('RepositorioLocal').documentos('cliente_cache'))
      yield () => filas.map(fila => this.leer(fila))
  }

  private leer({ localId, serverId, datos }: FilaDocumento): Cliente {
    const idUuid = uuidONulo(localId) ?? uuidDeNombre(`tiendorapv:cliente:${localId}`)
    const idCliente = numeroDeFila('cliente', idUuid, serverId)
    if (idUuid !== localId || idCliente !== serverId)
      this.reparaciones.push({
        sql: 'UPDATE OR IGNORE cliente_cache SET localId = ?, serverId = ? WHERE localId = ?',
        args: [idUuid, idCliente, localId],
      })
    return this.conPendiente({ ...leerCliente(datos), idUuid, idCliente })
  }

  private conPendiente(cliente: Cliente): Cliente {
    const pendiente = redondear2(this.pendientes.get(cliente.idCliente) ?? 0)
    if (pendiente === cliente.deudaPendiente) return cliente
    const deudaCliente = redondear2(cliente.deudaCliente - cliente.deudaPendiente + pendiente)
    return { ...cliente, deudaCliente, deudaPendiente: pendiente }
  }

  private alCambiarClientes({ guardadas, borradas }: CambiosTabla) {
    this.quitar(borradas.map(fila => String(fila.localId)))
    this.poner(documentosDe('cliente_cache', guardadas).map(fila => this.leer(fila)))
  }

  private alCambiarSaldos({ guardadas, borradas }: CambiosTabla) {
    const tocados = new Set<number>()
    const sumar = (signo: number) => (fila: { entidad?: unknown; idEntidad?: unknown; delta?: unknown }) => {
      if (fila.entidad !== 'cliente') return
      const numero = Number(fila.idEntidad)
      this.pendientes.set(numero, (this.pendientes.get(numero) ?? 0) + signo * Number(fila.delta))
      tocados.add(numero)
    }
    guardadas.forEach(sumar(1))
    borradas.forEach(sumar(-1))
    this.poner([...tocados].flatMap(numero => this.porNumero(numero) ?? []).map(c => this.conPendiente(c)))
  }
}

import { clienteAJson } from '#business/customer/Cliente'
import { isoLocal } from '#data/database/tiempo'
import { textoONulo } from '#data/database/valores'
import type { Receptor } from '#data/sync/Receptor'
import { buscar } from '#registry'
import { clienteAFila, leerClienteFila } from './filaCliente'

/** Customers that other stations made or changed. What a row of the cloud can't carry stays as it is here. */
export const recibirClientes: Receptor = {
  tabla: 'cliente_cache',
  preparar: () => buscar('ListaClientes').carga,
  fila(id) {
    const guardado = buscar('ListaClientes').guardado(id)
    return guardado && clienteAFila(guardado)
  },
  recibir(tx, filas) {
    const updatedAt = isoLocal()
    for (const { id, campos } of filas) {
      // One who was deleted stays, marked: another till may have sold to him on credit meanwhile.
      const guardado = buscar('ListaClientes').guardado(id)
      if (!guardado && !textoONulo(campos.nombre) && !textoONulo(campos.alias)) continue
      const cliente = { ...leerClienteFila({ ...campos, id }, guardado), lastUpdate: new Date() }
      const fila = { json: JSON.stringify(clienteAJson(cliente)), updatedAt }
      if (guardado) tx.actualizar('cliente_cache', fila, { localId: id })
      else
        tx.guardar('cliente_cache', {
          ...fila,
          localId: id,
          serverId: cliente.idCliente,
        })
    }
  },
}

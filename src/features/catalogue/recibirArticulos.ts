import { isoLocal } from '#data/database/tiempo'
import { textoONulo } from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { Receptor } from '#data/sync/Bajada'
import { buscar } from '#registry'
import { articuloACacheJson } from './Articulo'
import { articuloAFila, leerArticuloFila } from './filaArticulo'

/** Products that other stations made or changed. What a row of the cloud can't carry stays as it is here. */
export const recibirArticulos: Receptor = {
  tabla: 'articulo_cache',
  preparar: () => buscar('ListaArticulos').carga,
  fila(id) {
    const guardado = buscar('ListaArticulos').porUuid(id)
    return guardado && articuloAFila(guardado)
  },
  recibir(tx, filas) {
    const updatedAt = isoLocal()
    for (const { id, campos } of filas) {
      if (textoONulo(campos.borrado_en) || !textoONulo(campos.nombre)) {
        tx.actualizar('articulo_cache', { pendingDelete: 1, updatedAt }, { localId: id })
        continue
      }
      const guardado = buscar('ListaArticulos').porUuid(id)
      const articulo = leerArticuloFila({ ...campos, id }, guardado)
      const fila = { json: JSON.stringify(articuloACacheJson(articulo)), updatedAt }
      if (guardado) tx.actualizar('articulo_cache', fila, { localId: id })
      else
        tx.guardar('articulo_cache', {
          ...fila,
          localId: id,
          serverId: articulo.idArticulo,
          idEmpresa: idEmpresaActiva(),
        })
    }
  },
}

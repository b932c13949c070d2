import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { leerCliente } from '#business/customer/Cliente'
import { idSincronizacion, uuidDeCliente } from '#data/database/ids'
import { documentosDe } from '#data/database/RepositorioLocal'
import { CARPETA_MEDIOS } from '#data/media/MediaLocalStore'
import type { FilaSql } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { buscar } from '#registry'

const POR_LOTE = 500

async function porLotes<T>(todos: readonly T[], hacer: (lote: T[]) => Promise<unknown>) {
  for (let i = 0; i < todos.length; i += POR_LOTE) {
    await hacer(todos.slice(i, i + POR_LOTE))
    await ceder()
  }
}

const CON_FOTOS = ['imagenUrl', 'imagenUrl2', 'imagenUrl3', 'imagenesExtra', 'descripcion'] as const

/** A photo that was still on its way to the cloud when the copy was made has an address there since: that stays. */
function conFotosDeAhora(copia: Articulo, ahora: Articulo): Articulo {
  const sinSubir = CON_FOTOS.filter(campo =>
    JSON.stringify(copia[campo] ?? '').includes(`${CARPETA_MEDIOS}/`),
  )
  return { ...copia, ...Object.fromEntries(sinSubir.map(campo => [campo, ahora[campo]])) }
}

/**
 * The cloud still has what was changed since the copy, and would bring it back within seconds: where the copy says something else, that
 * is a change of now like any other.
 */
export async function hacerValerArticulos(filas: readonly FilaSql[]): Promise<void> {
  const [lista, servicio, uniones] = [buscar('ListaArticulos'), buscar('ServicioArticulos'), obtenerUniones()]
  await Promise.all([lista.carga, uniones.carga])
  const vivas = filas.filter(({ pendingDelete }) => pendingDelete !== 1)
  const copias = documentosDe('articulo_cache', vivas).map(({ localId, datos }): Articulo => {
    const idUuid = idSincronizacion(localId)
    const copia = leerArticuloJson({ ...datos, idUuid })
    return conFotosDeAhora(copia, lista.guardado(idUuid) ?? copia)
  })
  // As they were when they went: what was changed in them before that is taken back with the others. One that became part of another
  // stays there.
  const eliminadas = copias.filter(({ idUuid }) => !lista.porUuid(idUuid) && !uniones.porUuid(idUuid))
  await porLotes(eliminadas, lote =>
    servicio.recuperarArticulos(lote.map(copia => lista.guardado(copia.idUuid) ?? copia)),
  )
  await porLotes(copias, lote =>
    servicio.actualizarArticulos(
      lote.flatMap(copia => {
        const visto = lista.porUuid(copia.idUuid)
        // Tags are links of their own, which no copy has.
        const { idArticulo, idUuid, soloEnEquipo, stock, fechaCreacion, etiquetas, ...datos } = copia
        // What it hasn't is emptied.
        const cambios = Object.fromEntries(
          Object.entries(datos).map(([campo, valor]) => [campo, valor ?? null]),
        )
        return visto ? { visto, cambios } : []
      }),
    ),
  )
}

/** The same of customers; who isn't here the cloud doesn't know either. */
export async function hacerValerClientes(filas: readonly FilaSql[]): Promise<void> {
  const [lista, servicio] = [buscar('ListaClientes'), buscar('ServicioClientes')]
  await lista.carga
  await porLotes(documentosDe('cliente_cache', filas), lote =>
    servicio.escribirVarios(
      lote.flatMap(({ localId, datos }) => {
        const uuid = uuidDeCliente(localId)
        const { idCliente, idUuid, soloEnEquipo, deudaCliente, saldoFavor, lastUpdate, ...cambios } =
          leerCliente(datos)
        // Who was deleted then may have been wanted again since.
        return cambios.borradoEn ? [] : { visto: lista.guardado(uuid), idUuid: uuid, datos: cambios }
      }),
    ),
  )
}

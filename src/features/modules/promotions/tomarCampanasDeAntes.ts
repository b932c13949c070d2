/*
 * Moves the campaigns from the settings of this device into the shared list. Each one is read by
 * leerPromocion, gets uuids in place of local numbers through alDia, and is saved if the list
 * doesn't have it yet. The stored text goes last, so a run that fails or reads only a part can be
 * repeated without making doubles.
 */
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { Promocion } from '#business/price/Promocion'
import { buscarLocalId, uuidDeNombre, uuidONulo } from '#data/database/ids'
import { leerIdEntero, leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { leerPromocion } from './promocionDeAntes'

const CLAVE = 'vavo.promociones'

/** Its number meant something on this device only. */
const uuidDe = (tipo: string, id: string): string =>
  uuidONulo(id) ?? buscarLocalId(tipo, leerIdEntero(id)) ?? ''

function alDia(objeto: Record<string, unknown>): Promocion | undefined {
  const leida = leerPromocion(objeto)
  if (!leida?.titulo) return undefined
  const { id, ...promocion } = leida
  // An id that is no uuid is turned into one by name, the same at each run; that is how a campaign
  // moved before is recognised.
  return {
    ...promocion,
    idUuid: uuidONulo(id) ?? uuidDeNombre(`tiendorapv:promocion:${id}`),
    idDepartamento: uuidDe('taxonomia', promocion.idDepartamento),
    idsProductos: promocion.idsProductos.flatMap(uno => uuidDe('articulo', uno) || []),
    reglas: promocion.reglas.flatMap(regla => {
      const idProducto = uuidDe('articulo', regla.idProducto)
      return idProducto ? { ...regla, idProducto } : []
    }),
  }
}

/**
 * Early versions kept the campaigns in the settings of one device. They go to all tills; the list stays until all of it
 * could be read.
 */
export async function tomarCampanasDeAntes(): Promise<void> {
  const { preferencias } = plataforma()
  const texto = leerTexto(preferencias.leer(CLAVE))
  if (!texto) return
  const guardadas = leerJson(texto)
  if (!Array.isArray(guardadas)) return
  const lista = obtenerCampanas()
  await Promise.all([lista.carga, buscar('ListaArticulos').carga, buscar('ListaTaxonomia').carga])
  const leidas = guardadas.flatMap(una => alDia(leerObjeto(una)) ?? [])
  // The lists are loaded by now, without which a known campaign would look new. One already there
  // isn't saved again, so later changes to it stay.
  await lista.guardarVarios(leidas.filter(({ idUuid }) => !lista.porUuid(idUuid)))
  // Counts what was read, not what was saved: campaigns moved by an earlier run count too.
  if (leidas.length === guardadas.length) await preferencias.quitar(CLAVE)
}

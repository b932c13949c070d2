import { type Articulo, CAMPOS, type CampoArticulo, leerArticuloJson } from '#business/article/Articulo'
import { asignarNumero, nacimientoDe, uuidONulo } from '#data/database/ids'
import { leerTexto } from '#data/database/valores'

type Fila = Record<string, unknown>

const enFila = Object.entries(CAMPOS as Record<string, CampoArticulo<unknown>>).flatMap(
  ([campo, { fila }]) => (fila ? [{ campo, ...fila }] : []),
)

/** One that another till made is as new as it was there: without a day it would stand behind all that have one. */
const nuevo = (idUuid: string): Fila => ({
  ...leerArticuloJson({}),
  fechaCreacion: nacimientoDe(idUuid),
})

/** From a row of the cloud table "productos". What such a row can't carry stays as `guardado` has it. */
export function leerArticuloFila(fila: Fila, guardado?: Articulo): Articulo {
  const idUuid = uuidONulo(fila.id) ?? leerTexto(fila.id).trim()
  const propio = guardado as Fila | undefined
  const leido: Fila = guardado ? { ...guardado } : nuevo(idUuid)
  for (const { campo, columna, leer } of enFila)
    leido[campo] = leer(fila[columna] ?? fila[campo], propio?.[campo], propio)
  return {
    ...(leido as unknown as Articulo),
    idArticulo: asignarNumero('articulo', idUuid),
    idUuid,
    soloEnEquipo: false,
  }
}

/**
 * The columns of the cloud table "productos". Codes that the cloud wouldn't take are left out; of a product that is
 * there already, what `anterior` had and this one hasn't is emptied. Stock is no column: the cloud works it out from
 * what was sold, received and adjusted.
 */
export function articuloAFila(articulo: Articulo, anterior?: Articulo): Fila {
  const antes = anterior ? articuloAFila(anterior) : {}
  const fila: Fila = { activo: true }
  for (const { campo, columna, escribir, vacio } of enFila) {
    const valor = escribir(articulo[campo as keyof Articulo], articulo as unknown as Fila)
    if (valor !== undefined) fila[columna] = valor
    else if (columna in antes) fila[columna] = vacio
  }
  return fila
}

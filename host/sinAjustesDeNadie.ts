import type { Porteria } from '#data/access/Porteria'
import { uuidONulo } from '#data/database/ids'
import { leerJson, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { ContestacionHttp } from '#platform/ServidorHttp'

/**
 * What this till answers the others of the shop, who carry out what it tells them. How all of them sell isn't said by whoever has the
 * console of this one.
 */
export async function sinAjustesDeNadie(
  contestacion: ContestacionHttp,
  porteria: Pick<Porteria, 'paraOtros'>,
): Promise<ContestacionHttp> {
  const cuerpo = leerObjeto(contestacion.cuerpo)
  if (!('operaciones' in cuerpo)) return contestacion
  const operaciones = leerObjetos(cuerpo.operaciones).map(operacion => {
    const { payload } = operacion
    return { operacion, carga: leerObjeto(typeof payload === 'string' ? leerJson(payload) : payload) }
  })
  // The others get what was looked at here, and nothing that they might read in another way.
  const filas = operaciones.map(({ carga }) =>
    leerObjetos(carga.filas).map(fila => ({
      ...fila,
      tabla: leerTexto(fila.tabla),
      id: uuidONulo(fila.id) ?? leerTexto(fila.id),
      campos: leerObjeto(fila.campos),
    })),
  )
  const pasan = await porteria.paraOtros(filas)
  const dichas = operaciones.map(({ operacion, carga }, i) => ({
    ...operacion,
    payload: { ...carga, filas: pasan[i] },
  }))
  return { ...contestacion, cuerpo: { ...cuerpo, operaciones: dichas } }
}

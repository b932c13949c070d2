import type { Permiso } from '#business/consent/pedirPermiso'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { Promocion } from '#business/price/Promocion'
import { nuevoUuid } from '#data/database/ids'
import { tresDias } from './vigencia'

type PermisoCampanas = Permiso<'acc.promociones.mutar'>

/** From now on its products cost what the catalogue says. */
export const apagarCampana = (campana: Promocion, _permiso: PermisoCampanas): Promise<Promocion> =>
  obtenerCampanas().guardar({ ...campana, apagada: true }, campana)

/** The same once more, for three days. What that one sold stays its own: this is a new campaign. */
export function reactivarCampana(campana: Promocion, _permiso: PermisoCampanas): Promise<Promocion> {
  const lista = obtenerCampanas()
  return lista.guardar({
    ...campana,
    ...tresDias(),
    idUuid: lista.nuevo().idUuid,
    reglas: campana.reglas.map(regla => ({ ...regla, id: nuevoUuid() })),
    apagada: false,
  })
}

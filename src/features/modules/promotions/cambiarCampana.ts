import type { Permiso } from '#business/consent/pedirPermiso'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { Promocion } from '#business/price/Promocion'
import { nuevoUuid } from '#data/database/ids'
import { acordarOfertas } from './ofertas'
import { tresDias } from './vigencia'

type PermisoCampanas = Permiso<'acc.promociones.mutar'>

/** From now on its products cost what the catalogue says. */
export const apagarCampana = (campana: Promocion, _permiso: PermisoCampanas): Promise<Promocion> =>
  obtenerCampanas().guardar({ ...campana, apagada: true }, campana)

/**
 * The same once more, for three days. What that one sold stays its own: this is a new campaign. Its goods may cost the shop
 * more than they did then; nothing where nobody agrees to that.
 */
export async function reactivarCampana(
  campana: Promocion,
  _permiso: PermisoCampanas,
): Promise<Promocion | undefined> {
  if (!(await acordarOfertas(campana.titulo, campana.reglas))) return undefined
  const lista = obtenerCampanas()
  return lista.guardar({
    ...campana,
    ...tresDias(),
    idUuid: lista.nuevo().idUuid,
    reglas: campana.reglas.map(regla => ({ ...regla, id: nuevoUuid() })),
    apagada: false,
  })
}

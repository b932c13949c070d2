import { almacen } from './almacen'
import { apartados } from './apartados'
import { cajones } from './cajones'
import { cambios } from './cambios'
import { cintas } from './cintas'
import { compras } from './compras'
import { consignaciones } from './consignaciones'
import type { Puesto } from './Puesto'
import { ventas } from './ventas'

/** All that is done in the shop, by name. */
export const actos = (p: Puesto): Record<string, () => Promise<unknown>> => ({
  ...ventas(p),
  ...apartados(p),
  ...consignaciones(p),
  ...compras(p),
  ...almacen(p),
  ...cintas(p),
  ...cambios(p),
  ...cajones(p),
})

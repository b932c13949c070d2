import { ahorros } from './ahorros'
import { almacen } from './almacen'
import { apartados } from './apartados'
import { cajones } from './cajones'
import { cambios } from './cambios'
import { cargos } from './cargos'
import { cascos } from './cascos'
import { cintas } from './cintas'
import { compras } from './compras'
import { consignaciones } from './consignaciones'
import { encargos } from './encargos'
import { envases } from './envases'
import type { Puesto } from './Puesto'
import { saldos } from './saldos'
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
  ...encargos(p),
  ...cascos(p),
  ...cargos(p),
  ...saldos(p),
  ...envases(p),
  ...ahorros(p),
})

import { BaseLocal } from '#data/database/BaseLocal'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { ColaOutbox } from './ColaOutbox'

/** For tests: an open, empty database and the services that write to it. The same folder gives what a restart finds. */
export async function abrirBaseDePrueba({ carpeta, empresa }: { carpeta?: string; empresa?: string } = {}) {
  vaciarRegistro()
  const plataforma = await plataformaDePrueba(carpeta)
  instalarPlataforma(plataforma)
  const local = registrar('BaseLocal', new BaseLocal())
  registrar('RepositorioLocal', new RepositorioLocal())
  const cola = registrar('ColaOutbox', new ColaOutbox())
  await local.abrir(empresa)
  return { plataforma, local, cola, base: local.base! }
}

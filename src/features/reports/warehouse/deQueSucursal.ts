import { idSucursalActual, lugarDe } from '#data/settings/sucursalParaOperar'

/** Stock is that of this till's branch; what the goods are worth is the business's. */
export function deQueSucursal(cuales?: 'todas'): (readonly [string, string])[] {
  const aqui = lugarDe(idSucursalActual())
  return aqui ? [['Sucursal', cuales ? 'Todas' : aqui]] : []
}

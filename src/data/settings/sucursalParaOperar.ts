import { buscarOpcional } from '#registry'

/** Where this till stands. Everything that is done on it bears this branch from then on. */
export const sucursalParaOperar = () => buscarOpcional('ListaSucursales')?.aqui

/** Where something was made, for people; nothing in a business with one branch. */
export const lugarDe = (idSucursal?: string): string =>
  buscarOpcional('ListaSucursales')?.lugarDe(idSucursal) ?? ''

/** The same of what lies in another branch: whoever is to hand it over would look for it here. */
export const siEstaLejos = (idSucursal?: string): string => {
  const lugar = buscarOpcional('ListaSucursales')?.esDeAqui(idSucursal) ? '' : lugarDe(idSucursal)
  return lugar && `En ${lugar}`
}

export const idSucursalActual = (): string | undefined => sucursalParaOperar()?.idUuid

import { uuidComun } from '#data/database/ids'
import { buscarOpcional } from '#registry'
import type { Sucursal } from './ListaSucursales'

/** The branch that every business begins with. What names no branch belongs to it. */
export const MATRIZ = uuidComun('tiendorapv:sucursal:matriz')

/** Where this till stands. Everything that is done on it bears this branch from then on. */
export const sucursalParaOperar = (): Sucursal | undefined => buscarOpcional('ListaSucursales')?.aqui

/** Where something was made, for people; nothing in a business with one branch. */
export const lugarDe = (idSucursal?: string): string =>
  buscarOpcional('ListaSucursales')?.lugarDe(idSucursal) ?? ''

export const idSucursalActual = (): string | undefined => sucursalParaOperar()?.idUuid

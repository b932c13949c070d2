import { uuidComun } from '#data/database/ids'
import { buscarOpcional } from '#registry'
import type { Sucursal } from './ListaSucursales'

/** The branch that every business begins with. What names no branch belongs to it. */
export const MATRIZ = uuidComun('tiendorapv:sucursal:matriz')

/** Where this till stands. Everything that is done on it bears this branch from then on. */
export const sucursalParaOperar = (): Sucursal | undefined => buscarOpcional('ListaSucursales')?.aqui

export const idSucursalActual = (): string | undefined => sucursalParaOperar()?.idUuid

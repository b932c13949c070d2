/*
 * Makes the one import journal for customer changes that importing modules share.
 */
import { DiarioImportacion } from '#data/records/DiarioImportacion'
import type { CambiosCliente } from './ServicioClientes'

export const diarioClientes = new DiarioImportacion<CambiosCliente>('clientes')

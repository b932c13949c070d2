/*
 * Sends a customer to a cloud row and back, and lists the fields that don't survive the trip. A
 * new field without a column shows up here.
 */
import { expect, test } from 'vitest'
import { type Cliente, leerCliente } from '#business/customer/Cliente'
import { nuevoUuid } from '#data/database/ids'
import { clienteAFila, leerClienteFila } from './filaCliente'

test('other stations learn all of a customer but what each finds out for itself', () => {
  const vacio = leerCliente({})
  const otro = (valor: unknown) =>
    typeof valor === 'string' ? 'otro' : typeof valor === 'boolean' ? !valor : new Date(1.7e12)
  // Each value differs from that of a blank customer, so a lost field can't pass for a kept one.
  const ana = {
    ...Object.fromEntries(
      Object.entries(vacio).map(([campo, valor]) => [campo, typeof valor === 'number' ? 7 : otro(valor)]),
    ),
    idUuid: nuevoUuid(),
  } as unknown as Cliente
  // Without a saved record to fall back on, whatever the row lacks comes back blank.
  const llegada = leerClienteFila({ ...clienteAFila(ana), id: ana.idUuid })
  const faltan = Object.keys(vacio).filter(
    campo => llegada[campo as keyof Cliente] !== ana[campo as keyof Cliente],
  )
  expect(faltan).toEqual([
    'idCliente',
    'soloEnEquipo',
    'notasActivasCliente',
    'deudaCliente',
    'saldoFavor',
    'tipoListaSat',
    'mensajeListaSat',
    'fechaChequeoListaSat',
    'lastUpdate',
  ])
})

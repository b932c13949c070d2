/*
 * Checks which customers the notice counts, whom it names and which role gets to see it.
 */
import '#app/lugares'
import { beforeEach, expect, it } from 'vitest'
import { leerCliente } from '#business/customer/Cliente'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { avisoListaSat } from './AvisoClientesListaSat'

const cliente = (nombreCliente: string, otros: object) => leerCliente({ nombreCliente, ...otros })
const bloqueado = { rfcCliente: 'XAB010101AB1', severidadListaSat: 'bloquea' }
let rol: RolActual

beforeEach(async () => {
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
  rol = registrar('RolActual', new RolActual())
  rol.fijarRol('ADMINISTRADOR')
})

it('warns whoever sees the customers of those who are blocked, and names the first', () => {
  const clientes = [
    cliente('LIMPIO', {}),
    cliente('OCULTO', { ...bloqueado, eliminadoCliente: 'S' }),
    cliente('ACEROS', bloqueado),
    cliente('CABLES', bloqueado),
  ]
  // Of the four, LIMPIO isn't blocked and OCULTO is marked as deleted. Two remain, and ACEROS is
  // named because it comes first.
  registrar('ListaClientes', { todos: clientes } as never)
  expect(avisoListaSat()).toEqual({
    titulo: 'RFC en lista SAT (2)',
    detalle: 'ACEROS · XAB010101AB1. No facturar ni vender a crédito. Revise el caso.',
  })
  rol.fijarRol('COBRADOR')
  expect(avisoListaSat()).toBeUndefined()
  rol.fijarRol('ADMINISTRADOR')
  // The role may see the notice again, so undefined now comes from the list: the first two
  // customers are the one without a block and the hidden one.
  registrar('ListaClientes', { todos: clientes.slice(0, 2) } as never)
  expect(avisoListaSat()).toBeUndefined()
})

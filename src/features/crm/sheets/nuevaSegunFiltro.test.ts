/*
 * Checks which owner a new sheet starts with for each choice of the person filter, using a real
 * filtered list over an empty source and one active colleague.
 */
import { expect, test } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import type { Hoja } from '../ListaHojas'
import { nuevaSegunFiltro } from './nuevaSegunFiltro'

test('who looks at a colleague’s sheets adds one for him', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  const beto = { usuario: 'beto', nombre: 'Beto', activo: true }
  await obtenerListaUsuarios().anotar([beto])
  const lista = new ListaFiltrada<Hoja>({
    fuente: () => ({ todos: [], cargada: true }),
    texto: () => [],
    elecciones: [{ clave: 'persona', etiqueta: 'Asignado a', todos: 'De todos', valor: () => '' }],
  })
  // Each call replaces the choice made before it on the same list.
  const segun = (elegido: string) => {
    lista.elegir({ clave: 'persona' }, elegido)
    return nuevaSegunFiltro(lista)
  }
  const persona = idDePersona(beto)
  // Neither no choice nor the label of one's own sheets is a colleague's id, so just the last case
  // presets an owner.
  expect([segun(''), segun('Mis hojas'), segun(persona)]).toEqual([{}, {}, { persona }])
})

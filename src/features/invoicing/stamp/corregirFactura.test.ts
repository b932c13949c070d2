/*
 * Switches one registered role between administrator and seller, and checks which ways to a
 * correction queSePuedenAbrir leaves each of them.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { queSePuedenAbrir } from './corregirFactura'

it('sends nobody to the shop’s certificate who may not open that page', async () => {
  await abrirBaseDePrueba()
  await registrar('ServicioModulos', new ServicioModulos()).guardar({ cfdi: true, clientes: true })
  const rol = registrar('RolActual', new RolActual())
  const salidas = (de: 'ADMINISTRADOR' | 'VENDEDOR') => {
    rol.fijarPerfil(perfilDeRol(de))
    return queSePuedenAbrir(['cliente', 'emisor', 'revision'])
  }
  expect(salidas('ADMINISTRADOR')).toEqual(['cliente', 'emisor', 'revision'])
  // 'revision' leads to no page, so the filter keeps it without asking; 'emisor' drops out because
  // its page is not offered to a seller.
  expect(salidas('VENDEDOR')).toEqual(['cliente', 'revision'])
})

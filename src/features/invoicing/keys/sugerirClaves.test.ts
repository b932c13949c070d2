/*
 * Runs `clavesPara` against a cloud server started for the test, first with the parts module off,
 * so that the catalogue search answers, then with it on, so that the part families do. The
 * account, the session and both registered services must be there before the first question.
 */
import { expect, it } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { ClavesSat } from './ClavesSat'
import { clavesPara } from './sugerirClaves'

it('the name of a product tells its keys, and how it is sold its unit', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería' })
  await entrarDePrueba(servidor.url)
  registrar('ClavesSat', new ClavesSat())
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  const claves = async (cosa: Parameters<typeof clavesPara>[0]) => {
    // Nothing found becomes an empty object, so the helper answers undefined instead of failing.
    const { producto, unidad } = (await clavesPara(cosa)) ?? {}
    return producto && `${producto.clave} ${unidad?.clave}`
  }
  await modulos.guardar({ compatibilidad: false })
  expect(await claves({ nombre: 'Martillo de uña 16 oz' })).toBe('27111602 H87')
  // The unit it already has outlives the search: KGM, not the usual H87.
  expect(await claves({ nombre: 'Clavos 2 1/2', claveUnidad: 'KGM' })).toBe('31162000 KGM')
  expect(await claves({ nombre: 'Xyz' })).toBeUndefined()
  // A counter of parts knows its own.
  await modulos.guardar({ compatibilidad: true })
  expect(await claves({ nombre: 'Balata delantera Tsuru' })).toBe('25172900 H87')
  expect(await claves({ nombre: 'Manguera de gasolina' })).toBe('40142000 MTR')
  // The family proposes MTR, as the line above shows, but a stated KGM wins.
  expect(await claves({ nombre: 'Manguera de gasolina', claveUnidad: 'KGM' })).toBe('40142000 KGM')
  await servidor.cerrar()
})

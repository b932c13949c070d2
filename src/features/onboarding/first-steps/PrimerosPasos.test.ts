import { expect, it } from 'vitest'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { PrimerosPasos } from './PrimerosPasos'

it('ticks off what the shop has done, and remembers it', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo', precioVenta: 0 }] })
  const pasos = new PrimerosPasos()
  const dejar = pasos.seguir()
  expect([...pasos.hechos]).toEqual([])

  await buscar('PreferenciasApp').cambiar({ empresaNombre: 'La Esquina' })
  await new ServicioArticulos().actualizarArticuloSinConexion(articulo('Clavo'), { precioVenta: 5 })
  expect([...pasos.hechos]).toEqual(['datos_negocio', 'primer_producto'])
  dejar()
  caja.alCerrar()

  const luego = new PrimerosPasos()
  expect(luego.pendientes.map(({ clave }) => clave)).not.toContain('primer_producto')
  expect(luego.visible).toBe(true)
  luego.ocultar()
  expect(new PrimerosPasos().visible).toBe(false)
})

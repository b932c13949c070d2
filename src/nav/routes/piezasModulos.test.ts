import { expect, it } from 'vitest'
import { cargarInterruptores, catalogoModulos } from '#nav/access/modulos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { entradasModulos, modoVenta, mosaicosModulos, ofrecidos } from './piezasModulos'
import { buscarPagina } from './tablaRutas'

const con = (...claves: string[]) => Object.fromEntries(claves.map(clave => [clave, true]))

it('offers what is switched on and allowed', () => {
  const titulos = (rol: string, ...claves: string[]) =>
    ofrecidos(mosaicosModulos, con(...claves), perfilDeRol(rol)).map(({ titulo }) => titulo)
  expect(titulos('ADMINISTRADOR')).toEqual([])
  expect(titulos('VENDEDOR', 'despachador', 'cascos_cambio')).toEqual([
    'Cascos a cambio',
    'Despachador',
    'Por cobrar',
  ])
  expect(titulos('COBRADOR', 'despachador', 'cascos_cambio', 'lotes')).toEqual(['Perecederos'])
  expect(titulos('INSTALADOR', 'patio_entregas', 'renta_herramienta')).toEqual(['Patio y entregas'])
  expect(
    ofrecidos(entradasModulos, con('compatibilidad'), perfilDeRol('ADMINISTRADOR')).map(e => e.ruta),
  ).toEqual(['/catalogo-vehicular', '/actualizador-mayoristas'])
})

it('names pages and switches that exist', () => {
  const interruptores = new Set(catalogoModulos.map(({ clave }) => clave))
  for (const { ruta, clave } of mosaicosModulos)
    expect([buscarPagina(ruta)?.ruta, interruptores.has(clave)]).toEqual([ruta, true])
  for (const { ruta, claveModulo } of entradasModulos)
    expect([buscarPagina(ruta)?.ruta, interruptores.has(claveModulo)]).toEqual([ruta, true])
})

it('gives the till to the car park where that is the business', () => {
  expect(modoVenta(cargarInterruptores(undefined, 'estacionamiento'))?.titulo).toBe('Caja estacionamiento')
  expect(modoVenta(cargarInterruptores(undefined, 'abarrotes'))).toBeUndefined()
})

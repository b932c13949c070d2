/*
 * Checks how a sold line is traced back to a product and which actions its menu then offers. The
 * lines are made by hand, with or without a product number, against a test database and a
 * registered product list. They cover a product the list doesn't have, one that was merged into
 * another, an item typed by hand and a deposit.
 */
import { expect, test } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { precioHoy } from '#business/price/precioHoy'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { accionesDeLinea, articuloVendido } from './accionesDeLinea'
import { datosParaCompartir } from './textoCompartir'

test('the product of a sold line is known also when it is out of the catalogue', async () => {
  await abrirBaseDePrueba()
  // Waits for the list to load, since the lookup asks it first and falls back on the line only
  // when it finds nothing.
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const linea = leerLineaDocumento({
    idArticulo: 7,
    nombreArticulo: 'CAFÉ',
    sku: 'C1',
    precioUnitario: 10,
    cantidad: 3,
  })
  // Stock 3 is the quantity sold, and the price is the 10 that was paid, with VAT taken off and
  // put back on.
  expect(articuloVendido(linea)).toMatchObject({ nombre: 'CAFÉ', sku: 'C1', precioVenta: 10, stock: 3 })
  // Eggs have no VAT: their page shows what was paid.
  expect(precioHoy(articuloVendido({ ...linea, tasaIva: 0 })!).pagado).toBe(10)
  // Nobody is told that there are three of it.
  const ajustes = { compartirMostrarDescripcion: false, compartirMostrarDisponibilidad: true }
  // Availability is switched on in the settings, yet stays empty because the list has no number 7.
  expect(datosParaCompartir(articuloVendido(linea)!, 10, ajustes).disponible).toBe('')
})

test('what was typed by hand can be shared, but has no page; a deposit is nothing to share', async () => {
  await abrirBaseDePrueba()
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const linea = leerLineaDocumento({ nombreArticulo: 'COPIA DE LLAVE', sku: 'LIBRE', precioUnitario: 30 })
  const nombres = (una: typeof linea) => accionesDeLinea(una, 30).map(({ etiqueta }) => etiqueta)
  expect(nombres({ ...linea, idArticulo: 7 })).toEqual(['Ver detalle del artículo', 'Compartir artículo'])
  expect(nombres(linea)).toEqual(['Compartir artículo'])
  // Without a product number the line finds no product, and `cascoDe` then empties the whole menu,
  // sharing included.
  expect(nombres({ ...linea, cascoDe: 7 })).toEqual([])
})

test('a sold product that was joined to another record of it is that one', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Zote' }, { nombre: 'Jabón Zote' }] })
  const [queda, sobra] = [articulo('Zote'), articulo('Jabón Zote')]
  // The line below still carries the number of the record that was merged away, so the lookup has
  // to end at the one that was kept.
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
  const linea = leerLineaDocumento({ idArticulo: sobra.idArticulo, nombreArticulo: 'JABÓN ZOTE' })
  expect(articuloVendido(linea)).toMatchObject({ nombre: 'Zote', idUuid: queda.idUuid })
})

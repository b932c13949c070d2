/*
 * Checks that a name learnt from a supplier follows its product when two article records are
 * joined.
 */
import { expect, test } from 'vitest'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja } from '#features/pos/pruebas'
import { aliasProveedores } from './ListaAliasProveedores'

test('what a supplier calls a product still means it once its second record was joined to the first', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Marcha' }, { nombre: 'Marcha bis' }] })
  const [queda, sobra] = [articulo('Marcha'), articulo('Marcha bis')]
  const alias = { codigo: 'M-1', descripcion: 'ARRANQUE', idArticulo: sobra.idArticulo, factorConversion: 1 }
  // Learnt for the record about to disappear, before the join: that way the alias has to be moved
  // to the one that stays for the lookup to find it.
  await aliasProveedores().aprender('PROV', [alias])
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
  expect(await aliasProveedores().deProveedor(['PROV'])).toMatchObject([
    { codigo: 'M-1', idArticulo: queda.idArticulo },
  ])
})

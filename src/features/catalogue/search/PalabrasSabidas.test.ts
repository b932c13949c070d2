/*
 * Saves the words of three products to a test database, then reads the same texts again through
 * new vocabularies and compares the outcomes. The row marked `v1` must be stored before `recordar`
 * can find anything. The product list is shared, so replacing an entry changes what later calls of
 * `leer` see.
 */
import { expect, test } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { exigirBase } from '#data/database/BaseLocal'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { FormaArticulo } from './FormaArticulo'
import { PalabrasSabidas } from './PalabrasSabidas'
import { Vocabulario } from './Vocabulario'

const articulo = (nombre: string, mas = {}) => leerArticuloJson({ nombre, ...mas })

test('the next start finds the same words in the same texts, and reads anew what was changed', async () => {
  await abrirBaseDePrueba()
  const base = exigirBase()
  const articulos = [
    articulo('Tubo PVC 1 1/2"', { plu: 12, ubicacion: 'Pasillo A-12' }),
    articulo('ACTE 15W-40 JGO', { claveProdServ: '15121501', sku: 'AC-9' }),
    articulo('Cable', { etiquetas: [{ idEtiqueta: 1, nombreEtiqueta: 'Condumex' }] }),
  ]
  const leer = (sabidas?: PalabrasSabidas, antes: readonly string[] = []) => {
    const vocabulario = new Vocabulario()
    // A page straight after its start may know other words already.
    for (const palabra of antes) vocabulario.numero(palabra)
    const formas = articulos.map(uno => new FormaArticulo(uno, vocabulario, false, undefined, '', sabidas))
    // Numbers differ between vocabularies, so each is turned back into its word; the low two bits
    // are kept beside it: 13 gives word 3 and place 1.
    const dichas = formas.map(({ largo, palabras }) => [
      largo,
      ...Array.from(palabras, palabra => [vocabulario.palabras[palabra >>> 2], palabra & 3]),
    ])
    return { vocabulario, formas, dichas }
  }
  const primero = leer()
  await new PalabrasSabidas(base, 'v1').guardar(primero.formas, primero.vocabulario)

  // A new instance for each reading, because the first text found rewrites the stored numbers for
  // one vocabulary.
  const recordar = async (marca: string) => {
    const sabidas = new PalabrasSabidas(base, marca)
    await sabidas.leer()
    return sabidas
  }
  const sabidas = await recordar('v1')
  expect(leer(sabidas, ['martillo', 'cable']).dichas).toEqual(primero.dichas)
  expect(sabidas.sabidos).toBe(3)

  articulos[2] = articulo('Cable azul')
  const conUnCambio = await recordar('v1')
  expect(leer(conUnCambio).dichas).toEqual(leer().dichas)
  // The new name has another fingerprint, so two of three are found.
  expect(conUnCambio.sabidos).toBe(2)

  // Another version may read texts in another way.
  const deOtra = await recordar('v2')
  leer(deOtra)
  expect(deOtra.sabidos).toBe(0)
})

/*
 * Teaches the list of concepts four names with the same keys and checks the order in which
 * parecidosA offers them.
 */
import { expect, it } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { obtenerListaConceptos } from './ListaConceptos'

it('what was invoiced under a name like this one is offered first, whatever it cost', async () => {
  await abrirBaseDePrueba()
  const conceptos = obtenerListaConceptos()
  const claves = { claveProdServ: '81161700', claveUnidad: 'E48', objetoImp: '02' }
  for (const nombre of ['RECARGA TELCEL $50', 'Copias de planos', 'Renta de andamio', 'Recarga de gas'])
    await conceptos.aprender(nombre, claves)
  const parecidos = (texto: string) => conceptos.parecidosA(texto).map(({ descripcion }) => descripcion)
  // The first shares two words with the text, the second only "Recarga"; the price plays no part.
  expect(parecidos('Recarga Telcel $100')).toEqual([
    'RECARGA TELCEL $50',
    'Recarga de gas',
    'Copias de planos',
    'Renta de andamio',
  ])
  // "Renta" merely looks like "Venta": similar letters don't bring it to the front.
  expect(parecidos('Venta de llanta')[0]).toBe('Copias de planos')
})

/*
 * Fills a test database with a small shop and compares the stored rows with the generated data:
 * articles, stock in the ledger, the dates of the sales and the id numbers.
 */
import { expect, test } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { generarTienda } from './generarTienda'
import { llenarTienda } from './llenarTienda'

/**
 * Month 5 is June, so the three years run from 2 June 2023 to 1 June 2026.
 */
const medidas = { articulos: 300, clientes: 50, ventas: 200, hoy: new Date(2026, 5, 1) }

test('the same seed gives the same shop, with everything in its place', async () => {
  const { base } = await abrirBaseDePrueba()
  const tienda = await llenarTienda(base, medidas)
  expect(generarTienda(medidas).articulos).toEqual(tienda.articulos)

  const guardados = await base.consultar<{ json: string }>('SELECT json FROM articulo_cache ORDER BY localId')
  // The cached copy holds no stock; that comes from the sums of the ledger, checked next.
  expect(leerArticuloJson(JSON.parse(guardados[0]!.json))).toEqual({ ...tienda.articulos[0], stock: 0 })
  const existencias = await base.consultar<{ de: string; suma: number }>(
    "SELECT de, suma FROM libro_sumas WHERE cuenta = 'articulo' ORDER BY de",
  )
  // Article ids rise with their place in the list, so sorting by id gives the list's own order.
  expect(existencias.map(e => e.suma)).toEqual(tienda.articulos.map(a => a.stock))
  const ventas = await base.consultar<{ createdAt: string }>(
    'SELECT createdAt FROM venta_local ORDER BY folio',
  )
  expect(ventas.length).toBe(200)
  expect([ventas[0]!.createdAt.slice(0, 4), ventas.at(-1)!.createdAt.slice(0, 7)]).toEqual([
    '2023',
    '2026-05',
  ])
  // 300 articles + 50 customers + 200 sales.
  expect(await base.consultar('SELECT COUNT(*) n FROM id_map')).toEqual([{ n: 550 }])
})

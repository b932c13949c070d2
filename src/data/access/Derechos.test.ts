/*
 * Runs Derechos against a fake cloud that gives its rows in pages, and pins both what may be sent
 * and how many configuration pages that costs. Each send vouches for a setting, then has its row
 * checked; all of them share one store and one counter, so their order decides the counts. The
 * last test starts from the store alone.
 */
import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import type { CuentaGuardada } from './CuentasGuardadas'
import { Derechos } from './Derechos'

const POR_PAGINA = 500

test('a shop with thousands of product sheets sends a new setting without all of them being read again', async () => {
  const puertos = await plataformaDePrueba(undefined, 'http://nube.mx')
  const fichas = Array.from({ length: 1200 }, () => nuevoUuid())
  let paginas = 0
  const http = {
    ...puertos.http,
    async pedir({ url }: { url: string }) {
      const { searchParams } = new URL(url)
      const deFichas = searchParams.get('tabla') === 'configuracion'
      if (deFichas) paginas++
      // The version is the number of rows already given: 0 when absent, then 500, 1000, 1200.
      // Branches start at the end and get one empty page, uncounted.
      const desde = deFichas ? Number(searchParams.get('version') ?? 0) : fichas.length
      const filas = fichas
        .slice(desde, desde + POR_PAGINA)
        .map(id => ({ id, clave: `catalogo.articulo.${id}` }))
      const hasta = desde + filas.length
      const datos = {
        filas,
        siguiente: { version: String(hasta), id: '' },
        completo: hasta === fichas.length,
      }
      return { estado: 200, encabezados: {}, cuerpo: new TextEncoder().encode(JSON.stringify(datos)) }
    },
  }
  // The account that also vouches below, so `decide` agrees without asking for the employees.
  const cuenta = { idTenant: 'n', idCuenta: 'ana', token: 't', urlApi: '' } as CuentaGuardada
  const enviar = async (derechos: Derechos, clave: string, id: string = nuevoUuid()) => {
    await derechos.avalar('n', clave, { valor: clave }, 'ana')
    const cambio = { tabla: 'configuracion', id, campos: { clave, valor: clave } }
    paginas = 0
    const revision = await derechos.revisarSubida(cuenta, [cambio])
    return { pasa: 'pasan' in revision && revision.pasan[0] !== undefined, paginas }
  }
  const derechos = new Derechos({ ...puertos, http })
  // Three pages (500, 500, 200) to update, then one empty page from 1200 in `hay`.
  expect(await enviar(derechos, 'uno')).toEqual({ pasa: true, paginas: 4 })
  // One empty page for each of the two steps.
  expect(await enviar(derechos, 'dos')).toEqual({ pasa: true, paginas: 2 })
  // A record of others becomes no setting.
  expect(await enviar(derechos, 'tres', fichas[7])).toMatchObject({ pasa: false })
  const trasReiniciar = new Derechos({ ...puertos, http })
  // The place 1200 was stored but the seen ids weren't: one page to update, three again in `hay`.
  expect(await enviar(trasReiniciar, 'cuatro')).toEqual({ pasa: true, paginas: 4 })
  expect(await enviar(trasReiniciar, 'cinco')).toEqual({ pasa: true, paginas: 2 })
})

test('a server that nobody has come into yet tells what the cloud had said before', async () => {
  const { secretos, http, nube } = await plataformaDePrueba()
  const leido = {
    negocio: 'tienda',
    filas: { a: { clave: 'ventas', dice: { stock_negativo: true }, borrada: false } },
  }
  await secretos.guardar('derechos_nube_v4', JSON.stringify(leido))
  const fila = { tabla: 'configuracion', id: 'a', campos: { clave: 'ventas', stock_negativo: true } }
  // Nothing vouched is stored, so `abrir` gets no business and takes `tienda` from what was saved.
  expect(await new Derechos({ secretos, http, nube }).paraOtros([[fila]])).toEqual([[fila]])
})

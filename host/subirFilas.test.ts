/*
 * Drives subirFilas against a pretend cloud that reports a refusal without naming the row. The
 * pretend gatekeeper lets all rows pass and lends the owner's token, and the list of requests
 * shows who sent which rows, in what order.
 */
import { expect, it } from 'vitest'
import { uuidDeNombre } from '#data/database/ids'
import { leerJson } from '#data/database/valores'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'
import { subirFilas } from './subirFilas'

type Cambio = { tabla: string; id: string; campos: object }

it('where the cloud only says that it refused something, the owner’s word still gets through with his session', async () => {
  const fila = (tabla: string, nombre: string): Cambio => ({
    tabla,
    id: uuidDeNombre(nombre),
    campos: { nombre },
  })
  const cambios = [fila('clientes', 'Ana'), fila('configuracion', 'ventas'), fila('configuracion', 'nota')]
  const pedidos: string[][] = []
  const hacer = async ({ cuerpo, encabezados }: SolicitudHttp): Promise<RespuestaHttp> => {
    const { cambios: filas } = (cuerpo as { valor: { cambios: Cambio[] } }).valor
    const llave = encabezados!.authorization!
    pedidos.push([llave, ...filas.map(({ campos }) => Object.values(campos)[0])])
    // Refuses a whole batch when it holds "ventas" under the cashier's key; the same row under the
    // owner's key is accepted.
    const niega = llave === 'Bearer lupita' && filas.some(({ id }) => id === cambios[1]!.id)
    // One result for three rows can't be matched by position. When undefined, the field drops out
    // of the JSON, so success says nothing about rows either.
    const resultados = niega ? [{ estado: 'rechazado', codigo: 'sin_permiso' }] : undefined
    return { estado: 200, encabezados: {}, cuerpo: new TextEncoder().encode(JSON.stringify({ resultados })) }
  }
  const anotar = async () => {}
  const porteria = {
    revisarSubida: async (pasan: object[]) => ({ pasan, anotar }),
    revisarPorElDueno: async (pasan: object[]) => ({ pasan, anotar, token: 'duena' }),
  }
  const solicitud = {
    metodo: 'POST',
    url: 'http://nube/v1/sync/subir',
    encabezados: { authorization: 'Bearer lupita' },
    cuerpo: { tipo: 'json', valor: { cambios } },
  } as const
  const { cuerpo } = await subirFilas(solicitud, porteria as never, hacer)
  // Whoever sent them asks the cloud which ones it has.
  expect(leerJson(new TextDecoder().decode(cuerpo))).toEqual({ resultados: [] })
  // The batch reports one refusal, so "ventas" is sent alone and found to be the refused one. That
  // accounts for the single refusal, so "nota" isn't tried alone, and only "ventas" goes again
  // with the owner's token.
  expect(pedidos).toEqual([
    ['Bearer lupita', 'Ana', 'ventas', 'nota'],
    ['Bearer lupita', 'ventas'],
    ['Bearer duena', 'ventas'],
  ])
})

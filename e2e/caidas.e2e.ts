import { expect, test } from '@playwright/test'
import { WebSocket } from 'ws'
import { conectarPuertos } from '#platform/host/conectarPuertos'
import { Tienda } from './Tienda'

const caidas = 100
const tiendas = 4

const esquema = {
  version: 1,
  crear: [
    { sql: 'CREATE TABLE venta (id INTEGER PRIMARY KEY)' },
    { sql: 'CREATE TABLE pago (venta INTEGER)' },
  ],
  pasos: {},
}

async function conectar({ direccion }: Tienda) {
  const { origin: origen, hash } = new URL(direccion)
  class Socket extends WebSocket {
    constructor(url: string, protocolos: string[]) {
      super(url, protocolos, { origin: origen })
    }
  }
  return conectarPuertos({
    origen,
    llave: hash.slice(1),
    WebSocket: Socket as unknown as typeof globalThis.WebSocket,
  })
}

/** Sells until the power goes out, again and again; after each cut everything confirmed must be there. */
async function venderEntreCaidas(cortes: number) {
  const tienda = new Tienda()
  const confirmadas: number[] = []
  let ultima = 0
  // Ctrl+C half-way through a write comes last.
  const finales = [...Array<NodeJS.Signals>(cortes).fill('SIGKILL'), 'SIGINT', undefined] as const
  for (const final of finales) {
    await tienda.iniciar()
    const { bases, preferencias, conexion } = await conectar(tienda)
    const base = await bases.abrir('tienda.db', esquema)
    const ventas = (await base.consultar<{ id: number }>('SELECT id FROM venta')).map(fila => fila.id)
    const pagos = (await base.consultar<{ venta: number }>('SELECT venta FROM pago')).map(fila => fila.venta)
    expect(new Set(pagos)).toEqual(new Set(ventas))
    const guardadas = new Set(ventas)
    expect(confirmadas.filter(id => !guardadas.has(id))).toEqual([])
    expect(preferencias.leer('ultima') ?? 0).toBeGreaterThanOrEqual(confirmadas.at(-1) ?? 0)
    if (!final) break

    const meta = confirmadas.length + 1 + Math.floor(Math.random() * 10)
    const vender = async () => {
      for (;;) {
        const id = ++ultima
        await base.transaccion([
          { sql: 'INSERT INTO venta VALUES (?)', args: [id] },
          { sql: 'INSERT INTO pago VALUES (?)', args: [id] },
        ])
        await preferencias.guardar('ultima', id)
        confirmadas.push(id)
      }
    }
    const cortada = vender().catch(() => {})
    while (confirmadas.length < meta) await new Promise(seguir => setTimeout(seguir, Math.random() * 4))
    await tienda.detener(final)
    conexion.cerrar()
    await cortada
  }
  await tienda.borrar()
}

test('a hundred power cuts during writes lose nothing that was confirmed', async () => {
  test.setTimeout(300_000)
  await Promise.all(Array.from({ length: tiendas }, () => venderEntreCaidas(caidas / tiendas)))
})
